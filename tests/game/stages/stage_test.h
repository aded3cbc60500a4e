// The fixture for stage controllers in their real rooms.
#pragma once

#include "game/objects/players/player.h"
#include "game/objects/stages/stage.h"
#include "game/scripts/states.h"
#include "tests/game/game_test.h"

namespace game {

class StageTest : public GameTest {
public:
    Self controller() { return first(obj::o_stage); }
    int phase() { return controller()[game::step].to_int(); }
    void report() { event_user(controller(), kReport); }

    void hold_view(int from, int to) {
        controller()[min_x] = from;
        controller()[max_x] = to;
    }

    int steps_until_phase(int wanted) {
        int steps = 0;
        for (; phase() != wanted && steps < 4000; ++steps) step();
        return steps;
    }

    // With nobody in it but the players, and the enemies of the `kept` objects.
    void start_stage(int room, int players = 1, const std::set<int>& kept = {}) {
        enter(room::r_spare);
        global[two] = players - 1;
        enter(room);
        instance_destroy(obj::o_mess);
        for (Self enemy : with(controller(), obj::o_enemy)) {
            if (!kept.contains(enemy[object_index].to_int())) instance_destroy(enemy);
        }
    }

    // Whether ground lies under this point and above the view's bottom.
    bool floor_below(Num at_x, Num from_y, Num view_top) {
        return bool(coll_rect(controller(), at_x - 2, from_y, at_x + 2, view_top + kViewHeight, obj::o_plat));
    }

    // In a fight that is under way: nobody may wait it out here.
    void expect_idle_player_hit(Point at) {
        const Self player = first(obj::o_player);
        player[x] = at.x;
        player[y] = at.y;
        player[hurt_tm] = 0;
        hit_points(player)[set](3);
        EXPECT_TRUE(step_until([&] { return hit_points(player)[get]() < 3; }, 60 * 60)) << number(at.x);
    }

    // Holds right, and jumps at walls and gaps.
    bool run_until(const std::function<bool()>& arrived) {
        press('D');
        const bool done = step_until(
            [&] {
                release('K');
                if (!instance_exists(obj::o_player)) return false;
                const Self player = first(obj::o_player);
                const Num ahead = player[x] + 8;
                const bool wall = position_meeting(ahead + 4, player[y] - 12, obj::o_wall);
                const bool gap = !coll_rect(player, ahead, player[y] - 8, ahead, room_height(), obj::o_plat);
                if ((wall || gap) && in_state(player, kWalk)) press('K');
                return arrived();
            },
            6000);
        release('D');
        release('K');
        return done;
    }

    void expect_clear_after(int silence) {
        const int clear_step = phase();
        step(silence - 1);
        EXPECT_FALSE(bool(controller()[lock]));
        step();
        EXPECT_TRUE(bool(controller()[lock]));
        EXPECT_FALSE(bool(global[play]));
        step(259);
        EXPECT_EQ(phase(), clear_step + 1);
        step(59);
        EXPECT_EQ(number(global[stage]), 0);
        step();
        EXPECT_EQ(number(global[stage]), 1);
        step();
        EXPECT_EQ(current_room(), room::r_select);
    }
};

}  // namespace game
