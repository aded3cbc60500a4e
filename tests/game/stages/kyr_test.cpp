// What the rooms of KYR world have in common: how they begin, and what keeps a fight in an arena going.
#include "game/objects/enemies/states.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

TEST_F(StageTest, KyrRoomsBeginWithTheirTuneAndDropThePlayersOnlyIntoFirstRooms) {
    const struct {
        int room;
        Point entry;
        int tune;
        bool drops;
    } rooms[] = {{room::r_kyr0a, {88, 48}, snd::bgm_kyr0a, true},
                 {room::r_kyr0b, {88, 191}, snd::bgm_kyr_boss, false},
                 {room::r_kyr1a, {88, 64}, snd::bgm_kyr1a, true},
                 {room::r_kyr1b, {88, 191}, snd::bgm_kyr_boss, false},
                 {room::r_kyr2a, {88, 360}, snd::bgm_kyr2a, true},
                 {room::r_kyr2b, {64, 207}, snd::bgm_kyr_boss, false},
                 {room::r_kyr3a, {88, 96}, snd::bgm_kyr3a, true},
                 {room::r_kyr3b, {104, 159}, snd::bgm_kyr_boss, false},
                 {room::r_kyr4a, {64, 80}, snd::bgm_kyr4a, true},
                 {room::r_kyr4b, {88, 191}, snd::bgm_kyr4b, false},
                 {room::r_kyr4c, {72, 175}, snd::bgm_kyr4c, false}};
    for (const auto& begun : rooms) {
        SCOPED_TRACE(begun.room);
        start_stage(begun.room, 2);
        EXPECT_TRUE(audio_is_playing(begun.tune));
        ASSERT_EQ(instance_number(obj::o_player), 2);
        for (const int which : {0, 1}) {
            const Self player = instance_find(obj::o_player, which);
            EXPECT_EQ(number(player[idx]), which);
            EXPECT_EQ(in_state(player, kJump), begun.drops);
            EXPECT_EQ(number(player[x]), number(begun.entry.x - 24 * which));
            EXPECT_NEAR(number(player[y] + player[yoffset]), number(begun.entry.y), 1);
        }
    }
}

TEST_F(StageTest, KyrArenasSendCarriersUntilTheBossFalls) {
    constexpr int kOwnColumn = 300;
    const struct {
        int room;
        std::set<int> boss;
        int born_x = kOwnColumn;
    } arenas[] = {{room::r_kyr0b, {obj::samara, obj::samara_body}},
                  {room::r_kyr1b, {obj::mill, obj::mill_armour, obj::mill_arm}},
                  {room::r_kyr2b, {obj::accumulator}},
                  {room::r_kyr3b, {obj::spore_organ}, 88},
                  {room::r_kyr4b, {obj::sunwing, obj::sunwing_wing}},
                  {room::r_kyr4c, {obj::duellist}}};
    for (const auto& arena : arenas) {
        SCOPED_TRACE(arena.room);
        start_stage(arena.room, 1, arena.boss);
        if (arena.room == room::r_kyr4c) report();  // its boss has landed
        EXPECT_NEAR(number(controller()[alarm][0]), 1600, 2);
        controller()[alarm][0] = 1;
        step();
        EXPECT_TRUE(instance_exists(obj::o_box));
        EXPECT_EQ(number(controller()[alarm][0]), 1600);

        const Val born = controller()[get_born_pos](kOwnColumn, 10);
        EXPECT_EQ(number(born[0]), arena.born_x);
        EXPECT_EQ(number(born[1]), 80);

        instance_destroy(obj::o_box);
        report();
        controller()[alarm][0] = 1;
        step(2);
        EXPECT_FALSE(instance_exists(obj::o_box));
        EXPECT_EQ(number(controller()[alarm][0]), -1);
    }
}

}  // namespace
}  // namespace game
