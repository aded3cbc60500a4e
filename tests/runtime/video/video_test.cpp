#include "runtime/video/video.h"

#include <chrono>
#include <cmath>
#include <thread>

#include "runtime/audio/audio.h"
#include "runtime/graphics/surface.h"
#include "runtime/storage/async.h"
#include "tests/runtime/video/clip.h"
#include "tests/support/event_test.h"
#include "tests/support/graphics_test.h"

namespace skl::test {
namespace {

using testing::HasSubstr;

constexpr ClipFormat kFormats[] = {{"clip.mp4", "libx264", "aac", 44100, 48},
                                   {"clip.webm", "libvpx", "libopus", 48000, kClipWidth}};
constexpr int kLoss = 4;        // of a colour, by compression and rounding
constexpr double kTone = 0.35;  // a mono amplitude of a half, spread over two speakers

class Video : public EventTest, public testing::WithParamInterface<ClipFormat> {
public:
    Video() {
        setup.audio = AudioOutput::Offline;
        setup.window = WindowKind::Offscreen;
        const int listener = add_object({.name = "o_listener"});
        on(listener, kEventOther, kAsyncSocial,
           [&](CInstance&) { log.emplace_back(call("ds_map_find_value", Async_LoadMap(), "type").text()); });
        game.rooms = {{.name = "r_cinema", .instances = {{.object = listener}}}};
        write_clip(game_folder / GetParam().file, GetParam());
        boot();
        Video_SetDecoderModule(VIDEO_MODULE);
        take_console();
    }

    // The decoder's thread takes real time, during which the engine's clock stands still.
    bool eventually(const std::function<bool()>& condition) {
        for (int tries = 0; tries < 20000 && !condition(); ++tries) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Video_Tick();
            Async_ProcessRequests();
        }
        return condition();
    }
    void expect_event(const std::string& type) {
        eventually([&] { return !log.empty(); });
        EXPECT_EQ(take_log(), Log{type});
    }
    void expect_colour(uint32_t colour) {
        EXPECT_TRUE(eventually([&] { return testing::Matches(IsColour(colour, kLoss))(shown(4, 4)); }))
            << std::hex << shown(4, 4);
    }

    void open() {
        call("video_open", GetParam().file);
        EXPECT_EQ(status(), 1);
        expect_event("video_start");
    }
    void seek(int milliseconds) {
        call("video_seek_to", milliseconds);
        expect_event("video_start");
    }

