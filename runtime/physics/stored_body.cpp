// Bodies on their way to another world, with persistent instances and copies.
#include "runtime/core/reports/error.h"
#include "runtime/physics/binding.h"
#include "runtime/world/rooms/room.h"

namespace skl {
namespace {

struct StoredBody final : StoredPhysicsBody {
    void Restore(CRoom& room, CInstance& instance) const override;

    float scale = 1;  // of the world that it comes from
    b2BodyDef body;
    Point offset;
    std::optional<CPhysicsObject::MassData> own_mass;
    int next_fixture_id = 0;
    std::map<int, FixtureOrigin> fixtures;
};

FixtureOrigin scaled(FixtureOrigin origin, float factor) {
    origin.shift = origin.shift * factor;
    origin.definition.shape.radius *= factor;
    for (Point& point : origin.definition.shape.points) point = point * factor;
    return origin;
}

void add_fixture(CPhysicsObject& object, int id, const FixtureOrigin& origin) {
    const LibraryShapes shapes = Shape_BuildForBody(origin.definition.shape, origin.shift);
    if (!object.fixtures.contains(id)) object.next_fixture_id = id;
    const CollisionFilter filter = object.world.categories.filter_of(object.category_slot);
    PhysicsObject_AddFixture(object, origin, shapes, filter).came_at = object.world.steps;
}

// A room of another scale keeps the sizes and speeds in pixels.
void StoredBody::Restore(CRoom& room, CInstance& instance) const {
    CPhysicsWorld& world = *room.physics_world;
    const float factor = world.scale / scale;
    CPhysicsObject* object = PhysicsObject_Of(instance);
    const bool has_own = object != nullptr;
    const int slot = has_own ? -1 : PhysicsWorld_AssignCollisionCategory(world, instance.i_objectindex);
    const QuietErrors was_reported_when_it_was_bound;
    if (!has_own) {
        b2BodyDef moving = body;
        const Point velocity = to_point(body.linearVelocity) * factor;
        moving.linearVelocity = to_library(Physics_IsQuantity(velocity) ? velocity : Point{});
        object = &PhysicsObject_Create(world, instance, moving, offset, slot);
    }
    for (const auto& [id, origin] : fixtures) {
        if (!has_own || !origin.of_object) add_fixture(*object, id, scaled(origin, factor));
    }
    object->next_fixture_id = std::max(object->next_fixture_id, next_fixture_id);
    if (own_mass && !has_own) {
        const auto& [mass, centre, inertia] = *own_mass;
        PhysicsObject_SetMassData(*object, {mass, centre * factor, inertia * factor * factor});
    }
}

}  // namespace

std::shared_ptr<const StoredPhysicsBody> CPhysicsObject::Store() const {
    auto stored = std::make_shared<StoredBody>();
    stored->scale = world.scale;
    stored->offset = offset;
    stored->own_mass = own_mass;
    stored->next_fixture_id = next_fixture_id;
    for (const auto& [id, fixture] : fixtures) {
        FixtureOrigin& origin = stored->fixtures[id] = fixture.origin;
        origin.definition.friction = fixture.pieces[0]->GetFriction();
        origin.definition.restitution = fixture.pieces[0]->GetRestitution();
    }

    b2BodyDef& definition = stored->body;
    definition.type = body->GetType();
    definition.linearVelocity = body->GetLinearVelocity();
    definition.angularVelocity = body->GetAngularVelocity();
    definition.linearDamping = body->GetLinearDamping();
    definition.angularDamping = body->GetAngularDamping();
    definition.fixedRotation = body->IsFixedRotation();
    definition.bullet = body->IsBullet();
    definition.enabled = body->IsEnabled();
    // One that has come to rest may hang in the air where it goes, but some are meant to wait for a push.
    const bool waits = !fixtures.empty() && !fixtures.begin()->second.origin.definition.awake;
    definition.awake = !waits || body->GetLinearVelocity() != b2Vec2_zero || body->GetAngularVelocity() != 0;
    return stored;
}

}  // namespace skl
