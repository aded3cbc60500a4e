#include "tests/game/drawn.h"
#include "tests/game/props/prop_test.h"

namespace game::props {
namespace {

TEST_F(Props, PickupsUpgradeThenGiveLivesThenBombs) {
    struct Case {
        int pickup, gun_class;
        bool one_life;
        int level, lives, bombs;  // the level is that of every class
        int new_level, new_lives, new_bombs;
    };
    const Case cases[] = {
        {obj::o_item_a, 0, false, 0, 1, 0, 1, 1, 0},   {obj::o_item_a, 0, false, 1, 1, 0, 2, 1, 0},
        {obj::o_item_a, 0, false, -1, 1, 0, 2, 2, 0},  {obj::o_item_a, 0, false, 2, 3, 4, 2, 3, 5},
        {obj::o_item_b, 1, false, 0, 1, 0, 1, 1, 0},   {obj::o_item_c, 2, false, 1, 1, 0, 2, 1, 0},
        {obj::o_item_d, 3, false, 2, 2, 0, 2, 3, 0},   {obj::o_item_d, 3, false, 2, 3, 5, 2, 3, 5},
        {obj::o_item_b, 1, true, 2, 1, 4, 2, 1, 5},    {obj::o_item_b, 1, true, 2, 1, 5, 2, 1, 5},
        {obj::o_item_r, 0, false, 0, 1, 0, -1, 1, 0},  {obj::o_item_r, 0, false, -1, 1, 0, -1, 2, 0},
        {obj::o_item_r, 0, true, -1, 1, 0, 2, 1, 0},   {obj::o_item_r, 0, false, 1, 1, 0, 2, 1, 0},
        {obj::o_item_s, 0, false, 0, 1, 19, 0, 1, 20}, {obj::o_item_s, 0, false, 0, 1, 20, 0, 1, 20},
    };
    const Val player = add_player();
    step(2);
    for (const Case& c : cases) {
        SCOPED_TRACE(&c - cases);
        global[one_hit] = c.one_life;
        global[gun_level][0] = array(c.level, c.level, c.level, c.level);
        global[hp][0][set](c.lives);
        global[bomb][0][set](c.bombs);
        create(player[x], player[y], c.pickup);
        step();
        EXPECT_FALSE(instance_exists(obj::o_item));
        EXPECT_EQ(number(global[gun_level][0][c.gun_class]), c.new_level);
        EXPECT_EQ(lives(), c.new_lives);
        EXPECT_EQ(bombs(), c.new_bombs);
    }
}

// The ring gun shows it: its orbs keep the level at which they were equipped.
TEST_F(Props, AnUpgradeReEquipsTheGunOnlyWhenItIsInHand) {
    constexpr int kClassB = 1, kRingGun = 6;
    const Var lv{"lv"};
    const Val player = add_player();
    step(2);
    const auto collect = [&](int pickup) {
        create(player[x], player[y], pickup);
        step();
    };
    global[gun][0][kClassB] = kRingGun;
    collect(obj::o_item_b);
    ASSERT_EQ(number(global[gun_level][0][kClassB]), 1);
    EXPECT_FALSE(instance_exists(obj::o_blt_b06));

    global[use][0] = kClassB;
    for (const int pickup : {obj::o_item_b, obj::o_item_r}) {
        SCOPED_TRACE(pickup);
        global[gun_level][0][kClassB] = 1;
        player[change_gun](-1, kClassB);
        ASSERT_EQ(number(first(obj::o_blt_b06)[lv]), 1);
        collect(pickup);
        EXPECT_EQ(number(first(obj::o_blt_b06)[lv]), 2);
    }
}

TEST_F(Props, APickupServesEveryLivingPlayerOnce) {
    add_player();
    const Val second = add_player(obj::o_quessa);
    const double before = bombs();
    create(100, kFloor - 1, obj::o_item_s);
    step();
    EXPECT_EQ(bombs(0), before + 1);
    EXPECT_EQ(bombs(1), before + 1);

    second[x] = 300;
    global[hp][1][set](0);
    const Val out_of_reach = create(300, kFloor - 1, obj::o_item_s);
    create(100, kFloor - 1, obj::o_item_s);
    step();
    EXPECT_TRUE(instance_exists(out_of_reach));
    EXPECT_EQ(bombs(0), before + 2);
    EXPECT_EQ(bombs(1), before + 1);
}

TEST_F(Props, APickupRestsUntilItsGroundGoes) {
    const Val pickup = create(100, 150, obj::o_item_a);
    step(120);
    EXPECT_EQ(number(pickup[y]), kFloor - 1);
    instance_destroy(obj::o_wall);
    step(120);
    EXPECT_FALSE(instance_exists(pickup));
}

TEST_F(Props, CarriersWakeInViewAndLeaveWithTheirPickup) {
    const Val far_away = create(900, 100, obj::o_box_a), across = create(20, 100, obj::o_box_b);
    const Val rising = create(300, 120, obj::rising_carrier_a);
    step(1 + 18);
    EXPECT_FALSE(far_away[visible]);
    EXPECT_EQ(number(across[x]), 56);
    EXPECT_NEAR(number(across[y]), 100 + 20 * 0.92718, 1e-3);  // at 112 degrees
    EXPECT_NEAR(number(rising[x]), 332, 1e-2);
    EXPECT_NEAR(number(rising[y]), 120 - 18 * 1.4, 1e-3);
    EXPECT_EQ(steps_until([&] { return !instance_exists(rising); }), 98 - 18);
    EXPECT_EQ(steps_until([&] { return !instance_exists(across); }), 303 - 98);
    EXPECT_FALSE(instance_exists(obj::o_item));
}

TEST_F(Props, AShotBreaksABoxForThePickupOfItsLetter) {
    for (const auto& [box, pickup] : {std::pair{obj::o_box_c, obj::o_item_c},
                                      {obj::rising_carrier_a, obj::o_item_a},
                                      {obj::rising_carrier_s, obj::o_item_s}}) {
        const Val carrier = create(100, 100, box);
        EXPECT_FALSE(shoot(98, 92, 0));
        EXPECT_TRUE(shoot(98, 92, 1));
        EXPECT_FALSE(instance_exists(carrier));
        EXPECT_EQ(instance_number(pickup), 1);
    }
}

TEST_F(Props, WallBoxesCanBeHitForEightyStepsOfTheirCycle) {
    for (const auto& [object, shut] : {std::pair{obj::wall_box_r, 90}, {obj::plated_box_r, 110}}) {
        const Val box = create(100, 100, object), half_seen = create(kViewWidth, 100, object);
        EXPECT_FALSE(shoot(100, 100, 1));
        EXPECT_EQ(steps_until([&] { return !box[unhit]; }), 70 + (shut - 70) / 2);
        EXPECT_EQ(steps_until([&] { return bool(box[unhit]); }), 80);
        EXPECT_EQ(steps_until([&] { return !box[unhit]; }), shut);
        EXPECT_TRUE(shoot(100, 100, 1));
        EXPECT_TRUE(instance_exists(obj::o_item_r));
        EXPECT_EQ(number(half_seen[game::step]), 0);
        instance_destroy(obj::o_item);
    }
}

TEST_F(Props, SpawnersKeepTheirRhythm) {
    struct Case {
        int spawner, released, at_x;
        Steps steps;
    };
    const Case cases[] = {
        {obj::grenade_spawner, obj::grenade, 100, {1, 101, 201, 301, 401}},
        {obj::shell_spawner, obj::lobbed_shell, 100, {1, 121, 241, 361}},
        {obj::slow_drop_spawner, obj::slow_drop, 900, {}},
        {obj::falling_shot_spawner, obj::falling_shot, 100, {50, 100, 150, 200, 250, 300, 350, 400}},
        {obj::doorway_runner_spawner, obj::doorway_runner, 100, {1, 31, 231, 261}},
        {obj::tin_soldier_spawner, obj::tin_soldier, 100, {1, 31, 61, 361, 391}},
        {obj::slow_knife_runner_spawner, obj::fast_knife_runner, 100, {1, 401}},
        {obj::diving_jack_spawner, obj::diving_jack, 900, {1}},
    };
    for (const Case& c : cases) {
        const Val spawner = create(c.at_x, 100, c.spawner);
        EXPECT_EQ(births(c.released, 410), c.steps) << "case " << &c - cases;
        instance_destroy(spawner);
    }
}

TEST_F(Props, EveryRoomHasItsCreationCodesWithoutGaps) {
    const std::pair<std::string, int> rooms[] = {
        {"stage00", 54}, {"stage01", 38}, {"stage02", 109}, {"stage03", 64},  {"stage04", 43},
        {"stage05", 31}, {"stage06", 29}, {"stage07", 117}, {"stage08", 124}, {"stage09", 8},
        {"stage10", 25}, {"stage11", 40}, {"rush01", 6},    {"rush04", 1},    {"kyr0a", 24},
        {"kyr1a", 12},   {"kyr2a", 17},   {"kyr2b", 3},     {"kyr3a", 53},    {"kyr4a", 22}};
    for (const auto& [room_name, codes] : rooms) {
        int found = 0;
        while (skl::Code_Find("skl_RoomCC_r_" + room_name + "_" + std::to_string(found) + "_Create")) ++found;
        EXPECT_EQ(found, codes) << room_name;
    }
}

TEST_F(Props, CreationCodeAdjustsWhatCreateLeft) {
    const Val floor_piece = create(280, kLedge, obj::sinking_floor);
    run_code("r_stage02_50", floor_piece);
    const Val soldier = create(900, 400, obj::pair_rifleman);
    run_code("r_stage03_45", soldier);
    EXPECT_EQ(number(soldier[wake_at]), 423);

    run_code("r_stage00_47", create(100, 100, obj::tin_soldier_spawner));
    EXPECT_EQ(births(obj::tin_soldier, 140), (Steps{1, 16, 31, 121, 136}));
    EXPECT_EQ(number(floor_piece[y]), kLedge + 16);
}

TEST_F(Props, EachKindOfCreationCodeSetsWhatItsObjectReads) {
    const Var bspd{"bspd"}, wait_tm{"wait_tm"};
    const struct {
        const char* code;
        int object;
        const Var& variable;
        double value;
    } rows[] = {{"r_stage00_0", obj::o_box_a, wake_side, 1},
                {"r_stage03_39", obj::rising_carrier_b, wake_side, 4},
                {"r_stage03_0", obj::shuttle, tx, 240},
                {"r_stage03_57", obj::ledge_flame, max_x, 344},
                {"r_stage04_42", obj::carillon, min_x, 1400},
                {"r_stage07_72", obj::flame_jet_down, wait_tm, 120},
                {"r_stage08_97", obj::rising_pillar, wake_at, 500 - 72},
                {"r_kyr2a_2", obj::two_way_lift, tag_y, 912},
                {"r_kyr2b_1", obj::accumulator_turret, act_time, 90}};
    for (const auto& [code, object, variable, value] : rows) {
        const Val placed = create(500, 100, object);
        run_code(code, placed);
        EXPECT_EQ(number(placed[variable]), value) << code;
    }

    const Val lobber = create(500, 100, obj::gate_mortar), jet = create(500, 100, obj::flame_jet_down);
    run_code("r_stage01_32", lobber);
    EXPECT_EQ(number(lobber[act_time]), 10);
    EXPECT_EQ(number(lobber[bspd][0]), -4);
    EXPECT_EQ(number(lobber[bspd][1]), -1);
    run_code("r_stage07_72", jet);
    EXPECT_EQ(number(jet[alarm][0]), 91);
}

TEST_F(Props, ABridgeBlowsUpAsAPlayerReachesIt) {
    const Val reached = create(100, kLedge, obj::mined_bridge_second_look),
              ahead = create(101, kLedge, obj::crumbling_bridge);
    step();
    EXPECT_TRUE(instance_exists(reached));
    const Val player = add_player(obj::o_vosk, 100);
    step();
    EXPECT_FALSE(instance_exists(reached));
    EXPECT_EQ(number(first(obj::o_eft_bridge_blast)[x]), 124);
    EXPECT_TRUE(instance_exists(ahead));
}

TEST_F(Props, ASinkingFloorTakesOnlyThoseWhoStandOnNothingElse) {
    const Val piece = create(100, 100, obj::sinking_floor);
    piece[ty] = 88;
    add_ground(obj::o_plat, 132, 100, 32, 8);
    const Val rider = add_rider(100, 100), astride = add_rider(132, 100);
    step(1 + 73);
    EXPECT_NEAR(number(rider[y]), 99 + 73 * 1.2, 1e-3);
    step();
    EXPECT_EQ(number(piece[y]), 188);
    EXPECT_EQ(number(astride[y]), 99);
    step();
    EXPECT_EQ(number(piece[fixed]), 1);

    const Val lost = create(200, 160, obj::sinking_floor);
    lost[ty] = 88;
    EXPECT_EQ(steps_until([&] { return !instance_exists(lost); }), 75);
}

TEST_F(Props, AShuttleCarriesPlayersAndPickupsThereAndBack) {
    const Val shuttle = create(100, kLedge, obj::shuttle);
    shuttle[tx] = 60;
    const Val rider = add_rider(112, kLedge), pickup = create(88, kLedge - 1, obj::o_item_a);
    pickup[land] = 1;
    step(50 + 10);
    EXPECT_NEAR(number(shuttle[x]), 100 - 40 * 0.8, 1e-3);
    EXPECT_NEAR(number(rider[x] - shuttle[x]), 12, 1e-3);
    EXPECT_NEAR(number(pickup[x] - shuttle[x]), -12, 1e-3);
}

TEST_F(Props, ShuttlesThatMeetKeepMeeting) {
    const Val one = create(320, kLedge, obj::shuttle), other = create(64, kLedge, obj::shuttle);
    one[tx] = 208;
    other[tx] = 176;
    step(140);
    ASSERT_NEAR(number(one[x] - other[x]), 32, 1e-3);
    step(280 * 60);
    EXPECT_NEAR(number(one[x] - other[x]), 32, 1e-3);
}

TEST_F(Props, AShuttleTurnsAtBothEndsWhateverItsRun) {
    for (const auto& [from, to] : {std::pair{200, 200}, {705, 1103}, {1030, 1000}}) {
        const Val shuttle = create(from, kLedge, obj::shuttle);
        shuttle[tx] = to;
        for (const int end : {to, from, to}) {
            step(2);
            EXPECT_TRUE(step_until([&] { return shuttle[x] == end; }, 600)) << from << " to " << to;
        }
        instance_destroy(shuttle);
    }
}

TEST_F(Props, AnIntactLooseBlockIsHarmless) {
    for (int i = 0; i < 8; ++i) create(100 + kTile * i, kFloor - 60, obj::loose_block);
    add_player(obj::o_vosk, 150);
    step(40);
    const double before = lives();
    for (int i = 0; i < 60; ++i) step_holding({'K'});
    EXPECT_EQ(lives(), before);
    EXPECT_EQ(instance_number(obj::loose_block), 8);
}

TEST_F(Props, LooseBlocksFallOneAfterAnotherAndTakeTheirWallsAlong) {
    std::vector<Val> row;
    for (int i = 0; i < 3; ++i) row.push_back(create(100 + kTile * i, 40, obj::loose_block));
    const Val out_of_view = create(900, 40, obj::loose_block);
    step(2);
    EXPECT_TRUE(shoot(136, 50, 1));
    EXPECT_FALSE(instance_exists(row[2][wall]));
    EXPECT_EQ(steps_until([&] { return !instance_exists(row[1][wall]); }), 15);
    EXPECT_EQ(steps_until([&] { return !instance_exists(row[0][wall]); }), 15);
    step(60);
    EXPECT_EQ(instance_number(obj::loose_block), 1);
    EXPECT_TRUE(instance_exists(out_of_view));
}

TEST_F(Props, ACartCarriesItsRiderOffALedgeAndTurnsAtAWall) {
    add_ground(obj::o_wall, 0, kFloor - 16, 120, 16);
    add_ground(obj::o_wall, 220, 0, 16, kFloor);
    const Val cart = create(100, kFloor - 32, obj::cart);
    step(5);
    EXPECT_EQ(number(cart[x]), 100);
    const Val rider = add_rider(100, kFloor - 34);
    ASSERT_GT(steps_until([&] { return cart[xspd] < 0; }), 100);
    EXPECT_EQ(number(cart[y]), kFloor - 18);
    EXPECT_EQ(number(rider[y]), kFloor - 19);
    EXPECT_NEAR(number(rider[x]), number(cart[x]), 1e-3);
    EXPECT_EQ(lives(), 3);
}

TEST_F(Props, AHiddenCartRollsInCrushesAndCanBeShot) {
    const Val cart = create(420, kFloor - 16, obj::cart);
    cart[visible] = false;
    add_player(obj::o_vosk, 360);
    ASSERT_GT(steps_until([&] { return lives() == 2; }), 0);
    EXPECT_TRUE(shoot(cart[x], cart[y] + 4, 50));
    EXPECT_TRUE(instance_exists(cart));
    shoot(cart[x], cart[y] + 4, 50);
    EXPECT_FALSE(instance_exists(cart));
}

TEST_F(Props, BarriersHurtWhoWalksIntoThemAndFallAfter160Points) {
    const Val player = add_player();
    press('D');
    for (const int object : {obj::rising_pillar, obj::tall_barrier, obj::short_barrier}) {
        SCOPED_TRACE(object);
        player[x] = 100;
        player[hurt_tm] = 0;
        global[hp][0][set](3);
        const Val barrier = create(150, kFloor, object);
        ASSERT_GT(steps_until([&] { return lives() == 2; }), 0);
        EXPECT_EQ(steps_until([&] { return lives() == 1; }), 90);
        EXPECT_LT(number(player[x]), 150);
        EXPECT_TRUE(shoot(150, kFloor - 40, 159));
        EXPECT_TRUE(instance_exists(obj::o_wall_t));
        EXPECT_TRUE(shoot(150, kFloor - 40, 1));
        EXPECT_FALSE(instance_exists(barrier));
        EXPECT_FALSE(instance_exists(obj::o_wall_t));
    }
}

TEST_F(Props, APillarGrowsInTwelveStepsAndTakesNoDamageMeanwhile) {
    add_player();
    const Val pillar = create(200, kFloor, obj::rising_pillar);
    EXPECT_FALSE(shoot(200, kFloor - 20, 10));
    step(3);
    EXPECT_TRUE(shoot(200, kFloor - 20, 10));
    EXPECT_EQ(number(pillar[wall][y]), kFloor - 16);
    EXPECT_EQ(steps_until([&] { return pillar[image_index] == 0; }), 8);
    EXPECT_EQ(number(pillar[wall][y]), kFloor - 64);
    EXPECT_EQ(number(pillar[wall][sprite_height]), 64);
    EXPECT_EQ(number(pillar[hp]), 160);
}

TEST_F(Props, AHatchLetsOutThreeOnceAPlayerIsPast) {
    const Val player = add_player(obj::o_vosk, 96);
    player[miss] = 1;
    create(100, kFloor, obj::runner_hatch);
    EXPECT_EQ(births(obj::flenser, 30), Steps{});
    player[x] = 97;
    EXPECT_EQ(births(obj::flenser, 120), (Steps{16, 36, 56}));
}

TEST_F(Props, LiftsWaitForEveryoneAndStopExactlyAtAnyDistance) {
    const Val one = add_player(), other = add_player();
    for (const auto& [object, stop] : {std::pair{obj::rising_lift, kLedge - 41},
                                       {obj::two_way_lift, kLedge - 41},
                                       {obj::two_way_lift, kLedge + 41}}) {
        const Val lift = create(100, kLedge, object);
        lift[tag_y] = stop;
        one[y] = kLedge - 1;
        other[y] = kFloor - 1;
        step(5);
        EXPECT_EQ(number(lift[y]), kLedge);
        other[y] = kLedge - 1;
        EXPECT_EQ(steps_until([&, stop = stop] { return lift[y] == stop; }), 1 + 21);
        step(5);
        EXPECT_EQ(number(lift[y]), stop);
        EXPECT_EQ(number(other[y]), stop - 1);
        instance_destroy(lift);
    }
}

using Lifts = EnemyTest;

TEST_F(Lifts, ReportOnceAsTheySetOffAndOnceAsTheyArrive) {
    for (const int object : {obj::rising_lift, obj::two_way_lift}) {
        start_fight();
        create(100, kLedge, object)[tag_y] = kLedge - 20;
        step(5);
        EXPECT_EQ(reports(), 0);
        first(obj::o_player)[y] = kLedge - 1;
        step();
        EXPECT_EQ(reports(), 1);
        step(9);
        EXPECT_EQ(reports(), 1);
        step();
        EXPECT_EQ(reports(), 2);
        step(30);
        EXPECT_EQ(reports(), 2);
    }
}

TEST_F(Props, ADescendingLiftBecomesOneThatGoesBackUp) {
    const Val descending = create(100, 20, obj::descending_lift);
    descending[tag_y] = 61;
    EXPECT_FALSE(descending[fixed]);
    EXPECT_EQ(steps_until([] { return instance_exists(obj::rising_lift); }), 21);
    EXPECT_EQ(number(first(obj::rising_lift)[y]), 61);
    EXPECT_EQ(number(first(obj::rising_lift)[tag_y]), 20);
}

TEST_F(Props, AnElevatorFloorKeepsItsRiderOnTop) {
    const Val elevator = add_ground(obj::elevator_floor, 60, kLedge, 96, 16), rider = add_rider(100, kLedge);
    for (const int move : {2, 2, 2, -2}) {
        elevator[y] += move;
        step();
        EXPECT_EQ(number(rider[y]), number(elevator[y] - 1));
    }
}

TEST_F(Props, ADripStopsAtFourteenDropsAndKeepsItsRhythm) {
    for (int i = 0; i < 14; ++i) create(200, 20, obj::drip)[init](0, 0);
    create(100, 20, obj::drip_spawner);
    step();
    EXPECT_EQ(instance_number(obj::drip), 14);
    instance_destroy(obj::drip);
    EXPECT_EQ(births(obj::drip, 60), (Steps{30, 60}));
}

TEST_F(Props, ALedgeDropsWithItsRiderAndComesBack) {
    const Val ledge = create(92, kLedge, obj::dropping_ledge), rider = add_rider(100, kLedge);
    step(1 + 10);
    EXPECT_EQ(number(rider[y]), kLedge + 19);
    rider[x] = 300;
    EXPECT_EQ(steps_until([&] { return ledge[y] == kLedge; }), 51 + 100);
}

TEST_F(Props, ADroppingLedgeTakesNobodyThroughTheGroundBelow) {
    for (const int landing : {kLedge + 40, kLedge + 41}) {
        enter_arena();
        add_ground(obj::o_plat, 60, landing, 96, 8);
        create(92, kLedge, obj::dropping_ledge);
        const Val rider = add_rider(100, kLedge), partner = add_rider(104, landing);
        step(80);
        EXPECT_NEAR(number(rider[y]), landing - 1, 1);
        EXPECT_EQ(number(partner[y]), landing - 1);
    }
}

TEST_F(Props, BeltsCarryPlayersUntilAWallStopsThem) {
    add_ground(obj::belt_left, 40, kLedge, 96, 14);
    add_ground(obj::cave_belt_right, 200, kLedge, 96, 14);
    add_ground(obj::o_wall, 260, 0, 16, kLedge);
    const Val leftward = add_rider(100, kLedge), rightward = add_rider(240, kLedge);
    step(50);
    EXPECT_NEAR(number(leftward[x]), 70, 1e-3);
    EXPECT_EQ(number(leftward[xspd]), 0);
    EXPECT_NEAR(number(rightward[bbox_right]), 260, 1);
}

TEST_F(Props, TheDropperSendsAShooterAfterEveryThreeUntilStopped) {
    const Val dropper = create(0, 0, obj::borer);
    dropper[init]();
    for (const auto& [enemy, chute] : {std::pair{obj::falling_mine, 0},
                                       {obj::falling_mine, 2},
                                       {obj::falling_mine, 4},
                                       {obj::falling_gun_pod, 2}}) {
        ASSERT_EQ(steps_until([] { return instance_exists(obj::o_enemy); }), 60);
        EXPECT_TRUE(is_any_of(first(enemy)[x], 24 + 72 * chute, 96 + 72 * chute));
        instance_destroy(enemy);
    }
    dropper[Var("stop")]();
    EXPECT_EQ(births(obj::o_enemy, 130), Steps{});
}

TEST_F(Props, APodSpitsOnceTwoSecondsAfterItWasLastOpened) {
    const Var open{"open"};
    const Val pod = create(100, 100, obj::brood_egg);
    pod[init](1, 150);
    pod[open](11);
    step(50);
    EXPECT_EQ(number(pod[image_yscale]), 1);
    pod[open](12);
    EXPECT_EQ(number(pod[image_yscale]), -1);
    EXPECT_EQ(births(obj::thrown_egg, 260), Steps{120});
}

TEST_F(Props, AHangingBlockNeedsAPlayerAndLandsOnce) {
    const Val block = create(132, 60.5, obj::hanging_block);
    step(10);
    EXPECT_EQ(number(block[y]), 60.5);
    add_player(obj::o_vosk, 100);
    step(60);
    EXPECT_FALSE(instance_exists(block));
    ASSERT_EQ(instance_number(obj::o_eft_landed_block), 1);
    EXPECT_EQ(number(first(obj::o_eft_landed_block)[y]), kFloor);
}

class PropPictures : public GameTest {
public:
    PropPictures() { enter_arena(); }
};

TEST_F(PropPictures, StretchedPropsAreDrawnTileByTile) {
    constexpr int kOwn = -1;
    struct Tile {
        int sprite, at_x;
    };
    const struct {
        int object;
        double length;
        std::vector<Tile> tiles;
        int frame = 1;
    } cases[] = {
        {obj::brine, 2.5, {{kOwn, 100}, {kOwn, 116}, {kOwn, 132}}},
        {obj::dropping_ledge, 2, {{kOwn, 100}, {kOwn, 116}}, 0},
        {obj::belt_left, 1, {{spr::belt_left, 100}, {spr::belt_right, 100}}},
        {obj::belt_right, 2, {{spr::belt_left, 100}, {spr::belt_right, 116}}},
        {obj::cave_belt_left,
         4,
         {{spr::belt2_left, 100},
          {spr::belt2_right, 148},
          {spr::belt2_middle, 116},
          {spr::belt2_middle, 132}}},
    };
    for (const auto& prop : cases) {
        const Val instance = create(100, 50, prop.object);
        instance[image_xscale] = prop.length;
        instance[image_index] = 1;
        const auto expected = drawn([&] {
            for (const auto& [sprite, at_x] : prop.tiles) {
                const Num shown = sprite == kOwn ? Num(instance[sprite_index]) : Num(sprite);
                draw_sprite(instance, shown, prop.frame, at_x, 50);
            }
        });
        EXPECT_EQ(drawn_by(instance), expected) << &prop - cases;
    }
}

TEST_F(PropPictures, AWallBoxShowsItsShutterOpenAndClose) {
    for (const auto& [object, sprite, frames] :
         {std::tuple{obj::wall_box_a, spr::box2, std::vector{0, 0, 1, 3, 1}},
          {obj::plated_box_a, spr::box4, {0, 0, 1, 2, 4, 2, 1}}}) {
        const Val box = create(100, 50, object);
        global[time] = 9;  // in the second of the frames in which it lies open
        for (int phase = 0; phase < std::ssize(frames); ++phase) {
            box[game::step] = phase;
            const auto expected = drawn([&] { draw_sprite(box, sprite, frames[phase], 100, 50); });
            EXPECT_EQ(drawn_by(box), expected) << object << " in phase " << phase;
        }
    }
}

}  // namespace
}  // namespace game::props
