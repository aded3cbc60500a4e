// From where on its body each enemy shoots, and how fast its bullets are.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Muzzles = BossTest;

constexpr Point kInTheAir{300, 80};
constexpr int kLongestWait = 1500;

template <const State& state>
void pose_in(Self enemy) {
    anim_switch(enemy, state);
}

void set_wide_rail(Self gun) { gun[init](16, 400); }

void unfold(Self claw) {
    claw[init](80, 90);
    anim_switch(claw, kAppear);
}

void call_carillon(Self carillon) {
    carillon[init](120, 296);
    anim_switch(carillon, kCome);
}

void wake_pontiff(Self body) {
    for (Self part : with(body, obj::o_enemy)) anim_switch(part, kIdle);
}

TEST_F(Muzzles, EachFiresFromItsMuzzleAtItsSpeed) {
    const EnemyCase mirage{obj::mirage, {208, 40}, [](Self bat) { bat[init](208, 68, 208, 68); }};
    const EnemyCase dragonfly{obj::emperor, {208, -32}, [](Self boss) { boss[init](64, 160); }};
    const EnemyCase nurse{obj::ceiling_nurse, kInTheAir, [](Self body) { body[init](16, 400, 350, 112); }};
    const EnemyCase chandelier{obj::chandelier, {200, 20}, [](Self lamps) { lamps[init](200); }};
    const EnemyCase veiled{obj::veiled_seraph, {208, -64}, [](Self seraph) { seraph[init](32); }};
    const EnemyCase seraph{obj::seraph, {208, -56}, [](Self body) { body[init](24, 392, 200); }};
    const EnemyCase carillon{obj::carillon, {532, 68}, call_carillon};
    const EnemyCase pontiff{obj::pontiff, {344, 200}, wake_pontiff};
    const EnemyCase spider{obj::mother_lode, kInTheAir, pose_in<kShot>};
    const struct {
        EnemyCase enemy;
        int bullet;
        Point muzzle;
        double pace;
    } rows[] = {
        {{obj::idol_claw, kInTheAir, unfold}, obj::o_blt_e_fireball, {0, 0}, 2},
        {{obj::trolley_gun, kInTheAir, set_wide_rail}, obj::o_blt_e_aimed, {0, 10}, 1.5},
        {{obj::lift_gargoyle, kInTheAir, pose_in<kShot>}, obj::o_blt_e_bolt, {-10, 4}, 2.8},
        {{obj::cuckoo, kInTheAir, set_wide_rail}, obj::o_blt_e_fan, {0, 0}, 2},
        {{obj::jack, kInTheAir}, obj::o_blt_e_aimed, {0, -4}, 1.6},
        {carillon, obj::o_blt_e_aimed, {0, 0}, 1.6},
        {{obj::road_ram, {464, kFloorY}}, obj::o_blt_e_aimed, {-43, -41}, 2},
        {mirage, obj::o_blt_e_aimed, {0, 0}, 2.4},
        {{obj::rocket_gunner, kInTheAir}, obj::o_blt_e_pellet, {-9, -25}, 1.6},
        {dragonfly, obj::o_blt_e_slow, {-32, 20}, 0.8},
        {{obj::mammoth_gun, kInTheAir, pose_in<kShot>}, obj::o_blt_e_bolt, {9, 19}, 3},
        {spider, obj::o_blt_e_slow, {-4, 22}, 1.6},
        {{obj::mother_lode_lantern, kInTheAir, pose_in<kShot>}, obj::o_blt_e_fan, {0, 0}, 2},
        {nurse, obj::o_blt_e_aimed, {0, 0}, 2.4},
        {{obj::brood_queen, kInTheAir, pose_in<kIdle>}, obj::o_blt_e_spit, {8, -8}, 2},
        {{obj::polyp, kInTheAir}, obj::o_blt_e_slow, {0, 0}, 1.6},
        {{obj::sledge_gun}, obj::o_blt_e_fast, {-9, -12}, 4},
        {chandelier, obj::o_blt_e_aimed, {-32, 14}, 2.5},
        {veiled, obj::o_blt_e_dart, {0, 28}, 6},
        {veiled, obj::o_blt_e_fireball, {0, 28}, 3},
        {veiled, obj::o_blt_e_plasma, {0, 28}, 3},
        {seraph, obj::o_blt_e_fan, {0, 28}, 4},
        {seraph, obj::o_blt_e_plasma, {-12, 28}, 6},
        {seraph, obj::o_blt_e_fireball, {0, 28}, 3.6},
        {seraph, obj::o_blt_e_spit, {0, 28}, 4},
        {pontiff, obj::o_blt_e_stream, {9, -105}, 3.8},
        {pontiff, obj::o_blt_e_aimed, {-9, -74}, 3},
        {pontiff, obj::o_blt_e_fan, {13, -15}, 5},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(&row - rows);
        const Val enemy = begin(row.enemy);
        std::vector<Shot> shots;
        for (int now = 0; now < kLongestWait && shots.empty(); ++now)
            shots = only(row.bullet, watch_shots(enemy, 1));
        ASSERT_FALSE(shots.empty());
        // Some have moved in that step, and some hands are unsteady.
        EXPECT_NEAR(number(shots[0].offset.x), number(row.muzzle.x), 6);
        EXPECT_NEAR(number(shots[0].offset.y), number(row.muzzle.y), 4);
        EXPECT_NEAR(shots[0].pace, row.pace, 1e-6);
    }
}

}  // namespace
}  // namespace game
