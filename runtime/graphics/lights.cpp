#include "runtime/graphics/lights.h"

#include "runtime/base/colour.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/device_state.h"

namespace skl {
namespace {

LightTable g_lights;

// What is queued was lit by the table as it is now.
void begin_change() {
    VertexBuilder_Flush();
    DeviceState_MarkDirty(kDirtyLighting);
}

Light* light_to_change(int index) {
    if (static_cast<unsigned>(index) >= kLightCount) return nullptr;
    begin_change();
    return &g_lights.lights[index];
}

void define(int index, LightType type, const Vector4& towards, const Vector4& position, uint32_t colour) {
    if (Light* light = light_to_change(index))
        *light = {light->enabled, type, towards, position, colour | kAlphaMask};
}

}  // namespace

const LightTable& Light_Table() { return g_lights; }

void Light_DefineDirection(int index, Vector3 direction, uint32_t colour) {
    const Vector3 unit = Vector_Normalise(direction);
    define(index, LightType::Directional, {-unit.x, -unit.y, -unit.z, 1}, {}, colour);
}

void Light_DefinePoint(int index, Vector3 position, float range, uint32_t colour) {
    define(index, LightType::Point, {}, {position.x, position.y, position.z, range}, colour);
}

void Light_Enable(int index, bool enabled) {
    if (Light* light = light_to_change(index)) light->enabled = enabled;
}

void Light_SetAmbient(uint32_t colour) {
    begin_change();
    g_lights.ambient = colour | kAlphaMask;
}

void Light_SetLighting(bool enabled) {
    g_lights.lighting = enabled;
    Graphics_SetLighting(enabled);
}

void Lights_Reset() { g_lights = {}; }

}  // namespace skl
