#include "runtime/physics/physics.h"

#include "runtime/physics/checks.h"
#include "runtime/physics/joint.h"
#include "runtime/physics/world.h"
#include "runtime/world/rooms/room.h"

namespace skl {
namespace {

// It takes an id like any other, but nobody can ask for it, so it leaves the table at once.
CPhysicsFixture definition_of(const ObjectPhysics& physics) {
    const int id = PhysicsFixture_Create().id;
    PhysicsFixture_Delete(id);
    return {.id = id,
            .density = physics.density,
            .friction = std::max(physics.friction, 0.0f),
            .restitution = physics.restitution,
            .sensor = physics.sensor,
            .group = static_cast<int16_t>(physics.group),
            .linear_damping = physics.linear_damping,
            .angular_damping = physics.angular_damping,
            .awake = physics.awake,
            .kinematic = physics.kinematic};
}

}  // namespace

void Physics_CreateRoomWorld(CRoom& room, int fps) {
    room.physics_world = PhysicsWorld_Create(room.physics_scale, fps);
    if (!room.physics_world) return;
    PhysicsWorld_SetGravity(*room.physics_world,
                            {static_cast<float>(room.gravity_x), static_cast<float>(room.gravity_y)});
}

void Physics_CopyRoomWorld(CRoom& room, const CRoom& source) {
    room.physics_world = PhysicsWorld_Copy(*source.physics_world);
}

void Physics_ResumeRoomWorld(CRoom& room) {
    if (room.physics_world) PhysicsWorld_Resume(*room.physics_world);
}

std::optional<float> Physics_MetresPerPixel(const CRoom& room) {
    return room.physics_world ? std::optional(room.physics_world->scale) : std::nullopt;
}

void Physics_CreateObjectBody(CRoom& room, CInstance& instance, const PhysicsShape& shape) {
    CPhysicsFixture definition = definition_of(instance.m_pObject->physics);
    if (shape.radius) PhysicsFixture_SetCircleShape(definition, *shape.radius);
    if (!shape.polygon.empty()) PhysicsFixture_SetPolygonShape(definition);
    for (const Point point : shape.polygon) PhysicsFixture_AddPoint(definition, point);
    PhysicsWorld_CreateBody(*room.physics_world, definition, instance, shape.offset, true);
}

void Physics_Reset() {
    PhysicsFixture_FreeAll();
    PhysicsJoint_ResetIds();
    Physics_EnableAssertReporting(false);
}

}  // namespace skl
