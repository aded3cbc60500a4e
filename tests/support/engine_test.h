// The fixture that runs the real engine: no display, no sound card, no waiting, and a seeded generator.
//
//     game.objects.push_back(...);   // and define() the functions that its events name
//     boot();
//     press(vk::left);
//     step(10);
#pragma once

#include "runtime/platform/clock.h"
#include "runtime/platform/gpu/recording_device.h"
#include "runtime/platform/keys.h"
#include "runtime/shell/engine.h"
#include "tests/support/core_test.h"
#include "tests/support/fake_devices.h"
#include "tools/pack/writer/game_file.h"

namespace skl::test {

// A script error that ended the game; what() is its report.
struct GameCrashed : std::runtime_error, FatalExit {
    using std::runtime_error::runtime_error;
};

class EngineTest : public CoreTest {
public:
    EngineTest();
    ~EngineTest() override;

    // Starts the engine on setup.image, else on the file setup.launch.game_file if there is one, else on
    // `game`. Enters no room.
    void load();
    // The same, and starts the game in its first room. No frame has run yet.
    void boot();

    // Runs frames, each one frame's time after the last. When the game ends, so do the frames: its end events
    // run, and the result is false.
    bool step(int frames = 1);
    // Steps until the condition holds; false when it did not within that many frames.
    bool step_until(const std::function<bool()>& condition, int most_frames);

    // Happens by itself at the end of the test. Another load() or boot() may follow.
    void shut_down();

    // As if on the keyboard; they show in the next frame. For pads, make a FakePad after boot().
    void press(int key);
    void release(int key);
    // Holds the key for one frame and lets go of it for another.
    void tap(int key);

    // Unless setup.window or setup.gpu asked for another device.
    RecordingDevice& gpu();

    // To be filled in before load() or boot().
    pack::GameFile game;
    EngineSetup setup;
    size_t draws_kept = 0;  // by gpu()

    TempFolder game_folder;
    TempFolder save_folder;
    ManualClock clock;
    FakeDialogs dialogs;

private:
    void guarded(const std::function<void()>& action);

    bool loaded_ = false;
};

// A fixture outside any test, for benchmarks and fuzzers.
template <typename Fixture = EngineTest>
class Standalone final : public Fixture {
    void TestBody() override {}
};

}  // namespace skl::test
