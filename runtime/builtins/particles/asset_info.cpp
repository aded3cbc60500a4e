// particle_get_info: a particle system asset as plain structs.
#include "runtime/core/calls/builtin.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/object.h"
#include "runtime/particles/assets.h"

namespace skl {
namespace {

void add_range(ZVObjectBase& info, const std::string& name, const ParticleRange& range,
               const char* increment = "_incr") {
    info.SetMember(name + "_min", range.min);
    info.SetMember(name + "_max", range.max);
    info.SetMember(name + increment, range.incr);
    info.SetMember(name + "_wiggle", range.wiggle);
}

void add_spawn(ZVObjectBase& info, const std::string& name, const ParticleSpawn& spawn) {
    info.SetMember(name + "_type", spawn.type);
    info.SetMember(name + "_number", spawn.number);
}

// Undefined when a script has destroyed the type.
RValue type_info(int id) {
    const ParticleType* type = ParticleType_Get(id);
    if (!type) return RValue::undefined();
    ZVObjectBase& info = *Struct_Create();
    info.SetMember("ind", id);
    info.SetMember("sprite", type->sprite);
    info.SetMember("frame", type->frame);
    info.SetMember("animate", RValue::boolean(type->animate));
    info.SetMember("stretch", RValue::boolean(type->stretch));
    info.SetMember("random", RValue::boolean(type->random));
    info.SetMember("shape", static_cast<int>(type->shape));
    add_range(info, "size", type->size);
    info.SetMember("xscale", type->xscale);
    info.SetMember("yscale", type->yscale);
    info.SetMember("life_min", type->life_min);
    info.SetMember("life_max", type->life_max);
    add_spawn(info, "death", type->death);
    add_spawn(info, "step", type->step);
    add_range(info, "speed", type->speed);
    add_range(info, "dir", type->dir);
    info.SetMember("grav_amount", type->grav_amount);
    info.SetMember("grav_dir", type->grav_dir);
    add_range(info, "ang", type->ang, "_inc");
    info.SetMember("ang_relative", RValue::boolean(type->ang_relative));
    info.SetMember("color1", type->colour[0]);
    info.SetMember("color2", type->colour[1]);
    info.SetMember("color3", type->colour[2]);
    info.SetMember("alpha1", type->alpha1);
    info.SetMember("alpha2", type->alpha2);
    info.SetMember("alpha3", type->alpha3);
    info.SetMember("additive", RValue::boolean(type->additive));
    return &info;
}

RValue emitter_info(const EmitterSettings& emitter) {
    ZVObjectBase& info = *Struct_Create();
    info.SetMember("name", emitter.name);
    info.SetMember("mode", static_cast<int>(emitter.mode));
    info.SetMember("number", emitter.number);
    info.SetMember("xmin", emitter.region.xmin);
    info.SetMember("xmax", emitter.region.xmax);
    info.SetMember("ymin", emitter.region.ymin);
    info.SetMember("ymax", emitter.region.ymax);
    info.SetMember("distribution", static_cast<int>(emitter.region.distribution));
    info.SetMember("shape", static_cast<int>(emitter.region.shape));
    info.SetMember("parttype", type_info(emitter.type));
    return &info;
}

}  // namespace

SKL_BUILTIN(particle_get_info, 1) {
    const ParticleSystemAsset* asset = ParticleAsset_Get(args.int32(0));
    if (!asset) return;
    std::vector<RValue> emitters;
    for (const ParticleEmitterAsset* emitter : asset->emitters)
        emitters.push_back(emitter_info(emitter->settings));
    ZVObjectBase& info = *Struct_Create();
    info.SetMember("name", asset->name);
    info.SetMember("xorigin", asset->xorigin);
    info.SetMember("yorigin", asset->yorigin);
    info.SetMember("oldtonew", RValue::boolean(asset->old_to_new));
    info.SetMember("emitters", RValue_MakeArray(std::move(emitters)));
    result = &info;
}

}  // namespace skl
