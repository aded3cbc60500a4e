// The twelve ready-made effects. They show in two systems of their own, one below the game and one above.
#pragma once

#include <cstdint>

namespace skl {

// Scripts see these numbers.
enum class ParticleEffectKind {
    Explosion,
    Ring,
    Ellipse,
    Firework,
    Smoke,
    SmokeUp,
    Star,
    Spark,
    Flare,
    Cloud,
    Rain,
    Snow
};

struct ParticleEffect {
    ParticleEffectKind kind;
    float x, y;  // rain and snow fall over the whole room
    int size;    // 0 is small, 2 large, and any other medium
    uint32_t colour;
};

// The effects are timed for 30 steps a second. This is the part of such a step that one of the game's takes.
double ParticleEffect_SpeedScale(int measured_fps);

void ParticleEffect_Create(bool below, const ParticleEffect& effect, double speed_scale);
void ParticleEffect_Clear();

}  // namespace skl
