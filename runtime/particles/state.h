// All the state of the particle module, for its own files.
#pragma once

#include "runtime/core/calls/deletable.h"
#include "runtime/graphics/images/builtin_images.h"
#include "runtime/particles/assets.h"
#include "runtime/particles/system.h"

namespace skl {

struct TexturePageEntry;

struct ParticleShapeImage {
    PlatformTexture* texture = nullptr;
    TexturePageEntry* replacement = nullptr;  // from the data file
};

struct ParticleState {
    DeletableSlots<ParticleType> types;
    DeletableSlots<ParticleSystem> systems;
    int next_serial = 0;
    std::vector<int> pending_depths;  // ids of systems

    std::vector<ParticleEmitterAsset> emitter_assets;
    std::vector<ParticleSystemAsset> system_assets;
    std::array<ParticleShapeImage, kParticleShapeCount> shapes;

    // Made by the first effect.
    int effects_below = -1, effects_above = -1;
    std::vector<int> effect_types;
};

inline ParticleState g_Particles;

}  // namespace skl
