#include "runtime/particles/particles.h"

#include "runtime/graphics/textures/page_entry.h"
#include "runtime/graphics/textures/platform_texture.h"
#include "runtime/particles/state.h"

namespace skl {
namespace {

constexpr const char* kShapeNames[kParticleShapeCount] = {
    "pt_shape_pixel",     "pt_shape_disk",  "pt_shape_square", "pt_shape_line",  "pt_shape_star",
    "pt_shape_circle",    "pt_shape_ring",  "pt_shape_sphere", "pt_shape_flare", "pt_shape_spark",
    "pt_shape_explosion", "pt_shape_cloud", "pt_shape_smoke",  "pt_shape_snow"};

}  // namespace

void Particles_CreateShapeTextures() {
    for (int shape = 0; shape < kParticleShapeCount; ++shape)
        g_Particles.shapes[shape].texture = EmbeddedImage_CreateTexture(kFirstParticleImage + shape);
}

void Particles_BindShapeImages() {
    for (int shape = 0; shape < kParticleShapeCount; ++shape) {
        const DataImageEntry* image = DataImage_FindByName(kShapeNames[shape], true);
        g_Particles.shapes[shape].replacement = image ? image->entry : nullptr;
    }
}

void Particles_FreeAll() {
    ParticleType_DestroyAll();
    ParticleSystem_DestroyAll();
    Particle_CreateAssetTypes();
}

void Particles_Shutdown() {
    ParticleSystem_DestroyAll();
    for (const ParticleShapeImage& shape : g_Particles.shapes) {
        if (shape.texture) GR_D3D_FreeTexture(shape.texture);
    }
    g_Particles = {};
}

}  // namespace skl
