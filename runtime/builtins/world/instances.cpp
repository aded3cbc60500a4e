// Creating, finding, destroying and deactivating instances.
#include "runtime/builtins/world/instance_arguments.h"
#include "runtime/world/instances/commands.h"

namespace skl {
namespace {

constexpr int kVariablesArgument = 4;

// False after an error.
bool read_variables(const Args& args, ZVObjectBase*& variables) {
    if (!args.has(kVariablesArgument)) return true;
    variables = args[kVariablesArgument].object();
    if (!variables) Error_Raise("argument 5 needs to be a struct");
    return variables != nullptr;
}

BoundingBox read_region(const Args& args) {
    const float left = args.float32(0), top = args.float32(1);
    return {left, top, left + args.float32(2), top + args.float32(3)};
}

template <CInstance* (*Find)(float x, float y, int target)>
void find_by_distance(SKL_NATIVE_PARAMETERS) {
    const Point from = Arg_Point(args, 0);
    result = Instance_ValueOf(Find(from.x, from.y, Arg_Target(args, 2, self, other)));
}

}  // namespace

SKL_BUILTIN(instance_create_depth, 4) {
    const Point at = Arg_Point(args, 0);
    const int depth = args.int32(2), object = args.int32(3);
    ZVObjectBase* variables = nullptr;
    if (!read_variables(args, variables)) return;
    const CInstance* made = Command_InstanceCreateDepth(object, at.x, at.y, depth, nullptr, variables);
    result = RValue::ref(made ? made->i_id : -1);
}

SKL_BUILTIN(instance_create_layer, 4) {
    const Point at = Arg_Point(args, 0);
    const int object = args.int32(3);
    ZVObjectBase* variables = nullptr;
    if (!read_variables(args, variables)) return;
    const CInstance* made =
        args[2].is_string()
            ? Command_InstanceCreateLayer(object, at.x, at.y, args[2].text(), nullptr, variables)
            : Command_InstanceCreateLayerId(object, at.x, at.y, args.int32(2), nullptr, variables);
    result = RValue::ref(made ? made->i_id : kNoone);
}

SKL_INSTANCE_BUILTIN(instance_copy, 1) {
    const CInstance* copy = Command_InstanceCopy(instance, args.boolean(0));
    result = copy ? copy->Reference() : RValue(-1);
}

SKL_BUILTIN(instance_change, 2) {
    CInstance* instance = CInstance::From(self);
    if (!instance) return Error_Raise("not an instance");
    Command_InstanceChange(*instance, args.int32(0), args.boolean(1));
}

SKL_BUILTIN(instance_destroy, kAnyCount) {
    const int target = args.int32_or(0, kSelf);
    const bool destroy_event = args.boolean_or(1, true);
    if (target != kSelf && target != kOther) return Instance_DestroyTargets(target, destroy_event);
    CInstance* instance = CInstance::From(target == kSelf ? self : other);
    if (!instance) return Error_Raise("not an instance");
    Instance_Destroy(*instance, destroy_event);
}

SKL_BUILTIN(instance_exists, 1) {
    result =
        !args[0].is_undefined() && !args[0].is_array() && Instance_Exists(Arg_Target(args, 0, self, other));
}

SKL_BUILTIN(instance_find, 2) {
    result = Instance_ValueOf(Instance_Find(Arg_Target(args, 0, self, other), args.int32(1)));
}
SKL_BUILTIN(instance_number, 1) { result = Instance_Count(Arg_Target(args, 0, self, other)); }
SKL_BUILTIN(instance_id_get, 1) { result = Instance_IdAt(args.int32(0)); }

SKL_BUILTIN_GROUP(InstanceDistance) {
    Code_Function_Register("instance_nearest", find_by_distance<Command_InstanceNearest>, 3);
    Code_Function_Register("instance_furthest", find_by_distance<Command_InstanceFurthest>, 3);
}

SKL_BUILTIN(instance_deactivate_all, 1) { Instance_DeactivateAll(Arg_NotMe(args, 0, self)); }
SKL_BUILTIN(instance_deactivate_object, 1) { Instance_DeactivateObject(Arg_Target(args, 0, self, other)); }
SKL_BUILTIN(instance_deactivate_region, 6) {
    Instance_DeactivateRegion(read_region(args), args.boolean(4), Arg_NotMe(args, 5, self));
}

SKL_BUILTIN(instance_activate_all, 0) { Instance_ActivateObject(kAll); }
SKL_BUILTIN(instance_activate_object, 1) { Instance_ActivateObject(Arg_Target(args, 0, self, other)); }
SKL_BUILTIN(instance_activate_region, 5) { Instance_ActivateRegion(read_region(args), args.boolean(4)); }

}  // namespace skl
