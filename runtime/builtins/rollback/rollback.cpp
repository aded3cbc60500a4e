// Setting a rollback game up, running it, and following its progress.
#include "runtime/builtins/builtins.h"
#include "runtime/rollback/game.h"
#include "runtime/rollback/input.h"
#include "runtime/rollback/players.h"

namespace skl {
namespace {

bool before_creation(const Args& args) {
    if (g_Rollback.created)
        Error_Raise("%s must be called before rollback_create_game and rollback_join_game.", args.function());
    return !g_Rollback.created;
}

// The argument, or else self's player_id. Nothing after an error.
std::optional<int> player_to_read(const char* what, ZVObjectBase* self, const Args& args) {
    if (!g_Rollback.running) {
        Error_Raise("Do not read player %s before the game has started. Call to %s().", what,
                    args.function());
        return std::nullopt;
    }
    if (args.has(0)) return args.int32(0);
    const RValue player = self ? self->GetMember("player_id") : RValue::unset();
    if (!player.is_unset()) return RValue_ToInt32(player);
    Error_Raise("Could not find player_id on this instance, you need to pass it in to %s().",
                args.function());
    return std::nullopt;
}

}  // namespace

SKL_BUILTIN(rollback_use_manual_start, 0) {
    if (before_creation(args)) g_RollbackSettings.manual_start = true;
}

SKL_BUILTIN(rollback_use_late_join, 0) {
    if (before_creation(args)) g_RollbackSettings.late_join = true;
}

SKL_BUILTIN(rollback_use_player_prefs, 1) {
    if (!before_creation(args)) return;
    g_Rollback.use_player_prefs = true;
    if (args.has(0)) Rollback_SetPlayerPrefs(args[0]);
}

SKL_BUILTIN(rollback_set_player_prefs, 1) { Rollback_SetPlayerPrefs(args[0]); }

SKL_BUILTIN(rollback_get_player_prefs, 1) {
    if (!g_Rollback.use_player_prefs)
        return Error_Raise("rollback_use_player_prefs must be called before rollback_get_player_prefs.");
    result = Rollback_GetPlayerPrefs(args.int32_or(0, g_Rollback.local_player));
}

SKL_BUILTIN(rollback_define_player, 1) {
    const int object = args.int32(0);
    if (object != g_RollbackSettings.player_object && !before_creation(args)) return;
    if (args.or_undefined(1).is_string()) g_RollbackSettings.player_layer = args[1].text();
    g_RollbackSettings.player_object = object;
}

SKL_BUILTIN(rollback_define_input, 1) {
    if (before_creation(args) && args[0].is_object()) RollbackInput_Define(*args[0].object());
}

SKL_BUILTIN(rollback_define_mock_input, 1) {
    if (before_creation(args) && args[1].is_object())
        RollbackInput_DefineMock(args.int32(0), *args[1].object());
}

SKL_BUILTIN(rollback_define_input_frame_delay, 1) {
    g_RollbackSettings.input_delay = args.int32(0);
    if (g_Rollback.session) g_Rollback.session->SetInputDelay(g_RollbackSettings.input_delay);
}

SKL_BUILTIN(rollback_define_extra_network_latency, 1) {
    g_RollbackSettings.extra_latency = args.int32(0);
    if (g_Rollback.session) g_Rollback.session->SetExtraLatency(g_RollbackSettings.extra_latency);
}

SKL_BUILTIN(rollback_use_random_input, 1) {
    g_RollbackSettings.random_input = args.boolean(0);
    if (g_Rollback.session) g_Rollback.session->SetRandomInput(g_RollbackSettings.random_input);
}

SKL_BUILTIN(rollback_display_events, 1) { g_RollbackSettings.display_events = args.boolean_or(0, true); }

SKL_BUILTIN(rollback_create_game, 1) { Rollback_CreateGame(self, args.int32(0), args.boolean_or(1, true)); }

SKL_BUILTIN(rollback_join_game, 1) {
    Rollback_JoinGame();
    result = RValue::boolean(false);
}

SKL_BUILTIN(rollback_start_game, 1) {
    if (g_Rollback.session && !g_Rollback.running) g_Rollback.session->RequestStart();
}

SKL_BUILTIN(rollback_leave_game, 1) { Rollback_LeaveGame(); }

SKL_BUILTIN(rollback_get_input, 1) {
    if (const std::optional<int> player = player_to_read("input", self, args))
        result = RollbackInput_BuildStruct(*player, g_Rollback.session_type == SessionType::SyncTest);
}

SKL_BUILTIN(rollback_get_info, 1) {
    if (const std::optional<int> player = player_to_read("info", self, args))
        result = Rollback_GetInfo(*player);
}

SKL_BUILTIN(rollback_sync_on_frame, 1) {
    result = RValue::boolean(g_Rollback.session && g_Rollback.session->MarkSyncFrame() == SessionResult::Ok);
}

// Players who share a machine have nobody to send to, so only the arguments are checked.
SKL_BUILTIN(rollback_chat, 2) {
    if (g_Rollback.session_type == SessionType::Networked) {
        return Error_Raise(
            "Could not call rollback_chat before fully connected to the game. Try waiting for the "
            "rollback_game_info event.");
    }
    args.string(0);
    args.int32_or(1, -1);
}

SKL_VARIABLES(Rollback) {
    BuiltinVar_Register("rollback_current_frame",
                        [](ZVObjectBase*, int) { return RValue::int64(g_Rollback.current_frame); });
    BuiltinVar_Register("rollback_confirmed_frame", [](ZVObjectBase*, int) {
        return RValue::int64(g_Rollback.session ? g_Rollback.session->GetConfirmedFrame() : -1);
    });
    BuiltinVar_Register("rollback_event_id",
                        [](ZVObjectBase*, int) { return RValue::int64(g_Rollback.event_id); });
    BuiltinVar_Register("rollback_event_param", [](ZVObjectBase*, int) { return *g_Rollback.event_param; });
    BuiltinVar_Register("rollback_game_running",
                        [](ZVObjectBase*, int) { return RValue::boolean(g_Rollback.running); });
    BuiltinVar_Register("rollback_api_server",
                        [](ZVObjectBase*, int) { return RValue(Rollback_ApiServer()); });
}

}  // namespace skl
