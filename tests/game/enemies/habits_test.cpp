// When the ordinary enemies wake, where they look, and what they do out of view. Steps are counted from 1,
// the step in which the enemy wakes.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Habits = BossTest;

TEST_F(Habits, EachWakesAtItsOwnLine) {
    const struct {
        int object;
        int margin;              // inside the view's edge
        bool by_origin = false;  // and not by its nearer side
    } rows[] = {
        {obj::o_enemy00, 0},  {obj::o_enemy00a, 0},       {obj::o_enemy01, 0},  {obj::o_enemy02, 0},
        {obj::o_enemy03, 0},  {obj::o_enemy04, 24, true}, {obj::o_enemy06, 0},  {obj::o_enemy08, 0},
        {obj::o_enemy10, 16}, {obj::o_enemy11, 0},        {obj::o_enemy12, 16}, {obj::o_enemy17, 32, true},
        {obj::o_enemy18, 32}, {obj::o_enemy27, 0},        {obj::o_enemy28, 0},  {obj::o_enemy33, 8},
        {obj::o_enemy34, 0},  {obj::o_enemy35, 0},        {obj::o_enemy44, 0},  {obj::o_enemy49, 16},
        {obj::o_enemy50, 0},  {obj::o_enemy51, 0},        {obj::o_enemy52, 0},  {obj::o_enemy59, 16},
        {obj::o_enemy62, 0},  {obj::o_enemy63, 0},        {obj::o_enemy71, 0},  {obj::o_enemy73, 12},
        {obj::o_enemy75, 0},  {obj::o_enemy79, 12},       {obj::o_enemy80, 0},  {obj::o_enemy80a, 0},
        {obj::o_enemy81, 0},  {obj::o_enemy82, 0}};
    for (const auto& row : rows) {
        for (const int beyond : {0, 1}) {
            const Val enemy = begin({row.object, {300, 120}});
            enemy[x] += kViewWidth - row.margin + beyond - enemy[row.by_origin ? x : bbox_left];
            step();
            EXPECT_EQ(number(enemy[met]), 1 - beyond) << row.object;
        }
    }
}

TEST_F(Habits, MothsAndHornetsEnterFromTheEdgeAtWhichTheyWait) {
    const struct {
        Point at;
        int heading;
    } rows[] = {{{200, 7}, 270}, {{200, 8}, 270},   {{200, 200}, 270}, {{200, 201}, 90}, {{7, 100}, 0},
                {{8, 100}, 270}, {{408, 100}, 270}, {{409, 100}, 180}, {{7, 7}, 270},    {{409, 201}, 90}};
    for (const auto& [at, heading] : rows) {
        SCOPED_TRACE(testing::Message() << number(at.x) << ", " << number(at.y));
        const Val moth = begin({obj::o_enemy34, {at.x, at.y + 1}});
        step();
        EXPECT_EQ(number(moth[dir]), heading);
        const Val hornet = begin({obj::o_enemy71, at});
        anim_switch(hornet, kCome);
        EXPECT_EQ(number(hornet[dir]), heading);
    }
}

TEST_F(Habits, ShotsThatFallDueOutOfViewAreLost) {
    constexpr int kAllTheSame = obj::o_enemy15;
    for (const int object :
         {obj::o_enemy01, obj::o_enemy02, obj::o_enemy03, obj::o_enemy04, obj::o_enemy05c, obj::o_enemy06,
          obj::o_enemy07, obj::o_enemy09, obj::o_enemy10, obj::o_enemy11, obj::o_enemy12,  obj::o_enemy17,
          obj::o_enemy18, obj::o_enemy27, obj::o_enemy33, obj::o_enemy44, obj::o_enemy48,  obj::o_enemy49,
          obj::o_enemy50, obj::o_enemy52, obj::o_enemy56, kAllTheSame}) {
        const Val enemy = begin({object});
        step(2);
        enemy[x] = 760;
        // The bullet itself would not outlast the step.
        const bool fired = step_until(
            [] { return instance_exists(obj::o_eft_muzzle) || instance_exists(obj::o_bullet_e); }, 200);
        EXPECT_EQ(fired, object == kAllTheSame) << object;
    }
}

TEST_F(Habits, EachCanBeHitAndHurtsFromItsOwnStepOn) {
    constexpr int kNever = 100;
    const struct {
        int object, hit, hurts;
    } rows[] = {{obj::o_enemy01, 1, 1},       {obj::o_enemy04, 5, 1},   {obj::o_enemy10, 10, kNever},
                {obj::o_enemy12, 10, kNever}, {obj::o_enemy17, 10, 10}, {obj::o_enemy26, 40, 40},
                {obj::o_enemy33, 1, kNever},  {obj::o_enemy44, 1, 1},   {obj::o_enemy52, 15, 15}};
    for (const auto& row : rows) {
        const Val enemy = begin({row.object, {300, 120}});
        for (int now = 1; now <= 45; ++now) {
            step();
            ASSERT_EQ(enemy[unhit] == kShotsHurt, now >= row.hit) << row.object << " at " << now;
            ASSERT_EQ(enemy[undmg] == 0, now >= row.hurts) << row.object << " at " << now;
        }
    }
}

TEST_F(Habits, TurretOpensTowardsTheWiderSideOfTheView) {
    for (const auto& [at_x, notch] : {std::pair{208, "aim0"}, {209, "aim180"}}) {
        const Val turret = begin({obj::o_enemy10, {at_x, 100}});
        step(10);
        EXPECT_EQ(string(turret[anim]), notch);
    }
}

TEST_F(Habits, DugInGunnerWaitsForAPlayer96PixelsAboveHim) {
    for (const int height : {95, 96}) {
        const Val gunner = begin({obj::o_enemy28, {300, kFloorY}});
        create(96, kFloorY - height, obj::o_plat_firm);
        first(obj::o_player)[y] = kFloorY - 1 - height;
        step(3);
        EXPECT_EQ(string(gunner[anim]), height == 96 ? "shot" : "wait2");
    }
}

TEST_F(Habits, GrenadesFlyToTheSideAndUp) {
    begin({obj::o_enemy03, {300, kFloorY}});
    step(80);
    const Self grenade = first(obj::o_blt_e01);
    EXPECT_EQ(number(grenade[xspd]), -1.5);
    EXPECT_NEAR(number(grenade[yspd]), -2, 0.13);
}

TEST_F(Habits, EachKeepsFacingWhereItShoots) {
    const struct {
        int object;
        int passed, turns;  // the steps in which the player is suddenly behind it, and in which it turns
    } rows[] = {{obj::o_enemy01, 52, 59},  {obj::o_enemy03, 82, 91},  {obj::o_enemy09, 32, 39},
                {obj::o_enemy11, 95, 141}, {obj::o_enemy15, 85, 131}, {obj::o_enemy18, 5, 51}};
    for (const auto& row : rows) {
        const Val enemy = begin({row.object, {200, kFloorY}});
        step(row.passed - 1);
        first(obj::o_player)[x] = 300;
        step(row.turns - row.passed);
        EXPECT_EQ(number(enemy[image_xscale]), -1) << row.object;
        step();
        EXPECT_EQ(number(enemy[image_xscale]), 1) << row.object;
    }
}

}  // namespace
}  // namespace game
