// The eight lights and the ambient colour, for the built-in lit shader and for game shaders that ask for
// them.
#pragma once

#include <cstdint>
#include <optional>

#include "runtime/base/matrix.h"

namespace skl {

inline constexpr int kLightCount = 8;

enum class LightType : int { Directional, Point };

struct Light {
    bool enabled = false;
    LightType type = LightType::Directional;
    Vector4 towards_light{};   // of a directional light: its direction negated, and 1
    Vector4 position_range{};  // of a point light
    uint32_t colour = 0;       // opaque once the light is defined
};

struct LightTable {
    std::array<Light, kLightCount> lights;
    bool lighting = false;
    // Until it is defined, scripts and game shaders see white and the built-in shader black.
    std::optional<uint32_t> ambient;

    uint32_t ambient_or_white() const { return ambient.value_or(0xFFFFFFFF); }
};
const LightTable& Light_Table();

// An index outside the table changes nothing.
void Light_DefineDirection(int index, Vector3 direction, uint32_t colour);
void Light_DefinePoint(int index, Vector3 position, float range, uint32_t colour);
void Light_Enable(int index, bool enabled);
void Light_SetAmbient(uint32_t colour);
void Light_SetLighting(bool enabled);

void Lights_Reset();

}  // namespace skl
