#include "tests/game/game_test.h"

namespace game {
namespace {

using System = GameTest;

TEST_F(System, TheLastingObjectsOutliveTheLogoAndItsTimerDoesNot) {
    enter_arena();
    step(100);
    EXPECT_EQ(current_room(), room::r_spare);
    for (const int object : {obj::o_input, obj::o_game, obj::o_audio, obj::o_view}) {
        EXPECT_EQ(instance_number(object), 1);
    }
    EXPECT_EQ(number(global[hp][1][get]()), 3);
    first(obj::o_audio)[bgm_play](snd::bgm_stage00);
    create(0, 0, obj::o_flash);
    step(19);
    EXPECT_TRUE(instance_exists(obj::o_flash));
    step();
    EXPECT_FALSE(instance_exists(obj::o_flash));
}

}  // namespace
}  // namespace game
