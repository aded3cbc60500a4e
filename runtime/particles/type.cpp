#include "runtime/particles/type.h"

#include "runtime/particles/state.h"

namespace skl {
namespace {

template <typename Field>
void set(int id, Field ParticleType::*field, const std::type_identity_t<Field>& value) {
    if (ParticleType* type = ParticleType_Get(id)) type->*field = value;
}

// The parameters that the mode does not use keep their values.
template <typename Parameter>
void set_colours(int id, ParticleColourMode mode, std::initializer_list<Parameter> parameters) {
    ParticleType* type = ParticleType_Get(id);
    if (!type) return;
    type->colour_mode = mode;
    std::ranges::copy(parameters, type->colour.begin());
}

}  // namespace

int ParticleType_Create() { return put_in_free_slot(g_Particles.types, std::make_unique<ParticleType>()); }

void ParticleType_Destroy(int id) {
    if (ParticleType_Exists(id)) g_Particles.types[id].reset();
}

void ParticleType_DestroyAll() {
    g_Particles.types.clear();
    g_Particles.effect_types.clear();
}

ParticleType* ParticleType_Get(int id) { return slot_at(g_Particles.types, id); }
SlotUsage ParticleType_CountExisting() { return usage_of(g_Particles.types); }

void ParticleType_Clear(int id) {
    ParticleType* type = ParticleType_Get(id);
    if (!type) return;
    const ParticleType old = std::exchange(*type, {});
    std::copy(old.colour.begin() + 3, old.colour.end(), type->colour.begin() + 3);
    type->additive = old.additive;
}

void ParticleType_SetShape(int id, ParticleShape shape) {
    set(id, &ParticleType::shape, shape);
    set(id, &ParticleType::sprite, -1);
}

void ParticleType_SetSprite(int id, int sprite, bool animate, bool stretch, bool random) {
    set(id, &ParticleType::sprite, sprite);
    set(id, &ParticleType::animate, animate);
    set(id, &ParticleType::stretch, stretch);
    set(id, &ParticleType::random, random);
}

void ParticleType_SetSize(int id, float min, float max, float incr, float wiggle) {
    set(id, &ParticleType::size, {min, max, incr, wiggle});
}

void ParticleType_SetScale(int id, float xscale, float yscale) {
    set(id, &ParticleType::xscale, xscale);
    set(id, &ParticleType::yscale, yscale);
}

void ParticleType_SetLife(int id, int min, int max) {
    set(id, &ParticleType::life_min, min);
    set(id, &ParticleType::life_max, max);
}

void ParticleType_SetStep(int id, int number, int step_type) {
    set(id, &ParticleType::step, {step_type, number});
}

void ParticleType_SetDeath(int id, int number, int death_type) {
    set(id, &ParticleType::death, {death_type, number});
}

void ParticleType_SetSpeed(int id, float min, float max, float incr, float wiggle) {
    set(id, &ParticleType::speed, {min, max, incr, wiggle});
}

void ParticleType_SetDirection(int id, float min, float max, float incr, float wiggle) {
    set(id, &ParticleType::dir, {min, max, incr, wiggle});
}

void ParticleType_SetOrientation(int id, float min, float max, float incr, float wiggle, bool relative) {
    set(id, &ParticleType::ang, {min, max, incr, wiggle});
    set(id, &ParticleType::ang_relative, relative);
}

void ParticleType_SetGravity(int id, float amount, float direction) {
    set(id, &ParticleType::grav_amount, amount);
    set(id, &ParticleType::grav_dir, direction);
}

void ParticleType_SetColour1(int id, uint32_t colour) { set_colours(id, ParticleColourMode::One, {colour}); }

void ParticleType_SetColour2(int id, uint32_t first, uint32_t last) {
    set_colours(id, ParticleColourMode::Two, {first, last});
}

void ParticleType_SetColour3(int id, uint32_t first, uint32_t middle, uint32_t last) {
    set_colours(id, ParticleColourMode::Three, {first, middle, last});
}

void ParticleType_SetColourMix(int id, uint32_t one, uint32_t other) {
    set_colours(id, ParticleColourMode::Mix, {one, other});
}

void ParticleType_SetColourRGB(int id, int red_min, int red_max, int green_min, int green_max, int blue_min,
                               int blue_max) {
    set_colours(id, ParticleColourMode::RGB, {red_min, red_max, green_min, green_max, blue_min, blue_max});
}

void ParticleType_SetColourHSV(int id, int hue_min, int hue_max, int saturation_min, int saturation_max,
                               int value_min, int value_max) {
    set_colours(id, ParticleColourMode::HSV,
                {hue_min, hue_max, saturation_min, saturation_max, value_min, value_max});
}

void ParticleType_SetAlpha1(int id, float alpha) { ParticleType_SetAlpha3(id, alpha, alpha, alpha); }

void ParticleType_SetAlpha2(int id, float first, float last) {
    ParticleType_SetAlpha3(id, first, (first + last) / 2, last);
}

void ParticleType_SetAlpha3(int id, float first, float middle, float last) {
    set(id, &ParticleType::alpha1, first);
    set(id, &ParticleType::alpha2, middle);
    set(id, &ParticleType::alpha3, last);
}

void ParticleType_SetBlend(int id, bool additive) { set(id, &ParticleType::additive, additive); }

}  // namespace skl
