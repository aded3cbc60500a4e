// The bosses of stage 1: the flying carrier, its turrets and its heart.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Stage01Bosses = BossTest;

void give_box(Self carrier) { carrier[init](150, 300, 16, 104); }
void bare_heart(Self heart) { anim_switch(heart, kShot); }

const EnemyCase kCarrier{obj::carrier, {200, 40}, give_box, 2};
const EnemyCase kHeart{obj::carrier_heart, {200, 60}, bare_heart, 0, false};

INSTANTIATE_TEST_SUITE_P(Stage01Bosses, EveryEnemy, testing::Values(kCarrier, kHeart));

TEST_F(Stage01Bosses, HitPointsGrowWithThePlayers) {
    expect_hit_points({{obj::carrier_turret, 700, 1400}, {obj::carrier_heart, 1400, 2800}});
    for (const int players : {1, 2}) EXPECT_EQ(number(begin(kCarrier, players)[get_hp]()), 4200 * players);
}

TEST_F(Stage01Bosses, DeathsTakeTheirTimeAndReportAtTheirMoments) {
    expect_death(kCarrier, {.steps = 160, .reports_before = 1, .reports_in_all = 2});
}

TEST_F(Stage01Bosses, CarrierGunsFireInTurnAndTheLastOneBaresTheHeart) {
    const Val carrier = begin(kCarrier);
    EXPECT_EQ(volleys(watch_shots(carrier, 425)), (Steps{240, 260, 280, 300, 420}));
    shoot_all(700);
    const Self heart = first(obj::carrier_heart);
    step(39);
    EXPECT_EQ(number(carrier[get_hp]()), 1400);
    EXPECT_EQ(number(heart[visible]), 0);
    step();
    EXPECT_EQ(number(heart[visible]), 1);
    EXPECT_EQ(number(heart[unhit]), kShotsHurt);
    EXPECT_NEAR(number(heart[x] - carrier[x]), 31, 1e-3);
}

TEST_F(Stage01Bosses, CarrierDropsASquadOfFifteen) {
    const Val carrier = begin(kCarrier);
    step(779);
    for (int trooper = 1; trooper <= 15; ++trooper) {
        ASSERT_EQ(instance_number(obj::o_enemy), 6);
        step();
        const int object = trooper == 15      ? obj::armoured_runner
                           : trooper % 5 == 0 ? obj::carbine_runner
                                              : obj::knife_runner;
        ASSERT_EQ(instance_number(object), 1) << trooper;
        EXPECT_EQ(number(first(object)[image_xscale]), -1);
        instance_destroy(object);
        step(39);
    }
    step();
    EXPECT_EQ(string(carrier[anim]), "close");
    step(20);
    EXPECT_EQ(string(carrier[anim]), "fly");
}

TEST_F(Stage01Bosses, CarrierTurnsJustPastItsBoxAndDropsNobodyAtTheLeftEdge) {
    const Val carrier = begin(kCarrier);
    step(1 + 201);
    EXPECT_EQ(number(carrier[x]), 300.5);
    step(302);
    EXPECT_EQ(number(carrier[x]), 149.5);
    step();
    EXPECT_EQ(number(carrier[x]), 150);
    EXPECT_NEAR(number(carrier[y]), 39 + (326 - 178) * 0.2, 0.5);

    for (int gun = 0; gun < 4; ++gun)
        EXPECT_EQ(number(instance_find(obj::carrier_turret, gun)[x]), 150 - 17 + 24 * gun);

    carrier[init](62, 62, 16, 104);
    for (const bool over_view : {false, true}) {
        carrier[x] = over_view ? 63 : 61;
        carrier[xspd] = 0;
        anim_switch(carrier, kOpen);
        step(20 + 40);
        EXPECT_EQ(instance_exists(obj::knife_runner), over_view);
    }
}

TEST_F(Stage01Bosses, CarrierGunsPointAtThePlayer) {
    const struct {
        Point player;  // from the gun
        const char* pose;
        int muzzle;
    } rows[] = {
        {{-60, 50}, "left", -4}, {{-60, 51}, "down", 0}, {{60, 50}, "right", 4}, {{60, 51}, "down", 0}};
    for (const auto& row : rows) {
        SCOPED_TRACE(&row - rows);
        const Val turret = begin({obj::carrier_turret, {200, 81}});
        const Self player = first(obj::o_player);
        create(200 + row.player.x - 4, 80 + row.player.y + 1, obj::o_plat_firm);
        player[x] = 200 + row.player.x;
        player[y] = 80 + row.player.y;
        const auto shots = watch_shots(turret, 120);
        EXPECT_EQ(string(turret[anim]), row.pose);
        ASSERT_EQ(volleys(shots), Steps{120});
        EXPECT_EQ(number(shots[0].offset.x), row.muzzle);
        EXPECT_EQ(number(shots[0].offset.y), 10);
    }
}

TEST_F(Stage01Bosses, HeartFiresTwoTurnsAndThenAtThePlayer) {
    const auto shots = watch_shots(begin(kHeart), 660);
    const auto bullets = only(obj::o_blt_e_aimed, shots);
    ASSERT_EQ(bullets.size(), 55u);
    for (int i = 0; i < 36; ++i) expect_aims(bullets, 12 * (i + 1), {-20.0 * i});
    for (int i = 36; i < 54; ++i)
        expect_aims(bullets, 12 * (i + 1), {number(get_near_player_dir(200, 67))}, 1e-3);
    expect_aims(bullets, 660, {0});

    const auto grenades = only(obj::grenade, shots);
    ASSERT_EQ(volleys(grenades), (Steps{90, 180, 270, 360, 450, 540, 630}));
    for (int i = 0; i < 7; ++i) EXPECT_EQ(number(grenades[i].offset.x), (Steps{44, -18, -35}[i % 3]));
}

TEST_F(Stage01Bosses, HeartsGrenadesTumbleToAlternateSides) {
    begin(kHeart);
    for (const int side : {-1, 1, -1}) {
        step(90);
        const Self grenade = first(obj::grenade);
        EXPECT_EQ(number(grenade[xspd]), 0.5 * side);
        EXPECT_NEAR(number(grenade[yspd]), -1.5, 0.13);
        instance_destroy(obj::grenade);
    }
}

TEST_F(Stage01Bosses, HeartTakesEverybodyAlong) {
    const Val carrier = begin(kCarrier);
    const Val soldier = spawn({obj::shield_gunner});
    step(100);
    ASSERT_TRUE(instance_exists(obj::o_bullet_e));
    event_user(first(obj::carrier_heart), kDie);
    EXPECT_FALSE(instance_exists(obj::carrier_heart) || instance_exists(obj::o_bullet_e));
    EXPECT_EQ(string(carrier[anim]), "die");
    EXPECT_EQ(string(soldier[anim]), "die");
}

}  // namespace
}  // namespace game
