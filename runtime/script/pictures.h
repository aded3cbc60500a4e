// More of the built-ins for drawing, for what handles sprites whose names it does not know. Like those of
// services.h, their lines are in services.cpp.
#pragma once

#include "runtime/script/values.h"
#include "runtime/script/variables.h"

namespace game {

// The asset's index, or -1.
int asset_get_index(const std::string& name_of_asset);

std::string sprite_get_name(Num sprite);
Num sprite_get_number(Num sprite);
Num sprite_get_width(Num sprite);
Num sprite_get_height(Num sprite);
Num sprite_get_xoffset(Num sprite);
Num sprite_get_yoffset(Num sprite);

void layer_set_visible(Num layer, bool shown);

// A part of a frame, turned about its own corner.
void draw_sprite_general(Self self, Num sprite, Num frame, Num left, Num top, Num width, Num height, Num x,
                         Num y, Num xscale, Num yscale, Num angle, Num colour, Num alpha);

// While it exists, all that is drawn is so far (0 to 1) on its way to the colour.
class Tint {
public:
    Tint(Num colour, Num amount);
    ~Tint();
    Tint(const Tint&) = delete;
};

}  // namespace game
