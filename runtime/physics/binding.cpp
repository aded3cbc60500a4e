// Binds fixture definitions to instances, making their bodies on the way.
#include "runtime/core/reports/error.h"
#include "runtime/physics/shapes.h"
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

bool has_usable_material(const CPhysicsFixture& definition) {
    return Physics_Check(Physics_IsQuantity(definition.density) && Physics_IsAmount(definition.friction) &&
                             Physics_IsQuantity(definition.restitution),
                         "density, friction and restitution are in range");
}

b2BodyType body_type(const CPhysicsFixture& definition) {
    if (definition.density > 0) return b2_dynamicBody;
    return definition.kinematic ? b2_kinematicBody : b2_staticBody;
}

CPhysicsObject* create_object(CPhysicsWorld& world, const CPhysicsFixture& definition, CInstance& instance,
                              Point position, float angle) {
    if (!Physics_Check(Physics_IsPlace(position) && Physics_IsQuantity(angle), "position is in range") ||
        !Physics_Check(
            Physics_IsAmount(definition.linear_damping) && Physics_IsAmount(definition.angular_damping),
            "damping >= 0"))
        return nullptr;
    b2BodyDef body;
    body.type = body_type(definition);
    body.position = to_library(position);
    body.angle = angle;
    body.linearDamping = definition.linear_damping;
    body.angularDamping = definition.angular_damping;
    body.awake = definition.awake;
    auto object = std::make_unique<CPhysicsObject>(world, instance, *world.library->CreateBody(&body));
    object->static_awake = definition.awake;
    instance.m_pPhysicsObject = std::move(object);
    return PhysicsObject_Of(instance);
}

int add_fixture(CPhysicsObject& object, const CPhysicsFixture& definition, const LibraryShapes& shapes,
                CollisionFilter filter) {
    const bool first = object.fixtures.empty();
    if (first) object.body->SetType(body_type(definition));

    const int id = object.next_fixture_id++;
    BoundFixture& fixture = object.fixtures[id] = {.owner = &object,
                                                   .filter = filter,
                                                   .group = definition.group,
                                                   .density = definition.density,
                                                   .moments = Shape_Measure(*shapes[0])};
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
    return id;
}

void refresh_filter(CPhysicsObject& object) {
    if (object.category_slot < 0) return;
    const CollisionFilter filter = object.world.categories.filter_of(object.category_slot);
    for (auto& [id, fixture] : object.fixtures) {
        if (std::exchange(fixture.filter, filter) == filter) continue;
        for (b2Fixture* piece : fixture.pieces) piece->Refilter();
    }
}

}  // namespace

int PhysicsWorld_CreateBody(CPhysicsWorld& world, const CPhysicsFixture& definition, CInstance& instance,
                            Point offset, bool adjust_origin) {
    if (!has_shape(definition.shape, instance) || !has_usable_material(definition)) return -1;
    CPhysicsObject* object = PhysicsObject_Of(instance);
    const bool moves_body = adjust_origin && !object;

    // A moved shape is turned here and again by its body. Games rely on where that puts it.
    const float angle = -Physics_ToRadians(instance.i_imageangle);
    const auto turned = [&](Point v) {
        return v == Point{} ? v : to_point(b2Mul(b2Rot(angle), to_library(v)));
    };
    const LibraryShapes shapes =
        Shape_Build(definition.shape, moves_body ? Point{} : turned(world.to_metres(offset)));
    if (!Physics_Check(!shapes.empty(), "shape has a size, and its points lie apart")) return -1;

    const int slot = PhysicsWorld_AssignCollisionCategory(world, instance.i_objectindex);
    if (!object) {
        const Point origin = Point{instance.i_x, instance.i_y} - (moves_body ? turned(offset) : Point{});
        object = create_object(world, definition, instance, world.to_metres(origin), angle);
        if (!object) return -1;
        object->offset = moves_body ? offset : Point{};
        object->category_slot = slot;
        if (std::exchange(world.categories.changed, false)) for_each_object(world, refresh_filter);
    }
    return add_fixture(*object, definition, shapes, world.categories.filter_of(slot));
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
