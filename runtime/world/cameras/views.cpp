#include "runtime/world/cameras/views.h"

#include <algorithm>

#include "runtime/base/numeric.h"
#include "runtime/data/game_data.h"
#include "runtime/graphics/display.h"
#include "runtime/graphics/surface.h"
#include "runtime/graphics/transforms.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

constexpr int kSmallestScreen = 8;

ViewPorts g_ports;

// Doubles, since scripts may give a port any position and size.
struct Extent {
    double left = 999999, top = 999999, right = -999999, bottom = -999999;
};

Extent extent_of_ports(const CRoom& room) {
    Extent extent;
    for (const RoomView& view : room.views) {
        if (!view.visible) continue;
        const double x = view.port_x, y = view.port_y;
        extent = {std::min(extent.left, x), std::min(extent.top, y),
                  std::max(extent.right, x + view.port_width), std::max(extent.bottom, y + view.port_height)};
    }
    return extent;
}

void follow(int index, RoomView& view) {
    if (!Data_LayerMode()) {
        ViewArea area = View_Area(view);
        Camera_Follow(area, View_FollowRule(view));
        view.x = area.x;
        view.y = area.y;
    } else if (CCamera* camera = Camera_Get(view.camera_id)) {
        const ScopedValue current(g_World.globals.view_current, index);
        Camera_Update(*camera);
    }
}

struct Position {
    double x, y;
};

// The matrices are only single precision: 99.9999 is meant to be 100.
ScreenPoint pixel_at(Position position) {
    constexpr double kSlack = 0.01;
    return {floor_to_int(position.x + kSlack), floor_to_int(position.y + kSlack)};
}

// Between the window and a space of this size that fills the application surface.
class WindowMapping {
public:
    WindowMapping(double width, double height) : size_{width, height} {}

    static WindowMapping of_ports() {
        const ApplicationSurface& surface = GR_Surface_Application();
        return {surface.width / double{g_ports.port_scale_x}, surface.height / double{g_ports.port_scale_y}};
    }

    Position from_window(double x, double y) const {
        return {(x - shown_.x) * size_.x / shown_.width, (y - shown_.y) * size_.y / shown_.height};
    }
    Position to_window(Position point) const {
        return {shown_.x + point.x * shown_.width / size_.x, shown_.y + point.y * shown_.height / size_.y};
    }

private:
    Position size_;
    PixelRect shown_ = Graphics_GetAppSurfaceRect();
};

const RoomView* recorded_view(int index) {
    return index >= 0 && index < kViewMappingCount && g_ports.mappings[index] ? &*g_ports.mappings[index]
                                                                              : nullptr;
}

// Its camera's, or else those that show its own area.
CameraView matrices_of(const RoomView& view) {
    if (CCamera* camera = Data_LayerMode() ? Camera_Get(view.camera_id) : nullptr) {
        Camera_RebuildIfDirty(*camera);
        return *camera;
    }
    CCamera stand_in;
    static_cast<ViewArea&>(stand_in) = View_Area(view);
    Camera_RebuildMatrices(stand_in);
    return stand_in;
}

Vector3 project(const Matrix& matrix, double x, double y, float z) {
    const Vector4 point = Matrix_Transform(matrix, {static_cast<float>(x), static_cast<float>(y), z, 1});
    return {point[0] / point[3], point[1] / point[3], point[2] / point[3]};
}

// The topmost of those whose port is nearest, or -1.
int nearest_view(Position point) {
    int nearest = -1;
    double least = 0;
    for (int index = kViewMappingCount - 1; index >= 0; --index) {
        const RoomView* view = recorded_view(index);
        if (!view) continue;
        const double left = view->port_x, top = view->port_y;
        const double right = left + view->port_width, bottom = top + view->port_height;
        const double distance = std::hypot(std::max({left - point.x, point.x - right, 0.0}),
                                           std::max({top - point.y, point.y - bottom, 0.0}));
        if (nearest >= 0 && distance >= least) continue;
        nearest = index;
        least = distance;
    }
    return nearest;
}

}  // namespace

ViewPorts& Views_State() { return g_ports; }

RoomView* Room_View(int index) {
    return g_World.room ? &g_World.room->views[index >= 0 && index < kViewCount ? index : 0] : nullptr;
}

ViewArea View_Area(const RoomView& view) { return {view.x, view.y, view.width, view.height, view.angle}; }

FollowRule View_FollowRule(const RoomView& view) {
    return {static_cast<float>(view.speed_x), static_cast<float>(view.speed_y),
            static_cast<float>(view.border_x), static_cast<float>(view.border_y), view.target};
}

