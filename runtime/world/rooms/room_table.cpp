#include "runtime/world/rooms/room_table.h"

#include "runtime/base/text.h"
#include "runtime/core/collector/gc.h"
#include "runtime/data/game_data.h"
#include "runtime/world/cameras/camera.h"
#include "runtime/world/cameras/views.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

RoomTable g_rooms;
const RootProvider g_roots([](Tracer& tracer) { g_rooms.Trace(tracer); });

// A template keeps its cameras when a room ends.
void copy_template(CRoom& room, const CRoom& source) {
    room.CopyFrom(source, false);
    for (const RoomView& view : room.views) {
        CCamera* camera = Camera_Get(view.camera_id);
        if (!camera) continue;
        camera->room_view = false;
        camera->of_template = true;
    }
}

bool is_camera_of(const CRoom* room, int camera) {
    return room && std::ranges::count(room->views, camera, &RoomView::camera_id) > 0;
}

bool is_in_a_view(int camera) {
    for (int index = 0; index < Room_GetCount(); ++index) {
        if (is_camera_of(Room_Get(index), camera)) return true;
    }
    return std::ranges::any_of(g_rooms.live,
                               [&](const auto& room) { return is_camera_of(room.get(), camera); });
}

// With the cameras that were made for it. Those that scripts have given it are theirs.
void clear_template(CRoom& room) {
    const std::array views = room.views;
    room.Clear();
    for (const RoomView& view : views) {
        const CCamera* camera = Camera_Get(view.camera_id);
        if (camera && camera->of_template && !is_in_a_view(view.camera_id)) Camera_Destroy(view.camera_id);
    }
}

}  // namespace

void RoomTable::Trace(Tracer& tracer) const {
    for (int index = 0; index < templates.count(); ++index) {
        if (const CRoom* room = templates.get(index)) room->Trace(tracer);
    }
    for (const std::unique_ptr<CRoom>& room : live) {
        if (room) room->Trace(tracer);
    }
    for (const CarriedInstance& entry : carried) tracer.mark(entry.instance);
}

RoomTable& Room_Table() { return g_rooms; }

void Room_FreeAll() {
    g_World.room = nullptr;
    g_World.room_index = -1;
    for (const std::unique_ptr<CRoom>& room : g_rooms.live) {
        if (room) room->Clear();
    }
    g_rooms = {};
    Camera_FreeAll();
    Layer_State() = {};
    Views_State() = {};
}

void Room_Init() {
    Room_FreeAll();
    Camera_CreateDefault();
}

void Room_Load(const Chunk& chunk) {
    g_rooms.templates.load(chunk.body);
    // The game may add the later ones before it goes there.
    const int first = Room_GetFirst();
    if (!g_rooms.order.empty() && (first < 0 || first >= Room_GetCount()))
        throw ReadError(format("the room order begins with room %d, which does not exist", first));
    CameraManager& cameras = Camera_Manager();
    cameras.reuse_start = std::max(cameras.last_created, 0);
}

void Room_LoadOrder() {
    g_rooms.order = g_GameData.header.room_order;
    Room_SetLastInstanceId(g_GameData.header.last_instance_id);
    Room_SetLastTileId(g_GameData.header.last_tile_id);
}

void Room_SetLastInstanceId(int id) { g_rooms.last_instance_id = id; }
void Room_SetLastTileId(int id) { g_rooms.last_tile_id = id; }

int Room_NextInstanceId() {
    if (g_rooms.last_instance_id == INT32_MAX) g_rooms.last_instance_id = RoomTable{}.last_instance_id;
    return ++g_rooms.last_instance_id;
}

int Room_GetCount() { return g_rooms.templates.count(); }
CRoom* Room_Get(int index) { return g_rooms.templates.get(index); }
const char* Room_GetName(int index) { return g_rooms.templates.name(index); }
int Room_FindByName(std::string_view name) { return g_rooms.templates.find(name); }

int Room_CountUsed() {
    int used = 0;
    for (int index = 0; index < Room_GetCount(); ++index) used += Room_Exists(index);
    return used;
}

int Room_GetFirst() { return g_rooms.order.empty() ? -1 : g_rooms.order.front(); }
int Room_GetLast() { return g_rooms.order.empty() ? -1 : g_rooms.order.back(); }

// A room that the order lacks counts as the first here, and as the last below.
int Room_GetNext(int room) {
    const std::vector<int>& order = g_rooms.order;
    if (order.size() < 2) return -1;
    size_t position = order.size() - 2;
    while (position > 0 && order[position] != room) --position;
    return order[position + 1];
}

int Room_GetPrevious(int room) {
    const std::vector<int>& order = g_rooms.order;
    if (order.size() < 2) return -1;
    size_t position = 1;
    while (position < order.size() - 1 && order[position] != room) ++position;
    return order[position - 1];
}

int Room_Add() { return g_rooms.templates.create(Room_GetCount(), "__newroom"); }

int Room_Duplicate(int index) {
    if (!Room_Exists(index)) return -1;
    const int copy = Room_Add();
    copy_template(*Room_Get(copy), *Room_Get(index));
    return copy;
}

bool Room_Assign(int index, int source) {
    if (!Room_Exists(index) || !Room_Exists(source)) return false;
    if (index == source) return true;
    clear_template(*Room_Get(index));
    copy_template(*Room_Get(index), *Room_Get(source));
    return true;
}

}  // namespace skl
