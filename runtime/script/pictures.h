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
inline Service<Num(Num layer)> layer_background_get_id{"layer_background_get_id"};
inline Service<void(Num background, Num sprite)> layer_background_sprite{"layer_background_sprite"};
inline Service<void(Num background, Num frame)> layer_background_index{"layer_background_index"};

// Shapes with a picture on them. Its coordinates run from 0 to 1 over the part of the frame that has any
// pixels, which the last four numbers of sprite_get_uvs give: from where on it is stored, and how much of the
// frame it takes.
inline Service<Val(Num sprite, Num frame)> sprite_get_texture{"sprite_get_texture"};
inline Service<Val(Num sprite, Num frame)> sprite_get_uvs{"sprite_get_uvs"};
inline Service<void(Num kind, const Val& texture)> draw_primitive_begin_texture{
    "draw_primitive_begin_texture"};
inline Service<void(Num x, Num y, Num u, Num v, Num colour, Num alpha)> draw_vertex_texture_colour{
    "draw_vertex_texture_colour"};
inline Service<void()> draw_primitive_end{"draw_primitive_end"};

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
