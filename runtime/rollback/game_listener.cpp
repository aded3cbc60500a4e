#include "runtime/rollback/game_listener.h"

#include <algorithm>

#include "runtime/core/calls/call.h"
#include "runtime/core/library/random.h"
#include "runtime/core/reports/console.h"
#include "runtime/rollback/game.h"
#include "runtime/rollback/input.h"
#include "runtime/rollback/state/diff.h"
#include "runtime/rollback/state/instances.h"
#include "runtime/rollback/step.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/storage/compression.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/objects/perform.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

constexpr uint32_t kStartingSeed = 0;
constexpr size_t kBytesPerLine = 32;

static_assert(sizeof(RandomState) == 72, "a saved state holds it as it lies in memory");

void print_bytes(ByteView bytes, const char* end) {
    std::string text;
    for (const uint8_t byte : bytes) text += format("%02x ", byte);
    g_DebugConsole.Output("%s%s", text.c_str(), end);
}

void start_running() {
    RollbackGame& game = g_Rollback;
    g_DebugConsole.Output("Game is running! You are player %u.\n", game.local_player);
    for (int player = 0; player < game.player_count; ++player) game.player_instances[player] = -1;
    RollbackInput_AllocateBuffers(game.player_count);
    game.running = true;
    g_World.rollback.frame = game.current_frame;
    // However long each machine has waited, they all begin alike.
    Random_Seed(kStartingSeed);
    for (CInstance* instance : RollbackState_ManagedInstances()) {
        if (instance->IsAlive()) instance->i_imageindex = 0;
    }
}

void deliver_chat(const RollbackEvent& event) {
    const std::string text(as_text(event.data));
    const std::string recipient = event.recipient == -1 ? "everyone" : std::to_string(event.recipient);
    g_DebugConsole.Output("Received chat message from player %d to %s: \"%s\".\n", event.player,
                          recipient.c_str(), text.c_str());
    ZVObjectBase& parameters = Rollback_EventStruct();
    parameters.SetMember("message", text);
    parameters.SetMember("from", event.player);
    parameters.SetMember("to", event.recipient);
    Rollback_PerformEvent(kOtherRollbackEvent, event.code, parameters);
}

void deliver_preferences(const RollbackEvent& event) {
    g_DebugConsole.Output("Preferences set for player %d.\n", event.player);
    RollbackPrefsRecord record = Bytes(event.data.begin(), event.data.end());
    ZVObjectBase& parameters = Rollback_EventStruct();
    parameters.SetMember("preferences", RollbackPrefs_Deserialise(record));
    parameters.SetMember("player_id", event.player);
    g_Rollback.prefs[event.player] = std::move(record);
    Rollback_PerformEvent(kOtherRollbackEvent, event.code, parameters);
}

bool has_avatar(int player) {
    const auto info = g_Rollback.players.find(player);
    const CSprite* sprite =
        info == g_Rollback.players.end() ? nullptr : Sprite_Get(info->second.avatar_sprite);
    return sprite && (sprite->width != 1 || sprite->height != 1);
}

}  // namespace

bool Rollback_SaveState(Bytes& state, IdentityList& ids) {
    ByteWriter out;
    out.i64(g_Rollback.current_frame);
    out.i32(g_World.room_index);
    if (!RollbackState_SaveInstances(out, ids)) return false;
    out.bytes(RollbackInput_Last());
    out.write(Random_SaveState());
    state = out.take();
    return true;
}

bool Rollback_LoadState(ByteView state, const IdentityList& ids) try {
    ByteReader in(state);
    const int64_t frame = StateHeader(in).frame;
    if (frame < 0 || frame > INT32_MAX) throw ReadError("its frame is out of range");
    g_World.rollback.frame = g_Rollback.current_frame = frame;
    if (!RollbackState_LoadInstances(in, ids)) return false;
    const std::span<uint8_t> inputs = RollbackInput_Last();
    std::ranges::copy(in.bytes(inputs.size()), inputs.begin());
    Random_RestoreState(in.read<RandomState>());
    return true;
} catch (const ReadError& error) {
    Error_Raise("Unable to load the rollback state: %s", error.what());
    return false;
}

void Rollback_PrintStateSummary(ByteView state) {
    TConsole& console = g_DebugConsole;
    ByteReader in(state);
    const StateHeader header(in);
    console.Output("** state summary **\n");
    console.Output("current frame: %d, current room: %d\n", static_cast<int>(header.frame), header.room);
    console.Output("size: %zu bytes\n\n", state.size());

    InstanceVector instances;
    if (!RollbackState_ReadDetached(in, instances)) return;
    console.Output("number of instances: %zu\n", instances.size());
    for (const CInstance* instance : instances)
        console.Output("- %s, x: %4f, y: %4f\n", Object_GetName(instance->i_objectindex), instance->i_x,
                       instance->i_y);

    console.Output("\n\ninput data:\n");
    print_bytes(in.bytes(RollbackInput_Last().size()), "\n");

    const auto random = in.read<RandomState>();
    console.Output("random state:\nseed: %d\nindex: %d\nstate: ", random.seed, random.index);
    for (const uint32_t word : random.words) console.Output("%04x ", word);
    console.Output("\n");
}

bool Rollback_OnEvent(const RollbackEvent& event) {
    switch (event.code) {
        case RollbackEvent::kRunning: start_running(); break;
        case RollbackEvent::kChat: deliver_chat(event); break;
        case RollbackEvent::kPreferences: deliver_preferences(event); break;
    }
    return true;
}

ZVObjectBase& Rollback_EventStruct() {
    ZVObjectBase& object = *Struct_Create();
    object.prototype = Struct_GetPrototype();
    object.class_name = "Object";
    return object;
}

void Rollback_PerformEvent(int subtype, int event_id, ZVObjectBase& parameters) {
    g_Rollback.event_id = event_id;
    g_Rollback.event_param = &parameters;
    PerformEventAll(kEventOther, subtype);
}

namespace Rollback {

std::optional<Bytes> SKSessionListener::CompressState(ByteView state) { return Zlib_Deflate(state); }

std::optional<Bytes> SKSessionListener::DecompressState(ByteView compressed) {
    Inflated state = Zlib_Inflate(compressed);
    if (!state.bytes || state.bytes->empty()) return std::nullopt;
    return std::move(*state.bytes);
}

bool SKSessionListener::LogState(const char*, ByteView state) {
    g_DebugConsole.Output("--------------------------\n");
    Rollback_PrintStateSummary(state);
    g_DebugConsole.Output("\n");
    for (; state.size() >= kBytesPerLine; state = state.subspan(kBytesPerLine))
        print_bytes(state.first(kBytesPerLine), "\n");
    print_bytes(state, "\n--------------------------\n");
    return false;
}

bool SKSessionListener::CompareStates(ByteView saved, ByteView replayed) try {
    StateDiff().DiffStates(saved, replayed);
    return true;
} catch (const ReadError& error) {
    Error_Raise("Unable to compare the rollback states: %s", error.what());
    return false;
}

bool SKSessionListener::AdvanceFrame() { return Rollback_AdvanceFrame(); }

bool SKSessionListener::AllAvatarsReady() {
    return g_Rollback.running || std::ranges::all_of(g_Rollback.player_instances, [](const auto& entry) {
               return has_avatar(entry.first);
           });
}

}  // namespace Rollback
}  // namespace skl
