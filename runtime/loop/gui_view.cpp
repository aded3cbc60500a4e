#include "runtime/loop/gui_view.h"

#include <cmath>

#include "runtime/graphics/display.h"
#include "runtime/graphics/surface.h"
#include "runtime/graphics/transforms.h"

namespace skl {
namespace {

GuiState g_gui;

// A GUI coordinate times the scale, plus the offset, is a distance in pixels from the window's centre.
struct Axis {
    float half_window;
    float scale;
    float offset;

    float from_window(float position) const { return (position - half_window - offset) / scale; }
};

Axis fitted_axis(int window, int shown, int gui_size) {
    const auto size = static_cast<float>(shown);
    return {static_cast<float>(window) / 2, size / static_cast<float>(gui_size), -size / 2};
}

Axis maximised_axis(int window, float scale, std::optional<float> offset) {
    const float half_window = static_cast<float>(window) / 2;
    return {half_window, scale, offset.value_or(0) - std::floor(half_window)};
}

struct GuiView {
    Axis x, y;
};

GuiView Draw_BuildGUIView() {
    const PixelSize window{Graphics_GetWindowWidth(), Graphics_GetWindowHeight()};
    if (g_gui.maximised) {
        return {maximised_axis(window.width, g_gui.xscale, g_gui.xoffset),
                maximised_axis(window.height, g_gui.yscale, g_gui.yoffset)};
    }
    const ApplicationSurface& surface = GR_Surface_Application();
    const PixelSize natural =
        surface.id == kNoApplicationSurface ? window : PixelSize{surface.width, surface.height};
    const PixelRect shown = Graphics_GetAppSurfaceRect();
    return {fitted_axis(window.width, shown.width, g_gui.width >= 0 ? g_gui.width : natural.width),
            fitted_axis(window.height, shown.height, g_gui.height >= 0 ? g_gui.height : natural.height)};
}

void load_view_matrix(const GuiView& view) {
    Graphics_SetMatrix(MatrixType::View, {view.x.scale, 0, 0, 0,  //
                                          0, view.y.scale, 0, 0,  //
                                          0, 0, 1, 0,             //
                                          view.x.offset, view.y.offset, kMaxDrawDepth, 1});
}

}  // namespace

GuiState& Gui_State() { return g_gui; }

void Gui_SetSize(int width, int height) {
    g_gui.width = width;
    g_gui.height = height;
    g_gui.maximised = false;
    if (g_gui.drawing) Draw_ApplyGUIView();
}

void Gui_Maximise(float xscale, float yscale, std::optional<float> xoffset, std::optional<float> yoffset) {
    g_gui.maximised = true;
    g_gui.xscale = xscale;
    g_gui.yscale = yscale;
    g_gui.xoffset = xoffset;
    g_gui.yoffset = yoffset;
    if (g_gui.drawing) Draw_ApplyGUIView();
}

RectF Gui_VisibleArea() {
    const auto [x, y] = Draw_BuildGUIView();
    return {std::floor(x.from_window(0)), std::floor(y.from_window(0)),
            std::ceil(x.from_window(2 * x.half_window)), std::ceil(y.from_window(2 * y.half_window))};
}

void Draw_ApplyGUIView() {
    load_view_matrix(Draw_BuildGUIView());
    g_View.bounds = Gui_VisibleArea();
    Graphics_MarkViewChanged();
}

void Draw_ResetGUIView() {
    const int width = Graphics_GetWindowWidth();
    const int height = Graphics_GetWindowHeight();
    Graphics_SetViewport({0, 0, width, height});
    Graphics_SetMatrix(MatrixType::Projection,
                       Graphics_OrthoProjection(static_cast<float>(width), static_cast<float>(height)));
    Draw_ApplyGUIView();
}

void Draw_ApplyWindowView() {
    const int width = Graphics_GetWindowWidth();
    const int height = Graphics_GetWindowHeight();
    load_view_matrix({fitted_axis(width, width, width), fitted_axis(height, height, height)});
}

Point Graphics_WindowToGUI(float x, float y) {
    const GuiView view = Draw_BuildGUIView();
    return {view.x.from_window(x), view.y.from_window(y)};
}

}  // namespace skl
