// The body of an instance, and the fixtures bound to it. Lengths are in metres unless they say otherwise.
#pragma once

#include <map>

#include "runtime/physics/categories.h"
#include "runtime/physics/fixture.h"
#include "runtime/world/hooks.h"
#include "runtime/world/instances/instance.h"

class b2Body;
class b2Fixture;

namespace skl {

struct CPhysicsObject;

// The integrals of 1, x, y and x² + y² over a shape. With a density they are those of its mass.
struct AreaMoments {
    void add(const AreaMoments& other, double weight) {
        area += other.area * weight;
        x += other.x * weight;
        y += other.y * weight;
        polar += other.polar * weight;
    }
    Point centre() const { return {static_cast<float>(x / area), static_cast<float>(y / area)}; }

    double area = 0, x = 0, y = 0, polar = 0;
};

// What a like fixture can be made from. Scripts change the friction and the restitution of its pieces.
struct FixtureOrigin {
    CPhysicsFixture definition;
    Point shift;             // of the shape
    bool of_object = false;  // else a script has bound it
};

// One binding of a definition. The library's fixtures have no density: it would abort on some of the masses
// that follow from one, so they are worked out here.
struct BoundFixture {
    CPhysicsObject* owner = nullptr;
    int contact_frame = -1;  // these two belong to the contact stack
    int last_contact = -1;
    CollisionFilter filter = {};
    FixtureOrigin origin = {};
    int came_at = -1;  // the step of the world before which it came along from elsewhere
    AreaMoments moments = {};
    std::vector<b2Fixture*> pieces = {};  // more than one for a chain
};

struct CPhysicsObject final : PhysicsBody {
    struct Pose {
        Point position;
        float angle;
    };
    struct MassData {
        float mass;
        Point centre;
        float inertia;
    };

    CPhysicsObject(CPhysicsWorld& its_world, CInstance& its_instance, b2Body& its_body);
    // Deletes its joints and its body.
    ~CPhysicsObject() override;

    std::shared_ptr<const StoredPhysicsBody> Store() const override;

    CPhysicsWorld& world;
    CInstance& instance;
    b2Body* const body;
    Point offset;         // pixels from the body's origin to the instance's; turns with the body
    Point previous;       // where the frame's step found it
    Pose seen_by_liquid;  // before the last substep
    int category_slot = -1;
    int next_fixture_id = 0;
    std::map<int, BoundFixture> fixtures;
    std::optional<MassData> own_mass;  // set by a script, in place of that of the fixtures
    bool static_awake = true;          // the library keeps this flag only for bodies that move
};

inline CPhysicsObject* PhysicsObject_Of(const CInstance& instance) {
    return static_cast<CPhysicsObject*>(instance.m_pPhysicsObject.get());
}

// Binds the definition to the instance, which gets a body if it has none. Gives the fixture's id within the
// body, or -1. The offset, in pixels, moves the shape; with `adjust_origin`, which is for the shape of the
// instance's object, it moves the new body instead.
int PhysicsWorld_CreateBody(CPhysicsWorld& world, const CPhysicsFixture& definition, CInstance& instance,
                            Point offset, bool adjust_origin);
// To all that a resolved target selects in the current room. Gives the last id.
int PhysicsFixture_Bind(int definition_id, int target, Point offset);
// The current world, or else null after the error of PhysicsFixture_Bind.
CPhysicsWorld* PhysicsWorld_RequireForBinding();

// For an id that the body does not have, these give false or 0, or do nothing.
bool PhysicsObject_RemoveFixture(CPhysicsObject& object, int id);
float PhysicsObject_GetFixtureDensity(CPhysicsObject& object, int id);
float PhysicsObject_GetFixtureFriction(CPhysicsObject& object, int id);
float PhysicsObject_GetFixtureRestitution(CPhysicsObject& object, int id);
void PhysicsObject_SetFixtureDensity(CPhysicsObject& object, int id, float density);
void PhysicsObject_SetFixtureFriction(CPhysicsObject& object, int id, float friction);
void PhysicsObject_SetFixtureRestitution(CPhysicsObject& object, int id, float restitution);

// Only dynamic bodies have a mass, and one without any gets 1. The inertia is about the body's origin.
void PhysicsObject_ResetMass(CPhysicsObject& object);
void PhysicsObject_SetMassData(CPhysicsObject& object, const CPhysicsObject::MassData& data);

// Only on dynamic bodies. A force or a torque lasts for the first substep of the next frame.
void PhysicsObject_ApplyForce(CPhysicsObject& object, Point at, Point force);
void PhysicsObject_ApplyImpulse(CPhysicsObject& object, Point at, Point impulse);
void PhysicsObject_ApplyLocalForce(CPhysicsObject& object, Point at, Point force);
void PhysicsObject_ApplyLocalImpulse(CPhysicsObject& object, Point at, Point impulse);
void PhysicsObject_ApplyTorque(CPhysicsObject& object, float torque);
void PhysicsObject_ApplyAngularImpulse(CPhysicsObject& object, float impulse);

// These wake the body. A linear velocity makes a static body kinematic.
void PhysicsObject_Wake(CPhysicsObject& object);
void PhysicsObject_SetPosition(CPhysicsObject& object, Point position);
void PhysicsObject_SetRotation(CPhysicsObject& object, float degrees);
void PhysicsObject_SetLinearVelocity(CPhysicsObject& object, Point velocity);
void PhysicsObject_SetAngularVelocity(CPhysicsObject& object, float degrees_per_second);

// Negative damping speeds the body up.
void PhysicsBody_SetLinearDamping(CPhysicsObject& object, float damping);
void PhysicsBody_SetAngularDamping(CPhysicsObject& object, float damping);
void PhysicsBody_SetBullet(CPhysicsObject& object, bool bullet);
void PhysicsBody_SetFixedRotation(CPhysicsObject& object, bool fixed);
void PhysicsBody_SetActive(CPhysicsObject& object, bool active);

struct BodyState {
    Point position, previous_position, centre_of_mass, velocity;
    float rotation, angular_velocity;  // in degrees
    float linear_damping, angular_damping;
    float mass, inertia;
    bool dynamic, kinematic, sleeping, bullet, fixed_rotation, active;
};
BodyState PhysicsObject_GetState(const CPhysicsObject& object);

// Whether the body, put there, would overlap the other's. Of a chain only the first edge counts.
bool PhysicsObject_TestOverlap(const CPhysicsObject& object, const CInstance& other, Point position,
                               float radians);

}  // namespace skl
