#include "runtime/platform/x_typing.h"

#include <SDL.h>

#include <clocale>

// These must come last.
#include <SDL_syswm.h>

#include "runtime/platform/xlib.h"

namespace skl {
namespace {

struct XTyping {
    Window window = None;
    XIM composer = nullptr;
    XIC context = nullptr;
} g_typing;

// The tables of dead keys depend on the user's locale, which the game itself does not take on.
XIM open_composer(Display* display) {
    const std::string before = std::setlocale(LC_CTYPE, nullptr);
    std::setlocale(LC_CTYPE, "");
    SKL_XLIB(XSetLocaleModifiers)("@im=none");
    const XIM composer = SKL_XLIB(XOpenIM)(display, nullptr, nullptr, nullptr);
    std::setlocale(LC_CTYPE, before.c_str());
    return composer;
}

}  // namespace

void XTyping_Open(SDL_Window* window) {
    XTyping_Close();
    SDL_SysWMinfo info{};
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return;
    g_typing.window = info.info.x11.window;
    g_typing.composer = open_composer(info.info.x11.display);
    if (!g_typing.composer) return;
    g_typing.context =
        SKL_XLIB(XCreateIC)(g_typing.composer, XNInputStyle, XIMPreeditNothing | XIMStatusNothing,
                            XNClientWindow, g_typing.window, nullptr);
}

void XTyping_Close() {
    if (g_typing.context) SKL_XLIB(XDestroyIC)(g_typing.context);
    if (g_typing.composer) SKL_XLIB(XCloseIM)(g_typing.composer);
    g_typing = {};
}

bool XTyping_IsOpen() { return g_typing.context != nullptr; }

// The context that took the focus last is the one that composes.
void XTyping_Settle() {
    if (!g_typing.context) return;
    SKL_XLIB(XUnsetICFocus)(g_typing.context);
    if (!SDL_IsTextInputActive()) SKL_XLIB(XSetICFocus)(g_typing.context);
}

std::string XTyping_TextOf(const SDL_SysWMmsg& message) {
    if (!g_typing.context || SDL_IsTextInputActive() || message.subsystem != SDL_SYSWM_X11) return "";
    XEvent event = message.msg.x11.event;
    if (event.xany.window != g_typing.window) return "";
    if (event.type == FocusIn) XTyping_Settle();  // SDL's own context has just taken it
    // A key that is held with one of these is a command.
    if (event.type != KeyPress || (event.xkey.state & (ControlMask | Mod1Mask | Mod4Mask))) return "";

    char text[64];
    KeySym key;
    Status status;
    const int length =
        SKL_XLIB(Xutf8LookupString)(g_typing.context, &event.xkey, text, sizeof text, &key, &status);
    return status == XLookupChars || status == XLookupBoth ? std::string(text, length) : "";
}

}  // namespace skl