    // Lets the time pass in hundredths of a second, and gives the loudest sample.
    double play(int milliseconds) {
        float peak = 0;
        for (int passed = 0; passed < milliseconds; passed += 10) {
            const Bytes block = Audio_MixOffline(480);
            for (ByteReader samples(block); samples.remaining();)
                peak = std::max(peak, std::fabs(samples.f32()));
            clock.advance(10'000);
            Video_Tick();
        }
        return peak;
    }

    static double status() { return call("video_get_status").number(); }
    static double position() { return call("video_get_position").number(); }
    static RValue surface() { return call("array_get", call("video_draw"), 1); }
    static uint32_t shown(int x, int y) {
        return call("int64", call("surface_getpixel_ext", surface(), x, y)).integer();
    }
};

TEST_P(Video, PlaysItsColoursByTheClockAndEnds) {
    open();
    EXPECT_EQ(status(), 2);
    EXPECT_NEAR(call("video_get_duration").number(), 3000, 30);
    EXPECT_EQ(call("surface_get_width", surface()), RValue(GetParam().surface_width));
    EXPECT_EQ(call("video_get_format"), RValue(0));  // RGBA, which needs no shader
    play(20);
    expect_colour(kOpaqueRed);
    EXPECT_THAT(shown(kClipWidth - 1, kClipHeight - 1), IsColour(kOpaqueWhite, kLoss));
    play(1030);
    EXPECT_EQ(position(), 1050);
    expect_colour(kOpaqueGreen);
    call("surface_free", surface());
    play(1400);
    expect_colour(kOpaqueBlue);
    EXPECT_EQ(status(), 2);

    const RValue last = surface();
    play(600);
    expect_event("video_end");
    EXPECT_EQ(status(), 0);
    EXPECT_EQ(call("video_draw"), array_of(-1, -1));
    EXPECT_FALSE(GR_Surface_Exists(last.number()));
}

TEST_P(Video, SoundKeepsTimeAndHeedsOnlyItsOwnVolume) {
    open();
    call("audio_master_gain", 0);
    call("variable_struct_set", Audio_GetMainBus(), "gain", 0);
    seek(800);
    EXPECT_LT(play(160), 0.02);
    play(80);
    EXPECT_NEAR(play(40), kTone, 0.05);
    call("video_set_volume", 0.5);
    EXPECT_EQ(call("video_get_volume"), RValue(0.5));
    EXPECT_NEAR(play(40), kTone / 2, 0.03);

    // The device stalls while the picture goes on, past the end of the tone.
    seek(1750);
    EXPECT_NEAR(play(40), kTone / 2, 0.03);
    clock.advance(300'000);
    Video_Tick();
    EXPECT_LT(play(40), 0.02);
}

TEST_P(Video, PausesResumesAndSeeks) {
    open();
    seek(1500);
    EXPECT_EQ(position(), 1500);
    EXPECT_THAT(shown(4, 4), IsColour(kOpaqueGreen, kLoss));
    play(100);
    call("video_pause");
    EXPECT_EQ(play(2000), 0);
    EXPECT_EQ(status(), 3);
    EXPECT_EQ(position(), 1600);

    call("video_resume");
    expect_event("video_start");
    EXPECT_NEAR(play(100), kTone, 0.05);
    EXPECT_EQ(position(), 1700);

    call("video_pause");
    seek(250);
    EXPECT_EQ(status(), 2);
    EXPECT_THAT(shown(4, 4), IsColour(kOpaqueRed, kLoss));
    for (const double odd : {-1.0, 1.0 * NAN, 1.0 * INFINITY}) call("video_seek_to", odd);
    play(100);
    EXPECT_TRUE(eventually([&] { return play(10), Video_IsClosed(); }));
    EXPECT_EQ(take_console(), "");
}

TEST_P(Video, LoopsWithoutEnding) {
    open();
    call("video_enable_loop", true);
    EXPECT_EQ(call("video_is_looping"), RValue(1));
    seek(2900);
    play(200);
    expect_event("video_start");
    EXPECT_LT(position(), 200);
    play(20);
    expect_colour(kOpaqueRed);
    EXPECT_EQ(status(), 2);
}

TEST_P(Video, ASecondFileMustWaitTwoFramesAfterTheFirstIsClosed) {
    open();
    call("video_set_volume", 0);
    call("video_close");
    step();
    call("video_open", GetParam().file);
    EXPECT_THAT(take_console(), HasSubstr("Please close video player before attempting to play a new one"));
    step();
    expect_event("video_end");
    open();
    EXPECT_EQ(call("video_get_volume"), RValue(1));
}

TEST_P(Video, WhatCannotBePlayedIsRefused) {
    const std::string file = GetParam().file;
    const std::string whole = game_folder.read(file);
    const TempFolder elsewhere;
    elsewhere.write(file, whole);
    game_folder.write("garbage.mp4", std::string(5000, 'x'));
    game_folder.write("stub.mp4", whole.substr(0, 100));
    game_folder.write("list.mp4", "ffconcat version 1.0\nfile " + file + "\n");
    for (const std::string& name : Log{"missing.mp4", "garbage.mp4", "stub.mp4", "list.mp4", elsewhere / file,
                                       "http://127.0.0.1/" + file}) {
        call("video_open", name);
        EXPECT_EQ(status(), 0) << name;
        EXPECT_THAT(take_console(), HasSubstr("Video player being freed\n")) << name;
    }

    // Whether half a file opens depends on where its container keeps the index.
    game_folder.write("half", whole.substr(0, whole.size() / 2));
    call("video_open", "half");
    EXPECT_TRUE(eventually([&] { return play(100), Video_IsClosed(); }));

    Video_SetDecoderModule(game_folder / "no_module.so");
    call("video_open", file);
    EXPECT_THAT(take_console(), HasSubstr("Unable to load the video decoder"));
    EXPECT_TRUE(step());
}

INSTANTIATE_TEST_SUITE_P(Clip, Video, testing::ValuesIn(kFormats));

}  // namespace
}  // namespace skl::test
