// The gpu_ built-ins for render states, the state stack and state maps, and the two that flush.
#include <charconv>

#include "runtime/base/numeric.h"
#include "runtime/builtins/graphics/gpu_arguments.h"
#include "runtime/builtins/typed_builtin.h"
#include "runtime/data/debug_message.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/device.h"
#include "runtime/graphics/textures/platform_texture.h"
#include "runtime/storage/ds/map.h"

namespace skl {
namespace {

using enum RenderState;

constexpr const char* kOneParameter = "should be passed a single parameter";
// The form feed is part of the established text.
constexpr const char* kOneSwitch = "wrong number of parameters (takes a single true\false parameter)";

bool has_count(const Args& args, int count, const char* name, const char* complaint) {
    if (args.count() != count) Error_Raise("%s() - %s", name, complaint);
    return args.count() == count;
}

bool has_none(const Args& args, const char* name = nullptr) {
    return has_count(args, 0, name ? name : args.function(), "shouldn't take any arguments");
}

// For a setter that also takes its values as one array. `set` gets them either way.
void spread(const Args& args, int count, const char* name, const char* complaint, auto set,
            bool allow_longer = false) {
    if (args.count() != 1) {
        if (has_count(args, count, name, complaint)) set(args);
        return;
    }
    const std::vector<RValue> values = args[0].is_array() ? args[0].array()->items : std::vector<RValue>();
    const int length = static_cast<int>(values.size());
    if (length == count || (allow_longer && length > count)) return set(Args(values, name));
    Error_Raise("%s() - invalid array (must be %d values)", name, count);
}

int state_bits(const RValue& value, bool is_float) {
    return is_float ? std::bit_cast<int>(static_cast<float>(RValue_ToReal(value)))
                    : low_int32(RValue_ToReal(value));
}

bool is_float(RenderState state) { return state == FogStart || state == FogEnd; }

RValue read(RenderState state) {
    return Builtin_StateValue(g_RenderStates.GetRenderState(state), is_float(state));
}
bool is_on(RenderState state) { return g_RenderStates.GetRenderState(state) != 0; }

BlendFactor factor(const Args& args, int i) { return BlendFactor{args.int32(i)}; }

template <RenderState kState, typename Argument, const char* const& kComplaint>
void set_state(SKL_NATIVE_PARAMETERS) {
    result = kGpuSetterResult;
    if (has_count(args, 1, args.function(), kComplaint))
        g_RenderStates.SetRenderState(kState, Builtin_ReadArgument<Argument>(args, 0));
}

template <RenderState kState>
void get_switch(SKL_NATIVE_PARAMETERS) {
    if (has_none(args)) result = is_on(kState);
}

template <RenderState... kStates>
void get_states(SKL_NATIVE_PARAMETERS) {
    if (!has_none(args)) return;
    std::vector<RValue> values{read(kStates)...};
    result = values.size() == 1 ? values[0] : RValue_MakeArray(values);
}

template <RenderState kState, typename Argument>
void register_switch(const std::string& name) {
    Code_Function_Register("gpu_set_" + name, set_state<kState, Argument, kOneSwitch>, 1);
    Code_Function_Register("gpu_get_" + name, get_switch<kState>, 0);
}

template <RenderState kState, const char* const& kComplaint>
void register_number(const std::string& name) {
    Code_Function_Register("gpu_set_" + name, set_state<kState, int, kComplaint>, 1);
    Code_Function_Register("gpu_get_" + name, get_states<kState>, 0);
}

void set_colour_write(SKL_NATIVE_PARAMETERS) {
    result = kGpuSetterResult;
    spread(args, 4, "gpu_set_colourwriteenable", "should be passed four parameters", [](const Args& on) {
        Graphics_SetColourWrite(on.int32(0), on.int32(1), on.int32(2), on.int32(3));
    });
}

void get_colour_write(SKL_NATIVE_PARAMETERS) {
    const int mask = g_RenderStates.GetRenderState(ColourWriteEnable);
    if (has_none(args, "gpu_get_colorwriteenable_r"))
        result = RValue_MakeArray({mask & 1, mask >> 1 & 1, mask >> 2 & 1, mask >> 3 & 1});
}

// The keys of a state map. A sampler state's key is its name followed by the stage.
constexpr std::pair<std::string_view, RenderState> kRenderKeys[] = {
    {"ztestenable", ZTestEnable},
    {"zwriteenable", ZWriteEnable},
    {"alphatestenable", AlphaTestEnable},
    {"srcblend", SrcBlend},
    {"destblend", DestBlend},
    {"cullmode", RenderState::CullMode},
    {"zfunc", ZFunc},
    {"alphatestref", AlphaTestRef},
    {"alphatestfunc", AlphaTestFunc},
    {"blendenable", BlendEnable},
    {"fogenable", FogEnable},
    {"fogcolor", FogColour},
    {"fogstart", FogStart},
    {"fogend", FogEnd},
    {"colorwriteenable", ColourWriteEnable},
    {"sepalphaenable", SeparateAlphaEnable},
    {"srcblendalpha", SrcBlendAlpha},
    {"destblendalpha", DestBlendAlpha},
};
constexpr std::string_view kSamplerKeys[kSamplerStateCount] = {
    "magfilter", "minfilter", "addressu", "addressv", "mipfilter",
    "mipmip",    "maxmip",    "mipbias",  "maxaniso", "mipenable",
};

void set_by_key(std::string_view key, const RValue& value) {
    for (const auto& [name, state] : kRenderKeys) {
        if (key == name) return g_RenderStates.SetRenderState(state, state_bits(value, is_float(state)));
    }
    for (int i = 0; i < kSamplerStateCount; ++i) {
        if (!key.starts_with(kSamplerKeys[i])) continue;
        const SamplerState state{i};
        unsigned stage = 0;
        const auto parsed =
            std::from_chars(key.data() + kSamplerKeys[i].size(), key.data() + key.size(), stage);
        if (parsed.ec == std::errc::result_out_of_range || stage >= kTextureStages) return;
        return g_RenderStates.SetSamplerState(stage, state, state_bits(value, SamplerState_IsFloat(state)));
    }
}

}  // namespace

SKL_BUILTIN_GROUP(RenderStates) {
    static constexpr const char* kOneAlpha =
        "wrong number of parameters (takes a single alpha value (0-255) parameter)";
    if (!Data_LayerMode()) return;
    register_switch<BlendEnable, int>("blendenable");
    register_switch<ZTestEnable, int>("ztestenable");
    register_switch<ZWriteEnable, bool>("zwriteenable");
    register_switch<AlphaTestEnable, bool>("alphatestenable");
    register_number<AlphaTestRef, kOneAlpha>("alphatestref");
    register_number<ZFunc, kOneParameter>("zfunc");
    register_number<RenderState::CullMode, kOneParameter>("cullmode");
    Code_Function_Register("gpu_get_blendmode_src", get_states<SrcBlend>, 0);
    Code_Function_Register("gpu_get_blendmode_dest", get_states<DestBlend>, 0);
    Code_Function_Register("gpu_get_blendmode_srcalpha", get_states<SrcBlendAlpha>, 0);
    Code_Function_Register("gpu_get_blendmode_destalpha", get_states<DestBlendAlpha>, 0);
    Code_Function_Register("gpu_get_blendmode_ext", get_states<SrcBlend, DestBlend>, 0);
    Code_Function_Register("gpu_get_blendmode_ext_sepalpha",
                           get_states<SrcBlend, DestBlend, SrcBlendAlpha, DestBlendAlpha>, 0);
    Builtin_RegisterSpellings("gpu_set_colourwriteenable", set_colour_write, kAnyCount);
    Builtin_RegisterSpellings("gpu_get_colourwriteenable", get_colour_write, 0);
}

SKL_LAYER_MODE_BUILTIN(gpu_set_fog, kAnyCount) {
    result = kGpuSetterResult;
    spread(args, 4, args.function(),
           "wrong number of parameters (parameters are (enable, color, start, end))", [](const Args& fog) {
               Graphics_SetFog(fog.int32(0), fog.uint32(1), fog.float32(2), fog.float32(3));
           });
}

SKL_LAYER_MODE_BUILTIN(gpu_get_fog, 0) {
    result = RValue_MakeArray({is_on(FogEnable), read(FogColour), read(FogStart), read(FogEnd)});
}

SKL_LAYER_MODE_BUILTIN(gpu_set_blendmode, 1) {
    result = kGpuSetterResult;
    if (has_count(args, 1, args.function(), kOneParameter)) Graphics_SetBlendMode(BlendMode{args.int32(0)});
}

SKL_LAYER_MODE_BUILTIN(gpu_get_blendmode, 0) {
    if (has_none(args)) result = static_cast<int>(Graphics_GetBlendMode());
}

SKL_LAYER_MODE_BUILTIN(gpu_set_blendmode_ext, kAnyCount) {
    result = kGpuSetterResult;
    const auto set = [](const Args& pair) { Graphics_SetBlendFactors(factor(pair, 0), factor(pair, 1)); };
    spread(args, 2, args.function(), "should be passed two parameters", set, true);
}

SKL_LAYER_MODE_BUILTIN(gpu_set_blendmode_ext_sepalpha, kAnyCount) {
    result = kGpuSetterResult;
    spread(args, 4, args.function(), "should be passed four parameters", [](const Args& all) {
        Graphics_SetBlendFactors(factor(all, 0), factor(all, 1), factor(all, 2), factor(all, 3));
    });
}

SKL_LAYER_MODE_BUILTIN(gpu_push_state, 0) { g_RenderStates.PushState(); }
SKL_LAYER_MODE_BUILTIN(gpu_pop_state, 0) { g_RenderStates.PopState(); }

SKL_LAYER_MODE_BUILTIN(gpu_get_state, 0) {
    CDS_Map map;
    for (const auto& [name, state] : kRenderKeys) map.Add(name, read(state));
    for (int stage = 0; stage < kTextureStages; ++stage) {
        for (int i = 0; i < kSamplerStateCount; ++i) {
            const SamplerState state{i};
            map.Add(std::string(kSamplerKeys[i]) + std::to_string(stage),
                    Builtin_StateValue(g_RenderStates.GetSamplerState(stage, state),
                                       SamplerState_IsFloat(state)));
        }
    }
    result = DS_Table<CDS_Map>().Add(std::move(map));
}

SKL_LAYER_MODE_BUILTIN(gpu_set_state, 1) {
    result = kGpuSetterResult;
    if (!has_count(args, 1, args.function(), "wrong number of arguments - should take ds_map")) return;
    const std::scoped_lock lock(g_DsMutex);
    const CDS_Map* map = DS_Map_Get(args.int32(0));
    if (!map) return Error_Raise("gpu_set_state() - ds_map index is invalid");
    for (const DS_MapEntry& entry : map->CopyEntries()) {
        if (entry.key.is_string()) set_by_key(entry.key.text(), entry.value);
    }
}

SKL_BUILTIN(draw_flush, 0) {
    VertexBuilder_Flush();
    result = 0;
}

SKL_BUILTIN(draw_texture_flush, 0) {
    VertexBuilder_Flush();
    GR_D3D_FlushAllTextures();
    Debug_QueueMessage(DebugMessageKind::Graphics, "Flushed all textures");
    result = 0;
}

}  // namespace skl
