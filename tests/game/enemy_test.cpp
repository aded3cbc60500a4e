#include "tests/game/enemy_test.h"

#include <map>
#include <set>

#include "runtime/core/calls/code.h"
#include "runtime/world/objects/object_table.h"

namespace game {
namespace {

const Var report_count{"report_count"};  // [user event], in `global`
const Var anim_map{"anim_map"}, image{"image"};

constexpr int kBombKey = 'O';
constexpr int kForever = 1'000'000;
constexpr int kLongestFight = 3000;
constexpr double kDeadBulletSpeed = 1.4;

SKL_EVENT(report_counter, Other_10) { global[report_count][0] += 1; }
SKL_EVENT(report_counter, Other_11) { global[report_count][1] += 1; }

void count_reports() {
    global[report_count] = array(0, 0);
    for (int event : {0, 1}) {
        skl::Object_Get(obj::o_stage)
            ->InsertEvent(skl::Event_Key(skl::kEventOther, skl::kOtherUser0 + event),
                          skl::Code_Find("skl_Object_report_counter_Other_1" + std::to_string(event)));
    }
}

bool dead_bullet_flies() {
    for (Self bullet : with(global, obj::o_blt_e_aimed)) {
        if (bullet[spd] == kDeadBulletSpeed) return true;
    }
    return false;
}

void expect_frames_exist(Self enemy) {
    const Val states(skl::test::call("ds_map_values_to_array", number(enemy[anim_map])));
    for (int state = 0; state < array_length(states); ++state) {
        const Val frames = states[state][image];
        for (int i = 0; i < array_length(frames); ++i) {
            EXPECT_LT(number(frames[i]), number(enemy[image_number]))
                << skl::Object_GetName(enemy[object_index].to_int());
        }
    }
}

}  // namespace

void PrintTo(const EnemyCase& enemy, std::ostream* out) { *out << "object " << enemy.object; }

void EnemyTest::start_fight(int players) {
    enter_arena();
    count_reports();
    for (int player = 0; player < players; ++player)
        add_player(obj::o_vosk, 100 - 40 * player)[hurt_tm] = kForever;
    step();
}

Val EnemyTest::spawn(const EnemyCase& enemy) {
    const Val instance = create(enemy.at, enemy.object);
    if (enemy.prepare) enemy.prepare(instance);
    return instance;
}

int EnemyTest::reports(int event) const { return global[report_count][event].to_int(); }

void EnemyTest::shoot_all(Num power) {
    for (Self enemy : with(global, obj::o_enemy)) {
        const Val bullet =
            create((enemy[bbox_left] + enemy[bbox_right]) / 2, enemy[getcy](), obj::o_bullet_p);
        bullet[mask_index] = spr::mask_item;
        bullet[ap] = power;
    }
    step();
    instance_destroy(obj::o_bullet_p);
}

void EnemyTest::drop_bomb() {
    instance_destroy(obj::o_bomb);  // there is only one at a time
    global[bomb][0][set](1);
    tap(kBombKey);
    ASSERT_EQ(number(global[bomb][0][get]()), 0);
}

std::vector<Shot> EnemyTest::watch_shots(const Val& enemy, int steps) {
    std::set<int> seen;
    for (Self bullet : with(global, obj::o_bullet_e)) seen.insert(bullet[id].to_int());

    std::vector<Shot> shots;
    Point from;
    for (int now = 1; now <= steps; ++now) {
        if (instance_exists(enemy)) from = {enemy[x], enemy[y]};
        step();
        std::map<int, Shot> fired;  // by id, which is the order of creation
        for (Self bullet : with(global, obj::o_bullet_e)) {
            if (!seen.insert(bullet[id].to_int()).second) continue;
            fired[bullet[id].to_int()] = {now,
                                          {bullet[xstart] - from.x, bullet[ystart] - from.y},
                                          bullet[object_index].to_int(),
                                          bullet.has(dir) ? number(bullet[dir]) : 0,
                                          bullet.has(spd) ? number(bullet[spd]) : 0};
        }
        for (const auto& [bullet, fired_shot] : fired) shots.push_back(fired_shot);
    }
    return shots;
}

TEST_P(EveryEnemy, WakesAndActsWithOnePlayerTwoOrNone) {
    for (int players : {1, 2, 0}) {
        SCOPED_TRACE(testing::Message() << players << " players");
        start_fight(std::max(players, 1));
        const Val enemy = spawn(GetParam());
        if (players == 0) instance_destroy(obj::o_player);
        const auto in_play = [&] {
            return enemy[visible] && (enemy[met] || enemy[boss] || GetParam().bombproof);
        };
        ASSERT_TRUE(step_until(in_play, kLongestFight));
        for (int round = 0; round < (players == 1 ? 20 : 8); ++round) {
            for (Self part : with(global, obj::o_enemy)) expect_frames_exist(part);
            step(100);
        }
    }
}

TEST_P(EveryEnemy, DiesToShotsAndReports) {
    for (bool dead_bullets : {false, true}) {
        SCOPED_TRACE(testing::Message() << "dead bullets " << dead_bullets);
        start_fight();
        global[last_bullets] = dead_bullets;
        const Val enemy = spawn(GetParam());
        bool fired = false;
        const auto is_over = [&] {
            return GetParam().leaves_wreck ? reports() == GetParam().reports : !instance_exists(enemy);
        };
        for (int i = 0; i < kLongestFight && !is_over(); ++i) {
            shoot_all(40);
            fired = fired || dead_bullet_flies();
        }
        ASSERT_TRUE(is_over());
        step(60);
        EXPECT_EQ(reports(), GetParam().reports);
        if (GetParam().dead_bullet) {
            EXPECT_EQ(fired, dead_bullets);
        }
    }
}

TEST_P(EveryEnemy, DiesToABombUnlessItIsABoss) {
    start_fight();
    global[last_bullets] = 1;
    const Val enemy = spawn(GetParam());
    step(2);
    const bool spared = enemy[boss] || GetParam().bombproof;
    drop_bomb();
    EXPECT_FALSE(dead_bullet_flies());
    drop_bomb();  // on the dying
    step(45);
    EXPECT_EQ(instance_exists(enemy), spared);
}

}  // namespace game
