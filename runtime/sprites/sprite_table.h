// The table of sprites, by index and by name. A deleted sprite leaves a hole: indices are never reused.
#pragma once

#include <string_view>

#include "runtime/sprites/sprite.h"

namespace skl {

// Null for an index outside the table and for a hole.
CSprite* Sprite_Get(int index);
inline bool Sprite_Exists(int index) { return Sprite_Get(index) != nullptr; }
// The index, or -1.
int Sprite_Find(std::string_view name);
// "<undefined>" for a sprite that does not exist.
const char* Sprite_GetName(int index);
// Without and with the holes.
int Sprite_Count();
int Sprite_TableSize();

// Appends a sprite without frames, named "__newsprite<index>", and gives its index.
int Sprite_AddBlank();
// Appends a sprite that was filled beforehand, so that a load that fails uses up no index.
int Sprite_Append(std::unique_ptr<CSprite> sprite);
// The sprite, or a blank one that now fills the hole. Null for an index outside the table.
CSprite* Sprite_GetOrRefill(int index);
bool Sprite_Delete(int index);

// A blank sprite, with the four numbers that the extension which asked for it wants back.
struct ExtensionSprite {
    int32_t index, c, a, b, d;
};
inline ExtensionSprite Sprite_AddForExtension(int a, int b, int c, int d) {
    return {Sprite_AddBlank(), c, a, b, d};
}

// Before the data file is read.
void Sprite_Init();
// The chunk SPRT.
void Sprite_LoadChunk(Chunk chunk);
// Once the graphics device exists.
void Sprite_InitTextures();
// Before the textures are freed.
void Sprite_FreeAll();

// Set by the shell. Without its hook, a sprite of another kind than bitmap has nothing to show.
struct SpriteHooks {
    // The sprite's frames, box or origin have changed under its instances.
    void (*invalidate_instance_boxes)(int sprite) = nullptr;

    // These read their block of a SPRT record, or a whole file, into the sprite.
    bool (*read_vector)(CSprite& sprite, ByteReader block) = nullptr;
    void (*read_skeleton)(CSprite& sprite, DataReader block) = nullptr;
    bool (*load_skeleton_file)(CSprite& sprite, const std::string& name) = nullptr;
    void (*read_sequence)(CSprite& sprite, DataReader record) = nullptr;
};
inline SpriteHooks g_SpriteHooks;

inline void Sprite_InvalidateInstanceBBoxes(int sprite) {
    if (g_SpriteHooks.invalidate_instance_boxes) g_SpriteHooks.invalidate_instance_boxes(sprite);
}

}  // namespace skl
