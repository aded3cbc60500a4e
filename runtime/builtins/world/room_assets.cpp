// The room templates. A change shows when the room is next made from its template.
#include "runtime/core/calls/builtin.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"
#include "runtime/world/rooms/room_table.h"

namespace skl {
namespace {

CRoom* room_argument(const Args& args) { return Room_Get(args.int32(0)); }

// For the arguments (room, view).
RoomView* view_argument(const Args& args) {
    CRoom* room = room_argument(args);
    const int index = args.int32(1);
    return room && index >= 0 && index < kViewCount ? &room->views[index] : nullptr;
}

}  // namespace

SKL_BUILTIN(room_exists, 1) { result = Room_Exists(args.int32(0)); }
SKL_BUILTIN(room_get_name, 1) { result = Room_GetName(args.int32(0)); }
SKL_BUILTIN(room_add, 0) { result = Room_Add(); }
SKL_BUILTIN(room_duplicate, 1) { result = Room_Duplicate(args.int32(0)); }

SKL_BUILTIN(room_assign, 2) {
    if (!Room_Assign(args.int32(0), args.int32(1))) Error_Raise("Error assigning a room.");
}

SKL_BUILTIN(room_set_width, 2) {
    if (CRoom* room = room_argument(args)) room->width = args.int32(1);
}

SKL_BUILTIN(room_set_height, 2) {
    if (CRoom* room = room_argument(args)) room->height = args.int32(1);
}

SKL_BUILTIN(room_set_caption, 2) {
    if (CRoom* room = room_argument(args)) room->caption = args.string(1);
}

SKL_BUILTIN(room_set_persistent, 2) {
    if (CRoom* room = room_argument(args)) room->persistent = args.boolean(1);
}

SKL_BUILTIN(room_set_background_colour, 3) {
    CRoom* room = room_argument(args);
    if (!room) return;
    room->background_colour = args.uint32(1);
    room->show_background_colour = args.boolean_or(2, room->show_background_colour);
}

SKL_BUILTIN(room_set_view_enabled, 2) {
    if (CRoom* room = room_argument(args)) room->views_enabled = args.boolean(1);
}

SKL_BUILTIN(room_set_viewport, 7) {
    RoomView* view = view_argument(args);
    if (!view) return;
    view->visible = args.boolean(2);
    view->port_x = args.int32(3);
    view->port_y = args.int32(4);
    view->port_width = args.int32(5);
    view->port_height = args.int32(6);
}

SKL_BUILTIN(room_get_viewport, 2) {
    const RoomView* view = view_argument(args);
    result = view ? RValue_MakeArray(
                        {view->visible, view->port_x, view->port_y, view->port_width, view->port_height})
                  : RValue(-1);
}

SKL_BUILTIN(room_set_camera, 3) {
    if (RoomView* view = view_argument(args)) view->camera_id = args.int32(2);
}

SKL_BUILTIN(room_get_camera, 2) {
    const RoomView* view = view_argument(args);
    result = view ? view->camera_id : -1;
}

SKL_BUILTIN(room_instance_add, 4) {
    CRoom* room = room_argument(args);
    result = room ? RValue::ref(room->AddInstanceData(args.float32(1), args.float32(2), args.int32(3)))
                  : RValue(-1);
}

SKL_BUILTIN(room_instance_clear, 1) {
    if (CRoom* room = room_argument(args)) room->ClearInstanceData();
}

}  // namespace skl
