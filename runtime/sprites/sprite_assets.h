// Makes and replaces sprites while the game runs. A name is a file of the save area or the bundle, or an
// http(s) URL, whose sprite stays empty until the Image Loaded event tells how the download ended.
#pragma once

#include "runtime/sprites/sprite_table.h"

namespace skl {

// These give the new sprite's index, or -1.
int Sprite_Add(const std::string& name, const SpriteImport& import);
// Reads and decodes in the background. With `keep_pixels` the texture is put on the device when it arrives.
int Sprite_AddExt(const std::string& name, int frames, int xorig, int yorig, bool keep_pixels);
int Sprite_Duplicate(int sprite);
int Sprite_CreateFromSurface(int surface, int x, int y, int width, int height, bool remove_background,
                             bool smooth, int xorig, int yorig);

// False for a URL too: its result comes later.
bool Sprite_Replace(int sprite, const std::string& name, const SpriteImport& import);
bool Sprite_Assign(int destination, int source);

// As PNG files in the save area.
bool Sprite_Save(CSprite& sprite, int frame, const std::string& name);
bool Sprite_SaveStrip(CSprite& sprite, const std::string& name);

}  // namespace skl
