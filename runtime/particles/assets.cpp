#include "runtime/particles/assets.h"

#include "runtime/base/text.h"
#include "runtime/particles/state.h"

namespace skl {
namespace {

std::vector<DataReader> records_of(Chunk chunk) {
    chunk.body.skip(sizeof(uint32_t));  // the version
    return chunk.body.list();
}

ParticleRange read_range(DataReader& record) {
    return {record.f32(), record.f32(), record.f32(), record.f32()};
}

ParticleSpawn read_spawn(DataReader& record) { return {record.i32(), record.i32()}; }

EmitterRegion read_region(DataReader& record) {
    const auto distribution = record.read<ParticleDistribution>();
    const auto shape = record.read<EmitterShape>();
    const auto [x, y, width, height] = record.read<std::array<float, 4>>();
    record.skip(sizeof(float));
    return {x - width / 2, x + width / 2, y - height / 2, y + height / 2, shape, distribution};
}

void read_looks(DataReader& record, ParticleType& type) {
    type.sprite = record.i32();
    type.shape = record.read<ParticleShape>();
    type.frame = to_int(record.f32());
    type.animate = record.bool32();
    type.stretch = record.bool32();
    type.random = record.bool32();
    type.colour_mode = ParticleColourMode::Three;
    type.colour = {record.u32(), record.u32(), record.u32()};
    type.alpha1 = Colour_ToChannels(type.colour[0]).back();
    type.alpha2 = Colour_ToChannels(type.colour[1]).back();
    type.alpha3 = Colour_ToChannels(type.colour[2]).back();
    type.additive = record.bool32();
}

ParticleType read_type(DataReader& record) {
    ParticleType type;
    read_looks(record, type);
    type.life_min = to_int(record.f32());
    type.life_max = to_int(record.f32());
    type.xscale = record.f32();
    type.yscale = record.f32();
    type.size = read_range(record);
    type.speed = read_range(record);
    type.grav_amount = record.f32();
    type.grav_dir = record.f32();
    type.dir = read_range(record);
    type.ang = read_range(record);
    type.ang_relative = record.bool32();
    type.death = read_spawn(record);
    type.step = read_spawn(record);
    return type;
}

const ParticleEmitterAsset& emitter_asset(int index) {
    if (static_cast<size_t>(index) >= g_Particles.emitter_assets.size())
        throw ReadError(format("there is no particle emitter %d", index));
    return g_Particles.emitter_assets[index];
}

}  // namespace

void Particle_LoadPSEM(Chunk chunk) {
    for (DataReader& record : records_of(chunk)) {
        ParticleEmitterAsset& emitter = g_Particles.emitter_assets.emplace_back();
        emitter.settings.name = record.text();
        emitter.settings.mode = record.read<EmitterMode>();
        emitter.settings.number = record.i32();
        emitter.settings.region = read_region(record);
        emitter.stored_type = read_type(record);
    }
    Particle_CreateAssetTypes();
}

void Particle_LoadPSYS(Chunk chunk) {
    for (DataReader& record : records_of(chunk)) {
        ParticleSystemAsset& asset = g_Particles.system_assets.emplace_back();
        asset.name = record.text();
        asset.xorigin = record.i32();
        asset.yorigin = record.i32();
        asset.old_to_new = record.i32() == 0;
        asset.emitters.resize(record.count(sizeof(int32_t)));
        for (const ParticleEmitterAsset*& emitter : asset.emitters) emitter = &emitter_asset(record.i32());
    }
}

void Particle_CreateAssetTypes() {
    for (ParticleEmitterAsset& emitter : g_Particles.emitter_assets) {
        emitter.settings.type = ParticleType_Create();
        *ParticleType_Get(emitter.settings.type) = emitter.stored_type;
    }
}

const ParticleSystemAsset* ParticleAsset_Get(int index) {
    const std::vector<ParticleSystemAsset>& assets = g_Particles.system_assets;
    return static_cast<size_t>(index) < assets.size() ? &assets[index] : nullptr;
}

int ParticleSystem_CreateFromAsset(int asset_index, int layer_id, bool persistent,
                                   ParticleSystemElement* element) {
    const ParticleSystemAsset* asset = ParticleAsset_Get(asset_index);
    if (!asset) return -1;
    const int id = element ? ParticleSystem_CreateWithElement(*element, persistent)
                           : ParticleSystem_Create(layer_id, persistent);
    if (id == -1) return -1;
    for (size_t i = asset->emitters.size(); i-- > 0;) {
        const ParticleEmitterAsset* emitter = asset->emitters[i];
        const EmitterSettings& settings = emitter->settings;
        const int index = ParticleEmitter_Create(id);
        ParticleSystem_Get(id)->emitters[index].settings = settings;
        if (settings.mode != EmitterMode::Stream)
            ParticleEmitter_Burst(id, index, settings.type, settings.number);
    }
    return id;
}

}  // namespace skl
