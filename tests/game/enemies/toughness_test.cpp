// How much each enemy withstands, and where its last bullet starts.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Toughness = BossTest;

constexpr Point kInTheAir{300, 80};
constexpr double kDeadBulletSpeed = 1.4;

void start_mortar(Self mortar) {
    mortar[act_time] = 100;
    mortar[unhit] = kShotsHurt;
    anim_switch(mortar, kIdle);
}

// As if a player had climbed to the height that wakes it.
void rise_to_shoot(Self gunner) { anim_switch(gunner, kShot); }
void expose(Self gunner) { gunner[unhit] = kShotsHurt; }

void launch(Self flyer) { flyer[init](180, 0.5); }

TEST_F(Toughness, EachWithstandsItsHitPointsAndFiresItsLastBulletFromItsBody) {
    const struct {
        EnemyCase enemy;
        int hit_points;
        Point last_bullet;  // from its origin
    } rows[] = {
        {{obj::knife_runner}, 10, {0, -16}},
        {{obj::pair_rifleman}, 10, {0, -16}},
        {{obj::shield_gunner}, 50, {0, -16}},
        {{obj::grenadier}, 20, {0, -16}},
        {{obj::emplacement}, 160, {0, -24}},
        {{obj::carrier_turret, kInTheAir}, 700, {0, 8}},
        {{obj::carbine_runner}, 10, {0, -16}},
        {{obj::armoured_runner}, 140, {0, -16}},
        {{obj::clawed_runner}, 10, {0, -16}},
        {{obj::marksman}, 10, {0, -16}},
        {{obj::tracking_turret, kInTheAir}, 80, {0, 0}},
        {{obj::hidden_gunman}, 10, {0, -16}},
        {{obj::fan_gun, kInTheAir}, 100, {0, 0}},
        {{obj::gate_mortar, kInTheAir, start_mortar}, 450, {-8, 0}},
        {{obj::hidden_spread_gunman}, 70, {0, -16}},
        {{obj::floor_gun}, 80, {0, -7}},
        {{obj::sniper}, 10, {0, -16}},
        {{obj::gatekeeper}, 800, {0, -20}},
        {{obj::walking_platform}, 2000, {0, -30}},
        {{obj::frame_rail_gunner, kInTheAir}, 700, {0, 0}},
        {{obj::frame_turret, kInTheAir}, 300, {0, 0}},
        {{obj::loose_stone, {300, 20}}, 80, {0, 0}},
        {{obj::sentry}, 10, {0, -16}},
        {{.object = obj::dug_in_gunner, .prepare = rise_to_shoot}, 10, {0, -8}},
        {{obj::pavise_gunner}, 20, {0, -16}},
        {{obj::tin_soldier}, 10, {0, -16}},
        {{obj::ratchet_gun, kInTheAir}, 70, {0, 0}},
        {{obj::moth, kInTheAir}, 10, {0, 0}},
        {{obj::trolley_gun, kInTheAir, [](Self trolley) { trolley[init](200, 320); }}, 60, {0, 0}},
        {{obj::jack, kInTheAir}, 10, {0, -16}},
        {{obj::diving_jack, kInTheAir}, 10, {0, -16}},
        {{obj::side_gun}, 100, {0, -16}},
        {{obj::swooping_bat, kInTheAir, launch}, 20, {0, -8}},
        {{obj::weaving_bat, kInTheAir, launch}, 30, {0, -8}},
        {{obj::hovering_bat, kInTheAir, [](Self bat) { bat[init](1); }}, 50, {0, -8}},
        {{.object = obj::hatch_gunner, .prepare = expose}, 80, {0, -16}},
        {{obj::ball_turret, kInTheAir}, 70, {0, 0}},
        {{obj::rocket_gunner, kInTheAir}, 40, {0, -14}},
        {{obj::roller, kInTheAir}, 80, {0, -10}},
        {{.object = obj::deck_cannon, .prepare = expose}, 120, {0, -12}},
        {{obj::nymph, kInTheAir}, 30, {0, -8}},
        {{obj::sea_angel, kInTheAir, launch}, 10, {0, 0}},
        {{obj::torpedo, kInTheAir, launch}, 80, {0, 0}},
        {{obj::harpooner}, 10, {0, -16}},
        {{obj::pot_gunner, kInTheAir}, 80, {0, 0}},
        {{obj::mammoth_missile, kInTheAir, [](Self missile) { missile[init](90, 200); }}, 30, {0, 0}},
        {{obj::miner}, 20, {0, -16}},
        {{obj::crawling_kiln}, 300, {0, -32}},
        {{obj::nest}, 160, {0, -14}},
        {{obj::hatchling, kInTheAir, [](Self hatchling) { hatchling[init](1); }}, 10, {0, -10}},
        {{obj::falling_mine, kInTheAir}, 20, {0, 0}},
        {{obj::falling_gun_pod, kInTheAir}, 30, {0, 0}},
        {{obj::tick}, 15, {0, -4}},
        {{obj::hornet, kInTheAir}, 30, {0, 0}},
        {{obj::puffball, kInTheAir}, 80, {0, 0}},
        {{obj::spore, kInTheAir}, 10, {0, 0}},
        {{obj::beetle}, 40, {0, -12}},
        {{obj::polyp, kInTheAir}, 90, {0, 0}},
        {{obj::acolyte}, 20, {0, -16}},
        {{obj::verger}, 80, {0, -16}},
        {{obj::cherub, kInTheAir}, 10, {0, 0}},
        {{obj::sledge_gun}, 160, {0, -10}},
        {{obj::winged_sword, kInTheAir, [](Self sword) { sword[init](0, -1); }}, 60, {0, 0}},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(testing::PrintToString(row.enemy));
        const Val enemy = begin(row.enemy);
        global[last_bullets] = 1;
        ASSERT_TRUE(step_until([&] { return enemy[unhit] == kShotsHurt; }, 200));
        shoot_all(row.hit_points - 1);
        EXPECT_EQ(number(enemy[hp]), 1);
        instance_destroy(obj::o_bullet_e);

        const Point at{enemy[x], enemy[y]};
        shoot_all(1);
        ASSERT_TRUE(instance_exists(obj::o_blt_e_aimed));
        const Self last = first(obj::o_blt_e_aimed);
        EXPECT_EQ(number(last[spd]), kDeadBulletSpeed);
        // Some have moved in that step.
        EXPECT_NEAR(number(last[xstart]), number(at.x + row.last_bullet.x), 3);
        EXPECT_NEAR(number(last[ystart]), number(at.y + row.last_bullet.y), 3);
    }
}

TEST_F(Toughness, GunsLeaveTheirWrecks) {
    const struct {
        int object, wreck, after;
    } rows[] = {{obj::floor_gun, obj::o_eft_gun_wreck, 0},
                {obj::gatekeeper, obj::o_eft_lobber_wreck, 80},
                {obj::deck_cannon, obj::o_eft_cannon_wreck, 0}};
    for (const auto& row : rows) {
        event_user(begin({row.object}), kDie);
        step(row.after);
        EXPECT_TRUE(instance_exists(row.wreck)) << row.object;
    }
}

TEST_F(Toughness, OutsideTheViewNothingIsHit) {
    const Val enemy = begin({obj::frame_turret, {450, 80}});
    const Val bullet = create(400, 80, obj::o_bullet_p);
    bullet[mask_index] = spr::mask_item;
    bullet[image_xscale] = 20;
    bullet[ap] = 4;
    step();
    ASSERT_TRUE(place_meeting(bullet, bullet[x], bullet[y], enemy));
    EXPECT_EQ(number(enemy[hp]), 300);
    enemy[x] = 420;
    step();
    EXPECT_EQ(number(enemy[hp]), 296);
}

}  // namespace
}  // namespace game
