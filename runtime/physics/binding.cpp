// Binds fixture definitions to instances, making their bodies on the way.
#include "runtime/physics/binding.h"

#include "runtime/core/reports/error.h"
#include "runtime/world/instances/targets.h"
#include "runtime/world/objects/object_table.h"

namespace skl {
namespace {

bool has_shape(const FixtureShape& shape, const CInstance& instance) {
    const char* name = Object_GetName(instance.i_objectindex);
    if (shape.kind == FixtureShape::Kind::None) {
        Error_Raise("No fixture shape data present for %s\n", name);
        return false;
    }
    if (shape.kind == FixtureShape::Kind::Polygon && shape.points.size() < 3) {
        Error_Raise("Too few vertices in polygon shape fixture for %s", name);
        return false;
    }
    return true;
}

CPhysicsFixture with_usable_material(CPhysicsFixture definition) {
    PhysicsRange range =
        Physics_RangeUpTo(kLargestQuantity, "density, friction and restitution are in range");
    definition.density = range.fit(definition.density);
    definition.restitution = range.fit(definition.restitution);
    range.least = 0;
    definition.friction = range.fit(definition.friction);
    return definition;
}

b2BodyType body_type(const CPhysicsFixture& definition) {
    if (definition.density > 0) return b2_dynamicBody;
    return definition.kinematic ? b2_kinematicBody : b2_staticBody;
}

float body_angle(const CInstance& instance) { return -Physics_ToRadians(instance.i_imageangle); }

void refresh_filter(CPhysicsObject& object) {
    if (object.category_slot < 0) return;
    const CollisionFilter filter = object.world.categories.filter_of(object.category_slot);
    for (auto& [id, fixture] : object.fixtures) {
        if (std::exchange(fixture.filter, filter) == filter) continue;
        for (b2Fixture* piece : fixture.pieces) piece->Refilter();
    }
}

// A moved shape is turned here and again by its body. Games rely on where that puts it.
Point turned(const CInstance& instance, Point v) {
    return v == Point{} ? v : to_point(b2Mul(b2Rot(body_angle(instance)), to_library(v)));
}

// Games may bind again what has come along from another room or with a copy, and must not have it twice. Null
// when the body had nothing else.
CPhysicsObject* without_earlier_bindings(CInstance& instance) {
    CPhysicsObject* object = PhysicsObject_Of(instance);
    if (!object) return nullptr;
    std::vector<int> earlier;
    for (const auto& [id, fixture] : object->fixtures) {
        if (!fixture.origin.of_object && fixture.came_at == object->world.steps) earlier.push_back(id);
    }
    if (!earlier.empty() && earlier.size() == object->fixtures.size()) {
        instance.DestroyPhysicsBody();
        return nullptr;
    }
    for (const int id : earlier) PhysicsObject_RemoveFixture(*object, id);
    return object;
}

}  // namespace

CPhysicsObject& PhysicsObject_Create(CPhysicsWorld& world, CInstance& instance, b2BodyDef body, Point offset,
                                     int category_slot) {
    constexpr char kRequirement[] = "position is in range";
    body.position = to_library(Physics_FitPlace(
        world.to_metres(Point{instance.i_x, instance.i_y} - turned(instance, offset)), kRequirement));
    body.angle = Physics_RangeUpTo(kLargestQuantity, kRequirement).fit(body_angle(instance));
    // Only afterwards does the library take a negative one.
    const float linear_damping = std::exchange(body.linearDamping, 0);
    const float angular_damping = std::exchange(body.angularDamping, 0);
    auto object = std::make_unique<CPhysicsObject>(world, instance, *world.library->CreateBody(&body));
    PhysicsBody_SetLinearDamping(*object, linear_damping);
    PhysicsBody_SetAngularDamping(*object, angular_damping);
    object->static_awake = body.awake;
    object->offset = offset;
    object->category_slot = category_slot;
    instance.m_pPhysicsObject = std::move(object);
    if (std::exchange(world.categories.changed, false)) for_each_object(world, refresh_filter);
    return *PhysicsObject_Of(instance);
}

BoundFixture& PhysicsObject_AddFixture(CPhysicsObject& object, const FixtureOrigin& origin,
                                       const LibraryShapes& shapes, CollisionFilter filter) {
    const CPhysicsFixture& definition = origin.definition;
    const bool first = object.fixtures.empty();
    BoundFixture& fixture = object.fixtures[object.next_fixture_id++] = {
        .owner = &object, .filter = filter, .origin = origin, .moments = Shape_Measure(*shapes[0])};
    b2FixtureDef piece;
    piece.friction = definition.friction;
    piece.restitution = definition.restitution;
    piece.isSensor = definition.sensor;
    piece.userData.pointer = reinterpret_cast<uintptr_t>(&fixture);
    for (const std::unique_ptr<b2Shape>& shape : shapes) {
        piece.shape = shape.get();
        fixture.pieces.push_back(object.body->CreateFixture(&piece));
    }
    // A weightless fixture leaves a mass that a script has set alone.
    if (first || definition.density > 0) PhysicsObject_ResetMass(object);
    return fixture;
}

int PhysicsWorld_CreateBody(CPhysicsWorld& world, const CPhysicsFixture& described, CInstance& instance,
                            Point offset, bool adjust_origin) {
    if (!has_shape(described.shape, instance)) return -1;
    const CPhysicsFixture definition = with_usable_material(described);
    const bool moves_body = adjust_origin && !PhysicsObject_Of(instance);
    const Point shift = moves_body ? Point{} : turned(instance, world.to_metres(offset));
    const LibraryShapes shapes = Shape_BuildForBody(definition.shape, shift);
    const int slot = PhysicsWorld_AssignCollisionCategory(world, instance.i_objectindex);
    // Scripts may still hold the ids of what is replaced.
    const CPhysicsObject* before = PhysicsObject_Of(instance);
    const int next_id = before ? before->next_fixture_id : 0;
    CPhysicsObject* object = without_earlier_bindings(instance);
    if (!object) {
        b2BodyDef body;
        body.type = body_type(definition);
        body.linearDamping = definition.linear_damping;
        body.angularDamping = definition.angular_damping;
        body.awake = definition.awake;
        object = &PhysicsObject_Create(world, instance, body, moves_body ? offset : Point{}, slot);
        object->next_fixture_id = next_id;
    }
    if (object->fixtures.empty()) object->body->SetType(body_type(definition));
    const int id = object->next_fixture_id;
    PhysicsObject_AddFixture(*object, {definition, shift, adjust_origin}, shapes,
                             world.categories.filter_of(slot));
    return id;
}

CPhysicsWorld* PhysicsWorld_RequireForBinding() {
    CPhysicsWorld* world = PhysicsWorld_Current();
    if (!world) Error_Raise("Cannot bind a fixture if no physics world exists for the current room");
    return world;
}

int PhysicsFixture_Bind(int definition_id, int target, Point offset) {
    const CPhysicsFixture* definition = PhysicsFixture_Require(definition_id);
    CPhysicsWorld* world = definition ? PhysicsWorld_RequireForBinding() : nullptr;
    if (!world) return -1;
    int id = -1;
    for (InstanceIterator selected(target); CInstance* instance = selected.NextAlive();)
        id = PhysicsWorld_CreateBody(*world, *definition, *instance, offset, false);
    return id;
}

}  // namespace skl
