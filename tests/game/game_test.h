// The fixture that boots the real game, with its real data file. Tests are written in the game's own terms.
#pragma once

#include <set>

#include "game/game.h"
#include "tests/support/engine_test.h"

namespace game {

void PrintTo(const Val& value, std::ostream* out);
void PrintTo(Num number, std::ostream* out);

// A variable's value, for expectations: EXPECT_EQ(number(enemy[hp]), 10).
inline double number(Num value) { return value.value(); }

using Keys = std::set<int>;

class GameTest : public skl::test::EngineTest {
public:
    static constexpr int kFloorY = 200;
    static constexpr int kBornY = 40;

    GameTest();

    // Boots the game if it is not running, and goes to the room.
    void enter(int room);

    // An empty room in play, with the view at (0, 0) and a floor at kFloorY that reaches far to both sides.
    void enter_arena();

    // Ground, stretched over a rectangle.
    Val add_ground(int object, int at_x, int at_y, int width, int height);

    // Puts a character (obj::o_vosk...) on the arena's floor. The first is player 0, on the keys W A S D, J K
    // L, space, U I O; the second is player 1. A bare stage controller comes with them, which has them reborn
    // at kBornY.
    Val add_player(int character = obj::o_vosk, int at_x = 100);

    // Runs one frame with just these keys down.
    void step_holding(const Keys& keys);

    // Frames without drawing are several times cheaper. Every boot turns it on again.
    static void set_drawing(bool on);

private:
    Keys held_;
};

}  // namespace game
