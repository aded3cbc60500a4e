// The table of sprites, by index and by name. A deleted sprite leaves a hole: indices are never reused.
#pragma once

#include <string_view>

#include "runtime/base/hook.h"
#include "runtime/sprites/sprite.h"

namespace skl {

struct EffectSampler;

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

// The texture slot of its first frame, or kNoTexture.
int Sprite_FirstFramePage(int index);
// Its first frame as an effect samples it; nothing unless it is a bitmap.
std::optional<EffectSampler> Sprite_EffectSampler(int index);

// Before the data file is read.
void Sprite_Init();
// The chunk SPRT.
void Sprite_LoadChunk(Chunk chunk);
// Once the graphics device exists.
void Sprite_InitTextures();
// Before the textures are freed.
void Sprite_FreeAll();

// Set by the shell. Without its hook, a skeleton sprite has nothing to show.
struct SpriteHooks {
    // The sprite's frames, box or origin have changed under its instances.
    Hook<void(int sprite)> invalidate_instance_boxes;

    // These read their block of a SPRT record, or a whole file, into the sprite.
    Hook<void(CSprite& sprite, DataReader block)> read_skeleton;
    Hook<bool(CSprite& sprite, const std::string& name)> load_skeleton_file;
    Hook<void(CSprite& sprite, DataReader record)> read_sequence;
};
inline SpriteHooks g_SpriteHooks;

inline void Sprite_InvalidateInstanceBBoxes(int sprite) { g_SpriteHooks.invalidate_instance_boxes(sprite); }

}  // namespace skl
