// The boss challenge: its weapon screens, and how each fight begins, counts and ends.
#include "tests/game/drawn.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

struct FightCase {
    int room;
    Point first_player;
    int hit_points;
    int reports;  // to the end of the fight
    int silence;  // from there to the fade
    int next_room;
};

class ChallengeTest : public StageTest {
public:
    void open(int room, int players = 1) {
        enter(room::r_spare);
        global[two] = players - 1;
        global[rushtime] = 0;
        enter(room);
    }

    // Nobody can be hurt, so that only the test ends the fight.
    void start_fight() {
        tap(skl::vk::enter);
        for (Self player : with(global, obj::o_player)) player[miss] = 1;
    }

    int clock() { return global[rushtime].to_int(); }
};

TEST_F(ChallengeTest, EachFightCountsItsTimeAndLeadsToTheNext) {
    using namespace room;
    const FightCase cases[] = {
        {r_rush01, {48, 80}, 2000, 1, 80, r_rush02},    {r_rush03, {56, 176}, 2400, 1, 90, r_rush04},
        {r_rush04, {56, 152}, 5000, 1, 150, r_rush05},  {r_rush05, {56, 136}, 2500, 1, 80, r_rush06},
        {r_rush06, {80, 160}, 2400, 1, 150, r_rush07},  {r_rush07, {56, 136}, 6400, 2, 0, r_rush08},
        {r_rush08, {112, 136}, 3600, 1, 150, r_rush09}, {r_rush09, {72, 184}, 2800, 1, 150, r_rush10},
        {r_rush10, {64, 152}, 6000, 1, 150, r_rush11},
    };
    for (const FightCase& test : cases) {
        SCOPED_TRACE(testing::Message() << "room " << test.room);
        open(test.room, 2);
        step(30);
        EXPECT_FALSE(bool(global[play]));
        EXPECT_FALSE(instance_exists(obj::o_player));
        EXPECT_EQ(clock(), 0);

        start_fight();
        ASSERT_EQ(phase(), 1);
        EXPECT_EQ(number(instance_find(obj::o_player, 0)[x]), test.first_player.x.value());
        EXPECT_EQ(number(instance_find(obj::o_player, 1)[x]), test.first_player.x.value() - 24);
        EXPECT_EQ(number(controller()[boss_hp]), 2 * test.hit_points);
        const int before = clock();
        step(9);
        controller()[alarm][0] = 1;
        step();
        EXPECT_EQ(clock(), before + 10);
        const Self carrier = first(obj::o_box);
        const bool low = test.room == r_rush09;
        EXPECT_GE(number(carrier[ystart] - cam_y()), low ? 180 : 104);
        EXPECT_LT(number(carrier[ystart] - cam_y()), low ? 196 : 144);
        EXPECT_EQ(number(controller()[alarm][0]), 1600);

        for (int i = 0; i < test.reports; ++i) report();
        EXPECT_EQ(phase(), 2);
        EXPECT_FALSE(instance_exists(obj::o_mess)) << "a spawner outlived the boss";
        step(test.silence + 79 - (test.silence > 0));
        EXPECT_EQ(current_room(), test.room);
        step(2);
        EXPECT_EQ(current_room(), test.next_room);
        EXPECT_EQ(clock(), before + 10);
    }
}

TEST_F(ChallengeTest, TheFirstFightBeginsAtOnceAndWaitsForTheWreckToBeGone) {
    open(room::r_rush00);
    EXPECT_TRUE(bool(global[play]));
    EXPECT_EQ(number(global[gun_level][0][3]), 2);
    EXPECT_EQ(number(controller()[boss_hp]), number(first(obj::carrier)[get_hp]()));
    first(obj::o_player)[miss] = 1;
    step(10);
    const int counted = clock();
    EXPECT_GE(counted, 10);
    report();
    step(300);
    EXPECT_EQ(phase(), 1);
    EXPECT_EQ(clock(), counted);
    report();
    step(82);
    EXPECT_EQ(current_room(), room::r_rush01);
}

