#include "tests/game/bosses/boss_test.h"

namespace game {

std::vector<Shot> only(int object, std::vector<Shot> shots) {
    std::erase_if(shots, [&](const Shot& fired) { return fired.object != object; });
    return shots;
}

Steps volleys(const std::vector<Shot>& shots) {
    Steps steps;
    for (const Shot& fired : shots) {
        if (steps.empty() || steps.back() != fired.step) steps.push_back(fired.step);
    }
    return steps;
}

void expect_aims(const std::vector<Shot>& shots, int at_step, const std::vector<double>& expected,
                 double jitter) {
    std::vector<double> aims;
    for (const Shot& fired : shots) {
        if (fired.step == at_step) aims.push_back(fired.aim);
    }
    ASSERT_EQ(aims.size(), expected.size()) << "step " << at_step;
    for (size_t i = 0; i < aims.size(); ++i) EXPECT_NEAR(aims[i], expected[i], jitter) << "step " << at_step;
}

void hurt(Self enemy, Num damage) {
    enemy[hp] -= damage;
    event_user(enemy, kHurt);
}

Val BossTest::begin(const EnemyCase& enemy, int players) {
    start_fight(players);
    return spawn(enemy);
}

void BossTest::expect_hit_points(std::initializer_list<HitPoints> rows) {
    for (const int players : {1, 2}) {
        start_fight(players);
        for (const HitPoints& row : rows) {
            EXPECT_EQ(number(spawn({row.object})[hp]), players == 1 ? row.alone : row.together) << row.object;
        }
    }
}

void BossTest::expect_death(const EnemyCase& boss, const Death& death) {
    SCOPED_TRACE(testing::PrintToString(boss));
    const Val enemy = begin(boss);
    step(5);
    event_user(enemy, kDie);
    step(death.steps - 1);
    EXPECT_TRUE(instance_exists(enemy));
    EXPECT_EQ(reports(), death.reports_before);
    step();
    EXPECT_FALSE(instance_exists(enemy));
    EXPECT_FALSE(instance_exists(obj::o_plat_boss_back));
    EXPECT_EQ(reports(), death.reports_in_all);
}

}  // namespace game
