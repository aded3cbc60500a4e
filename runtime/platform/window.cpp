// The main window. Its state is the truth that the game reads; a real window, when there is one, is told of
// each change and reports back those that the user or the desktop makes.
#include "runtime/platform/window.h"

#include <SDL.h>

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "runtime/platform/sdl_window.h"
#include "runtime/platform/text_input.h"
#include "runtime/platform/x_typing.h"

namespace skl {
namespace {

constexpr int kDisplayChangeFrames = 10;
constexpr int kLargestSide = 16384;
constexpr uint32_t kColourMask = 0xFFFFFF;

struct WindowState {
    WindowSettings settings;  // kept up to date; its size is that of the client area
    ScreenPoint position;
    ScreenSize windowed_size;
    std::optional<ScreenSize> requested_size;
    std::optional<ScreenSize> server_size;  // what the display server has told since the last request
    ScreenSize min_size;
    ScreenSize max_size;
    int countdown = 0;
    uint32_t colour = 0;
    int cursor = kCursorDefault;
    bool active = true;
    SDL_Window* window = nullptr;
    SDL_Cursor* cursor_shape = nullptr;
} g_window;

int g_visible_cursors = 0;

bool on_desktop() { return g_window.window && g_window.settings.kind == WindowKind::Desktop; }

// The user has it fill the screen, and no request of the game's changes that.
bool is_maximised() { return on_desktop() && (SDL_GetWindowFlags(g_window.window) & SDL_WINDOW_MAXIMIZED); }
bool is_pinned() { return g_window.settings.fullscreen || g_window.settings.wallpaper || is_maximised(); }

void start_video(WindowKind kind) {
    SDL_SetHint(SDL_HINT_VIDEO_MINIMIZE_ON_FOCUS_LOSS, "0");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_AUTO_CAPTURE, g_window.settings.wallpaper ? "0" : "1");
    if (kind == WindowKind::Offscreen) {
        SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
    }
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw std::runtime_error(SDL_GetError());
    TextInput_Settle();

    // Without a display SDL falls back on a driver that shows nothing, where a game would run unseen.
    const bool asked_for = SDL_GetHint(SDL_HINT_VIDEODRIVER) != nullptr;
    if (!Video_HasDesktop() && !asked_for) {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        throw std::runtime_error("there is no display");
    }
}

void open_real_window() {
    WindowSettings& settings = g_window.settings;
    start_video(settings.kind);
    if (!Video_HasDesktop()) settings.kind = WindowKind::Offscreen;
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);

    Uint32 flags = SDL_WINDOW_OPENGL;
    if (settings.resizable) flags |= SDL_WINDOW_RESIZABLE;
    if (!settings.border) flags |= SDL_WINDOW_BORDERLESS;
    if (settings.wallpaper) flags |= SDL_WINDOW_SKIP_TASKBAR;
    const bool known_display = settings.display >= 0 && settings.display < SDL_GetNumVideoDisplays();
    const int centre = SDL_WINDOWPOS_CENTERED_DISPLAY(known_display ? settings.display : 0);
    g_window.window = SDL_CreateWindow(settings.caption.c_str(), centre, centre, settings.size.width,
                                       settings.size.height, flags);
    if (!g_window.window) {
        const std::runtime_error error(SDL_GetError());
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        throw error;
    }
    SDL_GetWindowPosition(g_window.window, &g_window.position.x, &g_window.position.y);
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);  // for Window_OnSystemEvent and Window_IsLost
    XTyping_Open(g_window.window);
}

int within_limits(int size, int least, int most) {
    return std::min(std::max(size, least), most > 0 ? std::min(most, kLargestSide) : kLargestSide);
}

ScreenSize within_limits(ScreenSize size) {
    return {within_limits(size.width, g_window.min_size.width, g_window.max_size.width),
            within_limits(size.height, g_window.min_size.height, g_window.max_size.height)};
}

void resize(ScreenSize size) {
    g_window.settings.size = within_limits(size);
    g_window.server_size.reset();
    if (g_window.window)
        SDL_SetWindowSize(g_window.window, g_window.settings.size.width, g_window.settings.size.height);
}

void move(ScreenPoint position) {
    g_window.position = position;
    if (g_window.window) SDL_SetWindowPosition(g_window.window, position.x, position.y);
}

// Inside the work area with its frame; one that is too large for that keeps at least its title bar there.
// Without a frame it may be meant to cover the panels too.
void place_within_reach(ScreenPoint position) {
    const bool framed = g_window.settings.border;
    const ScreenRect area = framed ? Display_GetWorkArea() : Display_GetBounds();
    const ScreenRect frame = framed && on_desktop() ? Window_GetFrameWidths(g_window.window) : ScreenRect{};
    const auto [width, height] = g_window.settings.size;
    const ScreenPoint inside{
        std::max(area.left + frame.left, std::min(position.x, area.right - frame.right - width)),
        std::max(area.top + frame.top, std::min(position.y, area.bottom - frame.bottom - height))};
    if (inside != g_window.position) Window_SetPosition(inside.x, inside.y);
}

