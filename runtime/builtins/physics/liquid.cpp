// The liquid particles of the current room's physics world, and their groups.
#include "runtime/builtins/physics/physics_arguments.h"
#include "runtime/physics/liquid/particles.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "runtime/storage/ds/list.h"
#include "runtime/storage/ds/registry.h"

// Its body knows the world as `world`. The result is `fallback` unless the body gives one.
#define SKL_LIQUID_BUILTIN(name, argument_count, name_in_errors, fallback)                               \
    static void L_##name(CPhysicsWorld& world, RValue& result, const Args& args);                        \
    SKL_BUILTIN(physics_particle_##name, argument_count) {                                               \
        result = fallback;                                                                               \
        if (CPhysicsWorld* world = Physics_RequireWorld(name_in_errors)) L_##name(*world, result, args); \
    }                                                                                                    \
    static void L_##name(CPhysicsWorld& world, [[maybe_unused]] RValue& result,                          \
                         [[maybe_unused]] const Args& args)

#define SKL_LIQUID_COMMAND(name, argument_count) \
    SKL_LIQUID_BUILTIN(name, argument_count, "physics_particle_" #name, RValue::undefined())
#define SKL_LIQUID_QUERY(name, argument_count) \
    SKL_LIQUID_BUILTIN(name, argument_count, "physics_particle_" #name, -1)
#define SKL_LIQUID_SETTING(name) SKL_LIQUID_BUILTIN(get_##name, 0, "physics_particle_" #name, -1)
#define SKL_GROUP_VALUE(name, field) \
    SKL_LIQUID_QUERY(name, 1) { result = PhysicsWorld_GetGroupValues(world, args.int32(0)).field; }

namespace skl {
namespace {

uint32_t read_colour(const Args& args, int first) {
    const uint32_t colour = args.uint32(first);
    return Liquid_PackColour(colour, args.float32(first + 1));
}

// The buffer and the wanted data are two arguments in a row.
void write_data(const CPhysicsWorld& world, const Args& args, int buffer_argument, int first, int count) {
    IBuffer* buffer = Buffer_Get(args.int32(buffer_argument));
    if (!buffer) return Error_Raise("Illegal Buffer Index");
    PhysicsWorld_WriteParticleData(world, *buffer, args.uint32(buffer_argument + 1), first, count);
}

std::vector<Point> points_in_list(int index) {
    const std::scoped_lock lock(g_DsMutex);
    const CDS_List* list = DS_Require<CDS_List>(index);
    if (!list) return {};
    // A copy: converting one may change the list.
    const std::vector<RValue> numbers(list->Items().begin(), list->Items().end());
    const auto at = [&](size_t i) { return static_cast<float>(RValue_ToReal(numbers[i])); };
    std::vector<Point> points;
    for (size_t i = 0; i + 1 < numbers.size(); i += 2) points.push_back({at(i), at(i + 1)});
    return points;
}

}  // namespace

SKL_LIQUID_QUERY(create, 8) {
    result = PhysicsWorld_CreateParticle(
        world, {args.uint32(0), Arg_Point(args, 1), Arg_Point(args, 3), read_colour(args, 5), args.int32(7)});
}

SKL_LIQUID_QUERY(count, 0) { result = world.liquid->size(); }
SKL_LIQUID_COMMAND(set_flags, 2) { PhysicsWorld_SetParticleFlags(world, args.int32(0), args.uint32(1)); }

SKL_LIQUID_COMMAND(set_category_flags, 2) {
    PhysicsWorld_SetParticleFlagsByCategory(world, args.int32(0), args.uint32(1));
}

SKL_LIQUID_COMMAND(delete, 1) { PhysicsWorld_DeleteParticle(world, args.int32(0)); }

SKL_LIQUID_COMMAND(delete_region_circle, 3) {
    PhysicsWorld_DeleteParticlesInCircle(world, Arg_Point(args, 0), args.float32(2));
}

SKL_LIQUID_COMMAND(delete_region_box, 4) {
    PhysicsWorld_DeleteParticlesInBox(world, Arg_Point(args, 0), Arg_Point(args, 2));
}

SKL_LIQUID_COMMAND(delete_region_poly, 1) {
    const std::vector<Point> points = points_in_list(args.int32(0));
    if (!points.empty()) PhysicsWorld_DeleteParticlesInPolygon(world, points);
}

SKL_LIQUID_BUILTIN(draw, 4, "physics_particles_draw", RValue::undefined()) {
    const ParticleSelection selection{args.uint32(0), args.int32(1)};
    if (const CSprite* sprite = Sprite_Get(args.int32(2)))
        PhysicsWorld_DrawParticles(world, selection, *sprite, args.int32(3));
}

SKL_LIQUID_BUILTIN(draw_ext, 9, "physics_particles_draw", RValue::undefined()) {
    const ParticleSelection selection{args.uint32(0), args.int32(1)};
    const CSprite* sprite = Sprite_Get(args.int32(2));
    if (!sprite) return;
    const int frame = args.int32(3);
    const QuadTransform transform{0, 0, args.float32(4), args.float32(5), Physics_ToRadians(args.float32(6))};
    PhysicsWorld_DrawParticlesExt(world, selection, *sprite, frame, transform, args.uint32(7),
                                  args.float32(8));
}

SKL_LIQUID_BUILTIN(get_data, 2, "physics_particle_data", -1) {
    write_data(world, args, 0, 0, world.liquid->size());
}

SKL_LIQUID_QUERY(get_data_particle, 3) { write_data(world, args, 1, args.int32(0), 1); }

SKL_LIQUID_QUERY(group_get_data, 3) {
    const GroupValues group = PhysicsWorld_GetGroupValues(world, args.int32(0));
    write_data(world, args, 1, group.first, group.count);
}

SKL_LIQUID_COMMAND(group_begin, 12) {
    PhysicsWorld_BeginParticleGroup(
        world, {.particle = {args.uint32(0), Arg_Point(args, 2), Arg_Point(args, 5), read_colour(args, 8),
                             args.int32(11)},
                .flags = args.uint32(1),
                .angle = args.float32(4),
                .angular_velocity = args.float32(7),
                .strength = args.float32(10)});
}

SKL_LIQUID_COMMAND(group_circle, 1) { PhysicsWorld_SetGroupShapeCircle(world, args.float32(0)); }
SKL_LIQUID_COMMAND(group_box, 2) { PhysicsWorld_SetGroupShapeBox(world, Arg_Point(args, 0)); }
SKL_LIQUID_COMMAND(group_polygon, 0) { PhysicsWorld_SetGroupShapePolygon(world); }
SKL_LIQUID_COMMAND(group_add_point, 2) { PhysicsWorld_AddGroupPoint(world, Arg_Point(args, 0)); }
SKL_LIQUID_QUERY(group_end, 0) { result = PhysicsWorld_EndParticleGroup(world); }
SKL_LIQUID_COMMAND(group_join, 2) { PhysicsWorld_JoinParticleGroups(world, args.int32(0), args.int32(1)); }
SKL_LIQUID_COMMAND(group_delete, 1) { PhysicsWorld_DeleteParticleGroup(world, args.int32(0)); }
SKL_LIQUID_COMMAND(set_group_flags, 2) { PhysicsWorld_SetGroupFlags(world, args.int32(0), args.uint32(1)); }

SKL_GROUP_VALUE(get_group_flags, flags)
SKL_GROUP_VALUE(group_count, count)
SKL_GROUP_VALUE(group_get_mass, mass)
SKL_GROUP_VALUE(group_get_inertia, inertia)
SKL_GROUP_VALUE(group_get_centre_x, centre_x)
SKL_GROUP_VALUE(group_get_centre_y, centre_y)
SKL_GROUP_VALUE(group_get_vel_x, velocity_x)
SKL_GROUP_VALUE(group_get_vel_y, velocity_y)
SKL_GROUP_VALUE(group_get_ang_vel, angular_velocity)
SKL_GROUP_VALUE(group_get_x, x)
SKL_GROUP_VALUE(group_get_y, y)
SKL_GROUP_VALUE(group_get_angle, angle)

SKL_LIQUID_SETTING(max_count) { result = world.liquid->max_count; }
SKL_LIQUID_SETTING(radius) { result = world.to_pixels(world.liquid->radius); }
SKL_LIQUID_SETTING(density) { result = world.liquid->density; }
SKL_LIQUID_SETTING(damping) { result = world.liquid->damping; }
SKL_LIQUID_SETTING(gravity_scale) { result = world.liquid->gravity_scale; }

SKL_LIQUID_COMMAND(set_max_count, 1) { PhysicsWorld_SetParticleMaxCount(world, args.int32(0)); }
SKL_LIQUID_COMMAND(set_radius, 1) { PhysicsWorld_SetParticleRadius(world, args.float32(0)); }
SKL_LIQUID_COMMAND(set_density, 1) { PhysicsWorld_SetParticleDensity(world, args.float32(0)); }
SKL_LIQUID_COMMAND(set_damping, 1) { PhysicsWorld_SetParticleDamping(world, args.float32(0)); }
SKL_LIQUID_COMMAND(set_gravity_scale, 1) { PhysicsWorld_SetParticleGravityScale(world, args.float32(0)); }

}  // namespace skl
