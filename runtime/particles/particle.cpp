#include "runtime/particles/particle.h"

#include "runtime/core/library/random.h"

namespace skl {
namespace {

constexpr int kRandomFrames = 10000;
constexpr int kSeeds = 100000;

// The bell curve is cut off at three standard deviations on either side.
constexpr double kBellWidth = 6;

double draw_from_bell() {
    while (true) {
        const double x = (Random_Real(1) - 0.5) * kBellWidth;
        if (std::exp(-x * x / 2) > Random_Real(1)) return x;
    }
}

// From 0 to 1. The inverse curve is the bell cut in two, with its top at both ends.
double draw_fraction(ParticleDistribution distribution) {
    switch (distribution) {
        case ParticleDistribution::Gaussian: return (draw_from_bell() + kBellWidth / 2) / kBellWidth;
        case ParticleDistribution::InverseGaussian: {
            const double x = draw_from_bell();
            return (x < 0 ? x + kBellWidth : x) / kBellWidth;
        }
        default: return Random_Real(1);
    }
}

float draw_from(const ParticleRange& range) { return Particle_RandomInRange(range.min, range.max); }

std::array<int, 3> draw_channels(const ParticleType& type) {
    std::array<int, 3> channels;
    for (size_t i = 0; i < channels.size(); ++i) {
        channels[i] = to_int(Particle_RandomInRange(static_cast<int32_t>(type.colour[2 * i]),
                                                    static_cast<int32_t>(type.colour[2 * i + 1])));
    }
    return channels;
}

uint32_t draw_colour(const ParticleType& type) {
    switch (type.colour_mode) {
        case ParticleColourMode::RGB: {
            const auto [red, green, blue] = draw_channels(type);
            return Colour_FromRGB(red, green, blue);
        }
        case ParticleColourMode::HSV: {
            const auto [hue, saturation, value] = draw_channels(type);
            return Colour_FromHSV(ColourHSV_Clamp(hue, saturation, value));
        }
        case ParticleColourMode::Mix: return Colour_Merge(type.colour[0], type.colour[1], Random_Real(1));
        default: return type.colour[0];
    }
}

}  // namespace

float Particle_RandomInRange(double min, double max, ParticleDistribution distribution) {
    return static_cast<float>(max - min <= 0 ? min : min + draw_fraction(distribution) * (max - min));
}

Particle Particle_Init(float x, float y, int type_id) {
    const ParticleType& type = *ParticleType_Get(type_id);
    Particle particle;
    particle.type = type_id;
    particle.x = x;
    particle.y = y;
    particle.speed = draw_from(type.speed);
    particle.direction = draw_from(type.dir);
    particle.angle = draw_from(type.ang);
    particle.life = to_int(Particle_RandomInRange(type.life_min, type.life_max));
    particle.colour = draw_colour(type);
    particle.alpha = type.alpha1;
    particle.size = draw_from(type.size);
    particle.image = type.random ? static_cast<int>(Random_Int(kRandomFrames)) : type.frame;
    particle.seed = static_cast<int>(Random_Int(kSeeds));
    return particle;
}

}  // namespace skl
