// Draws the particles of a system.

#include "runtime/graphics/textures/quad_writer.h"
#include "runtime/particles/state.h"
#include "runtime/sprites/sprite_table.h"

namespace skl {
namespace {

constexpr float kShapeSide = 64;
constexpr Point kShapeCentre = {kShapeSide / 2, kShapeSide / 2};

// Switches between additive blending and the caller's own, which it leaves behind.
class Blending {
public:
    Blending() {
        for (auto& [state, value] : saved_) value = g_RenderStates.GetRenderState(state);
    }
    ~Blending() { set_additive(false); }
    Blending(const Blending&) = delete;
    Blending& operator=(const Blending&) = delete;

    void set_additive(bool additive) {
        if (std::exchange(additive_, additive) == additive) return;
        if (additive) return Graphics_SetBlendModeKind(BlendMode::Add);
        for (const auto& [state, value] : saved_) g_RenderStates.SetRenderState(state, value);
    }

private:
    std::pair<RenderState, int> saved_[4] = {{RenderState::SrcBlend, 0},
                                             {RenderState::DestBlend, 0},
                                             {RenderState::SrcBlendAlpha, 0},
                                             {RenderState::DestBlendAlpha, 0}};
    bool additive_ = false;
};

uint32_t tinted(uint32_t colour, uint32_t tint) {
    const auto product = [=](int (*channel)(uint32_t)) { return channel(colour) * channel(tint) / 255; };
    return Colour_FromRGB(product(Colour_GetRed), product(Colour_GetGreen), product(Colour_GetBlue));
}

// The sprite wraps it.
float frame_of(const Particle& particle, const ParticleType& type, int64_t frames) {
    if (!type.animate) return particle.image;
    return particle.image + (type.stretch ? frames * particle.age / particle.life : particle.age);
}

SpritePose pose_of(const Particle& particle, const ParticleType& type, const SpritePose& system) {
    float angle = type.ang_relative ? particle.angle + particle.direction : particle.angle;
    float size = particle.size;
    if (type.ang.wiggle != 0) angle += particle.wiggle(2, 16) * type.ang.wiggle;
    if (type.size.wiggle != 0) size += particle.wiggle(1, 16) * type.size.wiggle;
    return {.x = system.x + particle.x,
            .y = system.y + particle.y,
            .xscale = size * type.xscale,
            .yscale = size * type.yscale,
            .angle = angle,
            .colour = tinted(particle.colour, system.colour),
            .alpha = system.alpha * particle.alpha};
}

void draw_shape(ParticleShape shape, const SpritePose& pose) {
    const auto index = static_cast<size_t>(shape);
    if (index >= g_Particles.shapes.size()) return;
    const ParticleShapeImage& image = g_Particles.shapes[index];
    QuadTransform at = {pose.x, pose.y, pose.xscale, pose.yscale, Math_DegToRadFloat(pose.angle)};
    if (image.replacement) {
        GR_TPE_DrawExt(image.replacement, kShapeCentre, at, pose.colour, pose.alpha);
    } else if (image.texture) {
        at.x = std::trunc(at.x);
        at.y = std::trunc(at.y);
        const QuadCorners corners = Quad_Place({-kShapeCentre.x, -kShapeCentre.y}, {kShapeSide, kShapeSide},
                                               at, kLeastGeneralQuadAngle);
        const uint32_t colour = Colour_WithAlpha(pose.colour, pose.alpha);
        Quad{corners, {0, 0, 1, 1}, {colour, colour, colour, colour}}.WriteTriangles(image.texture);
    }
}

void draw_particle(const Particle& particle, const SpritePose& system, Blending& blending) {
    const ParticleType* type = slot_at(g_Particles.types, particle.type);
    if (!type || particle.life <= 0) return;
    blending.set_additive(type->additive);
    SpritePose pose = pose_of(particle, *type, system);
    const CSprite* sprite = Sprite_Get(type->sprite);
    if (!sprite) return draw_shape(type->shape, pose);
    pose.image_index = frame_of(particle, *type, sprite->num_subimages);
    sprite->Draw(pose);
}

}  // namespace

void ParticleSystem_Draw(int id, uint32_t colour, float alpha) {
    const ParticleSystem* system = ParticleSystem_Get(id);
    if (!system) return;
    const SpritePose pose = {
        .x = system->settings.x, .y = system->settings.y, .colour = colour, .alpha = alpha};
    Blending blending;
    const bool old_to_new = system->settings.old_to_new;
    // Drawing an animated rig can perform events, which may change both lists.
    for (size_t emitter = 0; emitter < system->emitters.size(); ++emitter) {
        const size_t count = system->emitters[emitter].particles.size();
        for (size_t drawn = 0; drawn < count && emitter < system->emitters.size(); ++drawn) {
            const std::vector<Particle>& particles = system->emitters[emitter].particles;
            const size_t index = old_to_new ? drawn : count - 1 - drawn;
            if (index < particles.size()) draw_particle(particles[index], pose, blending);
        }
    }
}

}  // namespace skl
