// The stand-in picture of a player who has none.
#pragma once

namespace skl {

// Makes the sprite a filled circle of 64 x 64 pixels in the draw colour. Gives the sprite, or -1.
int Sprite_CreateCircle(int sprite);

}  // namespace skl
