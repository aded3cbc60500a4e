// Virtual keys: rectangles of the GUI layer that act as a key or a mouse button while they are touched.
#pragma once

#include <cstdint>
#include <span>

namespace skl {

inline constexpr int kVirtualKeySlots = 128;

struct VirtualKey {
    static constexpr uint16_t kInUse = 1;
    static constexpr uint16_t kVisible = 2;

    uint16_t flags = 0;
    uint16_t slot = 0;  // a script's handle is one more
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;
    int32_t width = 0;
    int32_t height = 0;
    int32_t key = 0;
    int32_t button = 0;  // of the mouse; driven when the key is 0
};

// All slots. A saved game stores and restores them.
std::span<VirtualKey, kVirtualKeySlots> VirtualKey_Table();

// Null when all slots are taken.
VirtualKey* VirtualKey_FindFree();
VirtualKey* VirtualKey_Add(int x, int y, int width, int height, int key);
void VirtualKey_Delete(int slot);
void VirtualKey_ClearAll();

// Tests this frame's touches against the keys.
void VirtualKey_Update();
void VirtualKey_DrawAll();

// Empties the table and forgets what was touched.
void VirtualKey_Reset();

}  // namespace skl
