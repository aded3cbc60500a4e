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
        {{obj::o_enemy00}, 10, {0, -16}},
        {{obj::o_enemy01}, 10, {0, -16}},
        {{obj::o_enemy02}, 50, {0, -16}},
        {{obj::o_enemy03}, 20, {0, -16}},
        {{obj::o_enemy04}, 160, {0, -24}},
        {{obj::o_enemy05c, kInTheAir}, 700, {0, 8}},
        {{obj::o_enemy06}, 10, {0, -16}},
        {{obj::o_enemy07}, 140, {0, -16}},
        {{obj::o_enemy08}, 10, {0, -16}},
        {{obj::o_enemy09}, 10, {0, -16}},
        {{obj::o_enemy10, kInTheAir}, 80, {0, 0}},
        {{obj::o_enemy11}, 10, {0, -16}},
        {{obj::o_enemy12, kInTheAir}, 100, {0, 0}},
        {{obj::o_enemy13, kInTheAir, start_mortar}, 450, {-8, 0}},
        {{obj::o_enemy15}, 70, {0, -16}},
        {{obj::o_enemy17}, 80, {0, -7}},
        {{obj::o_enemy18}, 10, {0, -16}},
        {{obj::o_enemy19}, 800, {0, -20}},
        {{obj::o_enemy20}, 2000, {0, -30}},
        {{obj::o_enemy23, kInTheAir}, 700, {0, 0}},
        {{obj::o_enemy25, kInTheAir}, 300, {0, 0}},
        {{obj::o_enemy26, {300, 20}}, 80, {0, 0}},
        {{obj::o_enemy27}, 10, {0, -16}},
        {{.object = obj::o_enemy28, .prepare = rise_to_shoot}, 10, {0, -8}},
        {{obj::o_enemy31}, 20, {0, -16}},
        {{obj::o_enemy32}, 10, {0, -16}},
        {{obj::o_enemy33, kInTheAir}, 70, {0, 0}},
        {{obj::o_enemy34, kInTheAir}, 10, {0, 0}},
        {{obj::o_enemy35, kInTheAir, [](Self trolley) { trolley[init](200, 320); }}, 60, {0, 0}},
        {{obj::o_enemy39, kInTheAir}, 10, {0, -16}},
        {{obj::o_enemy40, kInTheAir}, 10, {0, -16}},
        {{obj::o_enemy44}, 100, {0, -16}},
        {{obj::o_enemy47, kInTheAir, launch}, 20, {0, -8}},
        {{obj::o_enemy47a, kInTheAir, launch}, 30, {0, -8}},
        {{obj::o_enemy47b, kInTheAir, [](Self bat) { bat[init](1); }}, 50, {0, -8}},
        {{.object = obj::o_enemy48, .prepare = expose}, 80, {0, -16}},
        {{obj::o_enemy49, kInTheAir}, 70, {0, 0}},
        {{obj::o_enemy50, kInTheAir}, 40, {0, -14}},
        {{obj::o_enemy51, kInTheAir}, 80, {0, -10}},
        {{.object = obj::o_enemy52, .prepare = expose}, 120, {0, -12}},
        {{obj::o_enemy54, kInTheAir}, 30, {0, -8}},
        {{obj::o_enemy55, kInTheAir, launch}, 10, {0, 0}},
        {{obj::o_enemy55a, kInTheAir, launch}, 80, {0, 0}},
        {{obj::o_enemy56}, 10, {0, -16}},
        {{obj::o_enemy59, kInTheAir}, 80, {0, 0}},
        {{obj::o_enemy61, kInTheAir, [](Self missile) { missile[init](90, 200); }}, 30, {0, 0}},
        {{obj::o_enemy62}, 20, {0, -16}},
        {{obj::o_enemy63}, 300, {0, -32}},
        {{obj::o_enemy64}, 160, {0, -14}},
        {{obj::o_enemy65, kInTheAir, [](Self hatchling) { hatchling[init](1); }}, 10, {0, -10}},
        {{obj::o_enemy66, kInTheAir}, 20, {0, 0}},
        {{obj::o_enemy67, kInTheAir}, 30, {0, 0}},
        {{obj::o_enemy68}, 15, {0, -4}},
        {{obj::o_enemy71, kInTheAir}, 30, {0, 0}},
        {{obj::o_enemy73, kInTheAir}, 80, {0, 0}},
        {{obj::o_enemy74, kInTheAir}, 10, {0, 0}},
        {{obj::o_enemy75}, 40, {0, -12}},
        {{obj::o_enemy79, kInTheAir}, 90, {0, 0}},
        {{obj::o_enemy80}, 20, {0, -16}},
        {{obj::o_enemy80a}, 80, {0, -16}},
        {{obj::o_enemy81, kInTheAir}, 10, {0, 0}},
        {{obj::o_enemy82}, 160, {0, -10}},
        {{obj::o_enemy86, kInTheAir, [](Self sword) { sword[init](0, -1); }}, 60, {0, 0}},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(testing::PrintToString(row.enemy));
        const Val enemy = begin(row.enemy);
        global[dblt] = 1;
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
    } rows[] = {{obj::o_enemy17, obj::o_eft_gun_wreck, 0},
                {obj::o_enemy19, obj::o_eft_lobber_wreck, 80},
                {obj::o_enemy52, obj::o_eft_cannon_wreck, 0}};
    for (const auto& row : rows) {
        event_user(begin({row.object}), kDie);
        step(row.after);
        EXPECT_TRUE(instance_exists(row.wreck)) << row.object;
    }
}

TEST_F(Toughness, OutsideTheViewNothingIsHit) {
    const Val enemy = begin({obj::o_enemy25, {450, 80}});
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
