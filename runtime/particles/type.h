// Particle types: how particles look and behave. Every operation passes over an id that names no type.
#pragma once

#include <array>

#include "runtime/base/colour.h"
#include "runtime/base/slots.h"

namespace skl {

// Scripts see these numbers.
enum class ParticleShape {
    Pixel,
    Disk,
    Square,
    Line,
    Star,
    Circle,
    Ring,
    Sphere,
    Flare,
    Spark,
    Explosion,
    Cloud,
    Smoke,
    Snow,
};

// What a type's colour parameters mean.
enum class ParticleColourMode {
    One,
    Two,    // blended over the life
    Three,  // likewise, with the second at half life
    RGB,    // the least and the most of each channel
    HSV,    // likewise
    Mix,    // any blend of two
};

// A value that is drawn from a range at birth, changes every step, and swings about by its wiggle.
struct ParticleRange {
    float min = 0, max = 0;
    float incr = 0;
    float wiggle = 0;
};

// The particles that a particle leaves behind. A negative number is one particle with a chance of 1 in that.
struct ParticleSpawn {
    int type = 0;
    int number = 0;
};

// Times are in steps. Angles are in degrees, and 90 is up.
struct ParticleType {
    int sprite = -1;  // without one the shape is drawn
    int frame = 0;
    bool animate = true;
    bool stretch = false;  // the frames are spread over the life
    bool random = false;   // any frame may be the first
    ParticleShape shape = ParticleShape::Pixel;
    ParticleRange size = {1, 1};
    float xscale = 1, yscale = 1;
    int life_min = 100, life_max = 100;
    ParticleSpawn death, step;
    ParticleRange speed, dir;
    float grav_amount = 0, grav_dir = 270;
    ParticleRange ang;
    bool ang_relative = false;  // to the direction of motion
    ParticleColourMode colour_mode = ParticleColourMode::One;
    std::array<uint32_t, 6> colour = {kColourWhite, kColourWhite, kColourWhite};
    float alpha1 = 1, alpha2 = 1, alpha3 = 1;  // at birth, half life and death
    bool additive = false;
};

int ParticleType_Create();
void ParticleType_Destroy(int id);
void ParticleType_DestroyAll();
ParticleType* ParticleType_Get(int id);
inline bool ParticleType_Exists(int id) { return ParticleType_Get(id) != nullptr; }
SlotUsage ParticleType_CountExisting();

// Back to the defaults, except for the blending and the last three colour parameters.
void ParticleType_Clear(int id);

void ParticleType_SetShape(int id, ParticleShape shape);
void ParticleType_SetSprite(int id, int sprite, bool animate, bool stretch, bool random);
void ParticleType_SetSize(int id, float min, float max, float incr, float wiggle);
void ParticleType_SetScale(int id, float xscale, float yscale);
void ParticleType_SetLife(int id, int min, int max);
void ParticleType_SetStep(int id, int number, int step_type);
void ParticleType_SetDeath(int id, int number, int death_type);
void ParticleType_SetSpeed(int id, float min, float max, float incr, float wiggle);
void ParticleType_SetDirection(int id, float min, float max, float incr, float wiggle);
void ParticleType_SetOrientation(int id, float min, float max, float incr, float wiggle, bool relative);
void ParticleType_SetGravity(int id, float amount, float direction);

void ParticleType_SetColour1(int id, uint32_t colour);
void ParticleType_SetColour2(int id, uint32_t first, uint32_t last);
void ParticleType_SetColour3(int id, uint32_t first, uint32_t middle, uint32_t last);
void ParticleType_SetColourMix(int id, uint32_t one, uint32_t other);
void ParticleType_SetColourRGB(int id, int red_min, int red_max, int green_min, int green_max, int blue_min,
                               int blue_max);
void ParticleType_SetColourHSV(int id, int hue_min, int hue_max, int saturation_min, int saturation_max,
                               int value_min, int value_max);
void ParticleType_SetAlpha1(int id, float alpha);
void ParticleType_SetAlpha2(int id, float first, float last);
void ParticleType_SetAlpha3(int id, float first, float middle, float last);
void ParticleType_SetBlend(int id, bool additive);

}  // namespace skl
