#include "runtime/world/layers/layer_effects.h"

#include "runtime/graphics/effects/effect.h"
#include "runtime/graphics/effects/temp_surfaces.h"
#include "runtime/storage/buffer/saved_fields.h"
#include "runtime/storage/buffer/value_record.h"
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

EffectInstance* effect_on(const CRoom* room, int layer_id) {
    const RoomLayer* layer = room ? Layer_FindById(*room, layer_id) : nullptr;
    return layer ? layer->effect.as<EffectInstance>() : nullptr;
}

void write_effect(IBuffer& out, EffectInstance& effect) {
    const SavedFieldWriter fields{out};
    fields(Effects_AffectsSingleLayer(effect.host), static_cast<int>(effect.definition.parameters.size()));
    for (const EffectParameter& parameter : effect.definition.parameters) {
        fields(parameter.name);
        RValue_WriteToBuffer(out, effect.GetParameter(parameter.name));
    }
}

void read_effect(IBuffer& in, EffectInstance* effect) {
    const bool single_layer = in.ReadFlag();
    if (effect) effect->SetSingleLayer(single_layer);
    for (int count = in.ReadCount(); count > 0; --count) {
        const std::string name = in.ReadString();
        const RValue value = RValue_ReadFromBuffer(in);
        if (effect && !value.is_undefined()) effect->SetParameter(name, value);
    }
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

void Effects_SerialiseLayers(IBuffer& out, const CRoom& room, const CRoom* source) {
    std::vector<const RoomLayer*> layers;
    for (const RoomLayer& layer : room.layers.list) {
        if (Effects_IsEffectInstance(layer.effect)) layers.push_back(&layer);
    }
    const SavedFieldWriter fields{out};
    fields(static_cast<int>(layers.size()));
    for (const RoomLayer* layer : layers) {
        EffectInstance& effect = *layer->effect.as<EffectInstance>();
        fields(layer->id, Effects_GetDefinitionKey(effect.definition),
               &effect == effect_on(source, layer->id));
        write_effect(out, effect);
    }
}

void Effects_DeserialiseLayers(IBuffer& in, CRoom& room, const CRoom* source) {
    room.ClearEffectLayers();
    for (RoomLayer& layer : room.layers.list) layer.effect = RValue::undefined();
    for (int count = in.ReadCount(); count > 0; --count) {
        const int layer_id = in.ReadInt32();
        const std::string key = in.ReadString();
        EffectInstance* effect = in.ReadFlag() ? effect_on(source, layer_id) : nullptr;
        if (!effect || Effects_GetDefinitionKey(effect->definition) != key)
            effect = Effects_CreateInstance(key);
        read_effect(in, effect);
        RoomLayer* layer = Layer_FindById(room, layer_id);
        if (!effect || !layer) continue;
        layer->effect = effect;
        room.AddEffectLayer(layer_id);
    }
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
