// The distances of a room's backdrops. The packer's pictures of rooms use them too.
#pragma once

namespace game {

// How fast the layer of this name seems to pass, as a share of the ground's speed.
struct Distance {
    const char* layer;
    double across, upright;
};

inline constexpr Distance kDistances[] = {{"sky", 0, 0},       {"clouds", 0.04, 0.02},
                                          {"far", 0.1, 0.05},  {"middle", 0.25, 0.125},
                                          {"near", 0.5, 0.25}, {"near2", 0.5, 0.25}};

}  // namespace game
