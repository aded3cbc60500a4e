#include "runtime/input/virtual_keys.h"

#include <algorithm>
#include <bitset>

#include "runtime/base/numeric.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/display.h"
#include "runtime/graphics/window_overlay.h"
#include "runtime/input/input.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/input/pointers.h"

namespace skl {
namespace {

// Keys in later slots can be shown but not touched.
constexpr int kTouchableSlots = 32;

constexpr float kDepth = 0.5f;
constexpr uint32_t kWhite = 0xFFFFFFFF;

constexpr std::array<VirtualKey, kVirtualKeySlots> empty_table() {
    std::array<VirtualKey, kVirtualKeySlots> table{};
    for (uint16_t slot = 0; slot < kVirtualKeySlots; ++slot) table[slot].slot = slot;
    return table;
}

struct State {
    std::array<VirtualKey, kVirtualKeySlots> keys = empty_table();
    std::bitset<kTouchableSlots> was_touched;
} g_keys;

bool is_touched(const VirtualKey& key) {
    return std::ranges::any_of(Pointer_FrameCopy(), [&](const TouchPointer& pointer) {
        if (!pointer.active) return false;
        const ScreenPoint point = g_InputHooks.window_to_gui(Graphics_WindowToPicture(pointer.position));
        return point.x >= key.left && point.x < key.right && point.y >= key.top && point.y < key.bottom;
    });
}

// Null when the key names neither a key nor a button.
Switch* switch_of(const VirtualKey& key) {
    InputFrame& frame = IO_Frame();
    if (key.key != 0) return key.key > 0 && key.key < kKeyCount ? &frame.keyboard.keys[key.key] : nullptr;
    return key.button >= 1 && key.button <= kMouseButtons ? &frame.mice[0].buttons[key.button - 1] : nullptr;
}

// One direction of the mapping from the GUI layer to the window.
struct Axis {
    int gui, window, bar;
    float operator()(int position) const {
        return static_cast<float>(position) / (gui > 0 ? gui : window) * (window - 2 * bar) + bar;
    }
};

void draw(const VirtualKey& key, Axis x, Axis y) {
    const ScreenPoint corners[] = {{key.left, key.top},     {key.right, key.top},   {key.right, key.bottom},
                                   {key.right, key.bottom}, {key.left, key.bottom}, {key.left, key.top}};
    auto* vertex = VertexBuilder_Alloc<TexturedVertex>(Primitive::TriangleList, nullptr, std::size(corners));
    for (const ScreenPoint corner : corners) *vertex++ = {0, 0, kWhite, x(corner.x), y(corner.y), kDepth};
}

bool is_visible(const VirtualKey& key) { return key.flags & VirtualKey::kVisible; }

}  // namespace

std::span<VirtualKey, kVirtualKeySlots> VirtualKey_Table() { return g_keys.keys; }

VirtualKey* VirtualKey_FindFree() {
    const auto found = std::ranges::find(g_keys.keys, 0, &VirtualKey::flags);
    return found == g_keys.keys.end() ? nullptr : &*found;
}

VirtualKey* VirtualKey_Add(int x, int y, int width, int height, int key) {
    VirtualKey* added = VirtualKey_FindFree();
    if (!added) return nullptr;
    const int right = to_int(static_cast<double>(x) + width);
    const int bottom = to_int(static_cast<double>(y) + height);
    *added = {VirtualKey::kInUse,
              static_cast<uint16_t>(added - g_keys.keys.data()),
              x,
              y,
              right,
              bottom,
              width,
              height,
              key};
    return added;
}

void VirtualKey_Delete(int slot) {
    if (slot >= 0 && slot < kVirtualKeySlots) g_keys.keys[slot].flags = 0;
}

void VirtualKey_ClearAll() {
    for (VirtualKey& key : g_keys.keys) key.flags = 0;
}

void VirtualKey_Update() {
    for (int slot = 0; slot < kTouchableSlots; ++slot) {
        const VirtualKey& key = g_keys.keys[slot];
        const bool in_use = key.flags & VirtualKey::kInUse;
        const bool before = g_keys.was_touched[slot];
        const bool now = in_use && is_touched(key);
        g_keys.was_touched[slot] = now;
        Switch* state = in_use ? switch_of(key) : nullptr;
        if (!state) continue;
        state->pressed |= now && !before;
        state->down |= now && before;
        state->released |= !now && before;
    }
}

void VirtualKey_DrawAll() {
    if (std::ranges::none_of(g_keys.keys, is_visible)) return;
    const ScreenSize gui = g_InputHooks.gui_size();
    const PixelRect game_area = Graphics_GetAppSurfaceRect();
    const Axis x{gui.width, Graphics_GetWindowWidth(), game_area.x};
    const Axis y{gui.height, Graphics_GetWindowHeight(), game_area.y};

    const WindowOverlay overlay;
    for (const VirtualKey& key : g_keys.keys) {
        if (is_visible(key)) draw(key, x, y);
    }
}

void VirtualKey_Reset() { g_keys = {}; }

}  // namespace skl
