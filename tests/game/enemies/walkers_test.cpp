// How soldiers on foot meet walls and pits, and how they turn to shoot.
#include "game/objects/enemies/soldiers/walker.h"
#include "tests/game/enemy_test.h"

namespace game {
namespace {

using Walkers = EnemyTest;

TEST_F(Walkers, TurnAtAHighWallButNeverWhileRising) {
    for (const int object :
         {obj::o_enemy00, obj::o_enemy06, obj::o_enemy07, obj::o_enemy08, obj::o_enemy27}) {
        SCOPED_TRACE(object);
        start_fight();
        add_ground(obj::o_wall, 184, kFloorY - 120, 16, 120);
        const Val walker = create(220, kFloorY, object);
        step();
        ASSERT_TRUE(step_until([&] { return walker[image_xscale] > 0; }, 60));
        EXPECT_GE(number(walker[yspd]), 0);
        EXPECT_TRUE(step_until([&] { return in_state(walker, kWalk) && walker[x] > 225; }, 60));
    }
}

TEST_F(Walkers, ShootBackAtThePlayerAndWalkOn) {
    for (const int object : {obj::o_enemy06, obj::o_enemy07, obj::o_enemy27, obj::o_enemy56}) {
        SCOPED_TRACE(object);
        start_fight();
        const Val walker = create(200, kFloorY, object);
        step();
        walker[image_xscale] = 1;
        const auto shots = watch_shots(walker, 62);
        ASSERT_FALSE(shots.empty());
        EXPECT_NEAR(shots[0].aim, 180, 5);
        EXPECT_EQ(string(walker[anim]), "walk");
        EXPECT_EQ(number(walker[image_xscale]), 1);
    }
}

TEST_F(Walkers, AreLostBelowTheRoom) {
    for (const int object : {obj::o_enemy00, obj::o_enemy06, obj::o_enemy08, obj::o_enemy27}) {
        SCOPED_TRACE(object);
        start_fight();
        const Val walker = create(300, kFloorY, object);
        step();
        instance_destroy(obj::o_wall);
        EXPECT_TRUE(step_until([&] { return !instance_exists(walker); }, 120));
        EXPECT_FALSE(instance_exists(obj::o_eft_burst));
    }
}

TEST_F(EnemyTest, TrackersStayWithTheirFirstTargetWhileItExists) {
    for (const int object : {obj::o_enemy10, obj::o_enemy34}) {
        SCOPED_TRACE(object);
        start_fight(2);
        const Val tracker = create(208, 80, object);
        step(60);
        const Val nearer = instance_find(obj::o_player, 0), farther = instance_find(obj::o_player, 1);
        EXPECT_TRUE(tracker[tag] == nearer);
        farther[x] = 208;
        step(50);
        EXPECT_TRUE(tracker[tag] == nearer);
        instance_destroy(nearer);
        step(50);
        EXPECT_TRUE(tracker[tag] == farther);
    }
}

}  // namespace
}  // namespace game
