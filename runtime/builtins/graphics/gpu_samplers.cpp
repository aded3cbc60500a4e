// The gpu_ built-ins for sampler states. Each setting has four: one that sets all stages, one that reads the
// first, and an _ext form of both that names a stage.
#include "runtime/builtins/graphics/gpu_arguments.h"
#include "runtime/graphics/render_states.h"

namespace skl {
namespace {

// A setting that scripts see as true or false, and that two states follow.
struct Switch {
    SamplerState twin;
    int on, off;
};

struct Setting {
    const char* name;
    const char* short_name;  // in messages; for a switch also a second name
    const char* parameter;
    SamplerState state;
    const char* stage_complaint;
    std::optional<Switch> as_switch = {};
};

constexpr const char* kWrongArguments = "wrong number of arguments - should take stage index";
constexpr const char* kWrongParameters = "incorrect number of parameters, should take stage index";
constexpr const char* kNoStage = "should take stage index";

constexpr Setting kSettings[] = {
    {"tex_filter", "texfilter", "linear", SamplerState::MagFilter, kWrongArguments,
     Switch{SamplerState::MinFilter, kFilterLinear, kFilterPoint}},
    {"tex_repeat", "texrepeat", "repeat", SamplerState::AddressU, kWrongArguments,
     Switch{SamplerState::AddressV, kAddressWrap, kAddressClamp}},
    {"tex_mip_filter", "texmipfilter", "filter", SamplerState::MipFilter, kWrongParameters},
    {"tex_mip_bias", "texmipbias", "bias", SamplerState::MipBias, kWrongParameters},
    {"tex_min_mip", "texminmip", "minmip", SamplerState::MinMip, kWrongParameters},
    {"tex_max_mip", "texmaxmip", "maxmip", SamplerState::MaxMip, kNoStage},
    {"tex_max_aniso", "texmaxaniso", "maxaniso", SamplerState::MaxAnisotropy, kNoStage},
    {"tex_mip_enable", "texmipenable", "mipenable", SamplerState::MipEnable, kNoStage},
};

constexpr int kMostAnisotropy = 16;

std::optional<int> value_argument(const Setting& setting, const Args& args, int i) {
    if (setting.as_switch) return args.boolean(i) ? setting.as_switch->on : setting.as_switch->off;
    if (SamplerState_IsFloat(setting.state)) return std::bit_cast<int>(args.float32(i));
    const int value = args.int32(i);
    if (setting.state != SamplerState::MaxAnisotropy || (value >= 1 && value <= kMostAnisotropy))
        return value;
    g_DebugConsole.Output("gpu_set_tex_max_aniso() - value must be between 1 and 16");
    return {};
}

void write(const Setting& setting, int stage, int value) {
    g_RenderStates.SetSamplerState(stage, setting.state, value);
    if (setting.as_switch) g_RenderStates.SetSamplerState(stage, setting.as_switch->twin, value);
}

RValue read(const Setting& setting, int stage) {
    if (stage < 0 || stage >= kTextureStages) return setting.as_switch ? 0 : -1;
    const int value = g_RenderStates.GetSamplerState(stage, setting.state);
    if (setting.as_switch) return value == setting.as_switch->on;
    return Builtin_StateValue(value, SamplerState_IsFloat(setting.state));
}

void set_all(const Setting& setting, RValue& result, const Args& args) {
    result = kGpuSetterResult;
    if (args.count() != 1)
        return Error_Raise("gpu_set_%s() - should be passed a single parameter", setting.short_name);
    const std::optional<int> value = value_argument(setting, args, 0);
    for (int stage = 0; value && stage < kTextureStages; ++stage) write(setting, stage, *value);
}

void set_stage(const Setting& setting, RValue& result, const Args& args) {
    result = kGpuSetterResult;
    if (args.count() != 2) {
        return Error_Raise("gpu_set_%s_ext() - incorrect number of parameters, should be (stage,%s)",
                           setting.short_name, setting.parameter);
    }
    if (const std::optional<int> value = value_argument(setting, args, 1))
        write(setting, args.int32(0), *value);
}

void get_first(const Setting& setting, RValue& result, const Args& args) {
    const char* word = setting.state <= SamplerState::MipFilter ? "arguments" : "parameters";
    if (args.count() != 0)
        return Error_Raise("gpu_get_%s() - shouldn't take any %s", setting.short_name, word);
    result = read(setting, 0);
}

void get_stage(const Setting& setting, RValue& result, const Args& args) {
    if (args.count() != 1)
        return Error_Raise("gpu_get_%s_ext() - %s", setting.short_name, setting.stage_complaint);
    result = read(setting, args.int32(0));
}

template <size_t kRow, auto kForm>
void handler(SKL_NATIVE_PARAMETERS) {
    kForm(kSettings[kRow], result, args);
}

template <size_t kRow>
void register_forms(const std::string& name) {
    Code_Function_Register("gpu_set_" + name, handler<kRow, set_all>, 1);
    Code_Function_Register("gpu_set_" + name + "_ext", handler<kRow, set_stage>, 2);
    Code_Function_Register("gpu_get_" + name, handler<kRow, get_first>, 0);
    Code_Function_Register("gpu_get_" + name + "_ext", handler<kRow, get_stage>, 1);
}

template <size_t kRow = 0>
void register_settings() {
    register_forms<kRow>(kSettings[kRow].name);
    if (kSettings[kRow].as_switch) register_forms<kRow>(kSettings[kRow].short_name);
    if constexpr (kRow + 1 < std::size(kSettings)) register_settings<kRow + 1>();
}

}  // namespace

SKL_BUILTIN_GROUP(SamplerStates) {
    if (Data_LayerMode()) register_settings();
}

}  // namespace skl
