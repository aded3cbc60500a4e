#include "runtime/physics/world.h"

#include "runtime/physics/joint.h"
#include "runtime/physics/library.h"
#include "runtime/physics/liquid/solver.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

constexpr Point kDefaultGravity = {0, 10};
constexpr float kLeastScale = 1e-6f;
constexpr int kMostUpdateSpeed = 10000;
constexpr int kMostIterations = 1000;

}  // namespace

// Decides which fixtures collide, with our 32 categories in place of the library's 16, and records those that
// do. A solid contact is recorded whenever it is solved, a sensor's only when it begins.
class CRunnerContactListener final : public b2ContactListener, public b2ContactFilter {
public:
    explicit CRunnerContactListener(CPhysicsContactStack& contacts) : contacts_(contacts) {}

    bool ShouldCollide(b2Fixture* fixture_a, b2Fixture* fixture_b) override {
        const BoundFixture &a = binding_of(*fixture_a), &b = binding_of(*fixture_b);
        const int group = a.origin.definition.group;
        if (group != 0 && group == b.origin.definition.group) return group > 0;
        return (a.filter.mask & b.filter.category) && (b.filter.mask & a.filter.category);
    }

    void BeginContact(b2Contact* contact) override {
        if (contact->GetFixtureA()->IsSensor() || contact->GetFixtureB()->IsSensor()) Record(*contact);
    }

    void PostSolve(b2Contact* contact, const b2ContactImpulse*) override { Record(*contact); }

private:
    void Record(b2Contact& contact) {
        b2WorldManifold where{};
        contact.GetWorldManifold(&where);
        contacts_.Record(binding_of(*contact.GetFixtureA()), binding_of(*contact.GetFixtureB()),
                         {contact.GetManifold()->pointCount,
                          to_point(where.normal),
                          {to_point(where.points[0]), to_point(where.points[1])}});
    }

    CPhysicsContactStack& contacts_;
};

CPhysicsWorld::CPhysicsWorld()
    : listener(std::make_unique<CRunnerContactListener>(contacts)),
      library(std::make_unique<b2World>(to_library(kDefaultGravity))),
      liquid(std::make_unique<Liquid>()),
      liquid_solver(std::make_unique<LiquidSolver>(*this, *liquid)) {
    library->SetContactListener(listener.get());
    library->SetContactFilter(listener.get());
}

CPhysicsWorld::~CPhysicsWorld() {
    for_each_object(*this, [](CPhysicsObject& object) { object.instance.DestroyPhysicsBody(); });
}

std::shared_ptr<CPhysicsWorld> PhysicsWorld_Create(float scale, int update_speed) {
    auto world = std::make_shared<CPhysicsWorld>();
    if (!PhysicsWorld_SetScale(*world, scale)) return nullptr;
    PhysicsWorld_SetUpdateSpeed(*world, update_speed);
    return world;
}

std::shared_ptr<CPhysicsWorld> PhysicsWorld_Copy(const CPhysicsWorld& source) {
    std::shared_ptr<CPhysicsWorld> world = PhysicsWorld_Create(source.scale, source.update_speed);
    world->iterations = source.iterations;
    world->library->SetGravity(source.library->GetGravity());
    return world;
}

void PhysicsWorld_Resume(CPhysicsWorld& world) {
    for_each_object(world, [&](CPhysicsObject& object) {
        for (auto& [id, fixture] : object.fixtures) fixture.came_at = world.steps;
    });
    for (b2Joint* joint = world.library->GetJointList(); joint; joint = joint->GetNext())
        PhysicsJoint_FindByLibraryJoint(*joint).came_at = world.steps;
}

CPhysicsWorld* PhysicsWorld_Current() { return g_World.room ? g_World.room->physics_world.get() : nullptr; }

bool PhysicsWorld_SetScale(CPhysicsWorld& world, float scale) {
    if (!Physics_Check(scale >= kLeastScale && Physics_IsLength(scale), "scale > 0")) return false;
    world.scale = scale;
    return true;
}

void PhysicsWorld_SetUpdateSpeed(CPhysicsWorld& world, int steps_per_second) {
    world.update_speed = std::min(steps_per_second, kMostUpdateSpeed);
}

void PhysicsWorld_SetIterations(CPhysicsWorld& world, int iterations) {
    world.iterations = std::min(iterations, kMostIterations);
}

void PhysicsWorld_SetGravity(CPhysicsWorld& world, Point gravity) {
    if (!Physics_Check(Physics_IsQuantity(gravity), "gravity is in range")) return;
    world.library->SetGravity(to_library(gravity));
    if (gravity == Point{}) return;
    for (b2Body* body = world.library->GetBodyList(); body; body = body->GetNext()) {
        if (is_dynamic(*body)) body->SetAwake(true);
    }
}

}  // namespace skl
