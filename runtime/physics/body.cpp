// The state of a body, and what moves it.
#include "runtime/physics/body.h"

#include "runtime/physics/joint.h"
#include "runtime/physics/library.h"

namespace skl {
namespace {

// Wakes the body if so.
bool can_be_pushed(CPhysicsObject& object, Point at, Point push) {
    if (!is_dynamic(*object.body)) return false;
    if (!Physics_Check(Physics_IsPlace(at) && Physics_IsQuantity(push), "force and point are in range"))
        return false;
    object.body->SetAwake(true);
    return true;
}

Point world_point(const CPhysicsObject& object, Point local) {
    return to_point(object.body->GetWorldPoint(to_library(local)));
}

Point world_vector(const CPhysicsObject& object, Point local) {
    return to_point(object.body->GetWorldVector(to_library(local)));
}

constexpr PhysicsRange kDamping = Physics_RangeUpTo(kLargestQuantity, "damping is in range");

}  // namespace

CPhysicsObject::CPhysicsObject(CPhysicsWorld& its_world, CInstance& its_instance, b2Body& its_body)
    : world(its_world),
      instance(its_instance),
      body(&its_body),
      previous(to_point(its_body.GetPosition())),
      seen_by_liquid{previous, its_body.GetAngle()} {
    body->GetUserData().pointer = reinterpret_cast<uintptr_t>(this);
}

CPhysicsObject::~CPhysicsObject() {
    PhysicsJoint_DeleteAllOn(*this);
    for (const auto& [id, fixture] : fixtures) world.contacts.ForgetFixture(fixture);
    world.library->DestroyBody(body);
}

void PhysicsObject_ApplyForce(CPhysicsObject& object, Point at, Point force) {
    if (can_be_pushed(object, at, force)) object.body->ApplyForce(to_library(force), to_library(at), true);
}

void PhysicsObject_ApplyImpulse(CPhysicsObject& object, Point at, Point impulse) {
    if (can_be_pushed(object, at, impulse))
        object.body->ApplyLinearImpulse(to_library(impulse), to_library(at), true);
}

void PhysicsObject_ApplyLocalForce(CPhysicsObject& object, Point at, Point force) {
    PhysicsObject_ApplyForce(object, world_point(object, at), world_vector(object, force));
}

void PhysicsObject_ApplyLocalImpulse(CPhysicsObject& object, Point at, Point impulse) {
    PhysicsObject_ApplyImpulse(object, world_point(object, at), world_vector(object, impulse));
}

void PhysicsObject_ApplyTorque(CPhysicsObject& object, float torque) {
    if (can_be_pushed(object, {}, {torque, 0})) object.body->ApplyTorque(torque, true);
}

void PhysicsObject_ApplyAngularImpulse(CPhysicsObject& object, float impulse) {
    if (can_be_pushed(object, {}, {impulse, 0})) object.body->ApplyAngularImpulse(impulse, true);
}

void PhysicsObject_Wake(CPhysicsObject& object) {
    object.body->SetAwake(true);
    object.static_awake = true;
}

void PhysicsObject_SetPosition(CPhysicsObject& object, Point position) {
    if (!Physics_Check(Physics_IsPlace(position), "position is in range")) return;
    object.body->SetTransform(to_library(position), object.body->GetAngle());
    PhysicsObject_Wake(object);
}

void PhysicsObject_SetRotation(CPhysicsObject& object, float degrees) {
    if (!Physics_Check(Physics_IsQuantity(degrees), "angle is in range")) return;
    object.body->SetTransform(object.body->GetPosition(), Physics_ToRadians(degrees));
    PhysicsObject_Wake(object);
}

void PhysicsObject_SetLinearVelocity(CPhysicsObject& object, Point velocity) {
    if (!Physics_Check(Physics_IsQuantity(velocity), "velocity is in range")) return;
    b2Body& body = *object.body;
    if (velocity != Point{} && body.GetType() == b2_staticBody) body.SetType(b2_kinematicBody);
    body.SetLinearVelocity(to_library(velocity));
    PhysicsObject_Wake(object);
}

void PhysicsObject_SetAngularVelocity(CPhysicsObject& object, float degrees_per_second) {
    if (!Physics_Check(Physics_IsQuantity(degrees_per_second), "angular velocity is in range")) return;
    object.body->SetAngularVelocity(Physics_ToRadians(degrees_per_second));
    PhysicsObject_Wake(object);
}

void PhysicsBody_SetLinearDamping(CPhysicsObject& object, float damping) {
    object.body->SetLinearDamping(kDamping.fit(damping));
    Physics_Check(damping >= 0, "damping >= 0");
}

void PhysicsBody_SetAngularDamping(CPhysicsObject& object, float damping) {
    object.body->SetAngularDamping(kDamping.fit(damping));
    Physics_Check(damping >= 0, "damping >= 0");
}

void PhysicsBody_SetBullet(CPhysicsObject& object, bool bullet) { object.body->SetBullet(bullet); }

void PhysicsBody_SetFixedRotation(CPhysicsObject& object, bool fixed) {
    if (object.body->IsFixedRotation() == fixed) return;
    object.body->SetFixedRotation(fixed);
    PhysicsObject_ResetMass(object);
}

void PhysicsBody_SetActive(CPhysicsObject& object, bool active) {
    object.body->SetEnabled(active);
    PhysicsJoint_BodyChanged(object);
}

BodyState PhysicsObject_GetState(const CPhysicsObject& object) {
    const b2Body& body = *object.body;
    return {.position = to_point(body.GetPosition()),
            .previous_position = object.previous,
            .centre_of_mass = to_point(body.GetWorldCenter()),
            .velocity = to_point(body.GetLinearVelocity()),
            .rotation = Physics_ToDegrees(body.GetAngle()),
            .angular_velocity = Physics_ToDegrees(body.GetAngularVelocity()),
            .linear_damping = body.GetLinearDamping(),
            .angular_damping = body.GetAngularDamping(),
            .mass = body.GetMass(),
            .inertia = body.GetInertia(),
            .dynamic = is_dynamic(body),
            .kinematic = body.GetType() == b2_kinematicBody,
            .sleeping = !(body.GetType() == b2_staticBody ? object.static_awake : body.IsAwake()),
            .bullet = body.IsBullet(),
            .fixed_rotation = body.IsFixedRotation(),
            .active = body.IsEnabled()};
}

bool PhysicsObject_TestOverlap(const CPhysicsObject& object, const CInstance& other, Point position,
                               float radians) {
    const CPhysicsObject* obstacle = PhysicsObject_Of(other);
    if (!obstacle) return false;
    if (!Physics_Check(Physics_IsPlace(position) && Physics_IsQuantity(radians), "position is in range"))
        return false;
    const b2Transform placed(to_library(position), b2Rot(radians));
    for (const auto& [own_id, own] : object.fixtures) {
        for (const auto& [its_id, its] : obstacle->fixtures) {
            if (b2TestOverlap(own.pieces[0]->GetShape(), 0, its.pieces[0]->GetShape(), 0, placed,
                              obstacle->body->GetTransform()))
                return true;
        }
    }
    return false;
}

}  // namespace skl