TEST_F(ChallengeTest, EveryWreckIsSeenForASecondBeforeTheDark) {
    constexpr int kBurst = 10;  // the age at which the wreck shows
    const Var age{"age"};
    const std::pair<int, int> fights[] = {
        {room::r_rush00, obj::carrier},       {room::r_rush01, obj::gate_core},
        {room::r_rush02, obj::frame_furnace}, {room::r_rush03, obj::idol},
        {room::r_rush04, obj::carillon},      {room::r_rush05, obj::mirage},
        {room::r_rush06, obj::emperor},       {room::r_rush07, obj::walrus},
        {room::r_rush08, obj::mammoth},       {room::r_rush09, obj::mother_lode},
        {room::r_rush10, obj::brood_queen}};
    for (const auto& [room, boss] : fights) {
        SCOPED_TRACE(testing::Message() << "room " << room);
        open(room);
        if (room != room::r_rush00) start_fight();
        set_drawing(false);
        ASSERT_TRUE(step_until([&] { return bool(instance_exists(boss)); }, 1000));
        step();
        for (Self opponent : with(global, boss)) event_user(opponent, kDie);
        int seen = 0;
        const auto darkens = [&] {
            for (Self fall : with(global, obj::o_boss_fall)) {
                if (fall[age] < kBurst) continue;
                ++seen;
                break;
            }
            return controller()[alpha] > 0;
        };
        EXPECT_TRUE(step_until(darkens, 1000));
        EXPECT_GE(seen, 60);
    }
}

TEST_F(ChallengeTest, TheGatesSniperComesBackAndALateReportPutsOffTheFade) {
    open(room::r_rush01);
    EXPECT_TRUE(instance_exists(obj::hidden_spread_gunman));
    start_fight();
    event_user(first(obj::hidden_spread_gunman), kDie);
    ASSERT_TRUE(step_until([] { return !instance_exists(obj::hidden_spread_gunman); }, 100));
    ASSERT_TRUE(step_until([] { return instance_exists(obj::hidden_spread_gunman); }, 501));

    report();
    step(100);
    EXPECT_EQ(phase(), 3);
    report();
    EXPECT_EQ(phase(), 2);
    step(80);
    EXPECT_EQ(phase(), 3);
    EXPECT_GT(number(controller()[alpha]), 0.25);
}

TEST_F(ChallengeTest, TheClockWaitsForTheFurnaceToRise) {
    open(room::r_rush02);
    start_fight();
    EXPECT_TRUE(bool(controller()[quake]));
    ASSERT_TRUE(step_until([&] { return phase() == 2; }, 1000));
    EXPECT_LE(clock(), 1);
    EXPECT_FALSE(bool(controller()[quake]));
    EXPECT_EQ(number(controller()[boss_hp]), 2200);
}

TEST_F(ChallengeTest, TheWeaponScreenArmsBothPlayersAndStartDoesNotPause) {
    open(room::r_rush04, 2);
    global[gun] = array(array(0, 0, 0, 0), array(1, 1, 1, 1));
    global[time] = 0;
    EXPECT_THAT(
        drawn_by(controller()),
        testing::IsSupersetOf({"box at 0,64 to 416,176 black", "zh 武器选择 at 208,72 centred",
                               "s_class_mark#3 at 56,146", "s_slot#1 at 72,88", "s_slot#2 at 104,88",
                               "s_grid_cursor#0 at 72,88", "s_grid_cursor#1 at 104,88",
                               "zh 按回车键开始挑战 at 208,164 centred", "en 00:00.00 at 208,8 centred"}));
    tap('S');  // the first player's cursor, to the second row
    tap('D');
    tap('K');
    EXPECT_EQ(number(global[gun][0][1]), 0) << "the partner has that gun";
    tap('D');
    tap('K');
    EXPECT_EQ(number(global[gun][0][1]), 2);
    tap(skl::vk::enter);
    step(5);
    EXPECT_TRUE(instance_exists(obj::o_rush04));
    EXPECT_EQ(phase(), 1);
    EXPECT_EQ(controller()[get_born_pos](150, 40)[1].to_int(), 112);
}

