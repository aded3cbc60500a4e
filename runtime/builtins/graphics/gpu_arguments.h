// What the families of matrices, render states, lights, shaders and vertices share.
#pragma once

#include <bit>

#include "runtime/builtins/builtins.h"
#include "runtime/data/game_data.h"

// Games without layers do not have these.
#define SKL_LAYER_MODE_BUILTIN(name, argument_count) \
    SKL_BUILTIN_IF(name, argument_count, ::skl::Data_LayerMode)

namespace skl {

inline constexpr int kGpuSetterResult = -1;

// Raises the message, and gives false, when the condition does not hold.
inline bool Builtin_Require(bool condition, const char* message) {
    if (!condition) Error_Raise("%s", message);
    return condition;
}

// Render and sampler states hold an unsigned number, or the bits of a float.
inline RValue Builtin_StateValue(int bits, bool is_float) {
    return is_float ? RValue(std::bit_cast<float>(bits)) : RValue(static_cast<uint32_t>(bits));
}

inline std::vector<float> Builtin_Floats(std::span<const RValue> values) {
    std::vector<float> floats;
    floats.reserve(values.size());
    for (const RValue& value : values) floats.push_back(static_cast<float>(RValue_ToReal(value)));
    return floats;
}

}  // namespace skl
