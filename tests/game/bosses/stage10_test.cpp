// The boss of stage 10: the Mother Lode and her lantern.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Stage10Bosses = BossTest;

void wake_with_lantern(Self spider) {
    anim_switch(spider, kShot);
    anim_switch(create(208, 112, obj::mother_lode_lantern), kShot);
}

const EnemyCase kSpider{obj::mother_lode, {208, 60}, wake_with_lantern, 2, false};

INSTANTIATE_TEST_SUITE_P(Stage10Bosses, EveryEnemy, testing::Values(kSpider));

TEST_F(Stage10Bosses, HitPointsAndDeath) {
    expect_hit_points({{obj::mother_lode, 2800, 5600}});
    expect_death(kSpider, {.steps = 128, .reports_before = 1, .reports_in_all = 2});
    EXPECT_FALSE(instance_exists(obj::mother_lode_lantern));

    const Val spider = begin(kSpider);
    step(350);
    spider[hp] = 0;
    event_user(spider, kDie);
    EXPECT_TRUE(watch_shots(spider, 100).empty()) << "the dying do not shoot";
}

TEST_F(Stage10Bosses, SkullIsOpenForNinetyStepsOfEachCycle) {
    const Val spider = begin(kSpider);
    for (int at = 1; at <= 500; ++at) {
        step();
        const bool open = at % 250 >= 150 && at % 250 < 240;
        ASSERT_EQ(number(spider[unhit]), open ? kShotsHurt : kShotsPass) << at;
        if (at == 239 || at == 240) {
            EXPECT_EQ(instance_number(obj::o_eft_enemy_spawn), at == 240 ? 2 : 0);
        }
    }
    EXPECT_GE(instance_number(obj::tick), 2);
}

TEST_F(Stage10Bosses, PhasesAddAttacksAndTheLastTakesSomeAway) {
    const struct {
        Steps spit, plasma, ricochets, seekers;
        bool pod;
    } phases[] = {{{150, 400, 650}, {}, {}, {360}, false},
                  {{150, 210, 400, 460, 650}, {230, 550}, {}, {360, 690}, false},
                  {{150, 210, 400, 460, 650}, {230, 550}, {270, 590}, {360, 660}, true},
                  {{150, 210, 400, 460, 650}, {230, 550}, {}, {360, 630}, false}};
    int phase = 0;
    for (const auto& expected : phases) {
        SCOPED_TRACE(phase);
        const Val spider = begin(kSpider);
        for (int i = 0; i < phase; ++i) hurt(spider, 900);
        EXPECT_EQ(number(spider[shot_tm]), 240 - 20 * phase);
        const std::vector<Shot> shots = watch_shots(spider, 700);
        EXPECT_EQ(volleys(only(obj::o_blt_e_slow, shots)), expected.spit);
        EXPECT_EQ(volleys(only(obj::o_blt_e_fan, shots)), (Steps{190, 510}));
        EXPECT_EQ(volleys(only(obj::o_blt_e_plasma, shots)), expected.plasma);
        EXPECT_EQ(volleys(only(obj::o_blt_e_ricochet, shots)), expected.ricochets);
        EXPECT_EQ(volleys(only(obj::o_blt_e_seeker, shots)), expected.seekers);
        EXPECT_EQ(instance_exists(obj::falling_gun_pod), expected.pod);
        expect_aims(shots, 150, {235, 270, 305});
        if (phase++ > 0) expect_aims(shots, 210, {225, 315});
    }
}

}  // namespace
}  // namespace game
