// The fx_ built-ins: making effects, their parameters, and putting them on layers.
#include "runtime/builtins/builtins.h"
#include "runtime/builtins/world/layer_arguments.h"
#include "runtime/graphics/effects/effect.h"

namespace skl {
namespace {

EffectInstance* effect_argument(const Args& args) {
    EffectInstance* effect = args[0].as<EffectInstance>();
    if (!effect) Error_Raise("%s() - the first argument is not an effect", args.function());
    return effect;
}

}  // namespace

SKL_BUILTIN(fx_create, 1) {
    EffectInstance* effect = Effects_CreateInstance(args.string(0));
    result = effect ? RValue(effect) : RValue(-1);
}

SKL_BUILTIN(fx_get_name, 1) {
    if (EffectInstance* effect = effect_argument(args)) result = effect->definition.name;
}

SKL_BUILTIN(fx_get_parameter_names, 1) {
    if (EffectInstance* effect = effect_argument(args)) result = effect->GetParameterNames();
}

SKL_BUILTIN(fx_get_parameter, 2) {
    if (EffectInstance* effect = effect_argument(args)) result = effect->GetParameter(args.string(1));
}

SKL_BUILTIN(fx_get_parameters, 1) {
    if (EffectInstance* effect = effect_argument(args)) result = effect->GetParameters();
}

SKL_BUILTIN(fx_get_single_layer, 1) {
    if (EffectInstance* effect = effect_argument(args))
        result = RValue::boolean(Effects_AffectsSingleLayer(effect->host));
}

SKL_BUILTIN(fx_set_parameter, kAnyCount) {
    EffectInstance* effect = effect_argument(args);
    if (!effect) return;
    const std::string name = args.string(1);
    const Values values = args.from(2);
    effect->SetParameter(name,
                         values.size() > 1 ? RValue_MakeArray({values.begin(), values.end()}) : args[2]);
}

SKL_BUILTIN(fx_set_parameters, 2) {
    EffectInstance* effect = effect_argument(args);
    ZVObjectBase* values = args.object(1);
    if (effect && values) effect->SetParameters(*values);
}

SKL_BUILTIN(fx_set_single_layer, 2) {
    if (EffectInstance* effect = effect_argument(args)) effect->SetSingleLayer(args.boolean(1));
}

SKL_BUILTIN(layer_set_fx, 2) {
    RoomLayer* layer = begin_call(result, args, 2) ? layer_argument(args) : nullptr;
    if (!layer) return;
    layer->effect = args[1];
    Layer_GetTargetRoom()->AddEffectLayer(layer->id);
}

SKL_BUILTIN(layer_clear_fx, 1) {
    RoomLayer* layer = begin_call(result, args, 1) ? layer_argument(args) : nullptr;
    if (!layer) return;
    layer->effect = RValue::undefined();
    Layer_GetTargetRoom()->RemoveEffectLayer(layer->id);
}

SKL_BUILTIN(layer_enable_fx, 2) {
    RoomLayer* layer = begin_call(result, args, 2) ? layer_argument(args) : nullptr;
    if (layer) layer->effectRequested = args.boolean(1);
}

}  // namespace skl