void set_limit(int& limit, int size) {
    limit = std::clamp(size, 0, kLargestSide);
    if (!g_window.window) return;
    // SDL refuses a minimum that is not below the maximum it knows.
    SDL_SetWindowMaximumSize(g_window.window, kLargestSide + 1, kLargestSide + 1);
    SDL_SetWindowMinimumSize(g_window.window, std::max(g_window.min_size.width, 1),
                             std::max(g_window.min_size.height, 1));
    SDL_SetWindowMaximumSize(g_window.window, within_limits(kLargestSide, 0, g_window.max_size.width),
                             within_limits(kLargestSide, 0, g_window.max_size.height));
}

void settle_cursor() {
    const bool hidden = g_window.cursor == kCursorNone && g_visible_cursors == 0;
    SDL_ShowCursor(hidden ? SDL_DISABLE : SDL_ENABLE);
}

SDL_SystemCursor system_cursor(int cursor) {
    switch (cursor) {
        case -3: return SDL_SYSTEM_CURSOR_CROSSHAIR;
        case -4: return SDL_SYSTEM_CURSOR_IBEAM;
        case -6: return SDL_SYSTEM_CURSOR_SIZENESW;
        case -7: return SDL_SYSTEM_CURSOR_SIZENS;
        case -8: return SDL_SYSTEM_CURSOR_SIZENWSE;
        case -9: return SDL_SYSTEM_CURSOR_SIZEWE;
        case -11: return SDL_SYSTEM_CURSOR_WAIT;
        case -13: return SDL_SYSTEM_CURSOR_NO;
        case -19: return SDL_SYSTEM_CURSOR_WAITARROW;
        case -21: return SDL_SYSTEM_CURSOR_HAND;
        case -22: return SDL_SYSTEM_CURSOR_SIZEALL;
        default: return SDL_SYSTEM_CURSOR_ARROW;
    }
}

}  // namespace

bool Video_HasDesktop() {
    const char* driver = SDL_GetCurrentVideoDriver();
    const std::string_view name = driver ? driver : "dummy";
    return name != "offscreen" && name != "dummy" && name != "evdev";
}

void Window_Create(const WindowSettings& settings) {
    Window_Destroy();
    g_window.settings = settings;
    g_window.settings.fullscreen = false;
    // A window of a fixed size gets no tile, which would be only a part of the display.
    if (settings.wallpaper) g_window.settings.border = g_window.settings.resizable = false;
    if (settings.kind != WindowKind::None) open_real_window();

    if (settings.wallpaper) {
        const ScreenRect display = Display_GetBounds();
        move({display.left, display.top});
        resize(display.size());
    } else if (settings.fullscreen) {
        Window_SetFullscreen(true);
        g_window.countdown = 0;  // it has never been anything else
    }
}

