// The bosses of stage 4 of KYR world: the lantern with its head, and the spore organ.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using CaveBosses = BossTest;

// What the stage does once the view has come to rest.
void begin_lantern_fight(Self lantern) {
    lantern[unhit] = kShotsHurt;
    anim_switch(lantern, kFly);
}

const EnemyCase kLantern{obj::lantern, {300, 100}, begin_lantern_fight, 1, false};
const EnemyCase kHead{obj::lantern_head, {300, 100}, [](Self head) { anim_switch(head, kFly); }, 2, false};
const EnemyCase kOrgan{obj::spore_organ, {316, 96}, nullptr, 2, false};

INSTANTIATE_TEST_SUITE_P(CaveBosses, EveryEnemy, testing::Values(kLantern, kHead, kOrgan));

TEST_F(CaveBosses, HitPointsAndDeaths) {
    expect_hit_points(
        {{obj::lantern, 1200, 2400}, {obj::lantern_head, 600, 1200}, {obj::spore_organ, 2500, 5000}});
    expect_death(kHead, {.steps = 80, .reports_before = 1, .reports_in_all = 2});
    expect_death(kOrgan, {.steps = 160, .reports_before = 1, .reports_in_all = 2});
    EXPECT_FALSE(instance_exists(obj::o_blt_kyr_base));
}

TEST_F(CaveBosses, LanternKeepsOutOfReachUntilTheFightBegins) {
    start_fight();
    const Val lantern = create(300, 100, obj::lantern);
    shoot_all(50);
    EXPECT_EQ(number(lantern[hp]), 1200);
    step(300);
    EXPECT_EQ(number(lantern[x]), 300);
    EXPECT_FALSE(instance_exists(obj::o_blt_kyr_aimed));
}

TEST_F(CaveBosses, LanternFiresTwoLevelFansInEachCycle) {
    const Val lantern = begin(kLantern);
    const std::vector<Shot> shots = watch_shots(lantern, 430);
    EXPECT_EQ(volleys(shots), (Steps{180, 200, 400, 420}));
    expect_aims(shots, 180, {150, 180, 210});
}

TEST_F(CaveBosses, LanternLosesItsHeadOnceHoweverManyShotsMeetIt) {
    const Val lantern = begin(kLantern);
    step(10);
    const double from_x = number(lantern[x]), from_y = number(lantern[y]);
    lantern[hp] = 5;
    for (int i = 0; i < 2; ++i) create(from_x, from_y, obj::o_bullet_p)[mask_index] = spr::mask_item;
    step();
    instance_destroy(obj::o_bullet_p);
    EXPECT_FALSE(instance_exists(lantern));
    EXPECT_FALSE(instance_exists(obj::o_blt_kyr_flyer_body));
    EXPECT_EQ(reports(), 1);
    const Self head = first(obj::lantern_head);
    EXPECT_TRUE(in_state(head, kFly));
    EXPECT_NEAR(number(head[x]), from_x - 3, 1);
    EXPECT_NEAR(number(head[y]), from_y - 23, 1);
}

TEST_F(CaveBosses, HeadAimsFiveShotsEveryHundredAndFiftySteps) {
    const Val head = begin(kHead);
    const std::vector<Shot> shots = watch_shots(head, 310);
    EXPECT_EQ(volleys(shots), (Steps{150, 300}));
    EXPECT_EQ(shots.size(), 10);
    EXPECT_NEAR(shots[4].aim - shots[0].aim, 80, 0.001);
}

TEST_F(CaveBosses, OrganIsOpenForHalfOfEachCycleAndThenFiresThreeArrows) {
    const Val organ = begin(kOrgan);
    for (int at = 1; at <= 600; ++at) {
        step();
        const bool open = at % 300 >= 145 && at % 300 < 295;
        ASSERT_EQ(number(organ[unhit]), open ? kShotsHurt : kShotsPass) << at;
        ASSERT_EQ(instance_number(obj::o_blt_kyr_arrow), at % 300 == 0 ? 3 : 0) << at;
        instance_destroy(obj::o_blt_kyr_arrow);
    }
}

TEST_F(CaveBosses, DamageMakesTheOrganFaster) {
    const struct {
        int hits_between_volleys;
        double pace;
        Steps rollers;
    } phases[] = {{20, 4, {150, 270, 390}}, {18, 4.3, {150, 250, 350}}, {16, 4.6, {150, 230, 310, 390}}};
    for (int phase = 0; phase < 3; ++phase) {
        SCOPED_TRACE(phase);
        const Val organ = begin(kOrgan);
        for (int i = 0; i < phase; ++i) hurt(organ, 800);
        const std::vector<Shot> rollers = only(obj::o_blt_kyr_roller, watch_shots(organ, 400));
        EXPECT_EQ(volleys(rollers), phases[phase].rollers);
        EXPECT_EQ(number(rollers[0].offset.x), -60);

        instance_destroy(obj::o_bullet_e);
        organ[game::step] = 0;
        for (int i = 1; i < phases[phase].hits_between_volleys; ++i) hurt(organ, 1);
        EXPECT_FALSE(instance_exists(obj::o_blt_kyr_aimed));
        hurt(organ, 1);
        EXPECT_EQ(instance_number(obj::o_blt_kyr_aimed), 5);
        EXPECT_EQ(number(first(obj::o_blt_kyr_aimed)[spd]), phases[phase].pace);
    }
}

}  // namespace
}  // namespace game
