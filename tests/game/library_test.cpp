// The script library: movement, the state machine, waking and the records of a run.
#include "tests/game/game_test.h"

namespace game {
namespace {

class Library : public GameTest {
public:
    static constexpr int kStandingY = kFloorY - 1;

    Library() { enter_arena(); }

    // It has no behaviour. Its box reaches from x - 6 to x + 5, and from y - 30 to y - 1.
    static Val make_body(Num at_x, Num at_y) {
        const Val body = create(at_x, at_y, obj::o_pausable);
        set_mask(body, spr::mask_stand);
        return body;
    }

    // With a box that stands on y and ends on whole pixels, so that contacts are easy to work out.
    static Val make_mover(Num at_x, Num at_y, Num speed_x, Num speed_y) {
        const Val body = make_body(at_x, at_y);
        body[half_width] = 6;
        body[body_height] = 30;
        body[xspd] = speed_x;
        body[yspd] = speed_y;
        return body;
    }
};

#define EXPECT_AT(body, at_x, at_y)   \
    EXPECT_EQ(number(body[x]), at_x); \
    EXPECT_EQ(number(body[y]), at_y)

TEST_F(Library, TheMaskGivesTheBodyItsSizeAndGroundIsFeltUnderEachHalf) {
    const Val body = make_body(100, 99);
    EXPECT_EQ(number(body[half_width]), 5.5);
    EXPECT_EQ(number(body[body_height]), 29);

    add_ground(obj::o_plat, 103, 102, 32, 8);
    EXPECT_TRUE(on_land(body));
    EXPECT_TRUE(pos_land(body, 1));
    EXPECT_FALSE(pos_land(body, -1));
    body[y] = 96;
    EXPECT_FALSE(on_land(body));
}

TEST_F(Library, InTheAirOnlyWallsStopABodyAndItEndsFlushOnAWholePixel) {
    add_ground(obj::o_wall, 200, 0, 16, kFloorY);
    add_ground(obj::o_plat, 96, 80, 32, 32);
    const struct {
        double from, velocity, to;
        bool stopped;
    } cases[] = {{90, 2.5, 92.5, false}, {190.5, 5, 193, true}, {193.25, 0.25, 193, true},
                 {225.5, -5, 222, true}, {222, 1, 223, false},  {193, 0.000001, 193, false}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.from);
        const Val body = make_mover(c.from, 100, c.velocity, 0);
        EXPECT_EQ(move_x(body), c.stopped);
        EXPECT_AT(body, c.to, 100);
        EXPECT_EQ(number(body[xspd]), c.velocity);
    }
}

TEST_F(Library, AWalkClimbsOnePixelButNotTwoAndDucksUnderWhatHangsAboveItsProbe) {
    add_ground(obj::o_wall, 200, kFloorY - 1, 16, 8);
    add_ground(obj::o_wall, 300, kFloorY - 2, 16, 8);
    add_ground(obj::o_wall, 100, kFloorY - 32, 16, 8);
    add_ground(obj::o_wall, 405, kFloorY - 32, 16, 32);
    const struct {
        double from, velocity;
        Val probe;
        double to, rise;
        bool stopped;
    } cases[] = {{20, 2.5, 16, 22.5, 0, false}, {20, -2.5, 16, 17.5, 0, false},
                 {192, 3, 16, 195, 1, false},   {223, -3, 16, 220, 1, false},
                 {291.5, 4, 16, 293, 0, true},  {324, -4, 16, 322, 0, true},
                 {92, 3, 16, 95, 0, false},     {92, 3, undefined, 93, 0, true},
                 {400, -1, 16, 399, 0, false}};  // a wall at its back does not hold it
    for (const auto& c : cases) {
        SCOPED_TRACE(c.from);
        const Val body = make_mover(c.from, kStandingY, c.velocity, 0);
        EXPECT_EQ(move_land_x(body, c.probe), c.stopped);
        EXPECT_AT(body, c.to, kStandingY - c.rise);
    }
}

TEST_F(Library, AWalkFollowsTheSteepestSlopeOverAHillFromBothSides) {
    add_ground(obj::o_slope, 100, kFloorY - 32, 64, 32);
    add_ground(obj::o_slope, 228, kFloorY - 32, -64, 32);
    for (const double velocity : {0.5, 1.0, 1.3, 1.5, -0.5, -1.0, -1.3, -1.5}) {
        SCOPED_TRACE(velocity);
        const Val body = make_body(velocity > 0 ? 80 : 248, kStandingY);
        body[xspd] = velocity;
        Num summit = kStandingY;
        while (abs(body[x] - 164) <= 84) {
            ASSERT_FALSE(move_land_x(body, 16)) << "at " << number(body[x]);
            ASSERT_TRUE(on_land(body));
            summit = min(summit, body[y]);
        }
        EXPECT_EQ(number(summit), kStandingY - 32);
        EXPECT_EQ(number(body[y]), kStandingY);
    }
}

TEST_F(Library, GroundIsOneWayAndWallsAreCeilingsToo) {
    add_ground(obj::o_plat, 0, 100, 64, 8);
    add_ground(obj::o_wall, 200, 100, 64, 8);
    const struct {
        const char* what;
        double at_x, from, velocity, foot_offset, to;
        bool landed;
    } cases[] = {{"free fall", 32, 50, 2.5, 0, 52.5, false},
                 {"landing drops the rest", 32, 97, 5, 0, 99, true},
                 {"landing with the last pixel", 32, 97, 2, 0, 99, true},
                 {"feet below the origin", 32, 83, 1, 16, 99, true},
                 {"already through", 32, 103, 2, 0, 105, false},
                 {"up through ground", 32, 139, -4, 0, 135, false},
                 {"up against a wall", 232, 140.25, -4, 0, 138, false},
                 {"up out of a wall", 232, 130, -4, 0, 126, false}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const Val body = make_mover(c.at_x, c.from, 0, c.velocity);
        EXPECT_EQ(move_y(body, c.foot_offset), c.landed);
        EXPECT_AT(body, c.at_x, c.to);
        EXPECT_EQ(number(body[yspd]), c.landed ? 0 : c.velocity);
    }
}

const Var diary{"diary"};

void note(Self self, const std::string& entry) { self[diary] = string(self[diary]) + entry + " "; }

constexpr State kWalk{"walk"}, kRun{"run"}, kProbe{"probe"}, kVanish{"vanish"};

SKL_SCRIPT(note_start) { note(self, "start"); }
SKL_SCRIPT(note_update) { note(self, "frame" + string(args[0])); }
SKL_SCRIPT(note_exit) { note(self, string(self[anim]) + ">" + string(self[anim_next])); }
SKL_SCRIPT(destroy_self) { instance_destroy(self); }

class Machine : public Library {
public:
    Machine() : body(make_body(0, 0)) {
        body[diary] = "";
        anim_init(body);
        add_state(kWalk, {3, 5});
        add_state(kRun, {7, 9});
        add_state(kWalk, {0, 0});  // too late
        anim_end(body, kWalk, game::method(body, "note_exit"));
        anim_switch(body, kWalk);
    }

