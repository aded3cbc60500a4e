#include "runtime/debug/overlay/version_panel.h"

#include <algorithm>
#include <span>

#include "runtime/base/numeric.h"
#include "runtime/base/text.h"
#include "runtime/data/game_data.h"
#include "runtime/debug/overlay/debug_text.h"
#include "runtime/debug/overlay/overlay.h"
#include "runtime/debug/overlay/tap_sequences.h"
#include "runtime/world/objects/object_table.h"

namespace skl {
namespace {

constexpr int kMajorVersion = 1, kMinorVersion = 0, kPatchVersion = 0;
constexpr char kBuildTag[] = "native";

constexpr uint32_t kPanelColour = 0xC0000000;
constexpr float kPanelHeight = 100, kRuntimeLineY = 40, kGameLineY = 54;

// In window pixels, to be hit where it is drawn however the game is scaled.
struct Button {
    static constexpr int kWidth = 64, kHeight = 16;

    bool contains(ScreenPoint point) const {
        return point.x > x && point.x < x + kWidth && point.y > y && point.y < y + kHeight;
    }
    void draw(const std::string& label) const { Debug_DrawText(x, y, kDebugWhite, label); }

    int x, y;
};

Button close_button() { return {Debug_OverlaySize().width - 80, 80}; }

struct MenuSwitch {
    Button button;
    const char* name;
    uint32_t flag;
};
constexpr MenuSwitch kMenu[] = {{{10, 10}, "FPS", LaunchOptions::kOverlayShown},
                                {{10, 30}, "AUDIO", LaunchOptions::kOverlayAudio}};

size_t g_taps_matched = 0;

ScreenPoint cell_of(ScreenPoint point) {
    const ScreenSize overlay = Debug_OverlaySize();
    const auto cell = [](double position, int side) {
        return to_int(position * kTapGridSide / std::max(side, 1));
    };
    return {cell(point.x, overlay.width), cell(point.y, overlay.height)};
}

// True for the tap that completes the sequence.
bool follow_sequence(std::span<const TapStep> sequence, ScreenPoint point) {
    const ScreenPoint cell = cell_of(point);
    if (cell.x < 0 || cell.x >= kTapGridSide || cell.y < 0 || cell.y >= kTapGridSide) return false;
    const TapStep step = sequence[g_taps_matched % sequence.size()];
    const bool hit =
        std::abs(cell.x - step.column) <= step.tolerance && std::abs(cell.y - step.row) <= step.tolerance;
    g_taps_matched = hit ? (g_taps_matched + 1) % sequence.size() : 0;
    return hit && g_taps_matched == 0;
}

}  // namespace

void Debug_OnOverlayTap(ScreenPoint point) {
    if (!Debug_OverlayShows(kOverlayVersionPanel)) {
        Debug_ShowInOverlay(kOverlayVersionPanel, follow_sequence(kVersionPanelTaps, point));
    } else if (close_button().contains(point)) {
        Debug_ShowInOverlay(kOverlayVersionPanel | kOverlayMenu, false);
        Debug_ForgetTaps();
    } else if (!Debug_OverlayShows(kOverlayMenu)) {
        Debug_ShowInOverlay(kOverlayMenu, follow_sequence(kMenuTaps, point));
    } else {
        for (const MenuSwitch& item : kMenu)
            if (item.button.contains(point)) g_Launch.debug_overlay_flags ^= item.flag;
    }
}

void Debug_ForgetTaps() { g_taps_matched = 0; }

void Debug_DrawVersionPanel() {
    const int width = Debug_OverlaySize().width;
    const GameHeader& game = g_GameData.header;
    Debug_DrawRect({0, 0, static_cast<float>(width), kPanelHeight}, kPanelColour);
    Debug_DrawTextCentred(kRuntimeLineY, width, kDebugWhite,
                          format("Zuvo Games Runner v%d.%d(%d)[%s]%c", kMajorVersion, kMinorVersion,
                                 kPatchVersion, kBuildTag, g_Objects.sprite_marker ? '*' : ' '));
    Debug_DrawTextCentred(
        kGameLineY, width, kDebugWhite,
        format("Game : %s v%d.%d", game.display_name.c_str(), game.major_version, game.minor_version));
    close_button().draw("CLOSE");
    if (!Debug_OverlayShows(kOverlayMenu)) return;
    for (const MenuSwitch& item : kMenu)
        item.button.draw(format("%s : %s", item.name, Debug_OverlayShows(item.flag) ? "ON" : "OFF"));
}

}  // namespace skl
