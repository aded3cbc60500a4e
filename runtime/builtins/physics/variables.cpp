// The phy_ variables of an instance. Without a body, or without the world that scales it, they are undefined.
#include "runtime/builtins/physics/physics_arguments.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/time/game_speed.h"

namespace skl {
namespace {

using Axis = float Point::*;
constexpr Axis kX = &Point::x, kY = &Point::y;

// Of what the library counts by the second.
enum class Per { Second, Step };

float steps_in(Per unit) { return unit == Per::Step ? static_cast<float>(Run_GetRoomSpeed()) : 1; }

template <auto Field>
RValue get_plain(ZVObjectBase* self, int) {
    const CPhysicsObject* object = Physics_ObjectOfSelf(self);
    return object ? RValue(PhysicsObject_GetState(*object).*Field) : RValue::undefined();
}

std::optional<Point> in_pixels(ZVObjectBase* self, Point BodyState::*field, Per unit) {
    const CPhysicsObject* object = Physics_ObjectOfSelf(self);
    const CPhysicsWorld* world = PhysicsWorld_Current();
    if (!object || !world) return std::nullopt;
    const Point pixels = world->to_pixels(PhysicsObject_GetState(*object).*field);
    return Point{pixels.x / steps_in(unit), pixels.y / steps_in(unit)};
}

template <Point BodyState::*Field, Axis kAxis, Per kUnit = Per::Second>
RValue get_scaled(ZVObjectBase* self, int) {
    const std::optional<Point> value = in_pixels(self, Field, kUnit);
    return value ? RValue((*value).*kAxis) : RValue::undefined();
}

RValue get_speed(ZVObjectBase* self, int) {
    const std::optional<Point> velocity = in_pixels(self, &BodyState::velocity, Per::Step);
    return velocity ? RValue(std::sqrt(Point_Dot(*velocity, *velocity))) : RValue::undefined();
}

CPhysicsObject* require_body(ZVObjectBase* self) {
    CPhysicsObject* object = Physics_ObjectOfSelf(self);
    if (!object) {
        Error_Raise(
            "Can not set the physics property for object \"%s\", as physics have not been enabled for this "
            "object.",
            Object_GetName(static_cast<CInstance*>(self)->i_objectindex));
    }
    return object;
}

// The conversion may run a script that takes the body away, so it comes first.
float to_float(const RValue& value) { return static_cast<float>(RValue_ToReal(value)); }

template <auto Set>
void set_number(ZVObjectBase* self, int, const RValue& value) {
    const float number = to_float(value);
    if (CPhysicsObject* object = require_body(self)) Set(*object, number);
}

template <auto Set>
void set_switch(ZVObjectBase* self, int, const RValue& value) {
    const bool on = to_float(value) > 0.5f;
    if (CPhysicsObject* object = require_body(self)) Set(*object, on);
}

template <Point BodyState::*Field, Axis kAxis, Per kUnit, auto Set>
void set_scaled(ZVObjectBase* self, int, const RValue& value) {
    const float number = to_float(value);
    if (!g_World.room) return;
    const CPhysicsWorld* world = PhysicsWorld_Current();
    if (!world)
        return Error_Raise("Can not set any physics properties as physics has not been in this room.");
    CPhysicsObject* object = require_body(self);
    if (!object) return;
    Point metres = PhysicsObject_GetState(*object).*Field;
    metres.*kAxis = world->to_metres(number) * steps_in(kUnit);
    Set(*object, metres);
}

// <name>_x and <name>_y.
template <Point BodyState::*Field, Per kUnit, auto Set>
void register_vector(const std::string& name) {
    BuiltinVar_Register(name + "_x", get_scaled<Field, kX, kUnit>, set_scaled<Field, kX, kUnit, Set>);
    BuiltinVar_Register(name + "_y", get_scaled<Field, kY, kUnit>, set_scaled<Field, kY, kUnit, Set>);
}

RValue get_point_count(ZVObjectBase* self, int) {
    const CPhysicsWorld* world = PhysicsWorld_Current();
    if (!world) return RValue::undefined();
    return PhysicsWorld_GetCollisionPointCount(*world, *static_cast<CInstance*>(self));
}

// Unset for a point that the collision does not have.
template <auto Query, Axis kAxis, const char* kName>
RValue get_of_contact(ZVObjectBase* self, int index) {
    if (g_World.room && index < 0) {
        Error_Raise("Invalid index passed to %s %d", kName, index);
        return RValue::unset();
    }
    const CPhysicsWorld* world = PhysicsWorld_Current();
    if (!world) return RValue::undefined();
    const std::optional<Point> value = Query(*world, *static_cast<CInstance*>(self), index);
    return value ? RValue((*value).*kAxis) : RValue::unset();
}

template <auto Query, Axis kAxis, const char* kName>
void register_of_contact() {
    BuiltinVar_Register(kName, get_of_contact<Query, kAxis, kName>);
}

constexpr char kPointX[] = "phy_collision_x", kPointY[] = "phy_collision_y";
constexpr char kNormalX[] = "phy_col_normal_x", kNormalY[] = "phy_col_normal_y";

}  // namespace

SKL_VARIABLES(Physics) {
    using State = BodyState;
    register_vector<&State::position, Per::Second, PhysicsObject_SetPosition>("phy_position");
    register_vector<&State::velocity, Per::Second, PhysicsObject_SetLinearVelocity>("phy_linear_velocity");
    register_vector<&State::velocity, Per::Step, PhysicsObject_SetLinearVelocity>("phy_speed");
    BuiltinVar_Register("phy_speed", get_speed);
    BuiltinVar_Register("phy_position_xprevious", get_scaled<&State::previous_position, kX>);
    BuiltinVar_Register("phy_position_yprevious", get_scaled<&State::previous_position, kY>);
    BuiltinVar_Register("phy_com_x", get_scaled<&State::centre_of_mass, kX>);
    BuiltinVar_Register("phy_com_y", get_scaled<&State::centre_of_mass, kY>);

    BuiltinVar_Register("phy_rotation", get_plain<&State::rotation>, set_number<PhysicsObject_SetRotation>);
    BuiltinVar_Register("phy_angular_velocity", get_plain<&State::angular_velocity>,
                        set_number<PhysicsObject_SetAngularVelocity>);
    BuiltinVar_Register("phy_linear_damping", get_plain<&State::linear_damping>,
                        set_number<PhysicsBody_SetLinearDamping>);
    BuiltinVar_Register("phy_angular_damping", get_plain<&State::angular_damping>,
                        set_number<PhysicsBody_SetAngularDamping>);
    BuiltinVar_Register("phy_bullet", get_plain<&State::bullet>, set_switch<PhysicsBody_SetBullet>);
    BuiltinVar_Register("phy_fixed_rotation", get_plain<&State::fixed_rotation>,
                        set_switch<PhysicsBody_SetFixedRotation>);
    BuiltinVar_Register("phy_active", get_plain<&State::active>, set_switch<PhysicsBody_SetActive>);
    BuiltinVar_Register("phy_mass", get_plain<&State::mass>);
    BuiltinVar_Register("phy_inertia", get_plain<&State::inertia>);
    BuiltinVar_Register("phy_dynamic", get_plain<&State::dynamic>);
    BuiltinVar_Register("phy_kinematic", get_plain<&State::kinematic>);
    BuiltinVar_Register("phy_sleeping", get_plain<&State::sleeping>);

    BuiltinVar_Register("phy_collision_points", get_point_count);
    register_of_contact<PhysicsWorld_GetCollisionPoint, kX, kPointX>();
    register_of_contact<PhysicsWorld_GetCollisionPoint, kY, kPointY>();
    register_of_contact<PhysicsWorld_GetCollisionNormal, kX, kNormalX>();
    register_of_contact<PhysicsWorld_GetCollisionNormal, kY, kNormalY>();
}

}  // namespace skl
