// How vector and skeleton sprites are drawn.
#pragma once

namespace skl {

struct ArtworkSettings {
    bool vector_antialias = false;
    float vector_antialias_level = 1;  // 0 to 1
    bool skeleton_blend_modes = false;
};
inline ArtworkSettings g_ArtworkSettings;

}  // namespace skl
