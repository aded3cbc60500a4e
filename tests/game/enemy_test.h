// The fixture for enemies and bosses, and the trials that every one of them has to pass:
//
//     const EnemyCase kCases[] = {{.object = obj::pair_rifleman}, ...};
//     INSTANTIATE_TEST_SUITE_P(Soldiers, EveryEnemy, testing::ValuesIn(kCases));
#pragma once

#include "game/objects/enemies/enemy.h"
#include "tests/game/game_test.h"

namespace game {

struct EnemyCase {
    int object;
    Point at{300, GameTest::kFloorY};
    // What its creator, its room or its stage would do to bring it into the fight.
    void (*prepare)(Self enemy) = nullptr;
    int reports = 0;          // to the stage controller, from its creation until it is gone
    bool dead_bullet = true;  // it or one of its parts fires one in that mode
    bool bombproof = false;   // although it is no boss
    bool leaves_wreck = false;
};

void PrintTo(const EnemyCase& enemy, std::ostream* out);

// An enemy bullet as it was launched.
struct Shot {
    int step;      // counted from 1
    Point offset;  // from where the enemy was when that step began
    int object;
    double aim, pace;  // 0 for a bullet that is not launched along a direction
};

class EnemyTest : public GameTest {
public:
    // A fresh arena, with players who cannot be hurt at x = 100 and 60. Its controller only counts reports.
    void start_fight(int players = 1);
    Val spawn(const EnemyCase& enemy);

    // How often the controller has had kReport, or the user event after it.
    int reports(int event = kReport) const;

    // One step in which a player's shot of this power touches every enemy.
    void shoot_all(Num power);
    void drop_bomb();

    // Runs so many steps, and gives the bullets that appeared.
    std::vector<Shot> watch_shots(const Val& enemy, int steps);
};

class EveryEnemy : public EnemyTest, public testing::WithParamInterface<EnemyCase> {};

}  // namespace game
