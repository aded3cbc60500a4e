// Stage 8: its script, and that every pattern of jets and pistons can be passed unharmed.
#include "game/objects/players/player.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

class RefineryTest : public StageTest {
public:
    void SetUp() override {
        StageTest::SetUp();
        begin();
    }

    void begin() {
        start_stage(room::r_stage07, 1, {obj::walrus, obj::angler});
        set_drawing(false);
    }

    Self player() { return first(obj::o_player); }

    void stand_at(Point ground) {
        player()[x] = ground.x;
        player()[y] = ground.y - 1;
        controller()[px][0] = ground.x;
        cam_set_pos(ground.x - kViewWidth / 2, 0);
    }

    bool burns(Point at) {
        for (Self trap : with(controller(), obj::o_bullet_e)) {
            if (!trap[miss] && at.x >= trap[bbox_left] && at.x <= trap[bbox_right] &&
                at.y >= trap[bbox_top] && at.y <= trap[bbox_bottom])
                return true;
        }
        return false;
    }
};

TEST_F(RefineryTest, TheViewPansToTheKeepersAndTheirSecondReportClearsTheStage) {
    report();
    stand_at({5096, 208});
    ASSERT_TRUE(step_until([&] { return phase() == 1; }, 10));
    player()[hurt_tm] = global[time] + 9999;
    report();
    step(107);
    EXPECT_EQ(number(cam_x()), 4888 + 2 * 107);
    EXPECT_EQ(number(first(obj::angler)[unhit]), kShotsAbsorbed);
    step();
    EXPECT_EQ(phase(), 2);
    EXPECT_EQ(number(controller()[boss_hp]), 6400);
    EXPECT_EQ(number(first(obj::angler)[unhit]), kShotsHurt);

    event_user(first(obj::angler), kDie);
    step(161);
    EXPECT_EQ(phase(), 2);
    EXPECT_EQ(number(controller()[boss_hp]), 3400);
    report();
    report();
    EXPECT_EQ(phase(), 3);
    for (Self jet : with(controller(), obj::flame_jet_down)) EXPECT_FALSE(in_view(jet));
    expect_clear_after(150);
}

TEST_F(RefineryTest, WhoeverFallsIntoAPitIsRebornOnGroundInView) {
    for (const int pit : {1180, 2224, 2696, 2832, 2920, 3456, 3576, 3688, 4596, 4660}) {
        stand_at({pit, 236});
        ASSERT_TRUE(step_until([&] { return player()[y] < 60; }, 600)) << pit;
        step(90);
        EXPECT_TRUE(in_state(player(), kStand)) << pit;
        EXPECT_GT(number(player()[y]), 100) << pit;
    }
}

TEST_F(RefineryTest, WhoeverFollowsTheFirstFlameAndKeepsRunningIsNeverTouched) {
    struct Pattern {
        Point start, cue;  // where to wait, and the point that the flame must have left
        int end_x;
    };
    // clang-format off
    const Pattern patterns[] = {
        {{464, 176}, {480, 144}, 570},    {{576, 200}, {592, 168}, 690},    {{704, 200}, {720, 168}, 940},
        {{964, 200}, {1000, 182}, 1130},  {{1146, 176}, {1180, 96}, 1230},
        {{1364, 200}, {1380, 168}, 1650}, {{1674, 200}, {1690, 168}, 1730},
        {{1376, 112}, {1392, 80}, 1730},  {{1856, 200}, {1872, 168}, 2170}, {{2328, 120}, {2344, 88}, 2640},
        {{2802, 176}, {2832, 96}, 2870},  {{3000, 200}, {3016, 168}, 3070}, {{3214, 200}, {3230, 168}, 3300},
        {{3044, 144}, {3060, 112}, 3280}, {{3306, 144}, {3322, 112}, 3356}, {{3546, 184}, {3576, 104}, 3630},
        {{3850, 208}, {3876, 196}, 4160}, {{4254, 208}, {4270, 176}, 4460},
        {{3860, 104}, {3880, 97}, 3984},  {{4028, 104}, {4050, 98}, 4170},
        {{4234, 104}, {4250, 72}, 4280},  {{4298, 104}, {4314, 72}, 4340},  {{4362, 104}, {4378, 72}, 4420},
        {{4436, 104}, {4452, 72}, 4480},  {{4492, 104}, {4508, 72}, 4530},
        {{4736, 208}, {4752, 176}, 4800}, {{4820, 208}, {4836, 176}, 4880},
    };
    // clang-format on
    constexpr int kLongestPeriod = 190;
    instance_destroy(obj::runner_hatch);
    ASSERT_TRUE(step_until([&] { return in_state(player(), kStand); }, 200));
    for (const Pattern& pattern : patterns) {
        for (const int hesitation : {0, 20}) {
            SCOPED_TRACE(testing::Message() << "from " << number(pattern.start.x) << " after " << hesitation);
            stand_at(pattern.start);
            hit_points(player())[set](3);
            player()[hurt_tm] = 0;
            step(kLongestPeriod);
            ASSERT_TRUE(step_until([&] { return burns(pattern.cue); }, kLongestPeriod));
            ASSERT_TRUE(step_until([&] { return !burns(pattern.cue); }, kLongestPeriod));
            step(hesitation);
            ASSERT_TRUE(run_until([&] { return player()[x] >= pattern.end_x; }));
            step(kLongestPeriod);
            EXPECT_EQ(number(player()[hurt_tm]), 0);
        }
    }
}

TEST_F(RefineryTest, NoPlaceAtTheWellheadIsSafeForLong) {
    // Floor, and the ledges.
    for (const Point place :
         {Point{5112, 207}, {5312, 207}, {5512, 207}, {5172, 159}, {5212, 159}, {5452, 159}}) {
        begin();
        stand_at({5096, 208});
        ASSERT_TRUE(step_until([&] { return phase() == 2; }, 200));
        expect_idle_player_hit(place);
    }
}

}  // namespace
}  // namespace game
