#include "runtime/loop/wallpaper/occlusion.h"

#include <algorithm>
#include <climits>

namespace skl {
namespace {

constexpr int kFramesBetweenTests = 60;
constexpr int kFramesBetweenTestsWhileOccluded = 10;

ScreenRect intersection(const ScreenRect& a, const ScreenRect& b) {
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
            std::min(a.bottom, b.bottom)};
}

bool is_empty(const ScreenRect& r) { return r.left >= r.right || r.top >= r.bottom; }

std::vector<ScreenRect> subtract(const std::vector<ScreenRect>& region, const ScreenRect& cover) {
    std::vector<ScreenRect> rest;
    for (const ScreenRect& r : region) {
        const ScreenRect hole = intersection(r, cover);
        if (is_empty(hole)) {
            rest.push_back(r);
            continue;
        }
        rest.insert(rest.end(), {{r.left, r.top, r.right, hole.top},
                                 {r.left, hole.bottom, r.right, r.bottom},
                                 {r.left, hole.top, hole.left, hole.bottom},
                                 {hole.right, hole.top, r.right, hole.bottom}});
    }
    std::erase_if(rest, is_empty);
    return rest;
}

}  // namespace

std::vector<DesktopWindow> Wallpaper_WindowsInFront() {
    if (!Window_IsOccluded()) return {};
    return {{.bounds = {INT_MIN, INT_MIN, INT_MAX, INT_MAX}}};
}

bool Wallpaper_IsOccluded(const ScreenRect& window, std::span<const ScreenRect> displays,
                          std::span<const DesktopWindow> in_front) {
    std::vector<ScreenRect> visible;
    for (const ScreenRect& display : displays) visible.push_back(intersection(window, display));
    std::erase_if(visible, is_empty);
    if (visible.empty()) return false;
    for (const DesktopWindow& other : in_front) {
        if (other.opaque) visible = subtract(visible, other.bounds);
    }
    return visible.empty();
}

bool Wallpaper_SkipFrame(WallpaperState& state) {
    if (++state.frames % (state.occluded ? kFramesBetweenTestsWhileOccluded : kFramesBetweenTests) == 0) {
        const int x = Window_GetX(), y = Window_GetY();
        const ScreenRect window{x, y, x + Window_GetClientWidth(), y + Window_GetClientHeight()};
        state.occluded = Wallpaper_IsOccluded(window, Display_List(), state.windows_in_front());
    }
    return state.occluded;
}

}  // namespace skl
