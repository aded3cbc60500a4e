// What the stages of the story have in common: how they begin, and how their arenas close.
#include "game/campaigns.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

TEST_F(StageTest, StoryStagesBeginWithTheirOwnTuneAndPlayersDroppingInAndEndWithAJingle) {
    const struct {
        int room;
        Point entry;
        int tune, beaten;
    } stages[] = {{room::r_stage00, {128, 608}, snd::bgm_stage00, 15},
                  {room::r_stage01, {88, 40}, snd::bgm_stage01, 3},
                  {room::r_stage02, {72, 112}, snd::bgm_stage02, 13},
                  {room::r_stage03, {72, 2776}, snd::bgm_stage03, 3},
                  {room::r_stage04, {72, 3384}, snd::bgm_stage04, 23},
                  {room::r_stage05, {88, 80}, snd::bgm_stage05, 6},
                  {room::r_stage06, {72, 1712}, snd::bgm_stage06, 7},
                  {room::r_stage07, {72, 40}, snd::bgm_stage07, 3},
                  {room::r_stage08, {72, 40}, snd::bgm_stage08, 3},
                  {room::r_stage09, {72, 88}, snd::bgm_stage09, 7},
                  {room::r_stage10, {72, 48}, snd::bgm_stage10, 10},
                  {room::r_stage11, {72, 1712}, snd::bgm_stage11, 14}};
    for (const auto& stage : stages) {
        SCOPED_TRACE(stage.room);
        start_stage(stage.room, 2);
        EXPECT_TRUE(audio_is_playing(stage.tune));
        ASSERT_TRUE(step_until([] { return instance_exists(obj::o_player); }, 110));
        ASSERT_EQ(instance_number(obj::o_player), 2);
        for (int which : {0, 1}) {
            const Self player = instance_find(obj::o_player, which);
            EXPECT_EQ(number(player[idx]), which);
            EXPECT_TRUE(in_state(player, kJump));
            EXPECT_EQ(number(player[x]), number(stage.entry.x - 24 * which));
            EXPECT_NEAR(number(player[y] + player[yoffset]), number(stage.entry.y), 1);
        }

        const int jingle = stage.room == kStoryStages[kStoryCampaign.size() - 1].room ? snd::campaign_clear
                                                                                      : snd::stage_clear;
        audio_stop_sound(jingle);  // the last stage's
        controller()[game::step] = stage.beaten;
        controller()[alarm][0] = 1;
        step();
        EXPECT_TRUE(audio_is_playing(jingle));
    }
}

TEST_F(StageTest, StoryArenasCloseWithoutTheEnemiesThatWereOutrun) {
    constexpr int kAtRightEnd = -1;
    const struct {
        int room, before, view;
    } arenas[] = {{room::r_stage00, 12, kAtRightEnd}, {room::r_stage01, 0, 5616},
                  {room::r_stage02, 4, 3568},         {room::r_stage02, 8, kAtRightEnd},
                  {room::r_stage05, 4, kAtRightEnd},  {room::r_stage06, 3, kAtRightEnd},
                  {room::r_stage07, 0, 4888},         {room::r_stage08, 0, kAtRightEnd},
                  {room::r_stage10, 6, 4112},         {room::r_stage11, 7, 5832}};
    for (const auto& arena : arenas) {
        SCOPED_TRACE(testing::Message() << arena.room << " at " << arena.before);
        start_stage(arena.room);
        step_until([] { return instance_exists(obj::o_player); }, 110);
        const Num edge = arena.view == kAtRightEnd ? right_end() : Num(arena.view);
        controller()[game::step] = arena.before;
        controller()[max_x] = edge;
        cam_set_pos(edge, cam_y());
        first(obj::o_player)[x] = edge + 260;
        const Val outrun = create(edge - 40, cam_y() + 100, obj::grenadier);
        const Val at_edge = create(edge, cam_y() + 100, obj::grenadier);
        step();
        EXPECT_EQ(phase(), arena.before + 1);
        EXPECT_FALSE(instance_exists(outrun));
        EXPECT_TRUE(instance_exists(at_edge));
    }
}

}  // namespace
}  // namespace game
