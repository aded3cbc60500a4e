// The state of the running world, in one resettable object, and the small operations on it.
#pragma once

#include <deque>
#include <memory>
#include <string>
#include <unordered_map>

#include "runtime/core/reports/error.h"
#include "runtime/world/instances/instance.h"

namespace skl {

// Values of World::room_request other than a room's index.
enum RoomRequest : int {
    kNoRoomChange = -1,
    kRequestGameEnd = -100,
    kRequestRestart = -200,
    kRequestLoad = -300,
    kRequestQuit = -400,
};

// The built-in variables that belong to the game as a whole.
struct RunGlobals {
    int score = 0;
    int lives = -1;
    double health = 100;
    bool show_score = true;
    bool show_score_assigned = false;
    bool show_lives = false;
    bool show_health = false;
    std::string caption_score;
    std::string caption_lives;
    std::string caption_health = "Health: ";
    int cursor_sprite = -1;
    int transition_kind = 0;
    int view_current = 0;
    int drawn_frames = 0;
    bool draw_events_enabled = true;
};

// Written by the rollback system.
struct RollbackState {
    bool game_open = false;
    int active = 0;
    int64_t frame = 0;
    int64_t confirmed_frame = 0;
    int managed_creation_guard = 0;  // above 0, managed instances may not be made, changed or destroyed
    std::string guard_reason = "No error";
};

// What is still to come of the current room's start, besides the room's created_ids. An event may save the
// game in the middle of it, which then goes on behind that event when it is loaded.
struct RoomStart {
    void transfer(auto fields) {
        fields(creation, game_start, creation_code, room_start, creation_step, in_pass, next_instance);
    }

    bool creation = false;
    bool game_start = false;
    bool creation_code = false;
    bool room_start = false;  // comes last
    int creation_step = 0;    // of the instance that is being created
    bool in_pass = false;     // of Game Start or Room Start
    int next_instance = -1;   // in that pass
};

struct World {
    CRoom* room = nullptr;
    int room_index = -1;
    int room_request = kNoRoomChange;
    RoomStart room_start;
    bool room_closing = false;  // after its Room End events

    bool running = false;
    bool waiting_for_debugger = false;
    bool game_ending = false;  // the game-end code is running
    int exit_code = 0;
    int64_t delta_time = 0;  // microseconds between the starts of the last two steps
    RunGlobals globals;

    CurrentEvent event;
    int event_depth = 0;
    int64_t event_stage = 0;
    int event_data = -1;  // the map that describes a running sequence, sprite or gesture event

    // The collector keeps the instances of this map and of the pending lists alive.
    std::unordered_map<int, CInstance*> instances_by_id;
    int dead_count = 0;
    int deferred_destroy_count = 0;

    PendingList activation_changes{1};
    PendingList object_changes{2};
    PendingList depth_changes{4};

    RollbackState rollback;
};

extern World g_World;

inline bool RoomChangePending() { return g_World.room_request != kNoRoomChange; }

// The current room's lists; empty without a room.
const InstanceList& World_ActiveInstances();
const InstanceList& World_InactiveInstances();

// Also finds destroyed and deactivated instances.
inline CInstance* Instance_FindById(int id) {
    const auto found = g_World.instances_by_id.find(id);
    return found == g_World.instances_by_id.end() ? nullptr : found->second;
}
void Instance_RegisterId(CInstance* instance);
// Leaves another instance that has taken the id alone.
void Instance_UnregisterId(CInstance* instance);
// Unlinks and forgets every instance of the id map.
void Instance_FreeAll();

// One pass of an event over the instances. Those made while it runs are left out.
class EventPass {
public:
    bool Predates(const CInstance& instance) const { return instance.m_creationStamp > stage_; }
    bool Includes(const CInstance& instance) const { return instance.IsAlive() && !Predates(instance); }

private:
    int64_t stage_ = g_World.event_stage++;
};

void Run_RemoveFromPendingLists(CInstance* instance);
void Run_ClearPendingLists();

}  // namespace skl
