#include "runtime/platform/x_typing.h"

#include <SDL.h>

#include <clocale>
#include <utility>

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
    Window window = None;
    Time sdl_time = 0;  // of the last key that SDL has told of
    bool sdl_told = false;
    Time put_off = 0;  // of a key that was too early for the last call
} g_typing;

// One that came after SDL had looked waits for the next call, so that a key and its text share a frame. But
// not for longer, since SDL keeps some keys to itself.
bool put_off_if_early(const XEvent& event) {
    if (event.type != KeyPress || static_cast<int32_t>(event.xkey.time - g_typing.sdl_time) <= 0)
        return false;
    return std::exchange(g_typing.put_off, event.xkey.time) != event.xkey.time;
}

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
    g_typing.window = info.info.x11.window;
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

void XTyping_OnSystemEvent(const SDL_SysWMmsg& message) {
    const XEvent& event = message.msg.x11.event;
    if (!g_typing.context || event.type != KeyPress || event.xkey.window != g_typing.window) return;
    g_typing.sdl_time = event.xkey.time;
    g_typing.sdl_told = true;
}

std::string XTyping_TakeText() {
    std::string typed;
    // After a round trip, all keys that SDL has told of are here too.
    if (std::exchange(g_typing.sdl_told, false)) SKL_XLIB(XSync)(g_typing.display, False);
    while (g_typing.context && SKL_XLIB(XPending)(g_typing.display) > 0) {
        XEvent event;
        SKL_XLIB(XPeekEvent)(g_typing.display, &event);
        if (put_off_if_early(event)) break;
        SKL_XLIB(XNextEvent)(g_typing.display, &event);
        if (SKL_XLIB(XFilterEvent)(&event, None)) continue;
        if (event.type == MappingNotify) SKL_XLIB(XRefreshKeyboardMapping)(&event.xmapping);
        if (event.type == KeyPress) typed += text_of(event.xkey);
    }
    return XTyping_IsInUse() ? typed : "";
}

}  // namespace skl
