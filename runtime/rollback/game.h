// The rollback game: its state, and its life from being created to being left. See docs/rollback.md.
#pragma once

#include <map>
#include <string>

#include "runtime/core/collector/gc.h"
#include "runtime/rollback/prefs.h"
#include "runtime/rollback/session/session.h"

namespace skl {

// Among the Other events.
inline constexpr int kOtherRollbackStart = 77, kOtherRollbackEvent = 78;

// There is no networked back end: a game of that type stays without a session.
enum class SessionType { SinglePlayer, SyncTest, Networked, None };

struct RollbackPlayerInfo {
    std::string name;
    std::string avatar_url;
    int avatar_sprite = -1;
    bool guest = true;
    std::string user_id;
};

// These outlast a game, and apply to the next.
struct RollbackSettings {
    int player_object = -1;
    std::string player_layer;
    bool manual_start = false;
    bool random_input = true;

    // Only a networked game would heed these.
    bool late_join = false;
    bool display_events = true;
    int input_delay = 0;
    int extra_latency = 0;
};

struct RollbackGame {
    SessionType session_type = SessionType::None;
    // Whoever calls into it holds a share: the events that it runs may create another game.
    std::shared_ptr<RollbackSession> session;
    bool created = false;
    bool running = false;
    bool ended = false;
    bool start_event_fired = false;
    bool create_players_pending = true;
    bool room_changed_between_steps = false;

    int player_count = 0;
    int local_player = -1;
    std::map<int, int> player_instances;  // their ids; -1 until they are made
    std::map<int, RollbackPlayerInfo> players;

    bool use_player_prefs = false;
    RollbackPrefsRecord local_prefs;  // the default of every player
    std::map<int, RollbackPrefsRecord> prefs;

    int64_t current_frame = 0;
    int64_t event_id = 0;
    Rooted event_param;
};

inline RollbackSettings g_RollbackSettings;
inline RollbackGame g_Rollback;

// Both make the collisions and the seed those of a rollback game, even when they then fail.
void Rollback_CreateGame(ZVObjectBase* self, int player_count, bool sync_test);
void Rollback_JoinGame();

// The game is reset by the next step, or at once when it has no session.
void Rollback_LeaveGame();
void Rollback_ResetGame();
// For a restart, which does not wait for a step. Does nothing without a rollback game.
void Rollback_AbandonGame();
// Forgets the settings too.
void Rollback_Shutdown();

void Rollback_SetPlayerPrefs(const RValue& value);
RValue Rollback_GetPlayerPrefs(int player);

// What follows the "=" of the first argument that begins with the key; empty for none.
std::string Rollback_CommandLineValue(std::string_view key);
std::string Rollback_ApiServer();

}  // namespace skl
