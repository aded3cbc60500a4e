// How a body moves against the terrain.
#pragma once

#include "game/scripts/common.h"

namespace game {

// Sets the mask, and from it half_width and body_height.
void set_mask(Self self, Num mask);

// There is ground within four pixels below the feet: under the whole body, or under its right (side > 0) or
// left half.
bool on_land(Self self);
bool pos_land(Self self, OrZero side);

// One step of xspd through the air; true when a wall stopped the body.
bool move_x(Self self, OrZero foot_offset = {});
// One step of xspd along the ground, up and down slopes of one pixel per pixel; true when something stopped
// the body. Only its lowest `probe_height` pixels meet obstacles, by default all of it.
bool move_land_x(Self self, const Val& probe_height = undefined);
// One step of yspd; true when the body landed, which sets yspd to 0. All ground is one-way, except that a
// wall also stops a rising body.
bool move_y(Self self, OrZero foot_offset = {});

}  // namespace game
