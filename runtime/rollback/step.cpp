#include "runtime/rollback/step.h"

#include <cinttypes>

#include "runtime/core/library/random.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/variables.h"
#include "runtime/loop/frame.h"
#include "runtime/loop/room_change.h"
#include "runtime/rollback/game.h"
#include "runtime/rollback/game_listener.h"
#include "runtime/rollback/input.h"
#include "runtime/rollback/players.h"
#include "runtime/rollback/state/instances.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

RandomState g_rollback_random;

// Drawing is not rolled back, so the game logic must not share a generator with it.
void with_rollback_generator(void (*stage)()) {
    const RandomState ordinary = Random_SaveState();
    Random_RestoreState(g_rollback_random);
    Random_LockSeed(true);
    const ScopeExit swap_back([&] {
        g_rollback_random = Random_SaveState();
        Random_RestoreState(ordinary);
        Random_LockSeed(false);
    });
    stage();
}

bool may_write(ZVObjectBase& object, int slot) {
    const auto& instance = static_cast<const CInstance&>(object);
    if (g_World.rollback.managed_creation_guard <= 0 || !instance.HasFlag(InstanceFlag::kManaged))
        return true;
    Error_Raise("Writing to variable '%s' in managed object '%s' which is read-only. %s",
                Code_Variable_NameOf(slot), Object_GetName(instance.i_objectindex),
                g_World.rollback.guard_reason.c_str());
    return false;
}

// The guard on variables is set no longer than this, because it slows every write down.
void with_managed_read_only(const char* reason, void (*stage)()) {
    RollbackState& state = g_World.rollback;
    state.guard_reason = reason;
    const ScopedValue depth(state.managed_creation_guard, state.game_open ? 1 : 0);
    const ScopedValue guard(g_InstanceWriteGuard, may_write);
    stage();
}

void perform_start_event(bool first_start) {
    ZVObjectBase& parameters = Rollback_EventStruct();
    parameters.SetMember("num_players", g_Rollback.player_count);
    parameters.SetMember("player_id", g_Rollback.local_player);
    parameters.SetMember("first_start", RValue::boolean(first_start));
    parameters.SetMember("late_join", RValue::boolean(false));
    Rollback_PerformEvent(kOtherRollbackStart, 0, parameters);
}

void create_players() {
    RollbackState_NoteStrayReferences();
    Rollback_CreatePlayers();
}

void enter_new_room() {
    create_players();
    perform_start_event(/*first_start=*/false);
}

// Nothing can undo a room change, so the session must agree not to roll back over it.
bool permit_room_change(RollbackSession& session) {
    const int64_t frame = g_Rollback.current_frame;
    if (session.MarkSyncFrame() == SessionResult::Ok) {
        g_DebugConsole.Output("Success sync_on_frame: %" PRId64 ", change room to %d.\n", frame,
                              g_World.room_request);
        return true;
    }
    g_DebugConsole.Output("Failed sync_on_frame: %" PRId64
                          ", skip changing rooms to %d and rerun the frame.\n",
                          frame, std::exchange(g_World.room_request, kNoRoomChange));
    return false;
}

void run_game_logic(RollbackSession& session) {
    RollbackGame& game = g_Rollback;
    if (!std::exchange(game.start_event_fired, true)) {
        perform_start_event(/*first_start=*/true);
        if (RoomChangePending()) return;
    }
    if (std::exchange(game.create_players_pending, false)) create_players();
    if (std::exchange(game.room_changed_between_steps, false)) {
        session.MarkSyncFrame();
        enter_new_room();
    }
    if (session.SubmitLocalInput(game.local_player, RollbackInput_CollectLocal()) == SessionResult::Ok)
        Rollback_AdvanceFrame();
}

void update() {
    const std::shared_ptr session = g_Rollback.session;
    Run_StepPrologue();
    session->Poll();
    Run_StepInput();
    if (g_Rollback.running) return run_game_logic(*session);
    with_managed_read_only("Managed object can't be changed before the game has started", Run_Update);
}

}  // namespace

void Rollback_Step() {
    if (g_Rollback.ended) return Rollback_ResetGame();
    if (!g_Rollback.session) return;
    with_rollback_generator(update);
    with_managed_read_only("Managed object can't be changed during the draw event", Run_StepDraw);
    with_rollback_generator(Run_StepCollectGarbage);
    // Asked for outside the game logic, by a Draw or a Room Start event. The frame loop will carry it out.
    if (g_World.room_request >= 0 && !g_Rollback.create_players_pending)
        g_Rollback.room_changed_between_steps = true;
}

bool Rollback_AdvanceFrame() {
    const std::shared_ptr session = g_Rollback.session;
    int disconnect_flags = 0;
    if (!session || session->ReadFrameInputs(RollbackInput_Incoming(), disconnect_flags) != SessionResult::Ok)
        return false;
    RollbackInput_AcceptFrame();
    Run_Update();
    // A restart is left to the frame loop: the new game must not begin on this one's generator.
    if (g_Rollback.ended || g_Rollback.session != session || g_World.room_request == kRequestRestart)
        return false;
    if (RoomChangePending() && !permit_room_change(*session)) return false;

    g_World.rollback.frame = ++g_Rollback.current_frame;
    g_World.rollback.confirmed_frame = session->GetConfirmedFrame();
    if (RoomChangePending()) {
        const bool to_a_room = g_World.room_request >= 0;
        if (Run_ProcessRoomChange()) return false;
        if (to_a_room) enter_new_room();
    }
    session->EndFrame();
    return true;
}

void Rollback_StartGenerator() { g_rollback_random = Random_SaveState(); }

}  // namespace skl
