// Drawing a sprite on behalf of an instance. A sprite that does not exist raises.
#pragma once

#include "runtime/sprites/sprite.h"

namespace skl {

// Raises "Trying to draw non-existing sprite." and gives null.
const CSprite* Sprite_RequireForDrawing(int sprite);

bool Instance_IsShown(const CInstance& instance);

// If it is shown: its Draw event, or else its sprite if that exists.
void Instance_Draw(CInstance& instance);

// Its own sprite in its own pose. The draw alpha has no part in it.
void Draw_Self(CInstance& self);

// A negative frame is the instance's own, or the first when `self` is null.
void Draw_Sprite(CInstance* self, int sprite, float subimage, float x, float y);
void Draw_SpriteExt(CInstance* self, int sprite, float subimage, float x, float y, float xscale, float yscale,
                    float angle, uint32_t colour, float alpha);

// The instance poses the sprite only if it is its own.
void Draw_SpriteFor(CInstance* self, const CSprite& sprite, const SpritePose& pose);

}  // namespace skl
