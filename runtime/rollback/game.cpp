#include "runtime/rollback/game.h"

#include "runtime/core/library/random.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/data/launch_options.h"
#include "runtime/loop/frame.h"
#include "runtime/rollback/game_listener.h"
#include "runtime/rollback/input.h"
#include "runtime/rollback/players.h"
#include "runtime/rollback/state/instances.h"
#include "runtime/rollback/step.h"
#include "runtime/world/collision/collision_tree.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

constexpr int kMostPlayers = 4;
constexpr char kDefaultApiHost[] = "rollback.example.org";

Rollback::SKSessionListener g_listener;

void open_game() {
    g_World.rollback.game_open = true;
    Instance_ExcludeManagedFromCollision();
    g_Rollback.created = true;
    Random_LockSeed(true);
}

void close_game() {
    g_World.rollback.game_open = false;
    g_World.rollback.managed_creation_guard = 0;
    Instance_IncludeManagedInCollision();
}

std::shared_ptr<RollbackSession> start_session(bool sync_test) {
    const StartRules rules{g_RollbackSettings.manual_start, g_Rollback.use_player_prefs};
    auto session = std::make_shared<RollbackSession>();
    if (sync_test) {
        g_DebugConsole.Output("Starting in local synctest mode, all events will fire twice.\n");
        session->StartSyncTest(g_listener, g_Rollback.player_count, RollbackInput_Size(), rules);
        session->SetRandomInput(g_RollbackSettings.random_input);
        g_World.rollback.active = true;
    } else {
        g_DebugConsole.Output("Starting in single player mode.\n");
        session->StartSinglePlayer(g_listener, rules);
    }
    g_Frame.step_override = Rollback_Step;
    g_Rollback.local_player = 0;
    return g_Rollback.session = session;
}

bool add_player(RollbackSession& session, int player, bool sync_test) {
    Rollback_AddPlayerInfo(player, /*guest=*/player != 0);
    int handle = 0;
    session.RegisterPlayer({.remote = player != 0, .number = player + 1}, handle);
    const RollbackPrefsRecord prefs = g_Rollback.local_prefs;
    if (!prefs) return true;
    return (sync_test ? session.SetPlayerPrefsFor(*prefs, player) : session.SetPlayerPrefs(*prefs)) ==
           SessionResult::Ok;
}

void forget_game() {
    g_Rollback = {};
    RollbackState_Reset();
    RollbackInput_FreeBuffers();
    Random_LockSeed(false);
}

}  // namespace

void Rollback_CreateGame(ZVObjectBase* self, int player_count, bool sync_test) {
    open_game();
    const CInstance* caller = CInstance::From(self);
    if (caller && !caller->HasFlag(InstanceFlag::kManaged))
        g_DebugConsole.Output(
            "Warning: Function rollback_create_game is called from an unmanaged instance.\n");
    if (player_count < 1 || player_count > kMostPlayers) {
        return Error_Raise(
            "rollback_create_game, number of players set to %d but must be in the range 1 to %d.",
            player_count, kMostPlayers);
    }
    g_Rollback.player_count = player_count;
    RollbackInput_UseDefaults();
    if (!sync_test && player_count > 1) {
        g_Rollback.session_type = SessionType::Networked;
        return Error_Raise("Multiplayer rollback is only supported in the orbalix target.");
    }
    g_Rollback.session_type = sync_test ? SessionType::SyncTest : SessionType::SinglePlayer;
    Rollback_StartGenerator();
    const std::shared_ptr session = start_session(sync_test);
    for (int player = 0; player < player_count; ++player) {
        if (!add_player(*session, player, sync_test))
            return Error_Raise("rollback_create_game failed to set the default player preferences.");
    }
}

void Rollback_JoinGame() {
    open_game();
    g_DebugConsole.Output("Warning: You can only join multiplayer games in the orbalix target.\n");
}

void Rollback_LeaveGame() {
    close_game();
    g_Rollback.ended = true;
    g_Rollback.running = false;
    if (!g_Rollback.session) Rollback_ResetGame();
}

void Rollback_ResetGame() {
    g_DebugConsole.Output("Resetting the game state\n");
    // A script may have created another game since it left this one.
    if (g_World.rollback.game_open) close_game();
    const bool destroys_were_deferred = std::exchange(g_World.rollback.active, false);
    g_Frame.step_override = nullptr;
    forget_game();
    // No frame will be confirmed any more.
    if (destroys_were_deferred && g_World.room) g_World.room->RemoveDeadInstances(/*next_frame=*/true);
    g_World.rollback.frame = g_World.rollback.confirmed_frame = 0;
}

void Rollback_AbandonGame() {
    if (g_Rollback.created) Rollback_ResetGame();
}

void Rollback_Shutdown() {
    forget_game();
    g_RollbackSettings = {};
    RollbackInput_Reset();
}

void Rollback_SetPlayerPrefs(const RValue& value) {
    if (!g_Rollback.use_player_prefs)
        return Error_Raise("rollback_use_player_prefs must be called before rollback_set_player_prefs.");
    if (g_Rollback.running)
        return Error_Raise("rollback_set_player_prefs has to be called before rollback_start_game.");
    const RollbackPrefsRecord record = RollbackPrefs_Serialise(value);
    if (!record) return;
    const std::shared_ptr session = g_Rollback.session;
    if (!session) {
        g_Rollback.local_prefs = record;
    } else if (session->SetPlayerPrefs(*record) != SessionResult::Ok) {
        Error_Raise("rollback_set_player_prefs failed to set the preferences.");
    }
}

RValue Rollback_GetPlayerPrefs(int player) {
    const RollbackGame& game = g_Rollback;
    if (game.session_type == SessionType::Networked && player == game.local_player && game.local_prefs)
        return RollbackPrefs_Deserialise(game.local_prefs);
    const auto found = game.prefs.find(player);
    return found == game.prefs.end() ? RValue::undefined() : RollbackPrefs_Deserialise(found->second);
}

std::string Rollback_CommandLineValue(std::string_view key) {
    for (size_t i = 1; i < g_Launch.parameters.size(); ++i) {
        const std::string& argument = g_Launch.parameters[i];
        const size_t equals = argument.find('=');
        if (argument.starts_with(key) && equals != std::string::npos) return argument.substr(equals + 1);
    }
    return "";
}

std::string Rollback_ApiServer() {
    const std::string host = Rollback_CommandLineValue("api_env");
    return "https://" + (host.empty() ? kDefaultApiHost : host);
}

}  // namespace skl
