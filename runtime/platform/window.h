// The main window, the displays, the cursor and the clipboard. Main thread only.
//
// All of it also works without a real window, as in a headless run or a test: the window then only exists as
// its state, on an imaginary display of 1920 by 1080 pixels at 60 Hz.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace skl {

struct ScreenPoint {
    int x = 0;
    int y = 0;
    bool operator==(const ScreenPoint&) const = default;
};

struct ScreenSize {
    int width = 0;
    int height = 0;
    bool operator==(const ScreenSize&) const = default;
};

// The right and bottom edges lie outside.
struct ScreenRect {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;
    ScreenSize size() const { return {right - left, bottom - top}; }
    bool operator==(const ScreenRect&) const = default;
};

enum class WindowKind {
    None,       // no real window
    Offscreen,  // can be drawn to with OpenGL, but needs no display
    Desktop,
};

struct WindowSettings {
    WindowKind kind = WindowKind::None;
    std::string caption = "";
    ScreenSize size{640, 480};
    int display = 0;
    bool fullscreen = false;
    bool border = true;
    bool resizable = false;
    bool caption_locked = false;  // only a forced Window_SetCaption changes the caption
    bool wallpaper = false;       // covers its display, stays where it is and never captures the mouse
};

// A real window is made fit for an OpenGL 3.3 core context. Throws std::runtime_error when there can be none.
void Window_Create(const WindowSettings& settings);
// Also forgets all that was set.
void Window_Destroy();

bool Window_IsReal();
// The system's own handle, or null.
void* Window_Handle();

// The window has the input focus. One that is not on a desktop always has.
bool Window_IsActive();
// Hidden or minimised.
bool Window_IsOccluded();
// Mouse events and gestures run only while this is true.
inline bool Window_Visible = true;
void Win32_BringWindowToFront();

int Window_GetClientWidth();
int Window_GetClientHeight();
int Window_GetX();
int Window_GetY();

// A change of size or mode reaches the real window at once, but the desktop may take some frames to carry it
// out. The frame loop therefore counts this down before the device is fitted to the window. Resizing by the
// user starts it too.
int& Window_DisplayChangeCountdown();

// Full screen covers the display in its desktop mode. A size that is set meanwhile waits for the return. A
// wallpaper and a maximised window keep theirs.
bool Window_IsFullscreen();
void Window_SetFullscreen(bool full);
void Window_SetSize(int width, int height);
std::optional<ScreenSize> Window_GetRequestedSize();
void Window_ForgetRequestedSize();

void Window_SetPosition(int x, int y);
void Window_SetRectangle(int x, int y, int width, int height);
// Both keep the window, or at least its title bar, in the work area; one without a border may cover the
// panels.
void Window_Center();
void Window_KeepOnMonitor();

// Limits of the client size; 0 or less is none.
void Window_SetMinWidth(int size);
void Window_SetMaxWidth(int size);
void Window_SetMinHeight(int size);
void Window_SetMaxHeight(int size);

bool Window_HasBorder();
void Window_SetShowBorder(bool show);
const std::string& Window_GetCaption();
void Window_SetCaption(const std::string& text, bool force);

// The 24-bit colour that the window is cleared with.
uint32_t Window_GetColour();
void Window_SetColour(uint32_t colour);

// -2 to -22 are the system's other cursors.
inline constexpr int kCursorDefault = 0;
inline constexpr int kCursorNone = -1;
int Window_GetCursor();
void Window_SetCursor(int cursor);

// In the client area. The mouse is moved only while the window is active.
int Window_GetMouseX();
int Window_GetMouseY();
void Window_SetMousePos(int x, int y);

// On the desktop.
ScreenPoint Display_GetMouse();
int Display_GetMouseX();
int Display_GetMouseY();
void Display_SetMousePos(int x, int y);

// All displays, in the system's order, and the one that shows the window.
std::vector<ScreenRect> Display_List();
ScreenRect Display_GetBounds();
// The part of it that the desktop's panels leave free.
ScreenRect Display_GetWorkArea();
// 0 when it cannot be read.
float Display_GetFrequency();
float Display_GetDPIX();
float Display_GetDPIY();

// Eight numbers a display: the part of the rectangle that lies on it, or zeros, then the display's own edges.
std::vector<double> Window_GetVisibleRects(double x1, double y1, double x2, double y2);

bool Clipboard_HasText();
std::string Clipboard_GetText();
void Clipboard_SetText(const std::string& text);

}  // namespace skl