    void add_state(State state, std::vector<Num> frames) {
        anim_add(body, state,
                 {.event = kGroundLogic,
                  .image = std::move(frames),
                  .time = {4, 6},
                  .start = game::method(body, "note_start"),
                  .update = game::method(body, "note_update")});
    }

    // What happened since the last call, and then the frame on show.
    std::string after(int updates) {
        for (int i = 0; i < updates; ++i) anim_update(body);
        const std::string entries = string(body[diary]);
        body[diary] = "";
        return entries + string(body[image_index]);
    }

    Val body;
};

TEST_F(Machine, TimesAreCumulativeAndTheLoopsEndIsFrameZero) {
    EXPECT_EQ(after(3), "start 3");
    EXPECT_EQ(after(1), "frame1 5");
    EXPECT_EQ(after(1), "5");
    EXPECT_EQ(after(1), "frame0 3");
    EXPECT_EQ(after(4), "frame1 5");
}

TEST_F(Machine, TheThreeKindsOfSwitch) {
    after(5);
    anim_switch(body, kWalk);
    EXPECT_EQ(after(0), "5");
    anim_switch_keep(body, kRun);
    EXPECT_EQ(after(0), "walk>run 9");
    EXPECT_EQ(after(1), "frame0 7");
    anim_switch(body, kWalk);
    EXPECT_EQ(after(4), "start frame1 5");
    anim_switch_force(body, kWalk);
    EXPECT_EQ(after(3), "start 3");
    EXPECT_EQ(Val(body[anim_prev]), "run");
}

TEST_F(Library, ASwitchInsideTheUserEventCountsThatStepAndACallbackMayDestroyTheInstance) {
    const Val enemy = create(100, kFloorY, obj::pair_rifleman);
    anim_add(enemy, kProbe, {.event = kDie, .image = {0}});  // the death event switches to "die"
    anim_switch(enemy, kProbe);
    anim_update(enemy);
    EXPECT_EQ(Val(enemy[anim]), "die");
    EXPECT_EQ(number(enemy[anim_time]), 1);

    anim_add(
        enemy, kVanish,
        {.event = kGroundLogic, .image = {0}, .time = {2}, .update = game::method(enemy, "destroy_self")});
    anim_switch(enemy, kVanish);
    step(3);
    EXPECT_FALSE(instance_exists(enemy));
}

TEST_F(Library, EntryRulesAtTheEdgesOfTheView) {
    cam_set_pos(1000, 500);
    const struct {
        Entry entry;
        Point wakes, sleeps;
    } cases[] = {{kInView, {995, 600}, {994, 600}},        {kInView, {1422, 600}, {1423, 600}},
                 {kLeftOfView, {995, 600}, {996, 600}},    {kLeftOfView, {900, 500}, {900, 499}},
                 {kRightOfView, {1422, 600}, {1421, 600}}, {kAboveView, {1100, 500}, {1100, 501}},
                 {kBelowView, {1100, 769}, {1100, 768}}};
    for (const auto& c : cases) {
        for (const bool wakes : {true, false}) {
            const Point at = wakes ? c.wakes : c.sleeps;
            const Val body = make_body(at.x, at.y);
            body[wake_side] = c.entry;
            body[wake_at] = -1;
            global[play] = 1;
            EXPECT_EQ(is_come(body), wakes) << c.entry << " at " << at.x.value() << "," << at.y.value();
            global[play] = 0;
            EXPECT_FALSE(is_come(body));
        }
    }
}

TEST_F(Library, ATriggerWaitsForThePointBetweenThePlayers) {
    const Val body = make_body(300, 100);
    body[wake_side] = 0;
    body[wake_at] = 200;
    body[image_xscale] = -1;
    player_dir(body);
    EXPECT_EQ(number(body[image_xscale]), -1);
    EXPECT_FALSE(is_come(body));  // though the middle of the view is past it
    EXPECT_EQ(number(get_player_pos().x), 208);
    EXPECT_EQ(number(get_near_player_dir(0, 0)), 0);

    const Val behind = create(48, 100, obj::o_vosk);
    create(350, 100, obj::o_tarrow);
    EXPECT_FALSE(is_come(body));
    behind[x] = 50;
    EXPECT_TRUE(is_come(body));
    player_dir(body);
    EXPECT_EQ(number(body[image_xscale]), 1);
    behind[body_height] = 29;
    EXPECT_EQ(number(get_near_player_dir(70, 85)), 180);
}

TEST_F(Library, ATriggerIsPassedInOneOfFourDirections) {
    create(100, 150, obj::o_vosk);
    const Val body = make_body(300, 100);
    for (const auto& [entry, wakes, sleeps] :
         {std::tuple{0, 100, 101}, {1, 100, 99}, {2, 150, 151}, {3, 150, 149}, {4, 150, 149}}) {
        body[wake_side] = entry;
        body[wake_at] = wakes;
        EXPECT_TRUE(is_come(body)) << entry;
        body[wake_at] = sleeps;
        EXPECT_FALSE(is_come(body)) << entry;
    }
}

TEST_F(Library, TheViewHoldsABodyAndTellsAtWhichSide) {
    cam_set_pos(100, 0);
    for (const auto& [from, to, side] : {std::tuple{108.0, 108, 0}, {107.5, 108, 1}, {509.0, 508, -1}}) {
        const Val body = make_body(from, 0);
        EXPECT_EQ(x_in_cam(body, 8), side);
        EXPECT_EQ(number(body[x]), to);
    }
    for (const auto& [place, facing] : {std::pair{307, 1}, {308, -1}, {309, -1}}) {
        const Val body = make_body(place, 0);
        view_dir(body);
        EXPECT_EQ(number(body[image_xscale]), facing);
    }
}

TEST_F(Library, ClearingTheStageKillsWithoutLastBullets) {
    global[last_bullets] = 1;
    const Val soldier = create(100, kFloorY, obj::pair_rifleman);
    create(200, 50, obj::o_blt_e_slow);
    clear_stage(global);
    EXPECT_EQ(Val(soldier[anim]), "die");
    EXPECT_FALSE(instance_exists(obj::o_bullet_e));
}

TEST_F(Library, ScriptsFindItsFunctionsInGlobalVariables) {
    cam_set_pos(30, 0);
    EXPECT_EQ(Val(global[Var("cam_x")]("ignored")), 30);
    EXPECT_EQ(Val(global[Var("num_string")](7, 2)), "07");
    EXPECT_EQ(Val(global[Var("view_lerp")](0, 100, undefined)), 15);
    EXPECT_TRUE(is_undefined(global[Var("macros")]()));
    const Val made = global[Var("create")](10, 20, obj::o_pausable, undefined);
    EXPECT_AT(made, 10, 20);
    EXPECT_EQ(number(made[depth]), 0);
}

TEST_F(Library, AHitBoxReplacesTheLastAndFacesAsItsOwner) {
    const Val body = make_body(100, 50);
    body[hitbox] = noone;
    body[hit_box_object] = obj::o_pausable;
    body[image_xscale] = -1;
    act_hitbox(body, 0, 0, spr::mask_low, 1);
    const Val replaced = body[hitbox];
    act_hitbox(body, 20, -8, spr::mask_low, 2);
    EXPECT_FALSE(instance_exists(replaced));
    EXPECT_AT(body[hitbox], 80, 42);
}

TEST_F(Library, ASoundIsCutOffByItselfUnlessToldNotTo) {
    const Val voice = play_sound(snd::thunder, kLowPriority);
    play_sound(snd::thunder, kLowPriority, false);
    EXPECT_TRUE(audio_is_playing(voice));
    play_sound(snd::thunder, kLowPriority);
    EXPECT_FALSE(audio_is_playing(voice));
}

TEST_F(Library, ACounterChangesOnlyThroughItsMethods) {
    const Val counter = playerCounter(5);
    counter[sub](2);
    EXPECT_EQ(number(counter[get]()), 3);
    counter[add](4);
    EXPECT_EQ(number(counter[get]()), 7);
    counter[minadd](1, 10);
    EXPECT_EQ(number(counter[get]()), 8);
    counter[minadd](5, 10);
    EXPECT_EQ(number(counter[get]()), 10);
}

TEST_F(Library, BackdropsAreMovedByName) {
    enter(room::r_kyr0a);
    background_x("BG00", 12);
    background_y("bg00", 34);
    background_x("no such layer", 56);
    EXPECT_EQ(number(layer_get_x(layer_get_id("bg00"))), 12);
    EXPECT_EQ(number(layer_get_y(layer_get_id("bg00"))), 34);
}

TEST_F(Library, ClocksAndOscillators) {
    global[rushtime] = 3725;
    EXPECT_EQ(get_rushtime_str(), "01:02.05");
    for (const auto& [milliseconds, text] :
         {std::pair{83456, "01:23.45"}, {999, "00:00.99"}, {6000000, "100:00.00"}}) {
        global[usetime] = milliseconds;
        EXPECT_EQ(get_usetime_str(), text);
    }
    EXPECT_EQ(num_string(2.5, 5), "02.50");

    global[time] = 35;
    EXPECT_FALSE(less_time(10, 5));
    EXPECT_TRUE(less_time(10, 6));
    EXPECT_EQ(number(num_time(20, 5)), 3);
    const Val body = make_body(0, 0);
    body[swing_time] = 181;
    EXPECT_EQ(swing(body, 0, 10, 0, 2), 10);
    EXPECT_EQ(number(view_lerp(0, 1.1, 0.15, 1)), 0.25);
    EXPECT_EQ(number(view_lerp(99.5, 100, 0.15, 1)), 100);
}

TEST_F(Library, TheNextStageRefillsThePlayersUnlessTheyHaveOneBlood) {
    global[gun_level][0] = array(2, 2, 2, 2);
    for (int player = 0; player < 2; ++player) global[hp][player][set](1);
    EXPECT_FALSE(isfull(0));
    global[one_hit] = 1;
    EXPECT_TRUE(isfull(0));
    next_stage();
    EXPECT_EQ(number(global[hp][0][get]()), 1);

    global[one_hit] = 0;
    next_stage();
    EXPECT_TRUE(isfull(0));
    EXPECT_EQ(number(global[hp][1][get]()), 1);
    EXPECT_EQ(number(global[stage]), 2);
    global[gun_level][0] = array(2, 2, 2, 1);
    EXPECT_FALSE(isfull(0));
}

}  // namespace
}  // namespace game
