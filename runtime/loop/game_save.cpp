// A saved game is: the version, the game's id, a seal, and the sections in the order of write_state. The seal
// is the length and the CRC of the sections, so that damage is found before anything is replaced.
//
// The details came last. A game that was saved without them still loads, and an older reader passes them
// over.
#include "runtime/loop/game_save.h"

#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/data/debug_message.h"
#include "runtime/data/game_data.h"
#include "runtime/input/virtual_keys.h"
#include "runtime/loop/room_change.h"
#include "runtime/particles/system_layers.h"
#include "runtime/sequences/playback/saved_playback.h"
#include "runtime/skeletons/instance_rig.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "runtime/storage/buffer/saved_fields.h"
#include "runtime/storage/buffer/value_record.h"
#include "runtime/storage/files/areas.h"
#include "runtime/world/cameras/camera.h"
#include "runtime/world/cameras/views.h"
#include "runtime/world/collision/collision_tree.h"
#include "runtime/world/layers/layer_effects.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/rooms/room_table.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

constexpr int kSaveVersion = 852;
constexpr int kFirstBufferSize = 131072;

struct QueuedLoad {
    std::shared_ptr<IBuffer> source;
    bool from_file = false;
} g_queued;

template <typename Fields>
void transfer_header(Fields fields) {
    RunGlobals& run = g_World.globals;
    fields(g_World.room_index, g_World.room_request, run.transition_kind, run.score, run.show_score,
           run.show_score_assigned, run.caption_score, run.lives, run.show_lives, run.caption_lives,
           run.health, run.show_health, run.caption_health, run.cursor_sprite, run.drawn_frames,
           run.draw_events_enabled);
}

template <typename Fields>
void transfer_virtual_key(Fields fields, VirtualKey& key) {
    int reserved = 0;
    fields(key.flags, key.slot, key.left, key.top, key.right, key.bottom, key.width, key.height, reserved,
           reserved, key.key, key.button);
}

void SaveGame_WriteRooms(IBuffer& out) {
    const RoomTable& rooms = Room_Table();
    SavedFieldWriter{out}(static_cast<int>(rooms.live.size()), rooms.last_instance_id, rooms.last_tile_id);
    for (const std::unique_ptr<CRoom>& room : rooms.live) {
        out.WriteFlag(room != nullptr);
        if (room) room->Serialise(out);
    }
}

// The last ids given out. Scripts keep them, so a load must not lower any.
struct IssuedIds {
    // The others are in the section of the rooms.
    void transfer_details(auto fields) { fields(layer, element); }
    void raise_to(const IssuedIds& other) {
        instance = std::max(instance, other.instance);
        tile = std::max(tile, other.tile);
        layer = std::max(layer, other.layer);
        element = std::max(element, other.element);
    }
    void apply() const {
        Room_SetLastInstanceId(instance);
        Room_SetLastTileId(tile);
        Layer_State().last_layer_id = layer;
        Layer_State().next_element_id = element;
    }

    int instance = Room_Table().last_instance_id;
    int tile = Room_Table().last_tile_id;
    int layer = Layer_State().last_layer_id;
    int element = Layer_State().next_element_id;
};

// No event runs: the instances are replaced, not destroyed.
void drop_live_rooms() {
    ParticleSystem_EndPlaced();
    Instance_ResetCollisionTree();
    Run_ClearPendingLists();
    g_World.activation_changes.clear();
    for (const std::unique_ptr<CRoom>& room : Room_Table().live) {
        if (room) room->Clear();
    }
    Instance_FreeAll();
    g_World.room = nullptr;
    Room_Table().live.clear();
}

void SaveGame_ReadRooms(IBuffer& in) {
    drop_live_rooms();
    RoomTable& rooms = Room_Table();
    rooms.live.resize(in.ReadCount());
    SavedFieldReader{in}(rooms.last_instance_id, rooms.last_tile_id);
    for (int index = 0; index < std::ssize(rooms.live); ++index) {
        if (!in.ReadFlag()) continue;
        rooms.live[index] = std::make_unique<CRoom>();
        const bool current = index == g_World.room_index;
        if (current) g_World.room = rooms.live[index].get();
        rooms.live[index]->Deserialise(in, current, Room_Get(index));
    }
    if (!g_World.room) throw ReadError("the current room is missing");
    Room_UpdateScreenSize();
    Instance_RebuildCollisionTree(true);
}

void SaveGame_WriteVirtualKeys(IBuffer& out) {
    SavedFieldWriter{out}(kSaveVersion, kVirtualKeySlots);
    for (VirtualKey& key : VirtualKey_Table()) transfer_virtual_key(SavedFieldWriter{out}, key);
}

void SaveGame_ReadVirtualKeys(IBuffer& in) {
    const int version = in.ReadInt32();
    const int count = in.ReadCount();
    if (version != kSaveVersion || count > kVirtualKeySlots)
        throw ReadError("the virtual keys are not valid");
    VirtualKey_Reset();
    for (VirtualKey& key : VirtualKey_Table().first(count)) transfer_virtual_key(SavedFieldReader{in}, key);
}

