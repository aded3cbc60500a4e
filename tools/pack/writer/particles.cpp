#include "tools/pack/writer/particles.h"

namespace pack {
namespace {

constexpr uint32_t kVersion = 1;

void write_emitter(ImageWriter& out, const ParticleEmitter& emitter) {
    out.text(emitter.name);
    out.i32(emitter.mode);
    out.i32(emitter.number);
    out.i32(emitter.distribution);
    out.i32(emitter.region_shape);
    for (const float value : {emitter.x, emitter.y, emitter.width, emitter.height}) out.f32(value);
    out.u32(0);  // reserved

    out.i32(emitter.sprite);
    out.i32(emitter.shape);
    out.f32(emitter.frame);
    for (const bool flag : {emitter.animate, emitter.stretch, emitter.random_frame}) out.bool32(flag);
    out.write(emitter.colours);
    out.bool32(emitter.additive);
    for (const float value : {emitter.life_min, emitter.life_max, emitter.xscale, emitter.yscale})
        out.f32(value);
    out.write(emitter.size);
    out.write(emitter.speed);
    out.f32(emitter.gravity);
    out.f32(emitter.gravity_direction);
    out.write(emitter.direction);
    out.write(emitter.orientation);
    out.bool32(emitter.relative_orientation);
    out.write(emitter.on_death);
    out.write(emitter.on_step);
}

void write_system(ImageWriter& out, const ParticleSystem& system) {
    out.text(system.name);
    out.i32(system.xorigin);
    out.i32(system.yorigin);
    out.bool32(system.new_to_old);
    out.u32(system.emitters.size());
    for (const int emitter : system.emitters) out.i32(emitter);
}

}  // namespace

void write_particles(ImageWriter& out, const std::vector<ParticleEmitter>& emitters,
                     const std::vector<ParticleSystem>& systems) {
    out.chunk("PSEM", [&] {
        out.u32(kVersion);
        out.list_of(emitters, [&](const ParticleEmitter& emitter) { write_emitter(out, emitter); });
    });
    out.chunk("PSYS", [&] {
        out.u32(kVersion);
        out.list_of(systems, [&](const ParticleSystem& system) { write_system(out, system); });
    });
}

}  // namespace pack