void Views_Update() {
    CRoom* room = g_World.room;
    if (!room) return;
    for (int index = 0; index < kViewCount; ++index) {
        if (room->views_enabled && room->views[index].visible) follow(index, room->views[index]);
    }
    for (int index = 0; index < kViewCount; ++index) {
        Window_ClearViewMapping(index);
        if (room->views_enabled && room->views[index].visible)
            Window_RecordViewMapping(index, room->views[index]);
    }
    const Extent ports = extent_of_ports(*room);
    const ApplicationSurface& surface = GR_Surface_Application();
    g_ports.port_scale_x =
        room->views_enabled ? static_cast<float>(surface.width / (ports.right - ports.left)) : 1;
    g_ports.port_scale_y =
        room->views_enabled ? static_cast<float>(surface.height / (ports.bottom - ports.top)) : 1;
}

void Room_UpdateScreenSize() {
    const CRoom* room = g_World.room;
    if (!room) return;
    PixelSize size{room->width, room->height};
    if (room->views_enabled) {
        const Extent ports = extent_of_ports(*room);
        size = {std::max(kSmallestScreen, to_int(ports.right)),
                std::max(kSmallestScreen, to_int(ports.bottom))};
    }
    size = {std::min(size.width, Display_GetWidth()), std::min(size.height, Display_GetHeight())};
    const ApplicationSurface& surface = GR_Surface_Application();
    if (size != PixelSize{surface.width, surface.height}) Graphics_SetScreenSize(size.width, size.height);
}

void Window_RecordViewMapping(int index, const RoomView& view) {
    if (index >= 0 && index < kViewMappingCount) g_ports.mappings[index] = view;
}

void Window_ClearViewMapping(int index) {
    if (recorded_view(index)) g_ports.mappings[index].reset();
}

int Graphics_ViewAtWindowPoint(int x, int y) {
    const Position point = WindowMapping::of_ports().from_window(x, y);
    for (int index = kViewMappingCount - 1; index >= 0; --index) {
        const RoomView* view = recorded_view(index);
        if (!view) continue;
        const Position inside{point.x - view->port_x, point.y - view->port_y};
        if (inside.x >= 0 && inside.x < view->port_width && inside.y >= 0 && inside.y < view->port_height)
            return index;
    }
    return -1;
}

ScreenPoint Graphics_WindowToRoom(int x, int y) {
    int view = Graphics_ViewAtWindowPoint(x, y);
    if (view < 0) view = nearest_view(WindowMapping::of_ports().from_window(x, y));
    if (view >= 0) return Graphics_WindowToRoomInView(view, x, y);
    if (!g_World.room) return {x, y};
    return pixel_at(WindowMapping(g_World.room->width, g_World.room->height).from_window(x, y));
}

ScreenPoint Graphics_WindowToRoomInView(int index, int x, int y) {
    const RoomView* view = recorded_view(index);
    if (!view) return {x, y};
    const Position point = WindowMapping::of_ports().from_window(x, y);
    const double clip_x = (point.x - view->port_x) / view->port_width * 2 - 1;
    const double clip_y = (point.y - view->port_y) / view->port_height * 2 - 1;

    // Where the ray through that point meets the plane z = 0.
    const Matrix unproject = matrices_of(*view).inverse_view_projection;
    const Vector3 near = project(unproject, clip_x, clip_y, 0);
    const Vector3 far = project(unproject, clip_x, clip_y, 1);
    const double along = near.z == far.z ? 0 : near.z / double{near.z - far.z};
    return pixel_at({near.x + (far.x - near.x) * along, near.y + (far.y - near.y) * along});
}

ScreenPoint Graphics_RoomToWindowInView(int index, float x, float y) {
    const RoomView* view = recorded_view(index);
    if (!view) return {round_to_int(x), round_to_int(y)};
    const Vector3 clip = project(matrices_of(*view).view_projection, x, y, 0);
    return pixel_at(
        WindowMapping::of_ports().to_window({view->port_x + (clip.x + 1.0) / 2 * view->port_width,
                                             view->port_y + (clip.y + 1.0) / 2 * view->port_height}));
}

ScreenPoint Graphics_RoomToTarget(float x, float y) {
    const Vector3 clip = project(
        Matrix_Multiply(Graphics_GetMatrix(MatrixType::View), Graphics_GetMatrix(MatrixType::Projection)), x,
        y, 0);
    const PixelRect& port = g_View.viewport;
    return pixel_at({port.x + (1.0 + clip.x) / 2 * port.width, port.y + (1.0 - clip.y) / 2 * port.height});
}

int IO_GetMouseRoomX(int device) {
    return Graphics_WindowToRoom(IO_GetMouseWindowX(device), IO_GetMouseWindowY(device)).x;
}

int IO_GetMouseRoomY(int device) {
    return Graphics_WindowToRoom(IO_GetMouseWindowX(device), IO_GetMouseWindowY(device)).y;
}

}  // namespace skl
