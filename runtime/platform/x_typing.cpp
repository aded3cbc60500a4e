#include "runtime/platform/x_typing.h"

#include <SDL.h>

#include <clocale>

// These must come last.
#include <SDL_syswm.h>
#include <X11/keysym.h>

#include "runtime/platform/xlib.h"

namespace skl {
namespace {

struct XTyping {
    Display* display = nullptr;
    XIM composer = nullptr;
    XIC context = nullptr;
} g_typing;

// The table of dead keys depends on the user's locale, which the game itself does not take on.
XIM open_composer(Display* display) {
    const std::string before = std::setlocale(LC_CTYPE, nullptr);
    std::setlocale(LC_CTYPE, "");
    SKL_XLIB(XSetLocaleModifiers)("@im=none");
    const XIM composer = SKL_XLIB(XOpenIM)(display, nullptr, nullptr, nullptr);
    std::setlocale(LC_CTYPE, before.c_str());
    return composer;
}

// Of a key that stands for one, whatever is held with it.
std::string control_character(KeySym key) {
    switch (key) {
        case XK_BackSpace: return "\b";
        case XK_Tab:
        case XK_ISO_Left_Tab: return "\t";
        case XK_Return:
        case XK_KP_Enter: return "\r";
        case XK_Escape: return "\x1B";
        default: return "";
    }
}

std::string text_of(XKeyEvent& event) {
    char text[64];
    KeySym key = NoSymbol;
    Status status;
    const int length =
        SKL_XLIB(Xutf8LookupString)(g_typing.context, &event, text, sizeof text, &key, &status);
    constexpr unsigned kCommands = ControlMask | Mod1Mask | Mod4Mask;  // the others are Alt and Super
    const bool types = (status == XLookupChars || status == XLookupBoth) && !(event.state & kCommands) &&
                       static_cast<unsigned char>(text[0]) >= ' ' && text[0] != '\x7F';
    return types ? std::string(text, length) : control_character(key);
}

}  // namespace

void XTyping_Open(SDL_Window* window) {
    XTyping_Close();
    SDL_SysWMinfo info{};
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return;
    g_typing.display = SKL_XLIB(XOpenDisplay)(SKL_XLIB(XDisplayString)(info.info.x11.display));
    if (!g_typing.display) return;
    g_typing.composer = open_composer(g_typing.display);
    if (!g_typing.composer) return XTyping_Close();
    g_typing.context =
        SKL_XLIB(XCreateIC)(g_typing.composer, XNInputStyle, XIMPreeditNothing | XIMStatusNothing,
                            XNClientWindow, info.info.x11.window, nullptr);
    if (!g_typing.context) return XTyping_Close();
    SKL_XLIB(XSetICFocus)(g_typing.context);
    SKL_XLIB(XSelectInput)(g_typing.display, info.info.x11.window, KeyPressMask);
    SKL_XLIB(XFlush)(g_typing.display);
}

void XTyping_Close() {
    if (g_typing.context) SKL_XLIB(XDestroyIC)(g_typing.context);
    if (g_typing.composer) SKL_XLIB(XCloseIM)(g_typing.composer);
    if (g_typing.display) SKL_XLIB(XCloseDisplay)(g_typing.display);
    g_typing = {};
}

bool XTyping_IsInUse() { return g_typing.context && !SDL_IsTextInputActive(); }

std::string XTyping_TakeText() {
    std::string typed;
    while (g_typing.context && SKL_XLIB(XPending)(g_typing.display) > 0) {
        XEvent event;
        SKL_XLIB(XNextEvent)(g_typing.display, &event);
        if (SKL_XLIB(XFilterEvent)(&event, None)) continue;
        if (event.type == MappingNotify) SKL_XLIB(XRefreshKeyboardMapping)(&event.xmapping);
        if (event.type == KeyPress) typed += text_of(event.xkey);
    }
    return XTyping_IsInUse() ? typed : "";
}

}  // namespace skl