void Window_Destroy() {
    if (g_window.cursor_shape) SDL_FreeCursor(g_window.cursor_shape);
    if (g_window.window) {
        XTyping_Close();
        SDL_DestroyWindow(g_window.window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }
    g_window = {};
    Window_Visible = true;
}

SDL_Window* Window_GetSDL() { return g_window.window; }
SDL_Window* Window_GetSDLOnDesktop() { return on_desktop() ? g_window.window : nullptr; }

void Window_OnEvent(const SDL_WindowEvent& event) {
    if (!on_desktop()) return;
    switch (event.event) {
        case SDL_WINDOWEVENT_FOCUS_GAINED: g_window.active = true; break;
        case SDL_WINDOWEVENT_FOCUS_LOST: g_window.active = false; break;
        case SDL_WINDOWEVENT_MOVED:
            SDL_GetWindowPosition(g_window.window, &g_window.position.x, &g_window.position.y);
            break;
        case SDL_WINDOWEVENT_SIZE_CHANGED: {
            // The event may be older than the game's last request, so the window itself is asked.
            ScreenSize size;
            SDL_GetWindowSize(g_window.window, &size.width, &size.height);
            if (std::exchange(g_window.settings.size, size) == size || g_window.countdown > 0) break;
            // In full screen the picture has the display's size, whatever others the window takes before.
            if (g_window.settings.fullscreen) break;
            g_window.requested_size.reset();
            g_window.countdown = 1;
            break;
        }
        default: break;
    }
}

void Window_OnServerSize(ScreenSize size) { g_window.server_size = size; }

// SDL takes its requests for granted, but a window manager may refuse them, as one that tiles does.
void Window_SettleSize() {
    if (!on_desktop() || g_window.settings.fullscreen || g_window.countdown > 1 || !g_window.server_size)
        return;
    const ScreenSize real = *std::exchange(g_window.server_size, std::nullopt);
    ScreenSize believed;
    SDL_GetWindowSize(g_window.window, &believed.width, &believed.height);
    if (believed == real && g_window.requested_size.value_or(real) == real) return;
    if (believed != real) SDL_SetWindowSize(g_window.window, real.width, real.height);
    g_window.settings.size = real;
    g_window.requested_size.reset();
    g_window.countdown = 1;
}

bool Window_IsReal() { return g_window.window != nullptr; }
bool Window_IsActive() { return g_window.active; }

bool Window_IsOccluded() {
    return on_desktop() && (SDL_GetWindowFlags(g_window.window) & (SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED));
}

void Win32_BringWindowToFront() {
    if (!on_desktop()) return;
    SDL_ShowWindow(g_window.window);
    SDL_RaiseWindow(g_window.window);
}

int Window_GetClientWidth() { return g_window.settings.size.width; }
int Window_GetClientHeight() { return g_window.settings.size.height; }
int Window_GetX() { return g_window.position.x; }
int Window_GetY() { return g_window.position.y; }
int& Window_DisplayChangeCountdown() { return g_window.countdown; }
bool Window_IsFullscreen() { return g_window.settings.fullscreen; }

void Window_SetFullscreen(bool full) {
    if (std::exchange(g_window.settings.fullscreen, full) == full) return;
    g_window.countdown = kDisplayChangeFrames;
    if (full) g_window.windowed_size = g_window.settings.size;
    if (on_desktop()) SDL_SetWindowFullscreen(g_window.window, full ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    if (!full) {
        resize(g_window.requested_size.value_or(g_window.windowed_size));
        return;
    }
    g_window.settings.size = Display_GetBounds().size();
    if (g_window.window && !on_desktop())
        SDL_SetWindowSize(g_window.window, g_window.settings.size.width, g_window.settings.size.height);
}

void Window_SetSize(int width, int height) {
    if (width <= 0 || height <= 0 || g_window.settings.wallpaper || is_maximised()) return;
    g_window.requested_size = within_limits({width, height});
    if (g_window.requested_size == g_window.settings.size || g_window.settings.fullscreen) return;
    if (g_window.countdown != 1) g_window.countdown = kDisplayChangeFrames;
    resize(*g_window.requested_size);
}

std::optional<ScreenSize> Window_GetRequestedSize() { return g_window.requested_size; }
void Window_ForgetRequestedSize() { g_window.requested_size.reset(); }

void Window_SetPosition(int x, int y) {
    // Far beyond any desktop, yet safe to add sizes to.
    constexpr int kFarthest = 1 << 20;
    if (!is_pinned()) move({std::clamp(x, -kFarthest, kFarthest), std::clamp(y, -kFarthest, kFarthest)});
}

void Window_SetRectangle(int x, int y, int width, int height) {
    Window_SetPosition(x, y);
    Window_SetSize(width, height);
}

void Window_Center() {
    const ScreenRect display = Display_GetBounds();
    place_within_reach({(display.left + display.right - g_window.settings.size.width) / 2,
                        (display.top + display.bottom - g_window.settings.size.height) / 2});
}

void Window_KeepOnMonitor() { place_within_reach(g_window.position); }

void Window_SetMinWidth(int size) { set_limit(g_window.min_size.width, size); }
void Window_SetMaxWidth(int size) { set_limit(g_window.max_size.width, size); }
void Window_SetMinHeight(int size) { set_limit(g_window.min_size.height, size); }
void Window_SetMaxHeight(int size) { set_limit(g_window.max_size.height, size); }

bool Window_HasBorder() { return g_window.settings.border; }

void Window_SetShowBorder(bool show) {
    g_window.settings.border = show;
    if (g_window.window) SDL_SetWindowBordered(g_window.window, show ? SDL_TRUE : SDL_FALSE);
}

const std::string& Window_GetCaption() { return g_window.settings.caption; }

void Window_SetCaption(const std::string& text, bool force) {
    if (g_window.settings.caption_locked && !force) return;
    g_window.settings.caption = text;
    if (g_window.window) SDL_SetWindowTitle(g_window.window, text.c_str());
}

uint32_t Window_GetColour() { return g_window.colour; }
void Window_SetColour(uint32_t colour) { g_window.colour = colour & kColourMask; }

int Window_GetCursor() { return g_window.cursor; }

void Window_SetCursor(int cursor) {
    if (std::exchange(g_window.cursor, cursor) == cursor || !on_desktop()) return;
    settle_cursor();
    SDL_Cursor* before = std::exchange(g_window.cursor_shape, SDL_CreateSystemCursor(system_cursor(cursor)));
    SDL_SetCursor(g_window.cursor_shape);
    if (before) SDL_FreeCursor(before);
}

VisibleCursor::VisibleCursor() {
    ++g_visible_cursors;
    settle_cursor();
}

VisibleCursor::~VisibleCursor() {
    --g_visible_cursors;
    settle_cursor();
}

}  // namespace skl
