// The bot's skills, each on a small course, by one player and by two.
#include "tests/game/bot/bot.h"
#include "game/objects/stages/stage.h"
#include "tests/game/bot/figures.h"
#include "tests/game/bot/team.h"

namespace game::bot {
namespace {

constexpr int kMostFrames = 8000;
constexpr int kWide = 4000;

// Everybody starts on a floor from x 0 to 160 at y 200. Off the course there is only the abyss.
class Course : public GameTest, public testing::WithParamInterface<int> {
public:
    Course() {
        enter(room::r_spare);
        set_drawing(false);
        global[play] = 1;
        wall(0, kFloorY, 160, 40);
        for (int player = 0; player < GetParam(); ++player) add_player(obj::o_vosk, 100 - 24 * player);
        step();  // the camera takes the players' entry for a movement
        bound_view({{-kWide, kWide}, {-kWide, kWide}});
    }

    void wall(int at_x, int at_y, int width, int height) {
        add_ground(obj::o_wall, at_x, at_y, width, height);
    }
    void ledge(int at_x, int at_y, int width) { add_ground(obj::o_plat, at_x, at_y, width, 8); }
    void shuttle(int from_x, int at_y, int to_x) { create(from_x, at_y, obj::shuttle)[tx] = to_x; }

    void bound_view(const Box& corner) {
        const Self controller = first(obj::o_stage);
        controller[min_x] = corner.across.from;
        controller[max_x] = corner.across.to;
        controller[min_y] = corner.top();
        controller[max_y] = corner.bottom();
    }

    // Until the route is done or the bot gives up; gives where it then was.
    std::string follow(std::vector<Order> orders) {
        Team team(std::move(orders));
        Keys keys;
        for (int frame = 0; frame < kMostFrames && !team.finished_route() && !team.stuck(); ++frame) {
            step_holding(keys = team.choose_keys(keys));
            figures.watch();
            if (every_frame) every_frame(frame);
        }
        return team.finished_route() ? "" : team.describe();
    }

    // The last order names the place where all must then be.
    void expect_crossing(const std::vector<Order>& orders, int deaths = 0) {
        EXPECT_EQ(follow(orders), "");
        EXPECT_EQ(figures.total().deaths, deaths);
        for (const bot::Body& body : see_players()) EXPECT_LE(distance(body.feet, orders.back().place), 4);
    }

