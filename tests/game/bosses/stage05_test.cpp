// The bosses of stage 5, and the parts of the lift's stops.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Stage05Bosses = BossTest;

template <const State& state>
void wake_in(Self part) {
    anim_switch(part, state);
}

void call_carillon(Self carillon) {
    carillon[init](120, 296);
    anim_switch(carillon, kCome);
}

void silence_brass_bells() {
    for (Self bell : with(global, obj::brass_bell)) {
        if (bell[object_index] == obj::brass_bell) event_user(bell, kDie);
    }
}

const EnemyCase kGargoyle{obj::lift_gargoyle, {300, 40}, wake_in<kShot>};
const EnemyCase kJewel{obj::lift_jewel, {300, 40}, wake_in<kOpen>, 1};
const EnemyCase kCuckoo{obj::cuckoo, {208, 56}, [](Self bird) { bird[init](96, 320); }, 1};
const EnemyCase kHourglass{obj::hourglass, {208, 40}, nullptr, 1};
const EnemyCase kCarillon{obj::carillon, {532, 68}, call_carillon, 2};

INSTANTIATE_TEST_SUITE_P(Stage05Bosses, EveryEnemy,
                         testing::Values(kGargoyle, kJewel, kCuckoo, kHourglass, kCarillon));

TEST_F(Stage05Bosses, HitPointsGrowWithThePlayers) {
    expect_hit_points({{obj::lift_gargoyle, 200, 200},
                       {obj::lift_jewel, 200, 200},
                       {obj::cuckoo, 600, 1200},
                       {obj::hourglass, 360, 720},
                       {obj::carillon, 1700, 3400},
                       {obj::brass_bell, 300, 600}});
}

TEST_F(Stage05Bosses, GargoyleCanBeHurtOnlyWhileItsJawsAreOpen) {
    const Val gargoyle = begin(kGargoyle);
    shoot_all(50);
    EXPECT_EQ(number(gargoyle[hp]), 200);
    expect_aims(watch_shots(gargoyle, 123), 64, {235, 270, 305});
    EXPECT_EQ(number(gargoyle[unhit]), kShotsHurt);
    step();
    EXPECT_EQ(number(gargoyle[unhit]), kShotsAbsorbed);
}

TEST_F(Stage05Bosses, CuckooPatrolsAndTakesOnlyTheWokenGargoylesAlong) {
    const Val bird = begin(kCuckoo);
    const auto shots = watch_shots(bird, 56 + 112);
    EXPECT_EQ(volleys(shots), (Steps{70, 140}));
    const double aim = number(get_near_player_dir(320 - 2 * 13, 56));
    expect_aims(shots, 70, {aim - 15, aim, aim + 15}, 1e-3);
    EXPECT_EQ(number(bird[x]), 96);

    spawn(kGargoyle)[met] = 1;
    const Val asleep = spawn({obj::lift_gargoyle});
    event_user(bird, kDie);
    EXPECT_EQ(instance_number(obj::lift_gargoyle), 1);
    EXPECT_TRUE(instance_exists(asleep));
}

TEST_F(Stage05Bosses, AWreckRidesOnTheLiftAndIsGoneBeforeTheNextFight) {
    const auto lift_by = [&](int way) {
        for (Self ground : with(global, obj::o_plat)) ground[y] -= way;
        step();
    };
    event_user(begin(kCuckoo), kDie);
    const Val wreck = first(obj::o_boss_fall);
    const double height = number(wreck[y]);
    lift_by(50);
    EXPECT_EQ(number(wreck[y]), height - 50);
    lift_by(100);
    EXPECT_FALSE(instance_exists(wreck));
}

TEST_F(Stage05Bosses, HourglassReleasesMothsAsItPartsTurnsAndJoins) {
    const Val hourglass = begin(kHourglass);
    using Releases = std::set<std::pair<int, int>>;  // step, offset
    Releases releases;
    for (int now = 1; now <= 396; ++now) {
        step();
        for (Self moth : with(global, obj::moth)) releases.emplace(now, moth[xstart].to_int() - 208);
        instance_destroy(obj::moth);
        ASSERT_EQ(hourglass[unhit] == kShotsHurt, now % 326 < 70) << now;
    }
    EXPECT_EQ(releases, (Releases{{70, 0}, {198, -64}, {198, 64}, {326, 0}, {396, 0}}));
}

TEST_F(Stage05Bosses, CarillonSweepsInAndRingsUpAndDownPastItsLostBells) {
    const Val carillon = begin(kCarillon);
    step(80);
    EXPECT_EQ(string(carillon[anim]), "move");
    EXPECT_NEAR(number(carillon[x]), 532 - 324, 1e-2);
    for (Self bell : with(carillon, obj::brass_bell)) {
        EXPECT_EQ(number(bell[unhit]), bell[object_index] == obj::iron_bell ? kShotsPass : kShotsHurt);
    }

    event_user(carillon[sub][12], kDie);
    EXPECT_EQ(number(carillon[get_hp]()), 1700 + 10 * 300);
    const auto shots = watch_shots(carillon, 18 * 20);
    std::vector<int> rung;
    for (const Shot& drop : only(obj::o_blt_e_drop, shots))
        rung.push_back(round(drop.offset.x / 16).to_int() + 7);
    EXPECT_THAT(rung, testing::ElementsAre(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 13, 14, 13, 11));
    EXPECT_EQ(volleys(only(obj::o_blt_e_aimed, shots)), (Steps{149, 299}));

    // The latest shot follows its bell, and goes with it.
    step(3);
    const Val bell = carillon[sub][11];
    EXPECT_EQ(number(first(obj::o_blt_e_drop)[x]), number(bell[x]));
    event_user(bell, kDie);
    EXPECT_FALSE(instance_exists(obj::o_blt_e_drop));
}

TEST_F(Stage05Bosses, CarillonRagesWithoutItsBrassBellsEvenIfTheyFallAsItComesIn) {
    const Val carillon = begin(kCarillon);
    step(70);
    EXPECT_EQ(number(carillon[unhit]), kShotsPass);
    silence_brass_bells();
    EXPECT_EQ(number(carillon[unhit]), kShotsHurt);
    EXPECT_NEAR(number(carillon[spd]), 1.28, 1e-9);

    const auto shots = watch_shots(carillon, 360);
    const Steps fans = volleys(only(obj::o_blt_e_aimed, shots));
    ASSERT_EQ(fans.size(), 21u);
    EXPECT_EQ(fans[19], 300);
    EXPECT_EQ(fans[20], 360);
    const auto toll = only(obj::o_blt_e_drop, shots);
    ASSERT_EQ(toll.size(), 4u);
    EXPECT_THAT(toll[0].step, testing::AnyOf(240, 300));
    EXPECT_EQ(instance_number(obj::moth), 2);

    event_user(carillon, kDie);
    EXPECT_EQ(instance_number(obj::o_enemy), 1);
    EXPECT_FALSE(instance_exists(obj::o_bullet_e));
    expect_death(kCarillon, {.steps = 160, .reports_before = 1, .reports_in_all = 2});
}

}  // namespace
}  // namespace game
