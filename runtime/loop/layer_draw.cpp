#include "runtime/loop/layer_draw.h"

#include "runtime/core/collector/gc.h"
#include "runtime/core/values/convert.h"
#include "runtime/draw/shapes.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/draw_state.h"
#include "runtime/graphics/effects/effect.h"
#include "runtime/graphics/shader.h"
#include "runtime/graphics/transforms.h"
#include "runtime/loop/element_draw.h"
#include "runtime/platform/window.h"
#include "runtime/world/cameras/camera.h"
#include "runtime/world/instances/attached_scripts.h"
#include "runtime/world/instances/instance_sprites.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/objects/object_lists.h"
#include "runtime/world/objects/perform.h"
#include "runtime/world/rooms/room.h"

namespace skl {
namespace {

// A layer's hooks see the layer's id as event_object.
CurrentEvent hook_event(int layer_id, DrawEvent event) { return {layer_id, kEventDraw, event}; }

void Layer_CallEffectMethod(int layer_id, ZVObjectBase* host, const char* name, DrawEvent event) {
    if (!host) return;
    const ScopedValue current(g_World.event, hook_event(layer_id, event));
    const RValue id = RValue::int32(layer_id);
    Effects_CallFilterMethod(*host, name, {&id, 1});
}

void Layer_RunScript(int layer_id, RValue script, DrawEvent event) {
    const ScopedValue current(g_World.event, hook_event(layer_id, event));
    if (script.is_object()) {
        CInstance* self = Camera_Manager().script_instance;
        RValue result;
        Method_TryCallOnSelf(self ? self : &GlobalObject(), result, script);
        return;
    }
    CInstance& self = Layer_ScriptInstance();
    const ScopedValue on_layer(self.m_Instflags, self.m_Instflags | InstanceFlag::kOnLayer);
    const ScopedValue its_layer(self.i_layer, layer_id);
    Script_RunOn(self, RValue_ToInt32(script));
}

// Any script may delete the layer, so it is held by its id from one hook to the next. The shader and the
// effect that began are the ones that end.
class LayerHooks {
public:
    LayerHooks(const CRoom& room, const RoomLayer& layer, DrawEvent event)
        : room_(room),
          id_(layer.id),
          event_(event),
          shader_(layer.shader),
          host_(layer.effectEnabled ? Effects_GetFilterHost(layer.effect) : nullptr) {}

    static bool needed_by(const RoomLayer& layer) {
        return layer.shader != kNoShader || layer.effect.is_object() || layer.HasBeginScript() ||
               layer.HasEndScript();
    }

    void open() const {
        Layer_CallEffectMethod(id_, host_, "layer_begin", event_);
        if (shader_ != kNoShader) Shader_Set(shader_);
        if (layer() && layer()->HasBeginScript()) Layer_RunScript(id_, layer()->beginScript, event_);
    }

    void close() const {
        if (layer() && layer()->HasEndScript()) Layer_RunScript(id_, layer()->endScript, event_);
        if (shader_ != kNoShader) Shader_Reset();
        Layer_CallEffectMethod(id_, host_, "layer_end", event_);
    }

private:
    const RoomLayer* layer() const { return Layer_FindById(room_, id_); }

    const CRoom& room_;
    int id_;
    DrawEvent event_;
    int shader_;
    ZVObjectBase* host_;
};

void set_drawing_depth(const RoomLayer& layer) {
    const LayerState& state = Layer_State();
    Graphics_SetDepth(state.depth_forced ? state.forced_depth : static_cast<float>(layer.depth));
}

// Calls visit(ElementList::Walk&) between the layer's hooks.
template <typename Visit>
void visit_layer(const CRoom& room, RoomLayer& layer, DrawEvent event, Visit visit) {
    if (!layer.visible) return;
    set_drawing_depth(layer);
    ElementList::Walk elements(layer.elements);
    if (!LayerHooks::needed_by(layer)) return visit(elements);
    const LayerHooks hooks(room, layer, event);
    hooks.open();
    visit(elements);
    hooks.close();
}

template <typename Visit>
void visit_layers(CRoom& room, DrawEvent event, Visit visit) {
    LayerList::Walk layers(room.layers.list, LayerList::Walk::kBackward);
    while (RoomLayer* layer = layers.next()) visit_layer(room, *layer, event, visit);
}

bool is_left_to_sequence(const CInstance& instance) {
    constexpr uint32_t kBoth = InstanceFlag::kDrivenBySequence | InstanceFlag::kDrawnBySequence;
    return (instance.m_Instflags & kBoth) == kBoth;
}

// The instances that have the event and are not destroyed; it stops looking at the second.
struct Performers {
    int count = 0;
    CInstance* first = nullptr;
};

Performers find_performers(DrawEvent event) {
    Performers found;
    for (const int index : ObjectLists_Get(kEventDraw, event)) {
        const CObjectDef* object = Object_Get(index);
        if (!object) continue;
        for (CInstance* instance : object->instances) {
            if (instance->HasFlag(InstanceFlag::kGone)) continue;
            if (++found.count > 1) return found;
            found.first = instance;
        }
    }
    return found;
}

// Calls perform(CInstance&) for each instance that is to get the event.
template <typename Perform>
void run_pass(const RectF& area, DrawEvent event, Perform perform) {
    if (!g_World.room) return;
    CRoom& room = *g_World.room;
    g_View.bounds = area;
    Graphics_MarkViewChanged();
    const auto offer = [&](CInstance& instance) {
        if (Instance_IsShown(instance) && Object_HasEvent(instance.m_pObject, kEventDraw, event))
            perform(instance);
    };

    // Layer scripts run in every pass. Without any, most passes concern one instance or none.
    if (const Performers found = find_performers(event); found.count < 2 && !Layer_State().script_instance) {
        RoomLayer* layer = found.first ? Layer_FindById(room, found.first->i_layer) : nullptr;
        if (layer) visit_layer(room, *layer, event, [&](ElementList::Walk&) { offer(*found.first); });
        return;
    }
    visit_layers(room, event, [&](ElementList::Walk& elements) {
        while (const LayerElement* element = elements.next()) {
            if (element->kind != ElementKind::Instance || Element_IsInInactiveList(*element)) return;
            if (CInstance* instance = element->BoundInstance()) offer(*instance);
        }
    });
}

}  // namespace

void Room_DrawLayers(const RectF& area) {
    if (!g_World.room) return;
    visit_layers(*g_World.room, kDrawNormal, [&](ElementList::Walk& elements) {
        while (LayerElement* element = elements.next()) {
            if (Element_IsInInactiveList(*element)) return;
            CInstance* instance = element->BoundInstance();
            if (!instance) {
                Layer_DrawElement(area, *element);
            } else if (!is_left_to_sequence(*instance)) {
                Instance_Draw(*instance);
            }
        }
    });
    VertexBuilder_Flush();
}

void Draw_RunLayerEvent(const RectF& area, DrawEvent event) {
    run_pass(area, event,
             [&](CInstance& instance) { PerformEventSafe(&instance, &instance, kEventDraw, event); });
}

bool Draw_RunPreDrawEvent(const RectF& area, bool clear_first) {
    bool cleared = false;
    run_pass(area, kDrawPre, [&](CInstance& instance) {
        if (clear_first && !std::exchange(cleared, true)) Draw_ClearToWindowColour();
        PerformEventSafe(&instance, &instance, kEventDraw, kDrawPre);
    });
    return cleared;
}

void Draw_ClearToWindowColour() { Draw_Clear(Window_GetColour() | kAlphaMask); }

}  // namespace skl
