// The motion stage of a room with physics.
#include "runtime/core/reports/profile.h"
#include "runtime/physics/library.h"
#include "runtime/physics/liquid/solver.h"
#include "runtime/world/objects/perform.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

// A dynamic body stays where it is, and so takes its instance back.
void follow_paths(const CPhysicsWorld& world) {
    EventBroadcast ends(0);  // ten rounds will do: the rest sets out in the next step
    for (CInstance* instance : World_ActiveInstances()) {
        if (!ends.Reaches(*instance)) return;
        if (!instance->pPath) continue;
        if (instance->AdvancePath() && !instance->HasFlag(InstanceFlag::kGone))
            instance->Perform(kEventOther, kOtherEndOfPath);
        CPhysicsObject* object = PhysicsObject_Of(*instance);
        if (object && !is_dynamic(*object->body))
            PhysicsObject_SetPosition(*object, world.to_metres({instance->i_x, instance->i_y}));
    }
}

void begin_frame(CPhysicsObject& object) {
    if (object.instance.HasFlag(InstanceFlag::kDestroyed)) return object.instance.DestroyPhysicsBody();
    object.previous = to_point(object.body->GetPosition());
}

bool is_in_range(const b2Body& body) {
    return Physics_IsPlace(to_point(body.GetPosition())) && Physics_IsQuantity(body.GetAngle()) &&
           Physics_IsQuantity(to_point(body.GetLinearVelocity())) &&
           Physics_IsQuantity(body.GetAngularVelocity());
}

void stop(b2Body& body) {
    body.SetLinearVelocity(b2Vec2_zero);
    body.SetAngularVelocity(0);
    if (body.GetType() != b2_staticBody) return;
    // A joint can give it a speed all the same, which only a change of type takes away.
    body.SetType(b2_kinematicBody);
    body.SetType(b2_staticBody);
}

// Constraints that contradict each other can fling a body out of the range of numbers. It is put back at
// rest, and the next substep starts without the impulses that did it.
void recover_runaways(CPhysicsWorld& world) {
    world.library->SetWarmStarting(true);
    for_each_object(world, [&](CPhysicsObject& object) {
        b2Body& body = *object.body;
        if (is_in_range(body)) return;
        body.SetTransform(to_library(object.previous), 0);
        stop(body);
        world.library->SetWarmStarting(false);
    });
}

// The last substep is shorter when the frame does not hold a whole number of them.
void simulate(CPhysicsWorld& world, int fps) {
    const float speed = static_cast<float>(world.update_speed);
    const float substeps = speed / static_cast<float>(fps);
    const auto seconds_of = [speed](float left) { return std::min(left, 1.0f) * (1 / speed); };
    for (float left = substeps; left > 0; left -= 1) {
        const float seconds = seconds_of(left);
        world.liquid_solver->step(seconds, seconds_of(substeps));
        world.library->Step(seconds, world.iterations, world.iterations);
        recover_runaways(world);
    }
    world.library->ClearForces();
}

void move_instance(CPhysicsObject& object) {
    const b2Transform& transform = object.body->GetTransform();
    const Point position = object.world.to_pixels(to_point(transform.p)) +
                           to_point(b2Mul(transform.q, to_library(object.offset)));
    CInstance& instance = object.instance;
    instance.i_x = position.x;
    instance.i_y = position.y;
    instance.SetImageAngle(-Physics_ToDegrees(object.body->GetAngle()));
    instance.InvalidateBox();
}

// A body stays solid while its instance is deactivated, and the other one notices it.
void perform_collision_event(CInstance& self, CInstance& other) {
    if (!self.HasFlag(InstanceFlag::kDeactivated))
        PerformEventSafe(&self, &other, kEventCollision, other.i_objectindex);
}

void perform_collision_events(CPhysicsContactStack& contacts) {
    while (const PhysicsContact* contact = contacts.Pop()) {
        if (!contact->a || !contact->b) continue;
        CInstance &a = contact->a->owner->instance, &b = contact->b->owner->instance;
        if (a.HasFlag(InstanceFlag::kGone) || b.HasFlag(InstanceFlag::kGone)) continue;
        perform_collision_event(a, b);
        perform_collision_event(b, a);
    }
}

}  // namespace

void PhysicsWorld_Update(CPhysicsWorld& world, int fps, bool any_on_path) {
    const ProfileScope profile(ProfileRegion::PhysicsWorldUpdate);
    if (fps <= 0) return;
    if (any_on_path) follow_paths(world);
    ++world.steps;
    if (world.paused) return;
    for_each_object(world, begin_frame);
    simulate(world, fps);
    for_each_object(world, move_instance);
    perform_collision_events(world.contacts);
}

}  // namespace skl
