// The views of the current room: their update before each draw, and the mapping between window and room that
// the last update recorded.
#pragma once

#include <array>
#include <optional>

#include "runtime/platform/window.h"
#include "runtime/world/cameras/camera.h"
#include "runtime/world/rooms/room.h"

namespace skl {

inline constexpr int kViewMappingCount = 32;

struct ViewPorts {
    // Pixels of the application surface per unit of the views' ports.
    float port_scale_x = 1, port_scale_y = 1;
    std::array<std::optional<RoomView>, kViewMappingCount> mappings;
};
ViewPorts& Views_State();

// Of the current room, or null without one. Any index outside the views means view 0.
RoomView* Room_View(int index);

ViewArea View_Area(const RoomView& view);
FollowRule View_FollowRule(const RoomView& view);

// Lets the visible views follow their targets, and records them.
void Views_Update();

// Sets the size of the game's screen from the ports, or from the room when it has no views.
void Room_UpdateScreenSize();

void Window_RecordViewMapping(int index, const RoomView& view);
void Window_ClearViewMapping(int index);

// The topmost view whose port holds the point, or -1.
int Graphics_ViewAtWindowPoint(int x, int y);
// Through that view, or else the one that is nearest. Without views the room's scale counts, and without a
// room the point stays as it is.
ScreenPoint Graphics_WindowToRoom(int x, int y);
// These two leave the point as it is for a view that was not recorded.
ScreenPoint Graphics_WindowToRoomInView(int view, int x, int y);
ScreenPoint Graphics_RoomToWindowInView(int view, float x, float y);
// The pixel of what is being drawn into, through the view that is set up.
ScreenPoint Graphics_RoomToTarget(float x, float y);

int IO_GetMouseRoomX(int device);
int IO_GetMouseRoomY(int device);

}  // namespace skl
