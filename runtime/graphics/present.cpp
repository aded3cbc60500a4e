#include "runtime/graphics/present.h"

#include <algorithm>
#include <bitset>
#include <optional>

#include "runtime/base/numeric.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/profile.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/device_contents.h"
#include "runtime/graphics/textures/bindings.h"
#include "runtime/graphics/timing_bars.h"
#include "runtime/graphics/view.h"
#include "runtime/platform/clock.h"

namespace skl {
namespace {

constexpr int64_t kSecond = 1'000'000;
constexpr int64_t kWakeEarly = 1500;  // so as not to sleep through the blank
constexpr float kLongWaitPeriods = 1.1f;
constexpr size_t kLongWaitsTolerated = 9;

struct PresentState {
    VsyncState vsync;
    bool frame_open = false;
    int64_t waited = 0;
    std::optional<int64_t> last_wait_end;
    int64_t drift = 0;           // how far ahead of their cadence the frames are
    std::bitset<59> long_waits;  // among the latest
    ScreenRect monitor;
} g_present;

bool mode_change_due() { return Window_DisplayChangeCountdown() == 1; }

float refresh_period() { return kSecond / g_present.vsync.refresh_rate; }

void fall_back_to_sleep(const char* message) {
    g_DebugConsole.Output("%s", message);
    g_present.vsync.sleep_fallback = true;
    g_present.long_waits.reset();
}

void wait_for_blank() {
    const int64_t start = Timing_GetMicroseconds();
    if (!Graphics_Device()->wait_for_vertical_blank()) {
        return fall_back_to_sleep(
            "Vsync timing not supported in this output configuration - reverting to sleep-based timing\n");
    }
    g_present.long_waits <<= 1;
    g_present.long_waits[0] = Timing_GetMicroseconds() - start > kLongWaitPeriods * refresh_period();
    if (g_present.long_waits.count() > kLongWaitsTolerated)
        fall_back_to_sleep("Vsync wait times out of bounds - reverting to sleep based timing\n");
}

void Graphics_CopyToSwapChain(GpuDevice& device) {
    const PlatformTexture* frame = GR_D3D_GetBackBufferTexture();
    if (frame && frame->on_device()) device.copy_to_window(*frame->device, Graphics_IsInterpolating());
    GR_D3D_SetViewport({0, 0, Graphics_GetWindowWidth(), Graphics_GetWindowHeight()});
}

// Gives the swap interval.
int wait_for_turn() {
    const VsyncState& vsync = g_present.vsync;
    if (vsync.paced_by_sleep()) return vsync.enabled;
    const int64_t start = Timing_GetMicroseconds();
    Graphics_WaitForVSync();
    g_present.waited = Timing_GetMicroseconds() - start;
    return vsync.enabled || vsync.blanks_per_frame > 0;
}

void follow_monitor() {
    if (const float frequency = Display_GetFrequency(); frequency > 0)
        g_present.vsync.refresh_rate = frequency;
    const ScreenRect monitor = Display_GetBounds();
    if (monitor == g_present.monitor) return;
    g_present.monitor = monitor;
    g_present.vsync.sleep_fallback = false;
    g_present.long_waits.reset();
}

void GR_D3D_BeginFrame() {
    if (g_present.frame_open) return;
    VertexBuilder_Flush();
    GR_D3D_ResetStageTextures();
    GR_D3D_SetRenderTarget(0, GR_D3D_GetBackBufferTexture());
    g_present.frame_open = true;
    g_GraphicsCounters = {};
    Debug_ResetTimings();
}

void GR_D3D_EndFrame() {
    if (!g_present.frame_open) return;
    g_GraphicsHooks.overlay_draw();
    VertexBuilder_Flush();
    g_present.frame_open = false;
}

}  // namespace

VsyncState& Vsync_State() { return g_present.vsync; }

bool Start_Frame() {
    if (!Graphics_Device()) return false;
    const ProfileScope profile(ProfileRegion::StartFrame);
    GR_D3D_BeginFrame();
    return true;
}

bool End_Frame(bool present) {
    if (!Graphics_Device()) return false;
    const ProfileScope profile(ProfileRegion::EndFrame);
    GR_D3D_EndFrame();
    const int64_t start = Timing_GetMicroseconds();
    present ? Graphics_Present() : void(Graphics_WaitForVSync());
    g_present.vsync.present_time_us = present ? Timing_GetMicroseconds() - start - g_present.waited : 0;
    return true;
}

void Graphics_Present() {
    GpuDevice* device = Graphics_Device();
    if (!device) return;
    Graphics_CopyToSwapChain(*device);
    g_present.waited = 0;
    if (!mode_change_due() && !device->present(wait_for_turn())) GR_D3D_RecreateDevice();
    follow_monitor();
}

bool Graphics_WaitForVSync() {
    const int64_t frame_time = kSecond / std::max(g_present.vsync.target_fps, 1);
    const std::optional<int64_t> previous_end = g_present.last_wait_end;
    const int64_t elapsed = previous_end ? Timing_GetMicroseconds() - *previous_end : 0;
    const bool needless = !Graphics_Device() || g_present.vsync.blanks_per_frame <= 0 ||
                          elapsed - g_present.drift >= frame_time;
    if (!needless && !mode_change_due()) {
        Timing_Sleep(std::clamp<int64_t>(frame_time - kWakeEarly - elapsed + g_present.drift, 0, kSecond),
                     true);
        wait_for_blank();
    }

    const int64_t end = *(g_present.last_wait_end = Timing_GetMicroseconds());
    const auto period = to_int<int64_t>(refresh_period());
    if (previous_end)
        g_present.drift = std::clamp(*previous_end + g_present.drift - end + frame_time, -period, period);
    return needless && !mode_change_due();
}

void Present_Reset() {
    g_present = {};
    g_present.monitor = Display_GetBounds();
}

}  // namespace skl
