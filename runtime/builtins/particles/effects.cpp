// The built-ins of the ready-made particle effects.
#include "runtime/particles/effects.h"

#include "runtime/core/calls/builtin.h"
#include "runtime/loop/frame.h"

namespace skl {
namespace {

void create_effect(bool below, const Args& args) {
    const ParticleEffect effect = {static_cast<ParticleEffectKind>(args.int32(0)), args.float32(1),
                                   args.float32(2), args.int32(3), static_cast<uint32_t>(args.int32(4))};
    ParticleEffect_Create(below, effect, ParticleEffect_SpeedScale(g_Frame.fps));
}

}  // namespace

SKL_BUILTIN(effect_create_above, 5) { create_effect(false, args); }
SKL_BUILTIN(effect_create_below, 5) { create_effect(true, args); }
SKL_BUILTIN(effect_clear, 0) { ParticleEffect_Clear(); }

}  // namespace skl
