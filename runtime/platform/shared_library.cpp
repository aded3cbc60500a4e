#include "runtime/platform/shared_library.h"

#include <dlfcn.h>

namespace skl {

std::shared_ptr<SharedLibrary> SharedLibrary::open(const std::string& name, std::string& error) {
    // The empty name would open the program itself.
    void* handle = name.empty() ? nullptr : dlopen(name.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (handle) return std::make_shared<SharedLibrary>(handle);
    error = name.empty() ? "it has no name" : dlerror();
    return nullptr;
}

SharedLibrary::~SharedLibrary() { dlclose(handle_); }

void* SharedLibrary::find(const std::string& symbol) const { return dlsym(handle_, symbol.c_str()); }

}  // namespace skl
