// Joints. The first two arguments of those that make one are its instances.
#include "runtime/builtins/physics/physics_arguments.h"
#include "runtime/physics/joint_kinds.h"
#include "runtime/world/objects/object_table.h"

namespace skl {
namespace {

// An object stands for its first instance.
CInstance* Physics_FindInstance(int target) {
    if (target >= kFirstInstanceId) return Instance_FindById(target);
    const CObjectDef* object = Object_Get(target);
    return object ? object->instances_with_children.front() : nullptr;
}

CInstance* require_instance(const Args& args, int i, ZVObjectBase* self, ZVObjectBase* other) {
    CInstance* instance = Physics_FindInstance(Arg_Target(args, i, self, other));
    if (!instance) Error_Raise("Unable to find instance: %d", args.int32(i));
    return instance;
}

std::optional<JointEnds> require_ends(const char* name, ZVObjectBase* self, ZVObjectBase* other,
                                      const Args& args) {
    args.resolve_structs();
    const CInstance* first = require_instance(args, 0, self, other);
    const CInstance* second = first ? require_instance(args, 1, self, other) : nullptr;
    if (!second || !Physics_RequireWorld()) return std::nullopt;
    CPhysicsObject *a = PhysicsObject_Of(*first), *b = PhysicsObject_Of(*second);
    if (a && b) return JointEnds{*a, *b};
    Error_Raise("%s: An instance does not have an associated physics representation", name);
    return std::nullopt;
}

CPhysicsJoint* require_joint(const Args& args, int i = 0) {
    args.resolve_structs();
    CPhysicsJoint* joint = PhysicsJoint_Find(args.int32(i));
    if (!joint) Error_Raise("A joint does not exist");
    return joint;
}

JointLimit read_limit(const Args& args, int first) {
    return {args.float32(first), args.float32(first + 1), args.boolean(first + 2)};
}

JointMotor read_motor(const Args& args, int first, int enabled) {
    return {args.float32(first), args.float32(first + 1), args.boolean(enabled)};
}

JointSpring read_spring(const Args& args, int first) {
    return {args.float32(first), args.float32(first + 1)};
}

}  // namespace

// The last argument says whether the bodies collide. The body gives the joint's id.
#define SKL_JOINT_BUILTIN(name, argument_count, name_in_errors)                                    \
    static int J_##name(JointEnds ends, const Args& args);                                         \
    SKL_BUILTIN(name, argument_count) {                                                            \
        const std::optional<JointEnds> ends = require_ends(name_in_errors, self, other, args);     \
        result = ends ? J_##name({ends->a, ends->b, args.boolean(argument_count - 1)}, args) : -1; \
    }                                                                                              \
    static int J_##name(JointEnds ends, const Args& args)

SKL_JOINT_BUILTIN(physics_joint_distance_create, 7, args.function()) {
    return PhysicsWorld_CreateDistanceJoint(ends, Arg_Point(args, 2), Arg_Point(args, 4));
}

SKL_JOINT_BUILTIN(physics_joint_rope_create, 8, "physics_rope_distance_create") {
    return PhysicsWorld_CreateRopeJoint(ends, Arg_Point(args, 2), Arg_Point(args, 4), args.float32(6));
}

SKL_JOINT_BUILTIN(physics_joint_revolute_create, 11, args.function()) {
    return PhysicsWorld_CreateRevoluteJoint(ends, Arg_Point(args, 2), read_limit(args, 4),
                                            read_motor(args, 7, 9));
}

SKL_JOINT_BUILTIN(physics_joint_prismatic_create, 13, args.function()) {
    return PhysicsWorld_CreatePrismaticJoint(ends, Arg_Point(args, 2), Arg_Point(args, 4),
                                             read_limit(args, 6), read_motor(args, 9, 11));
}

SKL_JOINT_BUILTIN(physics_joint_pulley_create, 12, args.function()) {
    return PhysicsWorld_CreatePulleyJoint(ends, Arg_Point(args, 2), Arg_Point(args, 4), Arg_Point(args, 6),
                                          Arg_Point(args, 8), args.float32(10));
}

SKL_JOINT_BUILTIN(physics_joint_wheel_create, 12, args.function()) {
    return PhysicsWorld_CreateWheelJoint(ends, Arg_Point(args, 2), Arg_Point(args, 4), read_motor(args, 7, 6),
                                         read_spring(args, 9));
}

SKL_JOINT_BUILTIN(physics_joint_weld_create, 8, args.function()) {
    return PhysicsWorld_CreateWeldJoint(ends, Arg_Point(args, 2), args.float32(4), read_spring(args, 5));
}

SKL_JOINT_BUILTIN(physics_joint_friction_create, 7, args.function()) {
    return PhysicsWorld_CreateFrictionJoint(ends, Arg_Point(args, 2), args.float32(4), args.float32(5));
}

SKL_BUILTIN(physics_joint_gear_create, 5) {
    const std::optional<JointEnds> ends = require_ends(args.function(), self, other, args);
    CPhysicsJoint* first = ends ? require_joint(args, 2) : nullptr;
    CPhysicsJoint* second = first ? require_joint(args, 3) : nullptr;
    result = second ? PhysicsWorld_CreateGearJoint(*ends, *first, *second, args.float32(4)) : -1;
}

SKL_BUILTIN(physics_joint_enable_motor, 2) {
    if (CPhysicsJoint* joint = require_joint(args)) PhysicsJoint_EnableMotor(*joint, args.boolean(1));
}

SKL_BUILTIN(physics_joint_get_value, 2) {
    if (const CPhysicsJoint* joint = require_joint(args))
        result = PhysicsJoint_GetValue(*joint, JointValue{args.int32(1)});
}

SKL_BUILTIN(physics_joint_set_value, 3) {
    CPhysicsJoint* joint = require_joint(args);
    if (!joint) return;
    const JointValue which{args.int32(1)};
    PhysicsJoint_SetValue(*joint, which, args.float32(2));
}

SKL_BUILTIN(physics_joint_delete, 1) {
    if (Physics_RequireWorld()) PhysicsJoint_Delete(args.int32(0));
}

}  // namespace skl
