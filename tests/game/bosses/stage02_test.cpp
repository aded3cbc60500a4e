// The bosses of stage 2: the fortress gate.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Stage02Bosses = BossTest;

void open_gate(Self gate) {
    for (int i = 0; i < 4; ++i) gate[gun_die]();
}

const EnemyCase kGate{obj::gate_core, {300, 100}, open_gate, 1, false};

INSTANTIATE_TEST_SUITE_P(Stage02Bosses, EveryEnemy, testing::Values(kGate));

TEST_F(Stage02Bosses, HitPointsGrowWithThePlayers) { expect_hit_points({{obj::gate_core, 2000, 4000}}); }

TEST_F(Stage02Bosses, DeathsTakeTheirTimeAndReportAtTheirMoments) {
    expect_death(kGate, {.steps = 40, .reports_before = 1, .reports_in_all = 1});
}

TEST_F(Stage02Bosses, GateOpensAfterFourGunsAndFiresBurstsWhenHalfDead) {
    const Val gate = begin({obj::gate_core, {300, 100}});
    anim_switch(gate, kGuard);
    for (int i = 0; i < 3; ++i) gate[gun_die]();
    EXPECT_TRUE(watch_shots(gate, 270).empty());
    EXPECT_EQ(instance_number(obj::loose_stone), 2);
    EXPECT_EQ(number(gate[unhit]), kShotsPass);

    for (Self stone : with(gate, obj::loose_stone)) {
        const int column = (stone[x].to_int() - 16) / 32;
        EXPECT_EQ(number(stone[x]), 16 + 32 * column);
        EXPECT_LT(column, 6);
    }
    instance_destroy(obj::loose_stone);

    event_user(create(300, 40, obj::gate_mortar), kDie);
    hurt(gate, 999);
    auto shots = watch_shots(gate, 310);
    EXPECT_EQ(volleys(shots), Steps{270});
    expect_aims(shots, 270, {120, 140, 160, 180, 200, 220, 240}, 1);

    hurt(gate, 1);
    gate[gun_die]();
    shots = watch_shots(gate, 600);
    EXPECT_EQ(volleys(shots), (Steps{230, 260, 290, 320, 590}));
    expect_aims(shots, 320, {108, 128, 148, 168, 188, 208, 228}, 1);
}

TEST_F(Stage02Bosses, MortarsRestAndShootWithTheirOwnFrames) {
    for (const int object : {obj::gate_mortar, obj::hooded_gate_mortar}) {
        const int resting = object == obj::gate_mortar ? 0 : 1;
        const Val mortar = begin({object, {300, 100}});
        mortar[act_time] = 5;
        mortar[bspd] = array(-4, -1);
        EXPECT_EQ(number(mortar[image_index]), resting);
        anim_switch(mortar, kIdle);
        for (int now = 1; now <= 20; ++now) {
            step();
            ASSERT_EQ(number(mortar[image_index]), resting + (now >= 5 && now < 14))
                << object << " at " << now;
        }
    }
}

TEST_F(Stage02Bosses, OpenGateShakesStonesLooseMoreOften) {
    begin(kGate);
    for (const int pause : {270, 180, 180}) {
        step(pause - 1);
        EXPECT_FALSE(instance_exists(obj::loose_stone)) << pause;
        step();
        EXPECT_EQ(instance_number(obj::loose_stone), 2) << pause;
        instance_destroy(obj::loose_stone);
    }
}

TEST_F(Stage02Bosses, GateKilledWhileShutIsNotOpenedByItsDyingGuns) {
    const Val gate = begin({obj::gate_core, {300, 100}});
    for (int i = 0; i < 4; ++i) create(330, 40 + 20 * i, obj::gate_mortar);
    event_user(gate, kDie);
    EXPECT_FALSE(instance_exists(obj::gate_mortar));
    EXPECT_EQ(number(gate[visible]), 0);
    step(40);
    EXPECT_FALSE(instance_exists(gate));
}

}  // namespace
}  // namespace game
