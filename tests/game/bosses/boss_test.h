// The fixture for bosses and their parts. Steps are counted from 1, the first step after the creation.
#pragma once

#include "game/objects/bosses/boss.h"
#include "tests/game/enemy_test.h"

namespace game {

using Steps = std::vector<int>;

std::vector<Shot> only(int object, std::vector<Shot> shots);
// The steps in which anything was fired.
Steps volleys(const std::vector<Shot>& shots);
void expect_aims(const std::vector<Shot>& shots, int at_step, const std::vector<double>& expected,
                 double jitter = 0);

// Damage that it survives.
void hurt(Self enemy, Num damage);

class BossTest : public EnemyTest {
public:
    struct HitPoints {
        int object, alone, together;
    };
    struct Death {
        int steps;                           // until it is gone
        int reports_before, reports_in_all;  // to the stage controller: before the last step, and with it
    };

    // Alone in a fresh arena.
    Val begin(const EnemyCase& enemy, int players = 1);

    void expect_hit_points(std::initializer_list<HitPoints> rows);
    void expect_death(const EnemyCase& boss, const Death& death);
};

}  // namespace game
