// Writes the chunks PSEM and PSYS.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "tools/pack/writer/image_writer.h"

namespace pack {

// An emitter with a particle type of its own, whose id is the emitter's index.
struct ParticleEmitter {
    enum Mode { kStream = 0, kBurst = 1 };
    struct Range {
        float min = 0, max = 0, increment = 0, wiggle = 0;
    };
    struct Spawn {
        int type = 0, number = 0;
    };

    std::string name{};
    Mode mode = kStream;
    int number = 1;
    int distribution = 0;
    int region_shape = 0;
    float x = 0, y = 0;  // the region's centre
    float width = 0, height = 0;

    int sprite = -1;
    int shape = 0;
    float frame = 0;
    bool animate = true, stretch = false, random_frame = false;
    std::array<uint32_t, 3> colours = {0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF};  // with their alphas
    bool additive = false;
    float life_min = 100, life_max = 100;
    float xscale = 1, yscale = 1;
    Range size = {1, 1};
    Range speed{};
    float gravity = 0, gravity_direction = 270;
    Range direction{}, orientation{};
    bool relative_orientation = false;
    Spawn on_death{}, on_step{};
};

struct ParticleSystem {
    std::string name{};
    std::vector<int> emitters{};
    int xorigin = 0, yorigin = 0;
    bool new_to_old = false;
};

void write_particles(ImageWriter& out, const std::vector<ParticleEmitter>& emitters,
                     const std::vector<ParticleSystem>& systems);

}  // namespace pack
