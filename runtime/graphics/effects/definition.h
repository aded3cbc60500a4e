// What an effect is called, what runs it and which parameters it has. Definitions are JSON texts.
#pragma once

#include <string>
#include <variant>
#include <vector>

#include "runtime/data/reader.h"

namespace skl {

enum class EffectKind { Unusable, Filter, Script };

enum class EffectParameterType : int { Unknown, Float, Int, Bool, Sampler };

// A float, an int or a bool, or the name of a sampler's sprite.
using EffectDatum = std::variant<float, int32_t, std::string>;
using EffectData = std::vector<EffectDatum>;

struct EffectParameter {
    std::string name;
    std::string display_name;
    EffectParameterType type = EffectParameterType::Unknown;
    int elements = 0;
    int array_size = 0;
    EffectData defaults, minimum, maximum;  // empty when not given
    bool repeat = false;
    bool filter = false;
};

struct EffectDefinition {
    std::string name;
    std::string display_name;
    std::string program_name;  // of the filter's shader, or of the script constructor
    EffectKind kind = EffectKind::Unusable;
    std::vector<EffectParameter> parameters;

    const EffectParameter* find(std::string_view parameter) const;
};

// Raises for text that is no JSON.
EffectDefinition Effects_ParseDefinition(std::string_view json);

// The chunk FEDS.
void Effects_LoadChunk(Chunk chunk);

// From the data file, else from the global variable "<name>_info", else one without parameters.
const EffectDefinition& Effects_GetDefinition(const std::string& name);
// The name that it was asked for by, which may differ from its own.
std::string Effects_GetDefinitionKey(const EffectDefinition& definition);

// No effect may be used afterwards.
void Effects_FreeDefinitions();

}  // namespace skl
