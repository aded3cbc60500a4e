// What surrounds the window: the displays and the clipboard, with stand-ins for a run without a desktop.
#include <SDL.h>

#include <algorithm>

#include "runtime/platform/sdl_window.h"
#include "runtime/platform/window.h"

namespace skl {
namespace {

constexpr ScreenRect kImaginaryDisplay{0, 0, 1920, 1080};
constexpr float kImaginaryFrequency = 60;
constexpr float kUsualDpi = 96;

std::string g_private_clipboard;

// Negative without a desktop.
int window_display() {
    SDL_Window* window = Window_GetSDLOnDesktop();
    return window ? SDL_GetWindowDisplayIndex(window) : -1;
}

ScreenRect bounds_of(int display, decltype(SDL_GetDisplayBounds)* get_bounds = SDL_GetDisplayBounds) {
    SDL_Rect rect;
    if (display < 0 || get_bounds(display, &rect) != 0) return kImaginaryDisplay;
    return {rect.x, rect.y, rect.x + rect.w, rect.y + rect.h};
}

float dpi(bool vertical) {
    const int display = window_display();
    float dots[2] = {};
    if (display >= 0) SDL_GetDisplayDPI(display, nullptr, &dots[0], &dots[1]);
    return dots[vertical] > 0 ? dots[vertical] : kUsualDpi;
}

}  // namespace

std::vector<ScreenRect> Display_List() {
    if (!Window_GetSDLOnDesktop()) return {kImaginaryDisplay};
    std::vector<ScreenRect> displays;
    for (int display = 0; display < SDL_GetNumVideoDisplays(); ++display)
        displays.push_back(bounds_of(display));
    return displays;
}

ScreenRect Display_GetBounds() { return bounds_of(window_display()); }
ScreenRect Display_GetWorkArea() { return bounds_of(window_display(), SDL_GetDisplayUsableBounds); }

float Display_GetFrequency() {
    const int display = window_display();
    if (display < 0) return kImaginaryFrequency;
    SDL_DisplayMode mode;
    return SDL_GetCurrentDisplayMode(display, &mode) == 0 ? static_cast<float>(mode.refresh_rate) : 0;
}

float Display_GetDPIX() { return dpi(false); }
float Display_GetDPIY() { return dpi(true); }

std::vector<double> Window_GetVisibleRects(double x1, double y1, double x2, double y2) {
    std::vector<double> numbers;
    for (const ScreenRect& display : Display_List()) {
        const double left = display.left;
        const double top = display.top;
        const double right = display.right;
        const double bottom = display.bottom;
        if (x2 > left && x1 < right && y2 > top && y1 < bottom) {
            numbers.insert(numbers.end(), {std::max(x1, left), std::max(y1, top), std::min(x2, right),
                                           std::min(y2, bottom)});
        } else {
            numbers.insert(numbers.end(), 4, 0.0);
        }
        numbers.insert(numbers.end(), {left, top, right, bottom});
    }
    return numbers;
}

bool Clipboard_HasText() { return !Clipboard_GetText().empty(); }

std::string Clipboard_GetText() {
    if (!Window_GetSDLOnDesktop()) return g_private_clipboard;
    char* contents = SDL_GetClipboardText();
    const std::string text = contents ? contents : "";
    SDL_free(contents);
    return text;
}

void Clipboard_SetText(const std::string& text) {
    if (Window_GetSDLOnDesktop()) {
        SDL_SetClipboardText(text.c_str());
    } else {
        g_private_clipboard = text;
    }
}

}  // namespace skl
