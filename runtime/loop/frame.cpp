// Pacing, and the order of things around the game step.
#include "runtime/loop/frame.h"

#include "runtime/audio/audio.h"
#include "runtime/base/numeric.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/profile.h"
#include "runtime/core/reports/unhandled.h"
#include "runtime/core/threads/thread.h"
#include "runtime/data/game_data.h"
#include "runtime/data/launch_options.h"
#include "runtime/graphics/display.h"
#include "runtime/graphics/present.h"
#include "runtime/graphics/render_states.h"
#include "runtime/graphics/textures/load_manager.h"
#include "runtime/graphics/timing_bars.h"
#include "runtime/input/input.h"
#include "runtime/input/pointers.h"
#include "runtime/input/virtual_keys.h"
#include "runtime/loop/game_save.h"
#include "runtime/loop/room_change.h"
#include "runtime/loop/room_render.h"
#include "runtime/platform/clock.h"
#include "runtime/platform/events.h"
#include "runtime/video/video.h"
#include "runtime/world/hooks.h"
#include "runtime/world/pending_changes.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/time/game_speed.h"
#include "runtime/world/time/time_source.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

constexpr int kDefaultRate = 60;
constexpr int64_t kSecond = 1000000;
constexpr int64_t kMostMadeUp = 50000;  // after a longer delay the game goes on from there
constexpr int kCoarsestResolution = 1000000;

// The display paces the game when its refresh rate is this close to a small multiple of the game's.
constexpr float kRefreshTolerance = 0.1f;
constexpr int kMostBlanksPerFrame = 4;

// Frames a second; nothing while the game speed is unlimited.
std::optional<int> tick_frame_rate() {
    if (Data_LayerMode()) {
        GameSpeed_Tick();
        if (!(g_GameSpeed.target_fps > 0)) return std::nullopt;
        return std::max(1, to_int(GameSpeed_GetFPS()));
    }
    if (!g_World.room) return kDefaultRate;
    return g_World.room->speed = std::max(1, g_World.room->speed);
}

// Negative when the frame is late.
int64_t time_left_in_frame(int rate) {
    const auto work = static_cast<float>(g_Frame.frame_begin - g_Frame.frame_start - g_Frame.profiler_time);
    return std::min<int64_t>(to_int(1e6f / static_cast<float>(rate) - work), kSecond);
}

// True when the present will take care of the wait.
bool leave_pacing_to_display(std::optional<int> rate) {
    VsyncState& vsync = Vsync_State();
    vsync.blanks_per_frame = 0;
    if (vsync.paced_by_sleep() || !rate) return false;
    const float ratio = vsync.refresh_rate / static_cast<float>(*rate);
    const int blanks = round_to_int(ratio);
    if (!(std::abs(ratio - static_cast<float>(blanks)) < kRefreshTolerance) || blanks > kMostBlanksPerFrame)
        return false;
    vsync.blanks_per_frame = std::max(blanks, vsync.enabled ? 1 : 0);
    return vsync.blanks_per_frame > 0;
}

void wait_for_frame() {
    const int64_t now = Timing_GetMicroseconds();
    TimeSource_AddRealTime(now - std::exchange(g_Frame.frame_begin, now));
    g_Frame.frame_start = std::min(g_Frame.frame_start, now);

    const int64_t behind = std::exchange(g_Frame.behind, 0);
    const std::optional<int> rate = tick_frame_rate();
    Vsync_State().target_fps = rate.value_or(kDefaultRate);
    // A frame that presents nothing cannot be paced by the display, and has no reason to hurry.
    const bool presents = !g_Frame.wallpaper.occluded && !g_World.waiting_for_debugger;
    if (!g_Frame.pacing_enabled || (presents && (leave_pacing_to_display(rate) || !rate))) return;
    const TimingScope bar(kBarWait);
    const ProfileScope profile(ProfileRegion::RoomSpeedSync);
    // A busy system wakes the game late, and the display lets it go on late. The next waits make up for it,
    // or the game would run slow.
    const int64_t wait = time_left_in_frame(rate.value_or(kDefaultRate)) - behind;
    if (wait > 0) Timing_Sleep(wait, true);
    g_Frame.behind = std::clamp<int64_t>(Timing_GetMicroseconds() - now - wait, 0, kMostMadeUp);
    if (wait <= 0) return;
    // What the player did during the wait belongs to the step that follows it.
    ProcessMessages();
    Pointer_TakeFrameCopy();
}

void count_frame() {
    const int64_t now = g_Frame.frame_start = Timing_GetMicroseconds();
    g_Frame.second_start = std::min(g_Frame.second_start, now);
    if (now / kSecond > g_Frame.second_start / kSecond) {
        g_Frame.fps = std::exchange(g_Frame.frames_this_second, 0);
        g_Frame.second_start = now;
    }
    ++g_Frame.frames_this_second;
}

