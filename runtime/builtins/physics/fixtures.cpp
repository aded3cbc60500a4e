// Fixture definitions. The first argument is the definition's id.
#include "runtime/builtins/physics/physics_arguments.h"

// Its body knows the definition as `fixture`.
#define SKL_FIXTURE_BUILTIN(name, argument_count)                                                       \
    static void D_##name(CPhysicsFixture& fixture, const Args& args);                                   \
    SKL_BUILTIN(name, argument_count) {                                                                 \
        args.resolve_structs();                                                                         \
        if (CPhysicsFixture* fixture = PhysicsFixture_Require(args.int32(0))) D_##name(*fixture, args); \
    }                                                                                                   \
    static void D_##name(CPhysicsFixture& fixture, [[maybe_unused]] const Args& args)

namespace skl {
namespace {

// Other stands for self here.
int bind(const Args& args, ZVObjectBase* self, Point offset) {
    const int definition = args.int32(0);
    return PhysicsFixture_Bind(definition, Arg_Target(args, 1, self, self), offset);
}

}  // namespace

SKL_BUILTIN(physics_fixture_create, 0) { result = PhysicsFixture_Create().id; }
SKL_BUILTIN(physics_fixture_delete, 1) { PhysicsFixture_Delete(args.int32(0)); }
SKL_BUILTIN(physics_fixture_bind, 2) { result = bind(args, self, {}); }
SKL_BUILTIN(physics_fixture_bind_ext, 4) { result = bind(args, self, Arg_Point(args, 2)); }

SKL_FIXTURE_BUILTIN(physics_fixture_set_kinematic, 1) { fixture.kinematic = true; }
SKL_FIXTURE_BUILTIN(physics_fixture_set_awake, 2) { fixture.awake = args.boolean(1); }
SKL_FIXTURE_BUILTIN(physics_fixture_set_sensor, 2) { fixture.sensor = args.boolean(1); }
SKL_FIXTURE_BUILTIN(physics_fixture_set_density, 2) { fixture.density = args.float32(1); }
SKL_FIXTURE_BUILTIN(physics_fixture_set_restitution, 2) { fixture.restitution = args.float32(1); }
SKL_FIXTURE_BUILTIN(physics_fixture_set_friction, 2) { fixture.friction = std::max(args.float32(1), 0.0f); }
SKL_FIXTURE_BUILTIN(physics_fixture_set_linear_damping, 2) { fixture.linear_damping = args.float32(1); }
SKL_FIXTURE_BUILTIN(physics_fixture_set_angular_damping, 2) { fixture.angular_damping = args.float32(1); }

SKL_FIXTURE_BUILTIN(physics_fixture_set_collision_group, 2) {
    fixture.group = static_cast<int16_t>(args.int32(1));
}

SKL_FIXTURE_BUILTIN(physics_fixture_set_circle_shape, 2) {
    if (const CPhysicsWorld* world = Physics_RequireWorld())
        PhysicsFixture_SetCircleShape(fixture, world->to_metres(args.float32(1)));
}

SKL_FIXTURE_BUILTIN(physics_fixture_set_box_shape, 3) {
    if (const CPhysicsWorld* world = Physics_RequireWorld())
        PhysicsFixture_SetBoxShape(fixture, Arg_Metres(args, 1, *world));
}

SKL_FIXTURE_BUILTIN(physics_fixture_set_edge_shape, 5) {
    const CPhysicsWorld* world = Physics_RequireWorld();
    if (!world) return;
    const Point from = Arg_Metres(args, 1, *world);
    PhysicsFixture_SetEdgeShape(fixture, from, Arg_Metres(args, 3, *world));
}

SKL_FIXTURE_BUILTIN(physics_fixture_set_polygon_shape, 1) { PhysicsFixture_SetPolygonShape(fixture); }

SKL_FIXTURE_BUILTIN(physics_fixture_set_chain_shape, 2) {
    PhysicsFixture_SetChainShape(fixture, args.boolean(1));
}

SKL_FIXTURE_BUILTIN(physics_fixture_add_point, 3) {
    const CPhysicsWorld* world = Physics_RequireWorld();
    if (!world || PhysicsFixture_AddPoint(fixture, Arg_Metres(args, 1, *world))) return;
    Error_Raise(
        "The fixture must be a polygon shape, convex, ordered clockwise and have no more than 8 points");
}

}  // namespace skl
