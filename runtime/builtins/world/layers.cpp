// Layers as a whole, and the instances on them.
#include "runtime/builtins/world/layer_arguments.h"
#include "runtime/core/values/array.h"
#include "runtime/world/instances/targets.h"
#include "runtime/world/layers/layer_instances.h"

namespace skl {
namespace {

constexpr const char* kNotFound = "layer not found in current room";
constexpr const char* kCannotFind = "can't find specified layer";
constexpr const char* kCouldNotFind = "could not find specified layer in current room";

template <auto Field>
void set_field(SKL_NATIVE_PARAMETERS) {
    if (!begin_call(result, args, 2)) return;
    if (RoomLayer* layer = layer_argument(args)) read_argument(layer->*Field, args, 1);
}

template <auto Field, int Missing>
void get_field(SKL_NATIVE_PARAMETERS) {
    if (!begin_call(result, args, 1)) return;
    const RoomLayer* layer = layer_argument(args);
    result = layer ? RValue(layer->*Field) : RValue(Missing);
}

template <auto Field, int Missing>
void add_field(const std::string& name) {
    Code_Function_Register("layer_" + name, set_field<Field>, 2);
    Code_Function_Register("layer_get_" + name, get_field<Field, Missing>, 1);
}

template <void (*Set)(RoomLayer&, const RValue&)>
void set_script(SKL_NATIVE_PARAMETERS) {
    if (!begin_call(result, args, 2)) return;
    if (RoomLayer* layer = layer_argument(args)) Set(*layer, args[1]);
}

template <bool Active>
void set_instances_active(SKL_NATIVE_PARAMETERS) {
    if (!begin_call(result, args, 1)) return;
    result = 0;
    if (RoomLayer* layer = layer_argument(args)) Layer_SetInstancesActive(*layer, Active);
}

// Without the dynamic ones.
std::vector<RValue> layer_ids(const CRoom& room, std::optional<int> depth = {}) {
    std::vector<RValue> ids;
    for (const RoomLayer& layer : room.layers.list) {
        if (!layer.dynamic && depth.value_or(layer.depth) == layer.depth) ids.emplace_back(layer.id);
    }
    return ids;
}

LayerElement* element_argument(const Args& args) {
    CRoom* room = Layer_GetTargetRoom();
    LayerElement* element = room ? Layer_FindElementById(*room, args.int32(0)) : nullptr;
    if (!element) report_miss(args, room ? "can't find specified element" : "room is invalid");
    return element;
}

}  // namespace

SKL_BUILTIN_GROUP(Layer) {
    add_field<&RoomLayer::x, 0>("x");
    add_field<&RoomLayer::y, 0>("y");
    add_field<&RoomLayer::hspeed, 0>("hspeed");
    add_field<&RoomLayer::vspeed, 0>("vspeed");
    add_field<&RoomLayer::shader, -1>("shader");
    Code_Function_Register("layer_script_begin", set_script<Layer_SetBeginScript>, 2);
    Code_Function_Register("layer_script_end", set_script<Layer_SetEndScript>, 2);
    Code_Function_Register("layer_get_script_begin", get_field<&RoomLayer::beginScript, -1>, 1);
    Code_Function_Register("layer_get_script_end", get_field<&RoomLayer::endScript, -1>, 1);
    Code_Function_Register("instance_activate_layer", set_instances_active<true>, 1);
    Code_Function_Register("instance_deactivate_layer", set_instances_active<false>, 1);
}

SKL_BUILTIN(layer_get_id, 1) {
    const CRoom* room = Layer_GetTargetRoom();
    if (!begin_call(result, args, 1) || !room) return;
    if (const RoomLayer* layer = Layer_FindByName(*room, args.string(0))) result = layer->id;
}

SKL_BUILTIN(layer_get_id_at_depth, 1) {
    if (!begin_call(result, args, 1, "takes a single argument")) return;
    const CRoom* room = Layer_GetTargetRoom();
    std::vector<RValue> ids = room ? layer_ids(*room, args.int32(0)) : std::vector<RValue>{};
    if (ids.empty()) ids.emplace_back(-1);
    result = RValue_MakeArray(std::move(ids));
}

SKL_BUILTIN(layer_exists, 1) {
    if (begin_call(result, args, 1)) result = layer_argument(args) != nullptr;
}

SKL_BUILTIN(layer_get_all, 0) {
    const CRoom* room = Layer_GetTargetRoom();
    if (begin_call(result, args, 0, "doesn't take any arguments") && room)
        result = RValue_MakeArray(layer_ids(*room));
}

SKL_BUILTIN(layer_get_all_elements, 1) {
    if (!begin_call(result, args, 1, "takes one argument")) return;
    const RoomLayer* layer = layer_argument(args, kCannotFind);
    if (!layer) return;
    std::vector<RValue> ids;
    for (const LayerElement& element : layer->elements) {
        const CInstance* instance = element.BoundInstance();
        if (!instance || !instance->HasFlag(InstanceFlag::kGone)) ids.emplace_back(element.id);
    }
    result = RValue_MakeArray(std::move(ids));
}

SKL_BUILTIN(layer_get_name, 1) {
    if (!begin_call(result, args, 1, "takes a layer name or ID")) return;
    if (const RoomLayer* layer = layer_argument(args)) result = layer->name;
}

SKL_BUILTIN(layer_get_depth, 1) {
    if (!begin_call(result, args, 1)) return;
    if (const RoomLayer* layer = layer_argument(args, kNotFound)) result = layer->depth;
}

SKL_BUILTIN(layer_depth, 2) {
    if (!begin_call(result, args, 2, "wrong number of parameters")) return;
    RoomLayer* layer = layer_argument(args, kCannotFind);
    if (layer) Layer_ChangeDepth(*Layer_GetTargetRoom(), *layer, args.int32(1));
}

SKL_BUILTIN(layer_set_visible, 2) {
    if (!begin_call(result, args, 2)) return;
    if (RoomLayer* layer = layer_argument(args, kCouldNotFind)) layer->visible = args.boolean(1);
}

SKL_BUILTIN(layer_get_visible, 1) {
    if (!begin_call(result, args, 1)) return;
    const RoomLayer* layer = layer_argument(args, kCouldNotFind);
    result = layer && layer->visible;
}

SKL_BUILTIN(layer_create, 2) {
    result = -1;
    if (!args.has(0)) return Error_Raise("layer_create() - must have at least 1 argument");
    const int depth = args.int32(0);
    const std::optional<std::string> name = args.has(1) ? std::optional(args.string(1)) : std::nullopt;
    CRoom nowhere;
    CRoom* room = Layer_GetTargetRoom();
    result = Layer_Create(room ? *room : nowhere, depth, name).id;
}

SKL_BUILTIN(layer_destroy, 1) {
    if (!begin_call(result, args, 1)) return;
    if (const RoomLayer* layer = layer_argument(args, kNotFound))
        Layer_Delete(*Layer_GetTargetRoom(), layer->id);
}

SKL_BUILTIN(layer_destroy_instances, 1) {
    CRoom* room = Layer_GetTargetRoom();
    if (!begin_call(result, args, 1, "takes one argument") || !room) return;
    if (RoomLayer* layer = layer_argument(args, kCannotFind)) Layer_DestroyInstances(*room, *layer);
}

SKL_BUILTIN(layer_add_instance, 2) {
    if (!begin_call(result, args, 2)) return;
    RoomLayer* layer = required_layer_argument(args);
    if (!layer) return;
    CRoom& room = *Layer_GetTargetRoom();
    if (!Room_IsRunning(room)) return Layer_ReserveInstance(room, *layer, args.int32(1));
    CInstance* instance = Instance_FindById(args.int32(1));
    if (!instance) return Error_Raise("layer_add_instance() - could not find specified instance");
    Layer_MoveInstanceToFront(room, *layer, *instance);
}

SKL_BUILTIN(layer_has_instance, 2) {
    if (!begin_call(result, args, 2)) return;
    result = RValue::boolean(false);
    const RoomLayer* layer = layer_argument(args, kCouldNotFind);
    if (!layer) return;
    const int target = args.int32(1);
    if (target < kFirstInstanceId) {
        result = RValue::boolean(Layer_HasObject(*layer, target));
    } else if (const CInstance* instance = Instance_FindById(target)) {
        result = RValue::boolean(instance->HasFlag(InstanceFlag::kOnLayer) && instance->i_layer == layer->id);
    } else {
        report_miss(args, "could not find specified instance");
    }
}

SKL_BUILTIN(layer_instance_get_instance, 1) {
    if (!begin_call(result, args, 1)) return;
    const auto* element = Layer_FindElement<InstanceElement>(args.int32(0));
    result = element ? RValue::ref(element->instance_id) : RValue(int{kNoone});
}

SKL_BUILTIN(layer_get_element_layer, 1) {
    if (!begin_call(result, args, 1, "takes a single parameter")) return;
    if (const LayerElement* element = element_argument(args)) result = element->layer->id;
}

SKL_BUILTIN(layer_get_element_type, 1) {
    if (!begin_call(result, args, 1, "takes a single parameter")) return;
    if (const LayerElement* element = element_argument(args)) result = static_cast<int>(element->kind);
}

SKL_BUILTIN(layer_element_move, 2) {
    if (!begin_call(result, args, 2, "takes two parameters")) return;
    LayerElement* element = element_argument(args);
    if (!element) return;
    CRoom& room = *Layer_GetTargetRoom();
    RoomLayer* target = Layer_FindById(room, args.int32(1));
    if (!target) return report_miss(args, "can't find target layer");
    Layer_MoveElement(*element, *target);
}

SKL_BUILTIN(layer_set_target_room, 1) { Layer_State().target_room = args.int32(0); }
SKL_BUILTIN(layer_get_target_room, 0) { result = Layer_State().target_room; }
SKL_BUILTIN(layer_reset_target_room, 0) { Layer_State().target_room = -1; }

SKL_BUILTIN(layer_force_draw_depth, 2) {
    if (args.count() != 2) return Error_Raise("layer_force_draw_depth() - takes two parameters");
    Layer_ForceDrawDepth(args.boolean(0), static_cast<float>(args.int32(1)));
}
SKL_BUILTIN(layer_is_draw_depth_forced, 0) { result = Layer_State().depth_forced; }
SKL_BUILTIN(layer_get_forced_depth, 0) { result = Layer_State().forced_depth; }

}  // namespace skl