TEST_F(ChallengeTest, TheEmperorIsJoinedFromTheLeftUntilHeFalls) {
    open(room::r_rush06);
    start_fight();
    ASSERT_TRUE(step_until([] { return instance_exists(obj::rocket_gunner); }, 600));
    const Self flyer = first(obj::rocket_gunner);
    EXPECT_EQ(number(flyer[xstart]), 0);
    EXPECT_TRUE(flyer[ystart] >= 48 && flyer[ystart] < 96);
    EXPECT_EQ(number(controller()[alarm][1]), 600);
    report();
    EXPECT_EQ(number(controller()[alarm][1]), -1);
}

TEST_F(ChallengeTest, TheQueensEggsOpenInPairsUntilSheFalls) {
    open(room::r_rush10);
    start_fight();
    const auto opened = [&] {
        int count = 0;
        for (Self egg : with(controller(), obj::brood_egg)) count += egg[image_index] > 0;
        return count;
    };
    step(238);
    EXPECT_EQ(opened(), 0);
    step(2);
    EXPECT_EQ(opened(), 2);
    report();
    const int before = opened();
    step(149);
    EXPECT_LE(opened(), before);
    EXPECT_EQ(number(controller()[alarm][1]), -1);
}

TEST_F(ChallengeTest, TheEggsOpenFromLeftToRightAndThenInAFreshOrder) {
    const Var egg_order{"egg_order"};
    open(room::r_rush10);
    start_fight();
    std::vector<double> columns;
    for (int column = 0; column < 12; ++column) {
        columns.push_back(column);
        controller()[alarm][1] = 1;
        step(2);
        int opened = 0;
        for (Self egg : with(controller(), obj::brood_egg))
            opened += egg[x] == 16 + 32 * column && egg[image_index] > 0;
        EXPECT_EQ(opened, 2) << column;
    }
    for (const int row : {0, 1}) {
        std::vector<double> order;
        for (int place = 0; place < 12; ++place) order.push_back(number(controller()[egg_order][row][place]));
        EXPECT_NE(order, columns);
        EXPECT_THAT(order, testing::UnorderedElementsAreArray(columns));
    }
}

TEST_F(ChallengeTest, TheLastFightMovesOnToTheSeraphAndThenTheEnding) {
    open(room::r_rush11);
    EXPECT_EQ(number(controller()[max_x]), 0);
    start_fight();
    EXPECT_EQ(number(controller()[boss_hp]), 2500);
    report();
    report();
    EXPECT_EQ(phase(), 3);
    ASSERT_TRUE(run_until([&] { return phase() == 4; }));
    EXPECT_EQ(number(controller()[min_x]), 416);
    EXPECT_EQ(number(controller()[boss_hp]), 4000);
    step();
    const int counted = clock();
    report();
    step(10);
    EXPECT_EQ(clock(), counted);
    report();
    step(149);
    EXPECT_TRUE(bool(global[play]));
    step();
    EXPECT_EQ(phase(), 7);
    EXPECT_TRUE(bool(controller()[lock]));
    EXPECT_FALSE(bool(global[play]));
    step(240);
    EXPECT_EQ(phase(), 8);
    step(48);
    EXPECT_EQ(current_room(), room::r_rush11);
    step(2);
    EXPECT_EQ(current_room(), room::r_end);
}

TEST_F(ChallengeTest, NoFightSheltersAnIdlePlayer) {
    using namespace room;
    for (const int room : {r_rush00, r_rush01, r_rush02, r_rush03, r_rush04, r_rush05, r_rush06, r_rush07,
                           r_rush08, r_rush09, r_rush10, r_rush11}) {
        SCOPED_TRACE(testing::Message() << "room " << room);
        for (const int at_x : {12, 48, 84, 208, room == r_rush01 ? 260 : 404}) {
            open(room);
            if (room != r_rush00) start_fight();
            set_drawing(false);
            first(obj::o_player)[miss] = 0;
            expect_idle_player_hit({at_x, 100});
            expect_idle_player_hit({at_x, 182});  // under a roof, if there is one
        }
    }
}

}  // namespace
}  // namespace game
