#include "tests/support/engine_test.h"

#include <filesystem>

#include "runtime/base/numeric.h"
#include "runtime/core/library/random.h"
#include "runtime/graphics/present.h"
#include "runtime/loop/frame.h"
#include "runtime/platform/events.h"
#include "runtime/platform/system.h"
#include "runtime/world/world.h"

namespace skl::test {

EngineTest::EngineTest() {
    Timing_SetClock(&clock);
    System_SetSaveFolder(save_folder.path());
    Random_Reset();
    setup.launch.game_file = game_folder / "data.win";
    setup.launch.seed = 1;
    setup.launch.headless = true;
}

EngineTest::~EngineTest() {
    shut_down();
    Random_Reset();
    System_SetSaveFolder("");
    Timing_SetClock(nullptr);
}

void EngineTest::guarded(const std::function<void()>& action) {
    try {
        action();
    } catch (const FatalExit& exit) {
        GameCrashed crash(dialogs.shown.empty() ? Error_State().last : dialogs.shown.back().text);
        crash.exit_code = exit.exit_code;
        throw crash;
    }
}

void EngineTest::load() {
    shut_down();
    EngineSetup used = setup;
    if (!used.image && !std::filesystem::exists(used.launch.game_file))
        used.image = pack::write_game_file(game);
    if (!used.gpu && used.window == WindowKind::None) {
        used.gpu = [this](std::string&) { return std::make_unique<RecordingDevice>(draws_kept); };
    }
    loaded_ = true;
    guarded([&] { Engine_StartUp(std::move(used)); });
    g_Frame.pacing_enabled = false;
}

void EngineTest::boot() {
    load();
    guarded(Engine_StartGame);
}

bool EngineTest::step(int frames) {
    guarded([&] {
        for (int frame = 0; frame < frames && g_World.running; ++frame) {
            clock.advance(ceil_to_int(1e6 / Vsync_State().target_fps));
            if (!Engine_Frame()) Engine_EndGame();
        }
    });
    return g_World.running;
}

bool EngineTest::step_until(const std::function<bool()>& condition, int most_frames) {
    for (int frame = 0; frame < most_frames && g_World.running; ++frame) {
        if (condition()) return true;
        step();
    }
    return condition();
}

void EngineTest::shut_down() {
    if (std::exchange(loaded_, false)) Engine_Shutdown();
}

void EngineTest::press(int key) {
    Events_InjectKey(key, true);
    ProcessMessages();
}

void EngineTest::release(int key) {
    Events_InjectKey(key, false);
    ProcessMessages();
}

void EngineTest::tap(int key) {
    press(key);
    step();
    release(key);
    step();
}

RecordingDevice& EngineTest::gpu() { return dynamic_cast<RecordingDevice&>(*Graphics_Device()); }

}  // namespace skl::test
