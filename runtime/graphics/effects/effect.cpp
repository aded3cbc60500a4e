#include "runtime/graphics/effects/effect.h"

#include "runtime/core/collector/gc.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/convert.h"
#include "runtime/graphics/effects/filter_host.h"
#include "runtime/graphics/effects/temp_surfaces.h"

namespace skl {
namespace {

// The collector cannot run scripts, so a host outlives its effect until it has been told.
struct Disposal {
    Rooted effect;  // a weak reference
    Rooted host;
};

struct EffectsManager {
    std::list<Disposal> disposals;
    ZVObjectBase* script_self = nullptr;
    int64_t frame = 0;
} g_effects;

RValue value_of(const EffectDatum& datum) {
    if (const float* real = std::get_if<float>(&datum)) return *real;
    if (const int32_t* integer = std::get_if<int32_t>(&datum)) return RValue::int32(*integer);
    const std::string& sprite = std::get<std::string>(datum);
    return RValue::int32(sprite.empty() ? -1 : g_EffectHooks.find_sprite(sprite));
}

RValue member_or_undefined(ZVObjectBase& object, std::string_view name) {
    return object.HasMember(name) ? object.GetMember(name) : RValue::undefined();
}

void build_parameter_prototype(ZVObjectBase& prototype) {
    prototype.SetMember("toString", JS_NewNativeFunction(Struct_ToString));
}

ZVObjectBase* construct_script_host(const EffectDefinition& definition) {
    const int script = Script_IdOfName(definition.program_name);
    if (script < 0) return nullptr;
    ZVObjectBase* host =
        Struct_Construct(script, g_effects.script_self ? g_effects.script_self : &GlobalObject()).object();
    const NativeFunction dispose = [](RValue&, ZVObjectBase* self, ZVObjectBase*, const Args&) {
        Effects_CallFilterMethod(*self, "cleanup");
    };
    if (host) host->SetMember(kDisposeMember, JS_NewNativeFunction(dispose));
    return host;
}

ZVObjectBase* make_host(const EffectDefinition& definition) {
    if (definition.kind == EffectKind::Script) return construct_script_host(definition);
    CShader* shader = Shader_GetByIndex(Shader_FindByName(definition.program_name));
    return definition.kind == EffectKind::Filter && shader ? GC_New<FilterHost>(*shader, definition)
                                                           : nullptr;
}

void dispose_of_dropped_hosts() {
    // A handler may make effects, which join the list at its end.
    for (auto entry = g_effects.disposals.begin(); entry != g_effects.disposals.end();) {
        if (entry->effect->as<CWeakRef>()->target()) {
            ++entry;
            continue;
        }
        ZVObjectBase& host = *entry->host->object();
        entry = g_effects.disposals.erase(entry);
        Effects_CallFilterMethod(host, kDisposeMember);
    }
}

}  // namespace

EffectInstance::EffectInstance(ZVObjectBase& its_host, const EffectDefinition& its_definition)
    : ZVObjectBase(kEffectInstanceKind), host(its_host), definition(its_definition) {}

void EffectInstance::ApplyDefaults() {
    for (const EffectParameter& parameter : definition.parameters)
        SetParameterFromData(parameter.name, parameter.defaults);
}

void EffectInstance::SetParameterFromData(std::string_view name, const EffectData& data) {
    if (name.empty() || data.empty()) return;
    std::vector<RValue> values;
    for (const EffectDatum& datum : data) values.push_back(value_of(datum));
    host.SetMember(name, values.size() == 1 ? values[0] : RValue_MakeArray(values));
}

RValue EffectInstance::GetParameter(std::string_view name) {
    return definition.find(name) ? member_or_undefined(host, name) : RValue::undefined();
}

RValue EffectInstance::GetParameterNames() const {
    if (definition.parameters.empty()) return RValue::undefined();
    std::vector<RValue> names;
    for (const EffectParameter& parameter : definition.parameters) names.emplace_back(parameter.name);
    return RValue_MakeArray(std::move(names));
}

RValue EffectInstance::GetParameters() {
    static constexpr const char* kPrototypeName = "[[EffectParameterObject]]";
    if (definition.parameters.empty()) return RValue::undefined();
    ZVObjectBase* values = Struct_Create();
    values->class_name = "EffectParameterObject";
    values->prototype = Prototype_Shared(&kPrototypeName, kPrototypeName, build_parameter_prototype);
    for (const EffectParameter& parameter : definition.parameters)
        values->SetMember(parameter.name, member_or_undefined(host, parameter.name));
    return values;
}

bool EffectInstance::SetParameter(std::string_view name, const RValue& value) {
    if (!definition.find(name)) return false;
    host.SetMember(name, value);
    return true;
}

bool EffectInstance::SetParameters(ZVObjectBase& values) {
    for (const EffectParameter& parameter : definition.parameters) {
        if (values.HasMember(parameter.name))
            host.SetMember(parameter.name, values.GetMember(parameter.name));
    }
    return !definition.parameters.empty();
}

void EffectInstance::SetSingleLayer(bool single) {
    host.SetMember(kSingleLayerMember, RValue::int32(single));
}

void EffectInstance::Step() {
    if (std::exchange(last_step_, g_effects.frame) != g_effects.frame) Effects_CallFilterMethod(host, "step");
}

void EffectInstance::Trace(Tracer& tracer) const { tracer.mark(&host); }

EffectInstance* Effects_CreateInstance(const std::string& name) {
    const EffectDefinition& definition = Effects_GetDefinition(name);
    ZVObjectBase* host = make_host(definition);
    if (!host) return nullptr;
    auto* effect = GC_New<EffectInstance>(*host, definition);
    g_effects.disposals.push_back({RValue(GC_New<CWeakRef>(effect)), RValue(host)});
    effect->ApplyDefaults();
    effect->SetSingleLayer(false);
    return effect;
}

ZVObjectBase* Effects_GetFilterHost(const RValue& value) {
    const EffectInstance* effect = value.as<EffectInstance>();
    return effect ? &effect->host : nullptr;
}

bool Effects_AffectsSingleLayer(ZVObjectBase& host) {
    return host.HasMember(kSingleLayerMember) && RValue_ToBool(host.GetMember(kSingleLayerMember));
}

void Effects_CallFilterMethod(ZVObjectBase& host, std::string_view name, Values arguments) {
    RValue ignored;
    Method_TryCallOnSelf(&host, ignored, host.GetMember(name), arguments);
}

void Effects_SetScriptSelf(ZVObjectBase* self) {
    if (g_effects.script_self) GC_RemoveRoot(g_effects.script_self);
    g_effects.script_self = self;
    if (self) GC_AddRoot(self);
}

void Effects_EndStep() {
    dispose_of_dropped_hosts();
    TempSurface_Purge();
    ++g_effects.frame;
}

void Effects_Shutdown() {
    g_effects.disposals.clear();
    Effects_SetScriptSelf(nullptr);
    TempSurface_FreeAll();
    Effects_FreeDefinitions();
}

}  // namespace skl
