// A saved game is: the version, the game's id, a seal, and the sections in the order of write_state. The seal
// is the length and the CRC of the sections, so that damage is found before anything is replaced.
#include "runtime/loop/game_save.h"

#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/data/debug_message.h"
#include "runtime/data/game_data.h"
#include "runtime/input/virtual_keys.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "runtime/storage/buffer/saved_fields.h"
#include "runtime/storage/buffer/value_record.h"
#include "runtime/storage/files/areas.h"
#include "runtime/world/cameras/camera.h"
#include "runtime/world/cameras/views.h"
#include "runtime/world/collision/collision_tree.h"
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

// No event runs: the instances are replaced, not destroyed.
void drop_live_rooms() {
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

void write_state(IBuffer& out) {
    const ValueRecordScope shared_objects;
    transfer_header(SavedFieldWriter{out});
    Variable_Global_WriteToBuffer(out);
    Camera_SerialiseAll(out);
    SaveGame_WriteRooms(out);
    SaveGame_WriteVirtualKeys(out);
}

void read_state(IBuffer& in) {
    const ValueRecordScope shared_objects;
    transfer_header(SavedFieldReader{in});
    if (g_World.room_request >= Room_GetCount()) throw ReadError("it asks for a room that does not exist");
    Variable_Global_ReadFromBuffer(in);
    Camera_DeserialiseAll(in);
    SaveGame_ReadRooms(in);
    SaveGame_ReadVirtualKeys(in);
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

// Leaves the position at the first section.
void check_seal(IBuffer& in) {
    in.Seek(SeekBase::Start, 0);
    if (in.ReadInt32() != kSaveVersion) throw ReadError("it is not a saved game of this version");
    if (in.ReadInt32() != g_GameData.header.game_id) throw ReadError("it was saved by another game");
    const int length = in.ReadCount(1);
    const uint32_t crc = in.ReadUInt32();
    if (crc != in.Crc32(in.position(), length)) throw ReadError("it is damaged");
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
    check_seal(in);
    std::optional<IBuffer> before = try_snapshot();
    try {
        read_state(in);
    } catch (const ReadError&) {
        if (before) {
            check_seal(*before);
            read_state(*before);
        }
        throw;
    }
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
    const IBuffer state = sealed_state(1);
    Debug_QueueMessage(DebugMessageKind::Game, "Save game");
    if (!state.write_failed) return LoadSave_WriteOrReport(file_name, state.UsedBytes());
    g_ReleaseConsole.Output("WARNING: Game save failed, the state is too large\n");
    return false;
}

bool SaveGame_SaveBuffer(int buffer) {
    IBuffer* out = Buffer_Get(buffer);
    if (!out) return false;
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
        return true;
    } catch (const SaveFormatChanged& error) {
        Error_Raise("%s", error.what());
    } catch (const ReadError& error) {
        g_ReleaseConsole.Output("WARNING: Game load failed, %s\n", error.what());
    }
    return false;
}

void SaveGame_Reset() { g_queued = {}; }

}  // namespace skl
