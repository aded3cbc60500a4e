// One particle, and the random values that it is born with.
#pragma once

#include <cmath>

#include "runtime/core/library/maths.h"
#include "runtime/particles/type.h"

namespace skl {

// The cosine and sine of the direction last asked for. Most particles keep theirs from step to step.
struct Heading {
    const Heading& towards(float direction) {
        if (direction == degrees) return *this;
        const float radians = Math_DegToRadFloat(direction);
        return *this = {direction, std::cos(radians), std::sin(radians)};
    }

    float degrees = 0;
    float cosine = 1, sine = 0;
};

struct Particle {
    // From -1 up to 1 and back in `period` steps. Each value that wiggles has a `phase` of its own.
    float wiggle(uint32_t phase, uint32_t period) const {
        const float quarters = (age + phase * seed) % period / (period / 4.0f);
        return (quarters > 2 ? 4 - quarters : quarters) - 1;
    }

    int type = 0;
    int age = 0, life = 0;
    float x = 0, y = 0;  // relative to the system
    float speed = 0, direction = 0;
    float angle = 0;
    uint32_t colour = 0;
    float alpha = 0;
    float size = 0;
    int image = 0;  // the first frame
    int seed = 0;
    Heading heading;
};

// Scripts see these numbers. Any other is linear.
enum class ParticleDistribution { Linear, Gaussian, InverseGaussian };

// An empty range gives `min`, and takes nothing from the generator.
float Particle_RandomInRange(double min, double max,
                             ParticleDistribution distribution = ParticleDistribution::Linear);

// The type must exist.
Particle Particle_Init(float x, float y, int type_id);

}  // namespace skl
