// The boss of stage 9: the mammoth, its shell, its gun and its missiles.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Stage09Bosses = BossTest;

const EnemyCase kMammoth{obj::o_enemy60, {208, -40}, [](Self body) { body[init](56, 88, 32, 384, 200); }, 2};
const EnemyCase kMissile{obj::o_enemy61, {300, 100}, [](Self missile) { missile[init](90, 200); }};

INSTANTIATE_TEST_SUITE_P(Stage09Bosses, EveryEnemy, testing::Values(kMammoth, kMissile));

Val part(int object) { return first(object)[id]; }

TEST_F(Stage09Bosses, HitPointsGrowWithThePlayers) {
    expect_hit_points(
        {{obj::o_enemy60, 2400, 4800}, {obj::o_enemy60a, 1200, 2400}, {obj::o_enemy60b, 400, 800}});
}

TEST_F(Stage09Bosses, DeathReportsAtOnceAndAtRemoval) {
    expect_death(kMammoth, {.steps = 160, .reports_before = 1, .reports_in_all = 2});
    EXPECT_FALSE(instance_exists(obj::o_enemy60b));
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
        if (instance_number(obj::o_enemy61) == 2) missiles.push_back(now);
        if (instance_number(obj::o_eft_bomb_spawn) == 2) {
            bombs.push_back(now);
            chutes.push_back(number(abs(first(obj::o_eft_bomb_spawn)[x] - body[x])));
        }
        for (const int object : {obj::o_enemy61, obj::o_eft_bomb_spawn}) instance_destroy(object);
    }
    EXPECT_EQ(missiles, (Steps{89, 179, 269, 359}));
    // The sway ends at the top of a bob, 64 above the cruise.
    EXPECT_EQ(bombs, (Steps{424, 524, 624, 724}));
    EXPECT_THAT(chutes, testing::Pointwise(testing::DoubleNear(0.01), {56, 88, 56, 88}));
    EXPECT_EQ(number(part(obj::o_enemy60b)[y]), 56 + 35);
}

TEST_F(Stage09Bosses, BodyIsOpenOnceTheShellHasBurstAndAnswersDamage) {
    const Val body = begin(kMammoth);
    step(161);
    event_user(part(obj::o_enemy60a), kDie);
    step(39);
    EXPECT_EQ(number(body[unhit]), kShotsPass);
    step();
    EXPECT_EQ(number(body[unhit]), kShotsHurt);
    EXPECT_EQ(number(body[get_hp]()), 2400);

    hurt(body, 149);
    EXPECT_EQ(instance_number(obj::o_enemy61a), 0);
    hurt(body, 1451);
    EXPECT_EQ(instance_number(obj::o_enemy61a), 2);
    instance_destroy(obj::o_enemy61);
    step(50);
    EXPECT_EQ(instance_number(obj::o_enemy61), 4);
}

TEST_F(Stage09Bosses, GunSweepsAndMendsItself) {
    const Val trunk = begin({obj::o_enemy60b, {208, 90}, [](Self self) { anim_switch(self, kShot); }});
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
    for (const auto& [object, pace] : {std::pair{obj::o_enemy61, 3}, {obj::o_enemy61a, 6}}) {
        const Val missile = begin({object, kMissile.at, kMissile.prepare});
        step(29);
        EXPECT_EQ(number(missile[direction]), 90);
        step(21);
        EXPECT_EQ(number(missile[speed]), pace);
        ASSERT_TRUE(step_until([] { return instance_exists(obj::o_eft_missile_burst); }, 120));
        EXPECT_NEAR(number(first(obj::o_eft_missile_burst)[x]), 100, 16 + pace);
        EXPECT_EQ(number(first(obj::o_eft_missile_burst)[y]), 200);
    }
}

}  // namespace
}  // namespace game