// Calls visit(room, its template) for each live room.
template <typename Visit>
void for_each_live_room(Visit visit) {
    for (int index = 0; index < std::ssize(Room_Table().live); ++index) {
        if (CRoom* room = Room_Table().live[index].get()) visit(*room, Room_Get(index));
    }
}

void transfer_camera_owners(auto fields) {
    for (const auto& camera : Camera_Manager().slots) {
        if (camera) fields(camera->room_view, camera->persistent_room);
    }
}

void write_details(IBuffer& out) {
    const SavedFieldWriter fields{out};
    transfer_camera_owners(fields);
    for_each_live_room([&](CRoom& room, const CRoom*) { room.SerialiseDetails(out); });
    Sequence_SerialisePlayback(out, *g_World.room);
    ParticleSystem_SerialiseElements(out);
    const InstanceVector& moving = g_World.depth_changes.items();
    fields(static_cast<int>(moving.size()));
    for (const CInstance* instance : moving) fields(instance->i_id);
    for_each_live_room([&](CRoom& room, const CRoom* source) { Effects_SerialiseLayers(out, room, source); });
}

void read_details(IBuffer& in) {
    const SavedFieldReader fields{in};
    transfer_camera_owners(fields);
    for_each_live_room([&](CRoom& room, const CRoom*) { room.DeserialiseDetails(in); });
    Sequence_DeserialisePlayback(in, *g_World.room);
    Layer_ActivateElements(*g_World.room);
    ParticleSystem_DeserialiseElements(in);
    for (int count = in.ReadCount(); count > 0; --count) {
        if (CInstance* instance = Instance_FindById(in.ReadInt32())) g_World.depth_changes.add(*instance);
    }
    for_each_live_room(
        [&](CRoom& room, const CRoom* source) { Effects_DeserialiseLayers(in, room, source); });
}

void transfer_template_cameras(auto fields) {
    for (const auto& camera : Camera_Manager().slots) {
        if (camera) fields(camera->of_template);
    }
}

void write_room_start(IBuffer& out) {
    const SavedFieldWriter fields{out};
    g_World.room_start.transfer(fields);
    fields(static_cast<int>(g_World.room->created_ids.size()));
    for (const int id : g_World.room->created_ids) fields(id);
}

// The creation code is the template's.
void read_room_start(IBuffer& in) {
    CRoom& room = *g_World.room;
    g_World.room_start.transfer(SavedFieldReader{in});
    if (g_World.room_start.creation_step < 0) throw ReadError("the start of its room is not valid");
    for (int count = in.ReadCount(); count > 0; --count) room.created_ids.push_back(in.ReadInt32());
    const CRoom* source = g_World.room_start.room_start ? Room_Get(g_World.room_index) : nullptr;
    if (!source) return;
    room.creation_code = source->creation_code;
    for (const PlacedInstance& placed : source->placed_instances) {
        CInstance* instance = Instance_FindById(placed.id);
        if (!instance) continue;
        instance->m_pPreCreateCode = placed.pre_create_code;
        instance->m_pCreationCode = placed.creation_code;
    }
}

void write_state(IBuffer& out) {
    const ValueRecordScope shared_objects;
    {
        // Whoever leaves a room for the menu wants to come back to the room.
        const ScopedValue request(g_World.room_request,
                                  g_World.room_closing ? kNoRoomChange : g_World.room_request);
        transfer_header(SavedFieldWriter{out});
    }
    Variable_Global_WriteToBuffer(out);
    Camera_SerialiseAll(out);
    SaveGame_WriteRooms(out);
    SaveGame_WriteVirtualKeys(out);
    if (!g_World.room) return;
    IssuedIds().transfer_details(SavedFieldWriter{out});
    write_details(out);
    for_each_live_room([&](CRoom& room, const CRoom*) { SkeletonRig_SerialiseRoom(out, room); });
    transfer_template_cameras(SavedFieldWriter{out});
    write_room_start(out);
    ParticleSystem_SerialiseIds(out);
}

// The last three sections came later than the others, and are missing in older saved games.
void read_state(IBuffer& in, int end) {
    const IssuedIds issued;
    const ValueRecordScope shared_objects;
    transfer_header(SavedFieldReader{in});
    if (g_World.room_request >= Room_GetCount()) throw ReadError("it asks for a room that does not exist");
    // One that was saved while the game ended would end again at once.
    g_World.room_request = std::max<int>(g_World.room_request, kNoRoomChange);
    g_World.room_start = {};
    Variable_Global_ReadFromBuffer(in);
    Camera_DeserialiseAll(in);
    SaveGame_ReadRooms(in);
    SaveGame_ReadVirtualKeys(in);
    const bool detailed = in.position() < end;
    IssuedIds ids;
    if (detailed) ids.transfer_details(SavedFieldReader{in});
    ids.raise_to(issued);
    ids.apply();
    if (detailed) read_details(in);
    if (in.position() >= end) return;
    for_each_live_room([&](CRoom& room, const CRoom*) { SkeletonRig_DeserialiseRoom(in, room); });
    if (in.position() >= end) return;
    transfer_template_cameras(SavedFieldReader{in});
    read_room_start(in);
    ParticleSystem_EndUnsaved(in);
}

