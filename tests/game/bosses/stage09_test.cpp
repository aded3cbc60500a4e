// The boss of stage 9: the mammoth, its shell, its gun and its missiles.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Stage09Bosses = BossTest;

const EnemyCase kMammoth{obj::mammoth, {208, -40}, [](Self body) { body[init](56, 88, 32, 384, 200); }, 2};
const EnemyCase kMissile{obj::mammoth_missile, {300, 100}, [](Self missile) { missile[init](90, 200); }};

INSTANTIATE_TEST_SUITE_P(Stage09Bosses, EveryEnemy, testing::Values(kMammoth, kMissile));

Val part(int object) { return first(object)[id]; }

TEST_F(Stage09Bosses, HitPointsGrowWithThePlayers) {
    expect_hit_points(
        {{obj::mammoth, 2400, 4800}, {obj::mammoth_shell, 1200, 2400}, {obj::mammoth_gun, 400, 800}});
}

TEST_F(Stage09Bosses, DeathReportsAtOnceAndAtRemoval) {
    expect_death(kMammoth, {.steps = 160, .reports_before = 1, .reports_in_all = 2});
    EXPECT_FALSE(instance_exists(obj::mammoth_gun));
}

TEST_F(Stage09Bosses, ItSwaysWithFourVolleysThenCruisesWithFourPairsOfBombs) {
    const Val body = begin(kMammoth);
    ASSERT_TRUE(step_until([&] { return in_state(body, kFly); }, 161));
    Steps missiles, bombs;
    std::vector<double> chutes;
    for (int now = 1; now < 400 || !in_state(body, kFly); ++now) {
        ASSERT_LT(now, 900);
        step();
        if (now == 72) {
            EXPECT_NEAR(number(body[y]), 24, 0.01);
        }
        if (instance_number(obj::mammoth_missile) == 2) missiles.push_back(now);
        if (instance_number(obj::o_eft_bomb_spawn) == 2) {
            bombs.push_back(now);
            chutes.push_back(number(abs(first(obj::o_eft_bomb_spawn)[x] - body[x])));
        }
        for (const int object : {obj::mammoth_missile, obj::o_eft_bomb_spawn}) instance_destroy(object);
    }
    EXPECT_EQ(missiles, (Steps{89, 179, 269, 359}));
    // The sway ends at the top of a bob, 64 above the cruise.
    EXPECT_EQ(bombs, (Steps{424, 524, 624, 724}));
    EXPECT_THAT(chutes, testing::Pointwise(testing::DoubleNear(0.01), {56, 88, 56, 88}));
    EXPECT_EQ(number(part(obj::mammoth_gun)[y]), 56 + 35);
}

TEST_F(Stage09Bosses, ItBobsFasterWhenItIsLow) {
    for (const auto& [hit_points, steps_to_top] : {std::pair{801, 72}, {800, 63}}) {
        const Val body = begin(kMammoth);
        body[hp] = hit_points;
        ASSERT_TRUE(step_until([&] { return in_state(body, kFly); }, 161));
        step(steps_to_top);
        EXPECT_NEAR(number(body[y]), 56 - 32, 1e-3) << hit_points;
    }
}

TEST_F(Stage09Bosses, BodyIsOpenOnceTheShellHasBurstAndAnswersDamage) {
    const Val body = begin(kMammoth);
    step(160);
    EXPECT_EQ(number(part(obj::mammoth_shell)[unhit]), kShotsPass);
    step();
    EXPECT_EQ(number(part(obj::mammoth_shell)[unhit]), kShotsHurt);
    event_user(part(obj::mammoth_shell), kDie);
    step(39);
    EXPECT_EQ(number(body[unhit]), kShotsPass);
    step();
    EXPECT_EQ(number(body[unhit]), kShotsHurt);
    EXPECT_EQ(number(body[get_hp]()), 2400);
    const double from = number(body[x]);
    step();
    EXPECT_NEAR(std::abs(number(body[x]) - from), 1.4, 1e-3);

    hurt(body, 149);
    EXPECT_EQ(instance_number(obj::fast_missile), 0);
    hurt(body, 1451);
    EXPECT_EQ(instance_number(obj::fast_missile), 2);
    instance_destroy(obj::mammoth_missile);
    step(49);
    EXPECT_EQ(instance_number(obj::mammoth_missile), 4);

    spawn({obj::pot_gunner});
    event_user(body, kDie);
    for (const int object : {obj::pot_gunner, obj::mammoth_missile})
        EXPECT_FALSE(instance_exists(object)) << object;
}

TEST_F(Stage09Bosses, GunSweepsAndMendsItself) {
    const Val trunk = begin({obj::mammoth_gun, {208, 90}, [](Self self) { anim_switch(self, kShot); }});
    auto shots = watch_shots(trunk, 200);
    EXPECT_EQ(volleys(shots), (Steps{40, 80, 120, 160, 200}));
    expect_aims(shots, 40, {309, 315, 321});
    expect_aims(shots, 160, {174, 180, 186});
    expect_aims(shots, 200, {219, 225, 231});
    EXPECT_EQ(number(trunk[image_xscale]), -1);

    trunk[hp] = 0;
    event_user(trunk, kDie);
    shots = watch_shots(trunk, 610);
    EXPECT_EQ(volleys(shots), Steps{610});
    expect_aims(shots, 610, {309, 315, 321});
    EXPECT_EQ(number(trunk[hp]), 400);
}

TEST_F(Stage09Bosses, MissilesBurstOnTheGroundNearThePlayer) {
    const struct {
        int object, turn, pace;
    } rows[] = {{obj::mammoth_missile, 30, 3}, {obj::fast_missile, 126, 6}};
    for (const auto& [object, turn, pace] : rows) {
        const Val missile = begin({object, kMissile.at, kMissile.prepare});
        step(29);
        EXPECT_EQ(number(missile[direction]), 90);
        step(5);
        EXPECT_NEAR(number(missile[direction]), 90 + turn, 4);
        step(16);
        EXPECT_EQ(number(missile[speed]), pace);
        ASSERT_TRUE(step_until([] { return instance_exists(obj::o_eft_missile_burst); }, 120));
        EXPECT_NEAR(number(first(obj::o_eft_missile_burst)[x]), 100, 16 + pace);
        EXPECT_EQ(number(first(obj::o_eft_missile_burst)[y]), 200);

        const Val astray = begin({object, kMissile.at, kMissile.prepare});
        astray[x] = -162;
        step();
        EXPECT_FALSE(instance_exists(astray) || instance_exists(obj::o_eft_missile_burst));
    }
}

}  // namespace
}  // namespace game
