// The shots of both sides, the traps and the effects.
#include <gmock/gmock.h>

#include "tests/game/drawn.h"
#include "tests/game/game_test.h"

namespace game {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

constexpr int kTough = 100000;

class BulletsTest : public GameTest {
public:
    // A rifleman who stands still, takes any amount of damage and never fires.
    Val add_target(int at_x) {
        const Val target = create(at_x, kFloorY, obj::pair_rifleman);
        step();
        target[hp] = kTough;
        target[act_time] = kTough;
        target[undmg] = 1;
        return target;
    }

    void hold_fire(const Val& player, int gun_class, int number, int level, int steps, int aim = 0) {
        for (int i = 0; i < steps; ++i) {
            if (global[time] >= player[shot_tm] && player[check_shot](gun_class, number, level))
                player[shot_blt](14, -22, gun_class, number, level, aim);
            step();
        }
    }

    void take_gun(const Val& player, int gun_class, int number, int level) {
        global[gun][0][gun_class] = number;
        global[gun_level][0][gun_class] = level;
        player[change_gun](-1, gun_class);
    }
};

TEST_F(BulletsTest, EveryGunDamagesMoreAtLevelTwoAndLeavesNoShotBehind) {
    enter_arena();
    const Val player = add_player();
    const Val target = add_target(170);
    for (int n = 0; n < 36; ++n) {
        const int gun_class = n / 9, number_in_class = n % 9;
        SCOPED_TRACE(std::string(1, "ABCD"[gun_class]) + std::to_string(number_in_class));
        double damage[3] = {};
        for (int level : {1, 2}) {
            target[hp] = kTough;
            take_gun(player, gun_class, number_in_class, level);
            hold_fire(player, gun_class, number_in_class, level, 180);
            damage[level] = kTough - number(target[hp]);
            // Shots that miss must go as well: into the sky, and into the floor.
            hold_fire(player, gun_class, number_in_class, level, 70, level == 1 ? 450 : -45);
            player[change_gun](gun_class, 0);
            for (int i = 0; i < 200 && instance_exists(obj::o_bullet_p); ++i) step();
            ASSERT_EQ(instance_number(obj::o_bullet_p), 0);
            global[gun_level][0][gun_class] = 0;
        }
        EXPECT_GT(damage[1], 200);
        EXPECT_GT(damage[2], damage[1]);
    }
}

struct GunCase {
    std::array<int, 2> pause;  // steps until the next shot, at level 1 and 2; 0 leaves it to the limit
    int limit;                 // of bullets in flight at level 1; 0 for none
    std::vector<double> headings{0};
    double scatter = 0.001;
};

// clang-format off
const GunCase kGunCases[36] = {
    {{6, 6}, 8}, {{7, 7}, 8}, {{7, 7}, 6}, {{4, 3}, 0}, {{6, 4}, 8, {0}, 3.6}, {{7, 7}, 7, {0, 180}},
    {{10, 8}, 9}, {{18, 11}, 5}, {{7, 5}, 0, {0, 0}},
    {{7, 7}, 5}, {{12, 12}, 2}, {{8, 5}, 0}, {{24, 18}, 0}, {{32, 22}, 0}, {{24, 16}, 0},
    {{0, 0}, 0, {0, 72, 144, 216, 288}}, {{36, 36}, 1}, {{0, 0}, 1, {0, 90, 180, 270}},
    {{8, 8}, 6, {-30, -15, 0, 15, 30}}, {{9, 9}, 6, {-34, -17, 0, 17, 34}}, {{6, 6}, 7, {-18, 0, 18}},
    {{6, 6}, 11, {-30, -15, 0, 15, 30}}, {{18, 18}, 5, {-36, -12, 12, 36}}, {{24, 16}, 0},
    {{9, 9}, 6, {0, 0, 0, 0, 0}}, {{14, 14}, 1, {-36, -27, -18, -9, 0, 9, 18, 27, 36}}, {{0, 0}, 1},
    {{38, 28}, 0}, {{42, 32}, 0}, {{34, 24}, 0}, {{6, 5}, 8, {0}, 3}, {{34, 26}, 0, {0}, 15}, {{65, 45}, 0},
    {{0, 0}, 1}, {{10, 10}, 5}, {{15, 10}, 3},
};
// clang-format on

TEST_F(BulletsTest, EachGunHasItsPatternItsPaceAndItsLimit) {
    enter_arena();
    const Val player = add_player();
    for (int n = 0; n < 36; ++n) {
        const GunCase& gun_case = kGunCases[n];
        const int gun_class = n / 9, number_in_class = n % 9;
        SCOPED_TRACE(std::string(1, "ABCD"[gun_class]) + std::to_string(number_in_class));
        for (const int level : {2, 1}) {
            instance_destroy(obj::o_bullet_p);
            player[shot_tm] = global[time];
            player[shot_blt](14, -22, gun_class, number_in_class, level, 0);
            EXPECT_EQ(number(player[shot_tm] - global[time]), gun_case.pause[level - 1]);
        }
        std::vector<double> headings;
        int bullet = 0;
        for (Self shot : with(global, obj::o_bullet_p)) {
            headings.push_back(number(shot[dir]));
            bullet = shot[object_index].to_int();
        }
        std::ranges::sort(headings);
        EXPECT_THAT(headings, testing::Pointwise(testing::DoubleNear(gun_case.scatter), gun_case.headings));

        if (bullet == obj::o_blt_b06) continue;  // its ring must be wide open
        instance_destroy(obj::o_bullet_p);
        const auto may_fire = [&] { return bool(player[check_shot](gun_class, number_in_class, 1)); };
        for (int i = 1; i < (gun_case.limit ? gun_case.limit : 30); ++i) create(0, 0, bullet);
        EXPECT_TRUE(may_fire());
        create(0, 0, bullet);
        EXPECT_EQ(may_fire(), gun_case.limit == 0);
    }
}

TEST_F(BulletsTest, EveryFifthShotOfTheEscortGunBringsAMissile) {
    enter_arena();
    const Val player = add_player();
    for (const int missiles : {0, 0, 0, 0, 1, 1}) {
        player[shot_blt](14, -22, 0, 2, 1, 0);
        EXPECT_EQ(instance_number(obj::o_blt_a02_extra), missiles);
    }
}

TEST_F(BulletsTest, FormationsStartAroundTheMuzzle) {
    enter_arena();
    const Val player = add_player();
    const struct {
        int gun_class, number_in_class;
        std::set<std::pair<double, double>> starts;  // from the player
    } formations[] = {{0, 8, {{14, -26}, {14, -18}}},
                      {1, 8, {{0, -16}}},
                      {2, 6, {{-2, -48}, {6, -35}, {14, -22}, {6, -9}, {-2, 4}}}};
    for (const auto& formation : formations) {
        instance_destroy(obj::o_bullet_p);
        player[shot_blt](14, -22, formation.gun_class, formation.number_in_class, 1, 0);
        std::set<std::pair<double, double>> starts;
        for (Self shot : with(global, obj::o_bullet_p)) {
            starts.emplace(number(round(shot[xstart] - player[x])), number(round(shot[ystart] - player[y])));
        }
        EXPECT_EQ(starts, formation.starts);
    }
}

TEST_F(BulletsTest, TheBasicGunIsStoppedOnlyBySolidWalls) {
    enter_arena();
    const Val player = add_player();
    const Val target = add_target(200);
    for (const auto& [wall_object, damage] : {std::pair{obj::o_wall, 0}, std::pair{obj::o_wall_t, 10}}) {
        const Val wall = add_ground(wall_object, 150, 100, 8, 100);
        hold_fire(player, 0, 0, 0, 1);
        step(30);
        EXPECT_EQ(kTough - number(target[hp]), damage);
        EXPECT_EQ(instance_number(obj::o_bullet_p), 0);
        instance_destroy(wall);
    }
}

TEST_F(BulletsTest, PiercingShotsAndBlastsHitACountedNumberOfTimes) {
    enter_arena();
    const Val near = add_target(200), far = add_target(216);
    create(150, 180, obj::o_blt_d01)[init](0, 1, 1, 0);
    step(60);
    EXPECT_EQ(kTough - number(near[hp]), 50 + 50);
    EXPECT_EQ(kTough - number(far[hp]), 50);
    instance_destroy(far);
    near[hp] = kTough;
    create(150, 180, obj::o_blt_b04)[init](0, 1, 1, 0);
    step(60);
    EXPECT_EQ(kTough - number(near[hp]), 5 * 18);
}

TEST_F(BulletsTest, AChargePaysOffAndItsShotsEndOutsideAStage) {
    enter_arena();
    const Val player = add_player();
    const Val target = add_target(220);
    for (const auto& [pulses, least] : {std::pair{10, 70}, std::pair{15, 250}}) {
        target[hp] = kTough;
        player[eft_num] = pulses;
        player[shot_blt](14, -22, 3, 7, 1, 0);
        player[alarm][1] = -1;
        step(60);
        EXPECT_GE(kTough - number(target[hp]), least);
    }
    global[play] = 0;
    instance_destroy(obj::o_stage);
    audio_stop_all();
    for (int n = 0; n < 36; ++n) player[shot_blt](14, -22, n / 9, n % 9, 2, 0);
    EXPECT_FALSE(audio_is_playing(snd::shot_machine));
    step(200);
    EXPECT_EQ(instance_number(obj::o_bullet_p), instance_number(obj::o_blt_b06));
}

TEST_F(BulletsTest, CompanionsEndWithTheirOwner) {
    enter_arena();
    const Val player = add_player();
    step(5);
    take_gun(player, 1, 6, 1);
    take_gun(player, 1, 6, 2);
    EXPECT_EQ(number(first(obj::o_blt_b06)[Var("lv")]), 2);
    EXPECT_FALSE(player[check_shot](1, 6, 2)) << "the ring is still opening";
    for (int pulse = 0; pulse < 25; ++pulse) player[create_eft11]();
    EXPECT_EQ(number(player[eft_num]), 20);
    player[alarm][1] = -1;
    step(30);
    EXPECT_TRUE(player[check_shot](1, 6, 2));
    EXPECT_EQ(instance_number(obj::o_blt_b06), 5);
    EXPECT_EQ(instance_number(obj::charge_spark), 0);
    global[hp][0][set](0);
    step();
    EXPECT_EQ(instance_number(obj::o_blt_b06), 0);
}

struct Fired {
    int object;
    std::vector<double> arguments{};
};

Val fire_from(const Fired& fired, Num at_x, Num at_y) {
    const Val bullet = create(at_x, at_y, fired.object);
    std::vector<double> given = fired.arguments;
    given.resize(4);
    if (!fired.arguments.empty()) bullet[init](given[0], given[1], given[2], given[3]);
    return bullet;
}

TEST_F(BulletsTest, EveryEnemyShotMovesHurtsAndRemovesItself) {
    using namespace obj;
    // clang-format off
    const Fired shots[] = {
        {o_blt_e_aimed, {-700, 1.4}}, {o_blt_e_slow, {270, 0.8}}, {o_blt_e_pellet, {630, 1.6}},
        {o_blt_e_fan, {200, 2}}, {o_blt_e_plasma, {90, 1.8}}, {o_blt_e_spit, {180, 1}}, {o_blt_e_fast, {90, 8}},
        {o_blt_e_dart, {270, 6}}, {o_blt_e_bolt, {0, 2.8}}, {o_blt_e_stream, {160, 3.8}}, {o_blt_e_cannon, {180, 3}},
        {o_blt_e_fireball, {2, 270}}, {o_blt_e_popup, {135}}, {grenade, {-1, 0.5, -3.5}},
        {o_blt_e_toss, {1, 2.5, -3}}, {lobbed_shell, {0.8, -2.5}}, {o_blt_e_lob, {-1, -12}},
        {o_blt_e_high_lob, {-2, -5.5}}, {o_blt_e_mortar, {-0.5}}, {o_blt_e_side_throw, {-1, -4}},
        {drip, {3.5, -0.6}}, {o_blt_e_hung_bomb, {20}}, {o_blt_e_drop}, {slow_drop}, {steady_drop}, {leaping_shot},
        {falling_shot}, {o_blt_e_upshot, {37.3}}, {o_blt_e_floor_bomb, {-1, 199}}, {o_blt_e_floor_wave, {225, 4, 199}},
        {o_blt_e_ricochet, {205, 3, 238}}, {o_blt_e_boss_throw, {0.6, -2}}, {o_blt_e_seeker}, {o_blt_e_seed, {50}},
        {thrown_egg, {1, 1, 3, 180}}, {thrown_egg, {1, -1, 3, 40}}, {o_blt_kyr_aimed, {-30, 2}},
        {o_blt_kyr_pellet, {10, 2.5}}, {o_blt_kyr_laser, {180, 8}}, {o_blt_kyr_rifle, {0, 5}},
        {o_blt_kyr_burst, {0, 5.4}}, {o_blt_kyr_arrow, {190, 3}}, {o_blt_kyr_cannon, {180, 3}},
        {o_blt_kyr_rain, {-1, 226}}, {o_blt_kyr_shell, {50, 5.5}}, {o_blt_kyr_volley, {2.6}},
        {o_blt_kyr_scatter, {-1, 2, -3.6}}, {o_blt_kyr_throw, {-4.2}}, {o_blt_kyr_bomb},
        {o_blt_kyr_bouncer, {45, 4, 188}}, {o_blt_kyr_roller}, {o_blt_kyr_wave, {-1, 5, 180}},
    };
    // clang-format on
    enter_arena();
    const Val player = add_player(o_vosk, 30);
    step(5);
    for (const Fired& fired : shots) {
        SCOPED_TRACE(fired.object);
        player[hurt_tm] = 0;
        global[hp][0][set](3);
        fire_from(fired, player[x], player[y] - 16);
        step();
        EXPECT_EQ(number(global[hp][0][get]()), 2);
        ASSERT_EQ(instance_number(o_bullet_e), 0);
    }
    player[hurt_tm] = kTough;
    std::vector<Val> flying;
    for (const Fired& fired : shots) flying.push_back(fire_from(fired, 250, 100));
    step(700);
    for (size_t i = 0; i < flying.size(); ++i) EXPECT_FALSE(instance_exists(flying[i])) << shots[i].object;
}

TEST_F(BulletsTest, ALobComesBackFromAboveTheView) {
    enter_arena();
    const Val lob = fire_from({obj::o_blt_e_lob, {-1, -12}}, 380, 160);
    step(100);
    ASSERT_TRUE(instance_exists(lob));
    EXPECT_LT(number(lob[y]), -300);
}

TEST_F(BulletsTest, ABombFallsEverFaster) {
    enter_arena();
    const Val bomb = fire_from({obj::lobbed_shell, {0, -2.5}}, 200, -400);
    step(100);
    EXPECT_NEAR(number(bomb[yspd]), -2.5 + 100 * 0.08, 1e-9);
}

TEST_F(BulletsTest, HazardsHurtAndOutlastHitsWallsAndTheView) {
    using namespace obj;
    const Fired hazards[] = {
        {ledge_flame, {1, 90, 110}},  {flame_jet_down, {1, 30, 3}},
        {flame_jet_left, {1, 30, 3}}, {flame_jet_right, {1, 30, 3}},
        {spiked_piston, {1, 30, 3}},  {o_blt_kyr_thruster},
        {o_blt_kyr_rotor, {28, -15}}, {o_blt_kyr_base},
        {o_blt_kyr_flyer_body},       {o_blt_kyr_walker_body},
        {o_blt_kyr_giant_body},       {o_blt_kyr_hatch_flame},
    };
    enter_arena();
    const Val player = add_player();
    step(5);
    for (const Fired& hazard : hazards) {
        SCOPED_TRACE(hazard.object);
        player[hurt_tm] = 0;
        global[hp][0][set](3);
        const Val close = fire_from(hazard, player[x], player[y] - 20);
        if (close[bbox_bottom] < player[bbox_top]) close[y] += player[bbox_bottom] - close[bbox_bottom];
        fire_from(hazard, 300, kFloorY + 10);
        fire_from(hazard, 300, -500);
        step(10);
        EXPECT_EQ(number(global[hp][0][get]()), 2);
        EXPECT_EQ(instance_number(o_bullet_e), 3);
        instance_destroy(o_bullet_e);
    }
}

TEST_F(BulletsTest, JetsAndPistonsKeepTheirRhythm) {
    enter_arena();
    const Val jet = fire_from({obj::flame_jet_left, {5, 30, 3}}, 200, 50);
    const Val piston = fire_from({obj::spiked_piston, {5, 30, 3}}, 300, 50);
    const struct {
        int at, jet_units, jet_harmless, piston_units;
    } moments[] = {{4, 1, 1, 0},  {5, 2, 0, 1},  {7, 3, 0, 2},  {9, 3, 0, 3},  {18, 3, 0, 3}, {19, 2, 0, 2},
                   {21, 1, 1, 1}, {23, 1, 1, 0}, {50, 1, 1, 0}, {51, 2, 0, 0}, {53, 3, 0, 1}};
    int now = 0;
    for (const auto& moment : moments) {
        SCOPED_TRACE(moment.at);
        step(moment.at - std::exchange(now, moment.at));
        EXPECT_EQ(number(jet[image_xscale]), moment.jet_units);
        EXPECT_EQ(number(jet[x]), 208 - 8 * moment.jet_units);
        EXPECT_EQ(number(jet[miss]), moment.jet_harmless);
        EXPECT_EQ(number(piston[y]), 52 + 8 * moment.piston_units);
    }
}

TEST_F(BulletsTest, OfBombsWithinASecondOnlyTheFirstLightsUpTheView) {
    enter_arena();
    const std::pair<int, const char*> flashes[] = {
        {1, "90%"}, {8, "18%"}, {50, "18%"}, {2, "90%"}, {8, "18%"}};
    for (const auto& [steps_later, opacity] : flashes) {
        step(steps_later);
        const Val bomb = create(0, 0, obj::o_bomb);
        EXPECT_THAT(drawn_by(bomb), ElementsAre(HasSubstr(opacity)));
        instance_destroy(bomb);
    }
}

TEST_F(BulletsTest, EffectsRemoveThemselves) {
    using namespace obj;
    enter_arena();
    create(0, 0, o_bomb);
    step(5);
    EXPECT_TRUE(instance_exists(o_bomb));
    step();
    EXPECT_FALSE(instance_exists(o_bomb));

    const int effects[] = {o_eft_muzzle,        o_eft_hit,          o_eft_burst,      o_eft_explosion,
                           o_eft_missile_burst, o_eft_bridge_blast, o_eft_warp_flash, o_eft_enemy_spawn};
    for (int effect : effects) create(100, 100, effect);
    create(100, 20, o_eft_bomb_spawn)[init](-12);
    step(40);
    for (int effect : effects) EXPECT_FALSE(instance_exists(effect)) << effect;
    EXPECT_FALSE(instance_exists(o_eft_bomb_spawn));
    EXPECT_EQ(number(first(o_blt_e_hung_bomb)[dx]), -12);
}

}  // namespace
}  // namespace game
