// The built-ins of particle systems, their emitters and their particles.
#include "runtime/builtins/typed_builtin.h"
#include "runtime/builtins/world/layer_arguments.h"
#include "runtime/data/game_data.h"
#include "runtime/particles/assets.h"
#include "runtime/particles/system.h"
#include "runtime/particles/system_layers.h"

namespace skl {

SKL_BUILTIN(part_system_create, kAnyCount) {
    result = args.has(0) ? ParticleSystem_CreateFromAsset(args.int32(0), -1, true)
                         : ParticleSystem_Create(-1, true);
}

SKL_BUILTIN_IF(part_system_create_layer, kAnyCount, Data_LayerMode) {
    result = -1;
    args.resolve_structs();
    const RoomLayer* layer = layer_argument(args);
    if (!layer) return;
    const bool persistent = args.boolean_or(1, false);
    result = args.has(2) ? ParticleSystem_CreateFromAsset(args.int32(2), layer->id, persistent)
                         : ParticleSystem_Create(layer->id, persistent);
}

SKL_BUILTIN_IF(part_system_get_layer, 1, Data_LayerMode) { result = ParticleSystem_GetLayer(args.int32(0)); }

SKL_BUILTIN_IF(part_system_layer, 2, Data_LayerMode) {
    result = -1;
    const int system = args.int32(0);
    if (const RoomLayer* layer = find_layer_argument(args, 1)) ParticleSystem_SetLayer(system, layer->id);
}

SKL_BUILTIN(part_system_drawit, 1) { ParticleSystem_Draw(args.int32(0), kColourWhite, 1); }

SKL_BUILTIN_GROUP(ParticleSystem) {
    Builtin_Bind<ParticleSystem_Destroy>("part_system_destroy");
    Builtin_Bind<ParticleSystem_Exists>("part_system_exists");
    Builtin_Bind<ParticleSystem_Reset>("part_system_clear");
    Builtin_Bind<ParticleSystem_SetDrawOrder>("part_system_draw_order");
    Builtin_Bind<ParticleSystem_SetDepth>("part_system_depth");
    Builtin_Bind<ParticleSystem_SetPosition>("part_system_position");
    Builtin_Bind<ParticleSystem_SetAutomaticUpdate>("part_system_automatic_update");
    Builtin_Bind<ParticleSystem_SetAutomaticDraw>("part_system_automatic_draw");
    Builtin_Bind<ParticleSystem_Update>("part_system_update");

    Builtin_Bind<ParticleSystem_CreateParticles>("part_particles_create");
    Builtin_Bind<ParticleSystem_CreateParticlesColour>("part_particles_create_colour");
    Builtin_Bind<ParticleSystem_ClearParticles>("part_particles_clear");
    Builtin_Bind<ParticleSystem_CountParticles>("part_particles_count");

    Builtin_Bind<ParticleEmitter_Create>("part_emitter_create");
    Builtin_Bind<ParticleEmitter_Destroy>("part_emitter_destroy");
    Builtin_Bind<ParticleEmitter_DestroyAll>("part_emitter_destroy_all");
    Builtin_Bind<ParticleEmitter_Exists>("part_emitter_exists");
    Builtin_Bind<ParticleEmitter_Clear>("part_emitter_clear");
    Builtin_Bind<ParticleEmitter_SetRegion>("part_emitter_region");
    Builtin_Bind<ParticleEmitter_Burst>("part_emitter_burst");
    Builtin_Bind<ParticleEmitter_SetStream>("part_emitter_stream");
}

}  // namespace skl
