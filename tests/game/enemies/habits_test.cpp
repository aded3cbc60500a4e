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
    } rows[] = {{obj::knife_runner, 0},   {obj::doorway_runner, 0}, {obj::pair_rifleman, 0},
                {obj::shield_gunner, 0},  {obj::grenadier, 0},      {obj::emplacement, 24, true},
                {obj::carbine_runner, 0}, {obj::clawed_runner, 0},  {obj::tracking_turret, 16},
                {obj::hidden_gunman, 0},  {obj::fan_gun, 16},       {obj::floor_gun, 32, true},
                {obj::sniper, 32},        {obj::sentry, 0},         {obj::dug_in_gunner, 0},
                {obj::ratchet_gun, 8},    {obj::moth, 0},           {obj::trolley_gun, 0},
                {obj::side_gun, 0},       {obj::ball_turret, 16},   {obj::rocket_gunner, 0},
                {obj::roller, 0},         {obj::deck_cannon, 0},    {obj::pot_gunner, 16},
                {obj::miner, 0},          {obj::crawling_kiln, 0},  {obj::hornet, 0},
                {obj::puffball, 12},      {obj::beetle, 0},         {obj::polyp, 12},
                {obj::acolyte, 0},        {obj::verger, 0},         {obj::cherub, 0},
                {obj::sledge_gun, 0}};
    for (const auto& row : rows) {
        for (const int beyond : {0, 1}) {
            const Val enemy = begin({row.object, {300, 120}});
            enemy[x] += kViewWidth - row.margin + beyond - enemy[row.by_origin ? x : bbox_left];
            step();
            EXPECT_EQ(number(enemy[met]), 1 - beyond) << row.object;
        }
    }
}

// Unseen until they wake, they would otherwise appear out of nothing.
TEST_F(Habits, WhereverASniperOrAnEmplacementIsPlacedThereIsCover) {
    using skl::test::call;
    for (int room = room::r_stage00; room <= room::r_stage11; ++room) {
        enter(room);
        for (const int object : {obj::sniper, obj::emplacement}) {
            for (Self hidden : with(global, object)) {
                const Num foot = hidden[y] - 2;
                EXPECT_GT(number(Val(call("tilemap_get_at_pixel", call("layer_tilemap_get_id", "cover"),
                                          number(hidden[x]), number(foot)))),
                          0)
                    << "room " << room << " at " << number(hidden[x]) << ", " << number(foot);
            }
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
        const Val moth = begin({obj::moth, {at.x, at.y + 1}});
        step();
        EXPECT_EQ(number(moth[dir]), heading);
        const Val hornet = begin({obj::hornet, at});
        anim_switch(hornet, kCome);
        EXPECT_EQ(number(hornet[dir]), heading);
    }
}

TEST_F(Habits, ShotsThatFallDueOutOfViewAreLost) {
    constexpr int kAllTheSame = obj::hidden_spread_gunman;
    for (const int object :
         {obj::pair_rifleman,   obj::shield_gunner,  obj::grenadier,       obj::emplacement,
          obj::carrier_turret,  obj::carbine_runner, obj::armoured_runner, obj::marksman,
          obj::tracking_turret, obj::hidden_gunman,  obj::fan_gun,         obj::floor_gun,
          obj::sniper,          obj::sentry,         obj::ratchet_gun,     obj::side_gun,
          obj::hatch_gunner,    obj::ball_turret,    obj::rocket_gunner,   obj::deck_cannon,
          obj::harpooner,       kAllTheSame}) {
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
    } rows[] = {{obj::pair_rifleman, 1, 1},    {obj::emplacement, 5, 1}, {obj::tracking_turret, 10, kNever},
                {obj::fan_gun, 10, kNever},    {obj::floor_gun, 10, 10}, {obj::loose_stone, 40, 40},
                {obj::ratchet_gun, 1, kNever}, {obj::side_gun, 1, 1},    {obj::deck_cannon, 15, 15}};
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
        const Val turret = begin({obj::tracking_turret, {at_x, 100}});
        step(10);
        EXPECT_EQ(string(turret[anim]), notch);
    }
}

TEST_F(Habits, DugInGunnerWaitsForAPlayer96PixelsAboveHim) {
    for (const int height : {95, 96}) {
        const Val gunner = begin({obj::dug_in_gunner, {300, kFloorY}});
        create(96, kFloorY - height, obj::o_plat_firm);
        first(obj::o_player)[y] = kFloorY - 1 - height;
        step(3);
        EXPECT_EQ(string(gunner[anim]), height == 96 ? "shot" : "wait2");
    }
}

TEST_F(Habits, GrenadesFlyToTheSideAndUp) {
    begin({obj::grenadier, {300, kFloorY}});
    step(80);
    const Self grenade = first(obj::grenade);
    EXPECT_EQ(number(grenade[xspd]), -1.5);
    EXPECT_NEAR(number(grenade[yspd]), -2, 0.13);
}

TEST_F(Habits, EachKeepsFacingWhereItShoots) {
    const struct {
        int object;
        int passed, turns;  // the steps in which the player is suddenly behind it, and in which it turns
    } rows[] = {{obj::pair_rifleman, 52, 59},
                {obj::grenadier, 82, 91},
                {obj::marksman, 32, 39},
                {obj::hidden_gunman, 95, 141},
                {obj::hidden_spread_gunman, 85, 131},
                {obj::sniper, 5, 51}};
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