IBuffer sealed_state(int alignment) {
    IBuffer out(kFirstBufferSize, BufferKind::Grow, alignment);
    SavedFieldWriter fields{out};
    fields(kSaveVersion, g_GameData.header.game_id);
    const int seal = out.position();
    fields(0, 0);
    const int start = out.position();
    write_state(out);
    const int length = out.position() - start;
    out.Seek(SeekBase::Start, seal);
    fields(length, out.Crc32(start, length));
    return out;
}

// Leaves the position at the first section, and gives that behind the last.
int check_seal(IBuffer& in) {
    in.Seek(SeekBase::Start, 0);
    if (in.ReadInt32() != kSaveVersion) throw ReadError("it is not a saved game of this version");
    if (in.ReadInt32() != g_GameData.header.game_id) throw ReadError("it was saved by another game");
    const int length = in.ReadCount(1);
    const uint32_t crc = in.ReadUInt32();
    if (crc != in.Crc32(in.position(), length)) throw ReadError("it is damaged");
    return in.position() + length;
}

// Nothing when the running game cannot be saved.
std::optional<IBuffer> try_snapshot() {
    const QuietErrors errors;
    IBuffer snapshot = sealed_state(1);
    if (errors.happened() || snapshot.write_failed || !g_World.room) return std::nullopt;
    return snapshot;
}

// A sound file can still fail half way, when another build of the game wrote it. The game is then put back.
void load(IBuffer& in) {
    const int end = check_seal(in);
    const IssuedIds issued;
    std::optional<IBuffer> before = try_snapshot();
    try {
        read_state(in, end);
    } catch (const ReadError&) {
        issued.apply();
        if (before) read_state(*before, check_seal(*before));
        throw;
    }
}

// Otherwise there would be nothing to come back to: the game starts, or closes the rooms that it had left.
bool is_in_a_room() {
    const auto& live = Room_Table().live;
    const auto index = static_cast<size_t>(g_World.room_index);
    if (g_World.room && index < live.size() && live[index].get() == g_World.room) return true;
    g_ReleaseConsole.Output("WARNING: Game save failed, no room is open\n");
    return false;
}

bool queue(std::shared_ptr<IBuffer> source, bool from_file) {
    if (g_queued.from_file) {
        g_DebugConsole.Output("WARNING: Load game being ignored due to load game already queued\n");
        return false;
    }
    g_queued = {std::move(source), from_file};
    Debug_QueueMessage(DebugMessageKind::Game, "Load game");
    return true;
}

}  // namespace

bool SaveGame_Save(std::string_view file_name) {
    if (!is_in_a_room()) return false;
    const IBuffer state = sealed_state(1);
    Debug_QueueMessage(DebugMessageKind::Game, "Save game");
    if (!state.write_failed) return LoadSave_WriteOrReport(file_name, state.UsedBytes());
    g_ReleaseConsole.Output("WARNING: Game save failed, the state is too large\n");
    return false;
}

bool SaveGame_SaveBuffer(int buffer) {
    IBuffer* out = Buffer_Get(buffer);
    if (!out || !is_in_a_room()) return false;
    // Asking for an alignment of 512 gives 1; a buffer gets it by asking for a little less.
    const IBuffer state = sealed_state(std::min(out->alignment(), 511));
    Debug_QueueMessage(DebugMessageKind::Game, "Save game");
    out->Seek(SeekBase::Relative, -out->position() & (out->alignment() - 1));
    return !state.write_failed && out->WriteBytes(state.UsedBytes()) == BufferStatus::Ok;
}

bool SaveGame_QueueLoad(std::string_view file_name) {
    const std::string path = LoadSave_FindFile(file_name);
    const std::optional<Bytes> file = LoadSave_ReadWholeFile(path);
    if (!file) g_DebugConsole.Output("WARNING: Game load failed, %s not found\n", path.c_str());
    return file && queue(std::make_shared<IBuffer>(*file), true);
}

bool SaveGame_QueueLoadBuffer(int buffer) {
    if (!Buffer_Get(buffer)) g_DebugConsole.Output("WARNING: No buffer available for %d\n", buffer);
    return Buffer_Get(buffer) && queue(Buffer_Share(buffer), false);
}

bool SaveGame_PerformQueuedLoad() {
    const std::shared_ptr<IBuffer> source = std::exchange(g_queued, {}).source;
    if (!source) return false;
    try {
        load(*source);
    } catch (const SaveFormatChanged& error) {
        Error_Raise("%s", error.what());
        return false;
    } catch (const ReadError& error) {
        g_ReleaseConsole.Output("WARNING: Game load failed, %s\n", error.what());
        return false;
    }
    Run_GoOnStarting();
    return true;
}

void SaveGame_Reset() { g_queued = {}; }

}  // namespace skl
