#include "runtime/debug/overlay/overlay.h"

#include <utility>

#include "runtime/audio/debug_view.h"
#include "runtime/base/numeric.h"
#include "runtime/debug/overlay/debug_text.h"
#include "runtime/debug/overlay/version_panel.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/display_state.h"
#include "runtime/graphics/textures/load_manager.h"
#include "runtime/graphics/timing_bars.h"
#include "runtime/graphics/window_overlay.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/loop/frame.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

// The overlay is as wide as this many frames at 60 Hz.
constexpr int kFramesAcross = 4;
constexpr float kMicrosecondsAcross = kFramesAcross * 1e6f / 60;
constexpr float kTickTop = 8, kBarTop = 10, kBarBottom = 20;
constexpr float kBarDepth = 0.5f, kTickDepth = 0.4f;

struct AudioCanvas final : AudioDebugCanvas {
    int text_width(const std::string& text) override { return Debug_TextWidth(text); }
    int line_height() override { return Debug_LineHeight(); }
    void text(int x, int y, const std::string& text, uint32_t colour, uint32_t outline) override {
        Debug_DrawTextOutlined(x, y, outline, colour, text);
    }
    void rectangle(int x, int y, int width, int height, uint32_t colour) override {
        const float left = x, top = y;
        Debug_DrawRect({left, top, left + width, top + height}, colour);
    }
};

void draw_plain_text(float x, float y, const std::string& text) {
    Debug_DrawTextOutlined(x, y, kDebugBlack, kDebugWhite, text);
}

void draw_timing_bars(std::span<const TimingBar> bars) {
    const int width = Debug_OverlaySize().width;
    const auto x_of = [&](int64_t time) { return (time - bars.front().begin) / kMicrosecondsAcross * width; };
    for (const TimingBar& bar : bars)
        Debug_DrawRect({x_of(bar.begin), kBarTop, x_of(bar.end), kBarBottom}, bar.label.colour, kBarDepth);

    const int spacing = width / kFramesAcross;
    for (int tick = 0; tick <= kFramesAcross; ++tick) {
        const float x = tick * spacing;
        auto* line = VertexBuilder_Alloc<ColourVertex>(Primitive::LineList, nullptr, 2);
        line[0] = {x, kTickTop, kTickDepth, kDebugWhite};
        line[1] = {x, kBarBottom, kTickDepth, kDebugWhite};
    }
}

void draw_frame_rate(std::span<const TimingBar> bars, float fps) {
    if (!g_World.waiting_for_debugger) draw_timing_bars(bars);
    constexpr int kReserved = 0;
    draw_plain_text(
        0, 0,
        format("%dfps\t\t(%d)(%d)", to_int(fps), kReserved, static_cast<int>(g_GraphicsCounters.draws)));
}

void draw_panels() {
    if (Debug_OverlayShows(kOverlayVersionPanel)) Debug_DrawVersionPanel();
    AudioCanvas canvas;
    if (Debug_OverlayShows(LaunchOptions::kOverlayAudio)) ZVOpenAL_DrawDebug(canvas);
    if (Debug_OverlayShows(LaunchOptions::kOverlaySyncGroup)) Audio_DrawSyncGroupDebug(canvas);
    if (Debug_OverlayShows(kOverlayTextureGroups)) {
        const auto width = [](const std::string& text) { return Debug_TextWidth(text); };
        TextureGroup_DrawDebugInfo({draw_plain_text, width, Debug_LineHeight()});
    }
}

}  // namespace

ScreenSize Debug_OverlaySize() { return {Graphics_GetWindowWidth(), Graphics_GetWindowHeight()}; }

void Debug_DrawOverlay() {
    const std::span<const TimingBar> bars = Debug_FinishTimings();
    const int64_t frame_time = std::max<int64_t>(1, bars.front().end - bars.front().begin);
    const float previous_fps = std::exchange(g_Frame.fps_real, 1e6f / static_cast<float>(frame_time));
    if (IO_MouseButtonReleased(kLeftButton, 0))
        Debug_OnOverlayTap({IO_GetMouseWindowX(0), IO_GetMouseWindowY(0)});
    if (g_Launch.debug_overlay_flags == 0) return;

    const WindowOverlay window;
    if (Debug_OverlayShows(LaunchOptions::kOverlayShown)) draw_frame_rate(bars, previous_fps);
    draw_panels();
}

void Debug_FreeOverlay() {
    Debug_FreeFont();
    Debug_ForgetTaps();
}

}  // namespace skl
