// Emitters, the listener, buses and effects.
#include "runtime/audio/emitters.h"
#include "runtime/audio/effects/bus.h"
#include "runtime/builtins/audio/audio_builtin.h"
#include "runtime/builtins/vector_arguments.h"

namespace skl {
namespace {

AudioBus* read_bus(const Args& args, int index) { return dynamic_cast<AudioBus*>(args.object(index)); }

}  // namespace

SKL_AUDIO_BUILTIN(audio_emitter_create, 0) { result = RValue::int32(Audio_CreateEmitter()); }
SKL_AUDIO_BUILTIN(audio_emitter_free, 1) { Audio_EmitterFree(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_emitter_exists, 1) { result = RValue::boolean(Audio_EmitterExists(args.int32(0))); }
SKL_AUDIO_BUILTIN(audio_emitter_position, 4) {
    Audio_SetEmitterPosition(args.int32(0), Arg_Vector3(args, 1));
}
SKL_AUDIO_BUILTIN(audio_emitter_get_x, 1) { result = Audio_GetEmitterPosition(args.int32(0)).x; }
SKL_AUDIO_BUILTIN(audio_emitter_get_y, 1) { result = Audio_GetEmitterPosition(args.int32(0)).y; }
SKL_AUDIO_BUILTIN(audio_emitter_get_z, 1) { result = Audio_GetEmitterPosition(args.int32(0)).z; }
SKL_AUDIO_BUILTIN(audio_emitter_velocity, 4) {
    Audio_SetEmitterVelocity(args.int32(0), Arg_Vector3(args, 1));
}
SKL_AUDIO_BUILTIN(audio_emitter_get_vx, 1) { result = Audio_GetEmitterVelocity(args.int32(0)).x; }
SKL_AUDIO_BUILTIN(audio_emitter_get_vy, 1) { result = Audio_GetEmitterVelocity(args.int32(0)).y; }
SKL_AUDIO_BUILTIN(audio_emitter_get_vz, 1) { result = Audio_GetEmitterVelocity(args.int32(0)).z; }
SKL_AUDIO_BUILTIN(audio_emitter_falloff, 4) {
    Audio_SetEmitterFalloff(args.int32(0), read_audio_falloff(args, 1));
}
SKL_AUDIO_BUILTIN(audio_emitter_gain, 2) { Audio_SetEmitterGain(args.int32(0), args.float32(1)); }
SKL_AUDIO_BUILTIN(audio_emitter_get_gain, 1) { result = Audio_GetEmitterGain(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_emitter_pitch, 2) { Audio_SetEmitterPitch(args.int32(0), args.float32(1)); }
SKL_AUDIO_BUILTIN(audio_emitter_get_pitch, 1) { result = Audio_GetEmitterPitch(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_emitter_set_listener_mask, 2) {
    Audio_SetEmitterListenerMask(args.int32(0), args.int32(1));
}
SKL_AUDIO_BUILTIN(audio_emitter_get_listener_mask, 1) {
    result = RValue::int32(Audio_GetEmitterListenerMask(args.int32(0)));
}
SKL_AUDIO_BUILTIN(audio_emitter_bus, 2) { Audio_SetEmitterBus(args.int32(0), read_bus(args, 1)); }
SKL_AUDIO_BUILTIN(audio_emitter_get_bus, 1) { result = Audio_GetEmitterBus(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_falloff_set_model, 1) { Audio_SetFalloffModel(args.int32(0)); }

SKL_AUDIO_BUILTIN(audio_listener_position, 3) { Audio_SetListenerPosition(0, Arg_Vector3(args, 0)); }
SKL_AUDIO_BUILTIN(audio_listener_set_position, 4) {
    Audio_SetListenerPosition(args.int32(0), Arg_Vector3(args, 1));
}
SKL_AUDIO_BUILTIN(audio_listener_velocity, 3) { Audio_SetListenerVelocity(0, Arg_Vector3(args, 0)); }
SKL_AUDIO_BUILTIN(audio_listener_set_velocity, 4) {
    Audio_SetListenerVelocity(args.int32(0), Arg_Vector3(args, 1));
}
SKL_AUDIO_BUILTIN(audio_listener_orientation, 6) {
    Audio_SetListenerOrientation(0, Arg_Vector3(args, 0), Arg_Vector3(args, 3));
}
SKL_AUDIO_BUILTIN(audio_listener_set_orientation, 7) {
    Audio_SetListenerOrientation(args.int32(0), Arg_Vector3(args, 1), Arg_Vector3(args, 4));
}
SKL_AUDIO_BUILTIN(audio_listener_get_data, 1) { result = Audio_GetListenerData(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_get_listener_count, 0) { result = 1; }
SKL_AUDIO_BUILTIN(audio_get_listener_info, 1) { result = Audio_GetListenerInfo(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_get_listener_mask, 0) { result = Audio_GetDefaultListenerMask(); }
SKL_AUDIO_BUILTIN(audio_set_listener_mask, 1) { Audio_SetDefaultListenerMask(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_master_gain, 1) { Audio_SetMasterGain(0, args.float32(0)); }
SKL_AUDIO_BUILTIN(audio_set_master_gain, 2) { Audio_SetMasterGain(args.int32(0), args.float32(1)); }
SKL_AUDIO_BUILTIN(audio_get_master_gain, 1) { result = Audio_GetMasterGain(args.int32(0)); }

SKL_AUDIO_BUILTIN(audio_bus_create, 0) { result = Audio_CreateBus(); }
SKL_AUDIO_BUILTIN(audio_bus_get_emitters, 1) {
    result = int32_array(Audio_GetBusEmitters(read_bus(args, 0)));
}
SKL_AUDIO_BUILTIN(audio_bus_clear_emitters, 1) { Audio_ClearBusEmitters(read_bus(args, 0)); }

SKL_AUDIO_BUILTIN(audio_effect_create, kAnyCount) {
    if (!args.has(0)) return Error_Raise("audio_effect_create requires at least 1 argument");
    result =
        AudioEffect_CreateStruct(static_cast<AudioEffectType>(args.uint32(0)), args.or_undefined(1).object());
}

}  // namespace skl