void draw_room() {
    const TimingScope bar(kBarDraw);
    TextureLoadManager::Update();
    g_World.room->RemoveDeadInstances(false);
    if (!g_World.globals.draw_events_enabled) return;
    DrawRoom();
    Run_FlushPendingChanges();
}

// A display that is slower than the game cannot show every frame. But each of its refreshes gets a new one,
// also when the game itself is too slow to catch up.
bool display_lags() {
    const VsyncState& vsync = Vsync_State();
    return vsync.refresh_rate < static_cast<float>(vsync.target_fps) &&
           g_Frame.behind >= kSecond / vsync.target_fps &&
           static_cast<float>(Timing_GetMicroseconds() - g_Frame.last_shown) < kSecond / vsync.refresh_rate;
}

void step_and_present() {
    Graphics_StepDisplayChange();
    Start_Frame();
    DoAStep();
    VirtualKey_DrawAll();
    // A frame that leaves the room has drawn nothing.
    const bool shown = g_World.room_request < 0 && g_World.globals.draw_events_enabled && !display_lags();
    End_Frame(shown);
    if (shown) g_Frame.last_shown = Timing_GetMicroseconds();
}

// False when the frame was cut short.
bool run_frame() {
    wait_for_frame();
    if (!g_World.running) return false;
    count_frame();
    if (g_Launch.wallpaper && Wallpaper_SkipFrame(g_Frame.wallpaper)) return false;

    const std::scoped_lock lock(g_pBufferMutex);
    Audio_Tick();
    if (g_World.waiting_for_debugger) return true;
    step_and_present();
    if (Game_ChangePending) g_World.room_request = kRequestQuit;
    return !Run_ProcessRoomChange();
}

bool run_watched_frame() {
    g_WorldHooks.debugger.begin_frame();
    const bool whole = run_frame();
    g_Frame.profiler_time = g_WorldHooks.debugger.end_frame();
    const std::scoped_lock lock(g_pBufferMutex);
    if (whole) g_WorldHooks.debugger.tick();
    return whole;
}

}  // namespace

void Run_ResetFrameState() {
    Timing_SetSchedulerResolution(0);
    Timing_SetSleepMargin(kDefaultSleepMargin);
    g_Frame = {};
}

void Timing_SetSchedulerResolution(int milliseconds) {
    if (const int previous = std::exchange(g_Frame.scheduler_resolution, -1); previous > 0) {
        g_DebugConsole.Output("Unsetting previous scheduler resolution of %d\n", previous);
        Timing_SetSleepMargin(g_Frame.sleep_margin_before_resolution);
    }
    if (milliseconds <= 0) return;
    const int resolution = g_Frame.scheduler_resolution = std::min(milliseconds, kCoarsestResolution);
    g_DebugConsole.Output("Setting scheduler resolution to %d\n", resolution);
    g_Frame.sleep_margin_before_resolution = Timing_GetSleepMargin();
    Timing_SetSleepMargin(std::min(Timing_GetSleepMargin(), resolution));
}

void Run_StartFrameTiming() {
    const int64_t now = Timing_GetMicroseconds();
    g_Frame.frame_begin = g_Frame.frame_start = g_Frame.second_start = g_Frame.step_start = now;
    g_Frame.fps = g_Frame.frames_this_second = 0;
    g_Frame.window_size = {Window_GetClientWidth(), Window_GetClientHeight()};
}

int Run_Frame() {
    if (!Error_ReportingUnhandled(run_watched_frame)) return kDefaultRate;
    ++g_Frame.frame_count;
    return Data_LayerMode() || g_World.room ? to_int(Run_GetRoomSpeed()) : kDefaultRate;
}

void DoAStep() {
    const ProfileScope profile(ProfileRegion::DoAStep);
    if (g_Frame.step_override) return g_Frame.step_override();
    Run_StepPrologue();
    SaveGame_PerformQueuedLoad();
    Run_StepInput();
    if (g_GameData.options.pause_when_inactive && !Window_IsActive()) return;
    Run_Update();
    Run_StepDraw();
    Run_StepCollectGarbage();
}

void Run_StepPrologue() {
    const int64_t now = Timing_GetMicroseconds();
    g_World.delta_time = now - std::exchange(g_Frame.step_start, now);
    if (Debug_TimingBegin(kBarCollector)) Debug_TimingEnd();
    g_RenderStates.ApplyAll();
}

void Run_StepInput() {
    const TimingScope bar(kBarInput);
    IO_StartFrame();
    PauseEvent_Tick();
}

void Run_StepDraw() {
    if (RoomChangePending() || !g_World.room) return;
    draw_room();
    const TimingScope bar(kBarScroll);
    g_World.room->ScrollBackgrounds();
    Video_Tick();
    Run_FlushPendingChanges();
    g_World.globals.drawn_frames = static_cast<int>(g_World.globals.drawn_frames + 1u);
}

void Run_StepCollectGarbage() {
    if (RoomChangePending()) return;
    const TimingScope bar(kBarCollector);
    GC_Collect();
}

}  // namespace skl
