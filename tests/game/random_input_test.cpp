// Hammers the keyboard in the menus, the stages and the pause. A script error ends the test.
#include <random>

#include "game/objects/screens/title.h"
#include "runtime/platform/process.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/storage/ds/registry.h"
#include "runtime/world/world.h"
#include "tests/game/bot/bot.h"

namespace game {
namespace {

constexpr int kFramesInARound = 2000;
constexpr int kDrawEvery = 16;
constexpr size_t kMostInstances = 1000;
constexpr uint64_t kHeapSlack = 2 << 20;  // for tables and caches that keep their largest size

class RandomInput : public GameTest {
public:
    void hammer(int frames) {
        for (int frame = 0; frame < frames; ++frame) {
            set_drawing(frame % kDrawEvery == 0);
            step_holding(random_keys());
            ++frames_in[current_room()];
            frames_paused += paused();
            most_instances = std::max(most_instances, skl::g_World.instances_by_id.size());
        }
        step_holding({});
    }

    // Chance alone would seldom get to the later rooms.
    void start_run(int players, int room) {
        for (bot::Bot player({.players = players}); !global[play];) step_holding(player.choose_keys());
        enter(room);
    }

    // Counts what is in use there, where nothing of a run should be left.
    std::map<std::string, size_t> return_to_title() {
        if (paused()) tap(skl::vk::enter);
        quit_to_title();
        step(2);
        take_console();
        skl::GC_CollectAll();
        return {{"instances", skl::g_World.instances_by_id.size()},
                {"collected objects", skl::GC_ObjectCount()},
                {"maps", skl::DS_GetUsage(skl::DsKind::Map).count},
                {"lists", skl::DS_GetUsage(skl::DsKind::List).count},
                {"sprites", skl::Sprite_Count()}};
    }

    std::map<int, int> frames_in;  // by room
    int frames_paused = 0;
    size_t most_instances = 0;

private:
    static bool paused() { return global[play] && !instance_exists(obj::o_pausable); }

    bool one_in(int chances) { return dice_() % chances == 0; }

    // In a stage the players lean to the right and seldom pause, so that they get somewhere.
    Keys random_keys() {
        constexpr int kLeft = 2, kRight = 3;
        const bool playing = global[play] && !paused();
        Keys keys;
        for (int binding = 0; binding < 2 * kKeysPerPlayer; ++binding) {
            const int action = binding % kKeysPerPlayer;
            const int stays = playing && action == (down_[binding] ? kRight : kLeft) ? 100 : 12;
            if (one_in(stays)) down_[binding] = !down_[binding];
            if (down_[binding]) keys.insert(first(obj::o_input)[key][binding].to_int());
        }
        if (one_in(playing ? 600 : 20)) keys.insert(skl::vk::enter);
        if (one_in(30)) keys.insert(8 + dice_() % 248);
        return keys;
    }

    std::mt19937 dice_{1};
    std::array<bool, 2 * kKeysPerPlayer> down_{};
};

// The title, which leads on to the other menus, and all that is played.
std::vector<int> rooms_to_hammer() {
    std::vector<int> rooms;
    for (int room = room::r_title; room <= room::r_kyr4c; ++room) {
        if (is_any_of(room, room::r_rolesel, room::r_select, room::r_cutscene)) continue;
        rooms.push_back(room);
    }
    return rooms;
}

TEST_F(RandomInput, RaisesNoErrorAndLeavesNothingBehind) {
    enter(room::r_title);
    std::map<std::string, size_t> first_counts;
    uint64_t largest_heap[2] = {};
    for (const int players : {1, 2}) {
        for (const int room : rooms_to_hammer()) {
            if (room != room::r_title) start_run(players, room);
            hammer(kFramesInARound);
            const auto counts = return_to_title();
            if (first_counts.empty()) first_counts = counts;
            EXPECT_EQ(counts, first_counts) << "after room " << room << " with " << players;
            uint64_t& largest = largest_heap[players - 1];
            largest = std::max(largest, skl::Process_GetMemoryUsage().used);
        }
    }
    EXPECT_LE(largest_heap[1], largest_heap[0] + kHeapSlack);
    EXPECT_LE(most_instances, kMostInstances);
    for (int room = room::r_title; room <= room::r_kyr4c; ++room) {
        EXPECT_GT(frames_in[room], 0) << "room " << room;
    }
    EXPECT_GT(frames_paused, 0);
}

}  // namespace
}  // namespace game
