// Xlib's functions by name, since a desktop without X needs no Xlib. Only for other files of this folder,
// which include it last because of the macros in X's headers.
#pragma once

#include <X11/Xlib.h>
#include <dlfcn.h>

namespace skl {

// Null without Xlib. It stays loaded.
template <typename Function>
Function* Xlib_Find(const char* name) {
    static void* const xlib = dlopen("libX11.so.6", RTLD_LAZY);
    return xlib ? reinterpret_cast<Function*>(dlsym(xlib, name)) : nullptr;
}
#define SKL_XLIB(function) Xlib_Find<decltype(function)>(#function)

}  // namespace skl
