// Self's body: forces, mass, overlap, and the fixtures bound to it.
#include "runtime/builtins/physics/physics_arguments.h"

namespace skl {
namespace {

CPhysicsObject* require_body(ZVObjectBase* self, const Args& args) {
    args.resolve_structs();
    CPhysicsObject* object = Physics_ObjectOfSelf(self);
    if (!object) Error_Raise("The instance does not have an associated physics representation");
    return object;
}

CPhysicsObject* require_body_and_world(ZVObjectBase* self, const Args& args) {
    CPhysicsObject* object = require_body(self, args);
    return object && Physics_RequireWorld() ? object : nullptr;
}

template <auto Apply>
void apply_at_point(SKL_NATIVE_PARAMETERS) {
    CPhysicsObject* object = require_body_and_world(self, args);
    if (!object) return;
    const Point at = Arg_Metres(args, 0, object->world);
    Apply(*object, at, Arg_Point(args, 2));
}

template <auto Get>
void get_material(SKL_NATIVE_PARAMETERS) {
    CPhysicsObject* object = require_body(self, args);
    result = object ? Get(*object, args.int32(0)) : -1;
}

template <auto Set>
void set_material(SKL_NATIVE_PARAMETERS) {
    result = 0;
    CPhysicsObject* object = require_body(self, args);
    if (!object) return;
    const int id = args.int32(0);
    Set(*object, id, args.float32(1));
}

void set_friction(CPhysicsObject& object, int id, float friction) {
    PhysicsObject_SetFixtureFriction(object, id, std::max(friction, 0.0f));
}

}  // namespace

SKL_BUILTIN_GROUP(PhysicsBodies) {
    Code_Function_Register("physics_apply_force", apply_at_point<PhysicsObject_ApplyForce>, 4);
    Code_Function_Register("physics_apply_impulse", apply_at_point<PhysicsObject_ApplyImpulse>, 4);
    Code_Function_Register("physics_apply_local_force", apply_at_point<PhysicsObject_ApplyLocalForce>, 4);
    Code_Function_Register("physics_apply_local_impulse", apply_at_point<PhysicsObject_ApplyLocalImpulse>, 4);
    Code_Function_Register("physics_get_density", get_material<PhysicsObject_GetFixtureDensity>, 1);
    Code_Function_Register("physics_get_friction", get_material<PhysicsObject_GetFixtureFriction>, 1);
    Code_Function_Register("physics_get_restitution", get_material<PhysicsObject_GetFixtureRestitution>, 1);
    Code_Function_Register("physics_set_density", set_material<PhysicsObject_SetFixtureDensity>, 2);
    Code_Function_Register("physics_set_friction", set_material<set_friction>, 2);
    Code_Function_Register("physics_set_restitution", set_material<PhysicsObject_SetFixtureRestitution>, 2);
}

SKL_BUILTIN(physics_apply_angular_impulse, 1) {
    if (CPhysicsObject* object = require_body_and_world(self, args))
        PhysicsObject_ApplyAngularImpulse(*object, args.float32(0));
}

SKL_BUILTIN(physics_apply_torque, 1) {
    if (CPhysicsObject* object = require_body(self, args))
        PhysicsObject_ApplyTorque(*object, args.float32(0));
}

SKL_BUILTIN(physics_mass_properties, 4) {
    CPhysicsObject* object = require_body_and_world(self, args);
    if (!object) return;
    const float mass = args.float32(0);
    const Point centre = Arg_Metres(args, 1, object->world);
    PhysicsObject_SetMassData(*object, {mass, centre, args.float32(3)});
}

SKL_BUILTIN(physics_test_overlap, 4) {
    result = false;
    const CPhysicsObject* object = require_body_and_world(self, args);
    if (!object) return;
    const Point position = Arg_Metres(args, 0, object->world);
    const float angle = Physics_ToRadians(args.float32(2));
    InstanceIterator selected(Arg_Target(args, 3, self, other));
    const CInstance* instance = selected.NextAlive();
    while (instance && !PhysicsObject_TestOverlap(*object, *instance, position, angle))
        instance = selected.NextAlive();
    result = instance != nullptr;
}

SKL_BUILTIN(physics_remove_fixture, 2) {
    result = -1;
    if (!PhysicsWorld_RequireForBinding()) return;
    InstanceIterator selected(Arg_Target(args, 0, self, other));
    const int id = args.int32(1);
    while (const CInstance* instance = selected.NextAlive()) {
        if (CPhysicsObject* object = PhysicsObject_Of(*instance))
            result = PhysicsObject_RemoveFixture(*object, id);
    }
}

}  // namespace skl
