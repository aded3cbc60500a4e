// The ordinary enemies. Steps are counted from 1, the step in which the enemy wakes.
#include "tests/game/enemy_test.h"

namespace game {
namespace {

constexpr int kFloorY = GameTest::kFloorY;
constexpr Point kFarRight{380, kFloorY};
constexpr Point kLevelWithChest{300, kFloorY - 17};

void start_mortar(Self mortar) {
    mortar[act_time] = 10;
    mortar[bspd] = array(-3, -0.5);
    mortar[unhit] = kShotsHurt;
    anim_switch(mortar, kIdle);
}

// Onto a ledge of his own.
void lift_player(Num to_x, Num to_y) {
    create(to_x - 4, to_y + 1, obj::o_plat_firm);
    first(obj::o_player)[x] = to_x;
    first(obj::o_player)[y] = to_y;
}

void lift_player_high_above(Self enemy) { lift_player(100, enemy[y] - 96); }

const EnemyCase kCases[] = {
    {obj::knife_runner},
    {obj::doorway_runner},
    {obj::pair_rifleman},
    {obj::shield_gunner},
    {obj::grenadier},
    {obj::emplacement},
    {obj::carbine_runner},
    {obj::hopping_carbine_runner},
    {obj::armoured_runner},
    {obj::hopping_armoured_runner},
    {obj::clawed_runner},
    {obj::marksman},
    {obj::tracking_turret, kLevelWithChest},
    {obj::hidden_gunman},
    {obj::fan_gun, kLevelWithChest},
    {obj::gate_mortar, {300, 100}, start_mortar},
    {obj::hooded_gate_mortar, {300, 100}, start_mortar},
    {obj::hidden_spread_gunman},
    {obj::fast_knife_runner},
    {obj::flenser},
    {obj::floor_gun},
    {obj::sniper},
    {obj::loose_stone, {300, 20}},
    {obj::sentry},
    {.object = obj::dug_in_gunner, .prepare = lift_player_high_above},
    {obj::pavise_gunner},
    {obj::falling_mine, {300, 20}},
    {obj::falling_gun_pod, {300, 20}},
};

INSTANTIATE_TEST_SUITE_P(Ordinary, EveryEnemy, testing::ValuesIn(kCases));

double direction_to_player(Num from_x, Num from_y) {
    const Self player = first(obj::o_player);
    return number(point_direction(from_x, from_y, player[x], player[y] - ceil(player[body_height] / 2)));
}

std::vector<int> steps_of(const std::vector<Shot>& shots) {
    std::vector<int> steps;
    for (const Shot& fired : shots) steps.push_back(fired.step);
    return steps;
}

TEST_F(EnemyTest, EachFiresInItsRhythmFromItsMuzzle) {
    constexpr int kAtPlayer = -1;
    const struct {
        EnemyCase enemy;
        std::vector<int> steps;
        Point muzzle;
        double pace = 0;  // 0 for a thrown shot
        double aim = 180;
    } rows[] = {
        {{obj::pair_rifleman}, {51, 68, 175, 192}, {-7, -20}, 1.5, kAtPlayer},
        {{obj::shield_gunner}, {70, 82, 154, 166, 238, 250}, {14, -13}, 1.6, 0},
        {{obj::grenadier}, {80, 105, 195, 220}, {-2, -37}},
        {{obj::emplacement}, {85, 165, 245}, {-14, -28}, 4},
        {{obj::carbine_runner, kFarRight}, {31, 152}, {-9, -20}, 1.6},
        {{obj::armoured_runner, {410, kFloorY}}, {21, 112, 203}, {-9, -20}, 1.7, kAtPlayer},
        {{obj::clawed_runner}, {}, {}},
        {{obj::marksman}, {31, 53, 75, 222, 244}, {-14, -26}, 1.5},
        {{obj::tracking_turret, kLevelWithChest}, {50, 90, 130, 170, 210, 250}, {-12, -1}, 1.5},
        {{obj::hidden_gunman}, {100, 240}, {-14, -10}, 1.6},
        {{obj::gate_mortar, {300, 100}, start_mortar}, {10, 169}, {-12, 0}},
        {{obj::floor_gun}, {20, 40, 120, 140, 220, 240}, {-16, -7}, 2},
        {{obj::sniper}, {10, 150}, {-9, -6}, 1.6, 190},
        {{obj::sentry, kFarRight}, {34, 46, 171, 183}, {-14, -24}, 1.7},
        {{.object = obj::dug_in_gunner, .prepare = lift_player_high_above}, {17, 206}, {4, -28}},
        {{obj::falling_mine, {300, 20}}, {}, {}},
        {{obj::falling_gun_pod, {300, 60}}, {40}, {0, 5}, 1.6, kAtPlayer},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(testing::PrintToString(row.enemy));
        start_fight();
        const std::vector<Shot> shots = watch_shots(spawn(row.enemy), 250);
        ASSERT_EQ(steps_of(shots), row.steps);
        for (const Shot& fired : shots) {
            EXPECT_NEAR(number(fired.offset.x), number(row.muzzle.x), 1e-3);
            EXPECT_NEAR(number(fired.offset.y), number(row.muzzle.y), 1e-3);
        }
        if (row.pace == 0) continue;
        EXPECT_EQ(shots[0].pace, row.pace);
        if (row.aim == kAtPlayer) {
            EXPECT_GT(shots[0].aim, 180);  // his middle is a little below their muzzles
            EXPECT_LT(shots[0].aim, 184);
        } else {
            EXPECT_EQ(shots[0].aim, row.aim);
        }
    }
}

TEST_F(EnemyTest, FanGunWidensItsFansAndFacesLeftUnlessMirrored) {
    for (int facing : {1, -1}) {
        start_fight();
        const Val fan_gun = create(200, 100, obj::fan_gun);
        fan_gun[image_xscale] = facing;
        const std::vector<Shot> shots = watch_shots(fan_gun, 240);
        ASSERT_EQ(shots.size(), 12u);
        const int steps[] = {40, 80, 120, 240}, spreads[] = {30, 48, 66, 30};
        for (int i = 0; i < 12; ++i) {
            EXPECT_EQ(shots[i].step, steps[i / 3]);
            EXPECT_EQ(shots[i].aim, (facing > 0 ? 180 : 0) + (i % 3 - 1) * spreads[i / 3]);
            EXPECT_EQ(number(shots[i].offset.x), -14 * facing);
        }
    }
}

TEST_F(EnemyTest, SpreadGunmanAimsNoFurtherThan240AndReportsEachDeathEvent) {
    start_fight();
    const Val gunman = create(20, 100, obj::hidden_spread_gunman);
    gunman[die_event] = 1;
    const std::vector<Shot> shots = watch_shots(gunman, 220);
    ASSERT_EQ(steps_of(shots), (std::vector{90, 90, 90, 220, 220, 220}));
    for (int i = 0; i < 3; ++i) EXPECT_EQ(shots[i].aim, 210 + 30 * i);

    shoot_all(70);
    EXPECT_EQ(reports(1), 1);
    drop_bomb();
    EXPECT_EQ(reports(1), 2);
}

TEST_F(EnemyTest, RiflemenChooseAStanceAndLimitTheirAim) {
    const struct {
        int object;
        Point player;  // from the rifleman's feet
        const char* stance;
        Point muzzle;
        double aim;  // negative: straight at the player
    } rows[] = {
        {obj::pair_rifleman, {-81, -40}, "stand", {-7, -20}, -1},
        {obj::pair_rifleman, {-80, -40}, "aim_up", {-7, -30}, -1},
        {obj::pair_rifleman, {2, -60}, "aim_up", {7, -30}, 90},
        {obj::pair_rifleman, {2, 60}, "aim_down", {6, -14}, 270},
        {obj::pair_rifleman, {0, 60}, "aim_down", {-6, -14}, 270},
        {obj::marksman, {150, -33}, "stand", {14, -26}, 0},
        {obj::marksman, {150, -34}, "aim_up", {8, -36}, 30},
        {obj::marksman, {-150, -34}, "aim_up", {-8, -36}, 150},
        {obj::marksman, {-150, 17}, "stand", {-14, -26}, 180},
        {obj::marksman, {-150, 18}, "aim_down", {-14, -14}, 210},
        {obj::marksman, {150, 18}, "aim_down", {14, -14}, 330},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(&row - rows);
        start_fight();
        const Val rifleman = create(200, 121, row.object);
        lift_player(200 + row.player.x, 120 + row.player.y);
        step(2);
        EXPECT_EQ(string(rifleman[anim]), row.stance);
        const std::vector<Shot> shots = watch_shots(rifleman, 49);
        ASSERT_FALSE(shots.empty());
        EXPECT_EQ(shots[0].offset.x, row.muzzle.x);
        EXPECT_EQ(shots[0].offset.y, row.muzzle.y);
        EXPECT_NEAR(shots[0].aim,
                    row.aim < 0 ? direction_to_player(200 + row.muzzle.x, 120 + row.muzzle.y) : row.aim,
                    1e-3);
    }
}

TEST_F(EnemyTest, TurretTurnsOneNotchTheShorterWay) {
    const struct {
        const char* from;
        Point target;  // from the turret
        const char* to;
    } rows[] = {
        {"aim30", {40, -40}, "aim60"},    {"aim60", {40, -40}, "aim60"},   {"aim120", {-40, -40}, "aim120"},
        {"aim150", {-40, -40}, "aim120"}, {"aim210", {-40, 40}, "aim240"}, {"aim330", {40, 40}, "aim300"},
        {"aim0", {-40, 0}, "aim330"},     {"aim90", {0, 40}, "aim120"},    {"aim180", {40, 0}, "aim150"},
        {"aim270", {0, -40}, "aim240"},   {"aim330", {40, 0}, "aim0"},     {"aim0", {40, 5}, "aim0"},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(&row - rows);
        start_fight();
        const Val turret = create(208, 100, obj::tracking_turret);
        lift_player(208 + row.target.x, 116 + row.target.y);
        step(10);
        ASSERT_EQ(string(turret[anim]), "aim0");
        anim_switch(turret, State(row.from));
        const bool fired = !watch_shots(turret, 40).empty();
        EXPECT_EQ(string(turret[anim]), row.to);
        EXPECT_EQ(fired, std::string_view(row.from) == row.to);
    }
}

TEST_F(EnemyTest, WithoutAPlayerNothingAimedIsFired) {
    for (int object :
         {obj::pair_rifleman, obj::armoured_runner, obj::tracking_turret, obj::hidden_spread_gunman}) {
        start_fight();
        instance_destroy(obj::o_player);
        EXPECT_TRUE(watch_shots(create(200, kFloorY, object), 200).empty()) << object;
    }
}

TEST_F(EnemyTest, ThoseUnderCoverCanBeHitOnlyWhileTheyAreUp) {
    const struct {
        EnemyCase enemy;
        int first, last;
        bool hurts;
    } rows[] = {
        {{obj::hidden_gunman}, 100, 129, true},
        {{obj::hidden_spread_gunman}, 90, 119, true},
        {{obj::sniper}, 10, 39, false},
        {{.object = obj::dug_in_gunner, .prepare = lift_player_high_above}, 2, 40, false},
    };
    for (const auto& row : rows) {
        start_fight();
        const Val enemy = spawn(row.enemy);
        for (int now = 1; now <= 140; ++now) {
            step();
            const bool is_up = now >= row.first && now <= row.last;
            ASSERT_EQ(enemy[unhit] == kShotsHurt, is_up) << row.enemy.object << " at " << now;
            ASSERT_EQ(enemy[undmg] == 0, is_up && row.hurts) << row.enemy.object << " at " << now;
        }
    }
}

TEST_F(EnemyTest, AShotPassesIsAbsorbedOrHurts) {
    const struct {
        int mode, power, hp_left;
        bool spent;
    } rows[] = {{1, 4, 10, false}, {3, 4, 10, false}, {2, 4, 10, true},
                {0, 0, 10, false}, {0, 4, 6, true},   {0, 12, 0, true}};
    for (const auto& row : rows) {
        SCOPED_TRACE(&row - rows);
        start_fight();
        const Val enemy = spawn({obj::pair_rifleman});
        step();
        enemy[unhit] = row.mode;
        const Val bullet = create(enemy[x], enemy[getcy](), obj::o_bullet_p);
        bullet[mask_index] = spr::mask_item;
        bullet[ap] = row.power;
        audio_stop_sound(snd::hit_soft);
        step();
        EXPECT_EQ(audio_is_playing(snd::hit_soft), row.hp_left == 6);
        EXPECT_EQ(number(enemy[hp]), row.hp_left);
        EXPECT_EQ(instance_exists(bullet), !row.spent);
        EXPECT_EQ(enemy[red_tm] == global[time] + 2, row.hp_left == 6);
    }
}

TEST_F(EnemyTest, ASoldierIsThrownBackAndBurstsAfter20Steps) {
    start_fight();
    const Val soldier = spawn({obj::pair_rifleman});
    shoot_all(10);
    step(19);
    ASSERT_TRUE(instance_exists(soldier));
    step();
    EXPECT_FALSE(instance_exists(soldier));
    EXPECT_NEAR(number(first(obj::o_eft_burst)[xstart]), 306, 1e-3);
    EXPECT_NEAR(number(first(obj::o_eft_burst)[ystart]), 199 - 38.5 - 16, 1e-3);
}

TEST_F(EnemyTest, WalkersMeetLedgesAndWallsEachInHisWay) {
    const struct {
        int object;
        double hop;  // 0: he turns
        bool jumps_at_walls;
    } rows[] = {{obj::knife_runner, -1.5, true},
                {obj::flenser, -3, true},
                {obj::carbine_runner, -1.5, true},
                {obj::hopping_carbine_runner, -3, true},
                {obj::armoured_runner, -1.5, true},
                {obj::hopping_armoured_runner, -3, true},
                {obj::miner, -1.5, true},
                {obj::acolyte, -3, false},
                {obj::verger, 0, false},
                {obj::sentry, 0, false}};
    const auto walk_until_change = [&](const Val& walker) {
        step();
        return step_until([&] { return in_state(walker, kJump) || walker[image_xscale] > 0; }, 19);
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(row.object);
        start_fight();
        add_ground(obj::o_plat_firm, 288, 120, 64, 8);
        const Val on_ledge = create(300, 120, row.object);
        ASSERT_TRUE(walk_until_change(on_ledge));
        EXPECT_EQ(number(on_ledge[yspd]), row.hop);

        add_ground(obj::o_wall, 200, kFloorY - 24, 16, 24);
        const Val at_wall = create(232, kFloorY, row.object);
        ASSERT_TRUE(walk_until_change(at_wall));
        EXPECT_EQ(number(at_wall[yspd]), row.jumps_at_walls ? -4 : 0);
    }
}

TEST_F(EnemyTest, ClawedRunnerTucksInHisLegsUntilHeLands) {
    start_fight();
    const Val runner = create(300, 120, obj::clawed_runner);
    step(2);
    EXPECT_EQ(runner[mask_index].to_int(), spr::mask_short);
    EXPECT_EQ(number(runner[y]), 115);
    ASSERT_TRUE(step_until([&] { return in_state(runner, kWalk); }, 200));
    EXPECT_EQ(runner[mask_index].to_int(), spr::mask_stand);
    EXPECT_EQ(number(runner[y]), kFloorY - 1);

    for (int hop = 0; hop < 30; ++hop) {
        anim_switch_force(runner, kJump);
        ASSERT_NEAR(number(runner[yspd]), -3, 1);
    }
}

TEST_F(EnemyTest, ADroppedSoldierFacesThePlayerOnLanding) {
    for (int object : {obj::knife_runner, obj::carbine_runner, obj::armoured_runner}) {
        start_fight();
        const Val soldier = create(200, 100, object);
        anim_switch(soldier, kJump2);
        EXPECT_TRUE(soldier[visible] && soldier[unhit] == kShotsHurt && soldier[xspd] > 0);
        ASSERT_TRUE(step_until([&] { return in_state(soldier, kWalk); }, 100));
        EXPECT_EQ(number(soldier[image_xscale]), -1);
    }
}

TEST_F(EnemyTest, MarcherComesOutOfAWall) {
    start_fight();
    add_ground(obj::o_wall, 290, 100, 40, 100);
    const Val marcher = create(300, kFloorY, obj::doorway_runner);
    step(15);
    EXPECT_EQ(string(marcher[anim]), "jump");
    EXPECT_NEAR(number(marcher[x]), 300 - 19.6, 1e-3);
}

TEST_F(EnemyTest, RunnersVanishFarAwayButTheHeavyComesBack) {
    start_fight();
    const Val runner = spawn({obj::knife_runner});
    const Val heavy = spawn({obj::armoured_runner});
    step(512);  // 511 steps of 1.4 pixels end at -415.4
    EXPECT_TRUE(instance_exists(runner));
    step();
    EXPECT_FALSE(instance_exists(runner));
    EXPECT_TRUE(in_view(heavy));
}

TEST_F(EnemyTest, DroppedEnemiesFallThroughTheFloorAndLeaveQuietly) {
    start_fight();
    create(0, 0, obj::borer)[init]();
    for (int hit_points : {20, 20, 20, 30}) {
        ASSERT_TRUE(step_until([] { return instance_exists(obj::o_enemy); }, 61));
        const Val dropped = first(obj::o_enemy);
        EXPECT_EQ(number(dropped[hp]), hit_points);
        step(49);  // an alarm made it, so it has had its first step already
        EXPECT_NEAR(number(dropped[y]), 23 + 50 * (1.1 + 6) / 2, 1e-3);
        step(5);
        EXPECT_NEAR(number(dropped[y]), 200.5 + 5 * 6, 1e-3);
        step(4);
        EXPECT_FALSE(instance_exists(dropped));
        EXPECT_FALSE(instance_exists(obj::o_eft_explosion));
    }
}

TEST_F(EnemyTest, StoneBouncesOnceAndThenFallsThrough) {
    start_fight();
    const Val stone = create(300, 20, obj::loose_stone);
    step(40);
    EXPECT_EQ(number(stone[y]), 20);
    step(20);
    EXPECT_NEAR(number(stone[y]), 41, 1e-3);
    ASSERT_TRUE(step_until([&] { return stone[yspd] < 0; }, 100));
    EXPECT_NEAR(number(stone[bbox_bottom]), kFloorY - 2.5, 1);
    EXPECT_TRUE(step_until([&] { return !instance_exists(stone); }, 70));
}

TEST_F(EnemyTest, StoneDoesNotBounceOnGroundThatItsMaskMisses) {
    start_fight();
    const Val stone = create(150, -100, obj::loose_stone);
    // A triangle that points down on its right, over a ledge under its left.
    stone[mask_index] = create(0, -500, obj::o_slope)[sprite_index];
    stone[image_yscale] = -1;
    add_ground(obj::o_plat_firm, 150, 100, 8, 8);
    ASSERT_TRUE(step_until([&] { return stone[yspd] < 0 || stone[bbox_bottom] > 150; }, 400));
    EXPECT_GT(number(stone[yspd]), 0);
}

}  // namespace
}  // namespace game
