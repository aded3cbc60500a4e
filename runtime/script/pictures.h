// More of the built-ins for drawing, for what handles sprites whose names it does not know.
#pragma once

#include "runtime/script/service.h"

namespace game {

// The asset's index, or -1.
inline Service<Num(const Val& name_of_asset)> asset_get_index{"asset_get_index"};

inline Service<Val(Num sprite)> sprite_get_name{"sprite_get_name"};
inline Service<Num(Num sprite)> sprite_get_number{"sprite_get_number"};
inline Service<Num(Num sprite)> sprite_get_width{"sprite_get_width"};
inline Service<Num(Num sprite)> sprite_get_height{"sprite_get_height"};
inline Service<Num(Num sprite)> sprite_get_xoffset{"sprite_get_xoffset"};
inline Service<Num(Num sprite)> sprite_get_yoffset{"sprite_get_yoffset"};

inline Service<void(Num layer, bool shown)> layer_set_visible{"layer_set_visible"};

// A part of a frame, turned about its own corner.
inline Service<void(Self self, Num sprite, Num frame, Num left, Num top, Num width, Num height, Num x, Num y,
                    Num xscale, Num yscale, Num angle, Num colour1, Num colour2, Num colour3, Num colour4,
                    Num alpha)>
    draw_sprite_general{"draw_sprite_general"};

inline Service<void(bool on, Num colour, Num start, Num end)> gpu_set_fog{"gpu_set_fog"};

// While it exists, all that is drawn is so far (0 to 1) on its way to the colour.
class Tint {
public:
    // A fog so deep that the distance within a room makes no difference.
    Tint(Num colour, Num amount) { gpu_set_fog(true, colour, -amount * kDepth, (1 - amount) * kDepth); }
    ~Tint() { gpu_set_fog(false, 0, 0, 1); }
    Tint(const Tint&) = delete;

private:
    static constexpr double kDepth = 1e7;
};

}  // namespace game
