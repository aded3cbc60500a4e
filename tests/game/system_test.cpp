// The objects that last for the whole game: input and its file, the pause, and the music.
#include "game/objects/system/system.h"

#include "game/objects/system/input.h"
#include "tests/game/game_test.h"

namespace game {
namespace {

using skl::test::FakePad;

constexpr int kEnter = 13;

class System : public GameTest {
public:
    static Self controls() { return first(obj::o_input); }
    static Self music() { return first(obj::o_audio); }
    static Val voice() { return music()[Var("bgm_is_playing")](); }
};

TEST_F(System, TheLastingObjectsOutliveTheLogoWhichStaysForASecond) {
    boot();
    step(59);
    EXPECT_EQ(current_room(), room::r_logo);
    step(2);
    EXPECT_EQ(current_room(), room::r_title);
    enter(room::r_title);
    for (const int object : {obj::o_input, obj::o_game, obj::o_audio, obj::o_view}) {
        EXPECT_EQ(instance_number(object), 1);
    }
    EXPECT_GE(number(first(obj::o_view)[en]), 0);
    EXPECT_GE(number(first(obj::o_view)[zh]), 0);
    EXPECT_EQ(save_folder.read("Marrowfang.cfg"), "");
}

TEST_F(System, OnlyAGarbledEntryOfTheFileGivesTheDefault) {
    save_folder.write("Marrowfang.cfg",
                      "[KEYS]\nUP=rubbish\nDOWN=13\nLEFT=\"81.900000\"\nRIGHT=256\nUP2=1e300\nDOWN2=0.9\n"
                      "[PADS]\nSHOT=32778\nJUMP=32768\nSLIDE=32787\nJUMP2=32780\n"
                      "[OPTIONS]\nRANDOM=0.9\nDEADBLT=-1\nONEBLOOD=2\n");
    boot();
    for (const auto& [entry, code] :
         {std::pair<int, int>{0, 'W'}, {1, kEnter}, {2, 'Q'}, {3, 'D'}, {11, 38}, {12, 40}}) {
        EXPECT_EQ(number(controls()[key][entry]), code);
    }
    for (const auto& [entry, code] : {std::pair<int, int>{0, gp_start}, {1, gp_a}, {2, gp_lb}, {8, gp_rs}}) {
        EXPECT_EQ(number(controls()[pad][entry]), code);
    }
    EXPECT_EQ(number(global[rand]), 0);
    EXPECT_EQ(number(global[last_bullets]), 0);
    EXPECT_EQ(number(global[one_hit]), 1);
}

TEST_F(System, DirectionsAndTheShotAreHeldAndTheRestOnlyPressed) {
    enter(room::r_spare);
    for (const int code : {int{'A'}, int{'J'}, int{'K'}, 102, kEnter}) press(code);
    for (const bool first_step : {true, false}) {
        step();
        EXPECT_TRUE(controls()[left](0) && controls()[shot](0));
        EXPECT_EQ(bool(controls()[left1](0)), first_step);
        EXPECT_EQ(bool(controls()[jump](0)), first_step);
        EXPECT_EQ(bool(controls()[bomb](1)), first_step);
        EXPECT_EQ(start_pressed(), first_step);
        EXPECT_FALSE(controls()[bomb](0) || controls()[left](1));
    }
}

TEST_F(System, EachPlayerGetsAPadAndAStickPressesOncePerTilt) {
    enter(room::r_spare);
    FakePad one, two;
    step();
    for (const auto& [tilt, held, pressed] :
         {std::tuple{-1.0f, 1, 1}, {-0.6f, 1, 0}, {-0.4f, 0, 0}, {-0.6f, 1, 1}}) {
        two.tilt(gp_axis_v, tilt);
        step();
        EXPECT_EQ(number(controls()[up](1)), held);
        EXPECT_EQ(number(controls()[up1](1)), pressed);
        EXPECT_FALSE(controls()[up](0) || controls()[down](1));
    }
    one.press(gp_a);
    two.press(gp_start);
    step();
    EXPECT_TRUE(controls()[jump](0) && start_pressed());
    EXPECT_FALSE(controls()[jump](1));
}

TEST_F(System, APadStaysWithItsPlayerAndStandardOnesAreGivenOutFirst) {
    enter(room::r_spare);
    const auto slots = [&] {
        step();
        return std::pair(Val(controls()[cpad][0]).to_int(), Val(controls()[cpad][1]).to_int());
    };
    global[game::two] = 1;
    FakePad plain(false), one, two, three;
    EXPECT_EQ(slots(), std::pair(0, 1));
    one.unplug();
    EXPECT_EQ(slots(), std::pair(2, 1));
    const FakePad again;
    EXPECT_EQ(slots(), std::pair(2, 1));
    two.unplug();
    EXPECT_EQ(slots(), std::pair(2, 0));
    three.unplug();
    EXPECT_EQ(slots(), std::pair(4, 0));
    plain.unplug();
    EXPECT_EQ(slots(), std::pair(-1, 0));
    global[game::two] = 0;
    EXPECT_EQ(slots(), std::pair(0, -1)) << "the second player is not there to need it";
}

TEST_F(System, TheViewIsShownAtThreeTimesItsSizeAndTheFunctionKeysChangeTheWindow) {
    const auto window = [] {
        return std::pair(number(Val(skl::test::call("window_get_width"))),
                         number(Val(skl::test::call("window_get_height"))));
    };
    boot();
    step(5);
    EXPECT_EQ(window(), std::pair(1248.0, 720.0));
    for (const auto& [key, scale] : {std::pair{112, 1}, {113, 2}, {114, 3}, {115, 4}}) {
        tap(key);
        EXPECT_EQ(window(), std::pair(416.0 * scale, 240.0 * scale));
    }
    EXPECT_EQ(number(Val(skl::test::call("surface_get_width", number(application_surface())))), 1248);
    enter(room::r_stage00);
    EXPECT_EQ(number(Val(skl::test::call("camera_get_view_width", number(view_camera())))), 416);
}

TEST_F(System, ThePauseHoldsTheStageAndTheClockAndMayEndTheRun) {
    enter_arena();
    create(0, 0, obj::o_flash);
    music()[bgm_play](snd::bgm_stage00);
    const auto is_silenced = [] {
        return skl::RValue_ToBool(skl::test::call("audio_is_paused", number(voice())));
    };
    step(10);
    const Val paused_at = global[time];
    tap(kEnter);
    step(100);
    EXPECT_EQ(Val(global[time]), paused_at);
    EXPECT_TRUE(is_silenced());
    tap(kEnter);
    EXPECT_FALSE(is_silenced());
    step(7);
    EXPECT_TRUE(instance_exists(obj::o_flash));
    step();
    EXPECT_FALSE(instance_exists(obj::o_flash));

    global[stage] = 2;
    global[last_bullets] = 1;
    global[hp][0][sub](2);
    for (const int code : {kEnter, int{'W'}, kEnter}) tap(code);
    EXPECT_EQ(current_room(), room::r_title);
    EXPECT_EQ(number(global[stage]), 0);
    EXPECT_EQ(number(global[hp][0][get]()), 3);
    EXPECT_EQ(number(global[last_bullets]), 1);

    enter_arena();
    step();
    tap(kEnter);
    EXPECT_EQ(number(first(obj::o_game)[sel]), 0) << "the cursor is back on the first row";
}

TEST_F(System, ThePauseMayFollowAChangeOfTheWindowAtAnyMoment) {
    enter_arena();
    for (int frames = 0; frames < 14; ++frames) {
        tap(frames % 2 ? 112 : 113);
        step(frames);
        tap(kEnter);
        EXPECT_TRUE(bool(first(obj::o_game)[Var("pause")])) << frames;
        tap(kEnter);
    }
}

TEST_F(System, MusicLoopsBySeekingAndIsNotRestartedByPlayingItAgain) {
    enter_arena();
    music()[bgm_play](snd::bgm_stage00);
    const Val playing = voice();
    ASSERT_TRUE(playing);
    audio_sound_set_track_position(playing, 56.3);
    music()[bgm_play](snd::bgm_stage00);
    step(60);
    EXPECT_EQ(voice(), playing);
    EXPECT_NEAR(number(audio_sound_get_track_position(playing)), 2.24 + 0.75, 0.2);

    audio_stop_sound(playing);  // as if a long frame had let it run out
    step(2);
    EXPECT_TRUE(audio_is_playing(voice()));
    EXPECT_NEAR(number(audio_sound_get_track_position(voice())), 2.24, 0.1);
}

TEST_F(System, MutedMusicPlaysOnAndComesBack) {
    enter_arena();
    music()[bgm_play](snd::bgm_stage00);
    const Val playing = voice();
    for (const auto& [method, gain_after] : {std::pair{"bgm_mute", 0}, {"bgm_unmute", 1}}) {
        music()[Var(method)](1);
        step(30);
        EXPECT_NEAR(number(audio_sound_get_gain(playing)), 0.5, 0.001);
        step(60);
        EXPECT_EQ(audio_sound_get_gain(playing), gain_after);
        EXPECT_TRUE(audio_is_playing(playing));
    }
}

TEST_F(System, ARoomStartsWithAllItsPicturesAndWithoutThoseOfOthers) {
    const auto is_ready = [](const char* group) {
        return skl::RValue_ToBool(skl::test::call("texture_is_ready", group));
    };
    enter(room::r_title);
    EXPECT_FALSE(is_ready("r_stage00"));
    set_drawing(false);
    enter(room::r_stage00);
    EXPECT_TRUE(is_ready("r_stage00"));
    EXPECT_FALSE(is_ready("r_stage01"));
    enter(room::r_stage01);
    EXPECT_FALSE(is_ready("r_stage00"));
    EXPECT_TRUE(is_ready("r_stage01"));
}

TEST_F(System, AStopFadesTheMusicAndThenLetsGoOfIt) {
    enter_arena();
    for (const auto& [seconds, steps] : {std::pair{0, 1}, {2, 120}}) {
        music()[bgm_play](snd::bgm_stage00);
        const Val playing = voice();
        music()[bgm_stop](seconds);
        step(steps - 1);
        EXPECT_GT(audio_sound_get_gain(playing), 0);
        step();
        EXPECT_EQ(audio_sound_get_gain(playing), 0);
        step();
        EXPECT_FALSE(voice());
        EXPECT_FALSE(audio_is_playing(playing));
    }
}

}  // namespace
}  // namespace game
