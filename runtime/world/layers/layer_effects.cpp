#include "runtime/world/layers/layer_effects.h"

#include "runtime/graphics/effects/effect.h"
#include "runtime/graphics/effects/temp_surfaces.h"
#include "runtime/world/cameras/camera.h"
#include "runtime/world/instances/attached_scripts.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/rooms/room_table.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

// By id, because an effect's script may add and delete layers.
template <typename Visit>
void for_each_layer(CRoom* room, Visit visit) {
    if (!room) return;
    std::vector<int> ids;
    for (const RoomLayer* layer = room->layers.list.head(); layer; layer = layer->next)
        ids.push_back(layer->id);
    for (const int id : ids) {
        if (RoomLayer* layer = Layer_FindById(*room, id)) visit(*layer);
    }
}

EffectInstance* effect_from_data(const LayerEffectInfo& info) {
    EffectInstance* effect = Effects_CreateInstance(info.type);
    if (!effect) return nullptr;
    const auto to_data = [](const auto& values) { return EffectData(values.begin(), values.end()); };
    for (const LayerEffectParam& parameter : info.parameters)
        effect->SetParameterFromData(parameter.name, std::visit(to_data, parameter.values));
    effect->SetSingleLayer(info.affectsSingleLayerOnly);
    return effect;
}

EffectInstance* effect_from_name(const RoomLayer& layer) {
    const bool names_one = layer.name.starts_with("effect_") || layer.name.starts_with("filter_");
    return names_one && layer.effect.is_undefined() ? Effects_CreateInstance('_' + layer.name) : nullptr;
}

void SetupLayerEffect(CRoom& room, RoomLayer& layer) {
    EffectInstance* effect = layer.effectInfo ? effect_from_data(*layer.effectInfo) : effect_from_name(layer);
    if (!effect) return;
    layer.effect = effect;
    room.AddEffectLayer(layer.id);
}

}  // namespace

void Effects_Init() {
    Effects_SetScriptSelf(Script_NewSelf());
    for (int index = 0; index < Room_GetCount(); ++index) {
        CRoom* room = Room_Get(index);
        for_each_layer(room, [&](RoomLayer& layer) { SetupLayerEffect(*room, layer); });
    }
}

void Effects_StepLayers(CRoom* room) {
    for_each_layer(room ? room : g_World.room, [](RoomLayer& layer) {
        layer.effectEnabled = layer.effectRequested;
        EffectInstance* effect = layer.effect.as<EffectInstance>();
        if (effect && layer.visible && layer.effectEnabled) effect->Step();
    });
    Effects_EndStep();
}

void Effects_BroadcastLayerEvent(std::string_view method, CRoom* room, bool visible_only) {
    for_each_layer(room ? room : g_World.room, [&](const RoomLayer& layer) {
        ZVObjectBase* host = Effects_GetFilterHost(layer.effect);
        if (host && (layer.visible || !visible_only)) Effects_CallFilterMethod(*host, method);
    });
}

void Effects_RemoveAllLayerEffects() {
    for (int index = 0; index < Room_GetCount(); ++index) {
        CRoom* room = Room_Get(index);
        for_each_layer(room, [](RoomLayer& layer) { layer.effect = RValue::undefined(); });
        if (room) room->ClearEffectLayers();
    }
    Effects_SetScriptSelf(nullptr);
    TempSurface_FreeAll();
}

}  // namespace skl
