// Reads a room template from its record in the data file.
#include "runtime/world/rooms/room_data.h"

#include "runtime/base/text.h"
#include "runtime/data/game_data.h"
#include "runtime/world/cameras/camera.h"
#include "runtime/world/hooks.h"
#include "runtime/world/layers/background.h"

namespace skl {
namespace {

enum RoomFlag : uint16_t { kViewsEnabled = 1, kClearViewBackgrounds = 2, kKeepDisplayBuffer = 4 };

constexpr int kFirstDataFormatWithPhysics = 6;
constexpr int kFirstRoomFormatWithLayers = 2;
constexpr int kFirstRoomFormatWithSequences = 3;
constexpr size_t kUnusedPhysicsBytes = 16;
constexpr size_t kPhysicsBytes = 32;

template <typename Slot, size_t Count, typename Read>
void read_slots(DataReader& record, std::array<Slot, Count>& slots, const char* what, Read read) {
    std::vector<DataReader> entries = Room_ReadList(record);
    if (entries.size() > Count) throw ReadError(format("a room has more than %zu %s", Count, what));
    for (size_t i = 0; i < entries.size(); ++i) read(entries[i], slots[i]);
}

void read_background(DataReader& entry, RoomBackground& slot, const CRoom& room) {
    slot.visible = entry.bool32();
    slot.foreground = entry.bool32();
    slot.index = entry.i32();
    slot.x = Room_ReadWhole(entry);
    slot.y = Room_ReadWhole(entry);
    slot.htiled = entry.bool32();
    slot.vtiled = entry.bool32();
    slot.hspeed = Room_ReadWhole(entry);
    slot.vspeed = Room_ReadWhole(entry);
    const bool stretch = entry.bool32();
    const CBackground* image = Background_Get(slot.index);
    if (!stretch || !image) return;
    if (image->width > 0) slot.xscale = static_cast<float>(room.width) / static_cast<float>(image->width);
    if (image->height > 0) slot.yscale = static_cast<float>(room.height) / static_cast<float>(image->height);
}

void read_view(DataReader& entry, RoomView& view) {
    view.visible = entry.bool32();
    for (float* field : {&view.x, &view.y, &view.width, &view.height}) *field = Room_ReadWhole(entry);
    for (int* field : {&view.port_x, &view.port_y, &view.port_width, &view.port_height, &view.border_x,
                       &view.border_y, &view.speed_x, &view.speed_y, &view.target}) {
        *field = entry.i32();
    }
    if (Data_LayerMode()) view.camera_id = Camera_CreateFromView(view).id;
}

PlacedInstance read_instance(DataReader& entry) {
    PlacedInstance placed;
    for (int* field : {&placed.x, &placed.y, &placed.object, &placed.id}) *field = entry.i32();
    placed.creation_code = Data_CodeAt(entry.i32());
    for (float* field : {&placed.xscale, &placed.yscale, &placed.image_speed}) *field = entry.f32();
    placed.image_index = entry.i32();
    Room_ReadColour(entry, placed);
    placed.angle = entry.f32();
    placed.pre_create_code = Data_CodeAt(entry.i32());
    return placed;
}

void read_physics(DataReader record, CRoom& room) {
    room.physics_enabled = record.bool32();
    record.skip(kUnusedPhysicsBytes);
    room.gravity_x = to_int(record.f32());
    room.gravity_y = to_int(record.f32());
    room.physics_scale = record.f32();
    if (!room.physics_enabled) return;
    g_WorldHooks.physics.create_world(room,
                                      Data_LayerMode() ? to_int(g_GameData.header.frame_rate) : room.speed);
}

}  // namespace

RoomTile Room_ReadTile(DataReader record) {
    RoomTile tile;
    tile.x = Room_ReadWhole(record);
    tile.y = Room_ReadWhole(record);
    for (int* field : {&tile.background, &tile.left, &tile.top, &tile.width, &tile.height})
        *field = record.i32();
    tile.depth = Room_ReadWhole(record);
    tile.id = record.i32();
    tile.xscale = record.f32();
    tile.yscale = record.f32();
    Room_ReadColour(record, tile);
    return tile;
}

void CRoom::LoadFromChunk(DataReader record) {
    caption = record.text();
    for (int* field : {&width, &height, &speed}) *field = record.i32();
    persistent = record.bool32();
    background_colour = record.u32();
    show_background_colour = record.bool32();
    creation_code = Data_CodeAt(record.i32());
    const uint16_t flags = record.u16();
    views_enabled = flags & kViewsEnabled;
    clear_view_backgrounds = flags & kClearViewBackgrounds;
    clear_display_buffer = !(flags & kKeepDisplayBuffer);
    const int room_format = record.i16();

    read_slots(record, backgrounds, "backgrounds",
               [this](DataReader& entry, RoomBackground& slot) { read_background(entry, slot, *this); });
    read_slots(record, views, "views", read_view);
    std::vector<DataReader> entries = Room_ReadList(record);
    placed_instances.reserve(entries.size());
    for (DataReader& entry : entries) placed_instances.push_back(read_instance(entry));
    entries = Room_ReadList(record);
    tiles.reserve(entries.size());
    for (const DataReader& entry : entries) tiles.push_back(Room_ReadTile(entry));
    if (g_GameData.header.format_version >= kFirstDataFormatWithPhysics) read_physics(record, *this);

    if (room_format < kFirstRoomFormatWithLayers) return;
    record.skip(kPhysicsBytes);
    Layer_BuildFromRoomData(*this, Room_ReadList(record));
    if (room_format < kFirstRoomFormatWithSequences) return;
    if (std::optional<DataReader> list = record.optional_record()) {
        g_WorldHooks.sequences.read_room_list(*this, *list);
    }
}

}  // namespace skl
