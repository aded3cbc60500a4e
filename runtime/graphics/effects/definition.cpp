#include "runtime/graphics/effects/definition.h"

#include <algorithm>
#include <map>

#include "runtime/base/numeric.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/convert.h"
#include "runtime/storage/json.h"

namespace skl {
namespace {

constexpr int64_t kMaxValues = 16384;  // the largest constant buffer holds no more

std::map<std::string, EffectDefinition> g_definitions;

std::string text_of(const RValue& value) { return value.is_string() ? value.text() : ""; }
double number_of(const RValue& value) { return value.is_number() ? value.number() : 0; }

EffectParameterType type_named(std::string_view name) {
    if (name == "float") return EffectParameterType::Float;
    if (name == "int") return EffectParameterType::Int;
    if (name == "bool") return EffectParameterType::Bool;
    return name == "sampler" ? EffectParameterType::Sampler : EffectParameterType::Unknown;
}

EffectDatum datum_of(EffectParameterType type, const RValue& value) {
    switch (type) {
        case EffectParameterType::Int: return to_int(number_of(value));
        case EffectParameterType::Bool: return int32_t{number_of(value) > 0.5};
        case EffectParameterType::Sampler: return text_of(value);
        default: return static_cast<float>(number_of(value));
    }
}

int64_t value_count(const EffectParameter& parameter) {
    return int64_t{parameter.elements} * std::max(parameter.array_size, 1);
}

EffectData read_data(const EffectParameter& parameter, const RValue& json) {
    EffectData data;
    if (parameter.type == EffectParameterType::Unknown || json.is_unset()) return data;
    if (json.is_array()) {
        for (int i = 0; i < value_count(parameter); ++i) {
            const RValue* item = RValue_ArrayElementOrNull(json, i);
            data.push_back(datum_of(parameter.type, item ? *item : RValue()));
        }
    } else if (parameter.elements == 1 && parameter.array_size == 0) {
        data.push_back(datum_of(parameter.type, json));
    }
    return data;
}

std::optional<EffectParameter> read_parameter(ZVObjectBase* json) {
    if (!json) return {};
    EffectParameter parameter;
    parameter.name = text_of(json->GetMember("name"));
    parameter.display_name = text_of(json->GetMember("displayname"));
    parameter.type = type_named(text_of(json->GetMember("type")));
    parameter.elements = to_int(number_of(json->GetMember("elements")));
    parameter.array_size = to_int(number_of(json->GetMember("arraysize")));
    if (parameter.elements < 0 || parameter.array_size < 0 || value_count(parameter) > kMaxValues) return {};

    parameter.defaults =
        read_data(parameter, json->GetMember(json->HasMember("defaults") ? "defaults" : "default"));
    if (parameter.type == EffectParameterType::Float || parameter.type == EffectParameterType::Int) {
        parameter.minimum = read_data(parameter, json->GetMember("min"));
        parameter.maximum = read_data(parameter, json->GetMember("max"));
    }
    if (parameter.type == EffectParameterType::Sampler) {
        const std::string options = '|' + text_of(json->GetMember("options")) + '|';
        parameter.repeat = options.find("|repeat|") != options.npos;
        parameter.filter = options.find("|filter|") != options.npos;
    }
    return parameter;
}

EffectDefinition bare_definition(const std::string& name, EffectKind kind) {
    return {name, name, kind == EffectKind::Script ? name : name + "_shader", kind, {}};
}

EffectKind kind_named(std::string_view name) {
    if (name == "filter") return EffectKind::Filter;
    return name == "effect" ? EffectKind::Script : EffectKind::Unusable;
}

EffectDefinition find_elsewhere(const std::string& name) {
    const RValue info = GlobalObject().GetMember(name + "_info");
    if (!info.is_unset()) {
        const std::string text = RValue_ToText(info);
        g_DebugConsole.Output("Info string found for filter/effect \"%s\":\n%s\n", name.c_str(),
                              text.c_str());
        return Effects_ParseDefinition(text);
    }
    const bool scripted = name.starts_with("effect_") || name.starts_with("_effect_");
    return bare_definition(name, scripted ? EffectKind::Script : EffectKind::Filter);
}

}  // namespace

const EffectParameter* EffectDefinition::find(std::string_view wanted) const {
    for (const EffectParameter& parameter : parameters) {
        if (parameter.name == wanted) return &parameter;
    }
    return nullptr;
}

EffectDefinition Effects_ParseDefinition(std::string_view text) {
    const std::optional<RValue> parsed = Json_ParseToValue(text);
    if (!parsed) Error_Raise("JSON parse error");
    ZVObjectBase* json = parsed ? parsed->object() : nullptr;
    if (!json || !json->GetMember("name").is_string()) return {};

    EffectDefinition definition =
        bare_definition(json->GetMember("name").text(), kind_named(text_of(json->GetMember("type"))));
    definition.display_name = text_of(json->GetMember("displayname"));
    const RValue parameters = json->GetMember("parameters");
    if (!parameters.is_array()) return definition;
    for (const RValue& item : parameters.array()->items) {
        if (std::optional<EffectParameter> parameter = read_parameter(item.object()))
            definition.parameters.push_back(std::move(*parameter));
        else
            g_DebugConsole.Output("Malformed parameter in filter/effect %s\n", definition.name.c_str());
    }
    return definition;
}

void Effects_LoadChunk(Chunk chunk) {
    chunk.body.skip(sizeof(uint32_t));
    for (DataReader& entry : chunk.body.list()) {
        const std::string name(entry.text());
        g_definitions[name] = Effects_ParseDefinition(entry.text());
    }
}

const EffectDefinition& Effects_GetDefinition(const std::string& name) {
    if (!g_definitions.contains(name)) g_definitions.emplace(name, find_elsewhere(name));
    return g_definitions[name];
}

std::string Effects_GetDefinitionKey(const EffectDefinition& definition) {
    const auto found =
        std::ranges::find(g_definitions, &definition, [](const auto& entry) { return &entry.second; });
    return found == g_definitions.end() ? "" : found->first;
}

void Effects_FreeDefinitions() { g_definitions.clear(); }

}  // namespace skl
