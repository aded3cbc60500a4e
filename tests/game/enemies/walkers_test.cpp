// How soldiers on foot meet walls and pits, and how they turn to shoot.
#include "game/objects/enemies/soldiers/walker.h"
#include "tests/game/enemy_test.h"

namespace game {
namespace {

using Walkers = EnemyTest;

TEST_F(Walkers, HaveTheirPacesOnFootAndInTheAir) {
    const struct {
        int object;
        double walk, jump;
    } rows[] = {{obj::knife_runner, 1.4, 1.1},      {obj::carbine_runner, 1.4, 1.1},
                {obj::armoured_runner, 1.5, 1},     {obj::clawed_runner, 1.5, 1},
                {obj::fast_knife_runner, 1.5, 1.1}, {obj::sentry, 1.4, 1}};
    for (const auto& row : rows) {
        start_fight();
        const Val walker = create(300, kFloorY, row.object);
        step(2);
        EXPECT_EQ(number(walker[xspd]), -row.walk) << row.object;
        anim_switch(walker, kJump);
        EXPECT_EQ(number(walker[xspd]), -row.jump) << row.object;
    }
}

TEST_F(Walkers, TurnAtAHighWallButNeverWhileRising) {
    for (const int object :
         {obj::knife_runner, obj::carbine_runner, obj::armoured_runner, obj::clawed_runner}) {
        SCOPED_TRACE(object);
        start_fight();
        add_ground(obj::o_wall, 184, kFloorY - 120, 16, 120);
        const Val walker = create(220, kFloorY, object);
        step();
        ASSERT_TRUE(step_until([&] { return walker[image_xscale] > 0; }, 60));
        EXPECT_GE(number(walker[yspd]), 0);
        EXPECT_TRUE(step_until([&] { return in_state(walker, kWalk) && walker[x] > 240; }, 40));
    }
}

TEST_F(Walkers, TheArmouredOneTurnsJustPastTheViewsEdge) {
    start_fight();
    const Val runner = create(410, kFloorY, obj::armoured_runner);
    step();
    runner[image_xscale] = 1;
    step(4);
    EXPECT_EQ(number(runner[x]), 416);
    EXPECT_EQ(number(runner[image_xscale]), 1);
    step();
    EXPECT_EQ(number(runner[image_xscale]), -1);
}

TEST_F(Walkers, SunkenFeetAreLiftedByOnePixel) {
    start_fight();
    const Val walker = create(300, kFloorY + 3, obj::knife_runner);
    step();
    EXPECT_EQ(number(walker[y]), kFloorY + 1);
}

TEST_F(Walkers, ShootBackAtThePlayerAndWalkOn) {
    for (const int object : {obj::carbine_runner, obj::armoured_runner, obj::sentry, obj::harpooner}) {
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
    for (const int object : {obj::knife_runner, obj::carbine_runner, obj::clawed_runner}) {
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
    for (const int object : {obj::tracking_turret, obj::moth}) {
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