    Figures figures;
    std::function<void(int frame)> every_frame;
};

TEST_P(Course, JumpsOntoNarrowLedgesOverPitsInBothDirections) {
    wall(224, 200, 8, 40);
    ledge(288, 152, 8);
    wall(344, 184, 16, 56);
    wall(400, 144, 64, 96);
    expect_crossing({go(440, 144)});
    wall(-120, 200, 64, 40);
    expect_crossing({go(-100, 200)});
}

TEST_P(Course, ClimbsAroundOverhangsAndComesDownThroughLedges) {
    ledge(96, 140, 48);
    ledge(96, 80, 96);
    wall(128, 32, 96, 16);
    wall(48, -16, 48, 16);
    for (int floor = 0; floor < 8; ++floor) ledge(floor % 2 ? 48 : 128, -64 - 48 * floor, 40);
    expect_crossing({go(64, -400)});
    expect_crossing({go(16, 200)});
}

TEST_P(Course, DropsDownAShaftOntoWhatIsNotInViewYet) {
    wall(240, 0, 32, 900);
    wall(176, 320, 64, 16);
    wall(96, 620, 48, 16);
    ledge(96, 700, 144);
    ledge(208, 760, 32);
    expect_crossing({go(224, 760)});
}

TEST_P(Course, StepsOffAnEdgeToWhatLiesRightUnderIt) {
    wall(160, 200, 240, 40);
    ledge(128, 168, 32);
    wall(200, 144, 96, 16);
    for (const int at_x : {290, 283, 250, 213, 206}) {
        expect_crossing({go(at_x, 144)});
        expect_crossing({go(at_x, 200)});
    }
}

TEST_P(Course, ChangesFromShuttleToShuttleOverMoreThanAScreen) {
    shuttle(680, 200, 200);
    shuttle(728, 168, 808);
    shuttle(800, 120, 980);
    wall(1060, 104, 64, 16);
    expect_crossing({go(1100, 104)});
}

TEST_P(Course, RidesLiftsUpAndDown) {
    create(240, -300, obj::descending_lift)[tag_y] = 200;
    wall(320, -300, 64, 16);
    create(464, -300, obj::two_way_lift)[tag_y] = 400;
    wall(544, 400, 64, 16);
    expect_crossing({ride(240, 200, -300), ride(464, -300, 400), go(580, 400)});
}

TEST_P(Course, KeepsAheadOfGroundThatGivesWay) {
    for (const int at_x : {200, 272, 344}) add_ground(obj::dropping_ledge, at_x, 184, 32, 8);
    wall(400, 200, 64, 40);
    create(464, 200, obj::mined_bridge);
    wall(512, 200, 64, 40);
    for (int i = 0; i < 4; ++i) create(576 + 32 * i, 200, obj::sinking_floor)[ty] = i % 2 ? 24 : kWide * 2;
    wall(704, 200, 64, 40);
    add_ground(obj::belt_left, 768, 200, 96, 16);
    wall(920, 200, 64, 40);
    expect_crossing({go(950, 200)});
}

TEST_P(Course, ShootsBarriersAndGetsPastHazardsUnhurt) {
    wall(160, 200, 800, 40);
    create(240, 200, obj::tall_barrier);
    create(320, 200, obj::rising_pillar)[wake_at] = 280;
    create(480, 136, obj::flame_jet_down)[init](1, 40, 8);
    create(600, 200, obj::ledge_flame)[init](0, 600, 600);
    expect_crossing({go(456, 200), wait_out(484, 180), go(540, 200), jump_to(630, 200)});
    EXPECT_EQ(figures.total().hits, 0);
}

TEST_P(Course, FollowsAForcedScrollUpAndDown) {
    for (int floor = 1; floor <= 12; ++floor) ledge(floor % 2 ? 176 : 96, 200 - 48 * floor, 48);
    double top = 0, way = -0.5;
    every_frame = [&](int) { bound_view(Box::at({0, top = std::clamp(top + way, -480.0, 0.0)})); };
    every_frame(0);
    expect_crossing({go(120, -376)});
    way = 0.3;
    expect_crossing({go(40, 200)});
}

TEST_P(Course, FightsWhileTheViewIsHeldAndIgnoresWhatItCannotReach) {
    wall(160, 200, 640, 40);
    wall(300, 40, 64, 16);
    const auto add_turret = [](int at_x, int at_y) {
        const Val turret = create(at_x, at_y, obj::o_enemy);
        turret[mask_index] = spr::mask_low;
        turret[unhit] = 0;
        return turret;
    };
    const Val sheltered = add_turret(332, 40);
    wall(300, 0, 8, 40);
    wall(356, 0, 8, 40);
    wall(180, 100, 32, 8);
    // Overhead, behind, low, and over a roof.
    for (const Spot place : {Spot{100, 60}, {30, 200}, {380, 200}, {196, 100}}) add_turret(place.x, place.y);
    every_frame = [&](int) {
        bound_view({{0, total_hp(global, obj::o_enemy) > sheltered[hp] ? 0.0 : kWide}, {0, 0}});
    };
    every_frame(0);
    expect_crossing({go(700, 200)});
    EXPECT_GT(number(sheltered[hp]), 0);
}

TEST_P(Course, GoesOnFromWhereItIsReborn) {
    wall(200, 200, 200, 40);
    wall(520, 200, 400, 40);  // too far for a jump
    every_frame = [&](int frame) {
        if (frame != 60) return;
        for (Self player : with(global, obj::o_player)) {
            player[x] = 500;
            player[y] = cam_y() + 2 * kViewHeight;
        }
        cam_set_pos(300, 0);
        bound_view({{300, kWide}, {0, 0}});
    };
    expect_crossing({go(380, 200), go(560, 200), go(800, 200)}, GetParam());
}

TEST_P(Course, SaysWhereItIsStuck) {
    wall(256, 200, 64, 40);
    EXPECT_THAT(follow({go(140, 200), go(280, 200)}),
                testing::ContainsRegex("order 2 .bot_test.cpp:[0-9]+., making for .280, 200..*\n"
                                       "  player 1 at .1[34]., 200.: finding no path"));
    EXPECT_EQ(figures.total().deaths, 0);
}

INSTANTIATE_TEST_SUITE_P(Players, Course, testing::Values(1, 2), testing::PrintToStringParamName());

using BotInMenus = GameTest;

TEST_F(BotInMenus, MakesItsChoicesInEveryModeAndLeavesTheEnding) {
    const std::pair<Choices, int> cases[] = {
        {{.mode = kStory, .stage = 12, .character = 2, .gun = {{1, 8}}}, room::r_stage11},
        {{.mode = kKyrWorld, .stage = 3, .players = 2, .character = 3, .gun = {{0, 0}}}, room::r_kyr2a},
        {{.mode = kBossRush, .players = 2, .gun = {{3, 6}}}, room::r_rush00},
    };
    for (const auto& [choices, first_room] : cases) {
        enter(room::r_end);
        set_drawing(false);
        for (Bot player(choices); current_room() != first_room;) step_holding(player.choose_keys());
        EXPECT_EQ(global[two].to_int(), choices.players - 1);
        EXPECT_EQ(global[role][0].to_int(), choices.character);
        EXPECT_EQ(number(global[gun][0][choices.gun->row]), number(choices.gun->column));
    }
}

}  // namespace
}  // namespace game::bot
