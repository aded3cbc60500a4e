// The materials of a body's fixtures, and the mass that follows from them.
#include <algorithm>

#include "runtime/physics/joint.h"
#include "runtime/physics/library.h"

namespace skl {
namespace {

constexpr double kLeastMass = 1e-9, kMostMass = 1e12;
constexpr double kLeastInertia = 1e-14, kMostInertia = 1e24;
// The library subtracts mass x |centre|² from the inertia, and something must survive the rounding.
constexpr double kInertiaMargin = 1 + 1e-6;

BoundFixture* find(CPhysicsObject& object, int id) {
    const auto found = object.fixtures.find(id);
    return found == object.fixtures.end() ? nullptr : &found->second;
}

double inertia_of_point(double mass, Point at) { return mass * (double{at.x} * at.x + double{at.y} * at.y); }

// Without inertia the body does not turn.
void give_mass(CPhysicsObject& object, double mass, Point centre, double inertia) {
    const double usable_mass = std::clamp(mass, kLeastMass, kMostMass);
    if (inertia > 0) {
        const double least = inertia_of_point(usable_mass, centre) * kInertiaMargin + kLeastInertia;
        inertia = std::max(std::min(inertia * usable_mass / mass, kMostInertia), least);
    }
    const b2MassData data{static_cast<float>(usable_mass), to_library(centre), static_cast<float>(inertia)};
    object.body->SetMassData(&data);
    PhysicsJoint_BodyChanged(object);
}

}  // namespace

void PhysicsObject_ResetMass(CPhysicsObject& object) {
    object.own_mass.reset();
    AreaMoments mass;
    for (const auto& [id, fixture] : object.fixtures)
        mass.add(fixture.moments, std::max(fixture.origin.definition.density, 0.0f));
    if (mass.area > 0)
        give_mass(object, mass.area, mass.centre(), mass.polar);
    else
        give_mass(object, 1, {}, 0);
}

void PhysicsObject_SetMassData(CPhysicsObject& object, const CPhysicsObject::MassData& data) {
    auto [mass, centre, inertia] = data;
    if (!is_dynamic(*object.body)) return;
    if (!Physics_Check(std::isfinite(mass) && Physics_IsPlace(centre) && std::isfinite(inertia),
                       "mass data is in range"))
        return;
    if (mass <= 0) mass = 1;
    const bool turns = inertia > 0 && !object.body->IsFixedRotation();
    if (!Physics_Check(!turns || inertia > inertia_of_point(mass, centre), "inertia > mass * |centre|^2"))
        return;
    give_mass(object, mass, centre, inertia);
    object.own_mass = {mass, centre, inertia};
}

bool PhysicsObject_RemoveFixture(CPhysicsObject& object, int id) {
    const BoundFixture* fixture = find(object, id);
    if (!fixture) return false;
    object.world.contacts.ForgetFixture(*fixture);
    // The newest stands first in the library's list, which it searches.
    std::for_each(fixture->pieces.rbegin(), fixture->pieces.rend(),
                  [&](b2Fixture* piece) { object.body->DestroyFixture(piece); });
    object.fixtures.erase(id);
    PhysicsObject_ResetMass(object);
    return true;
}

float PhysicsObject_GetFixtureDensity(CPhysicsObject& object, int id) {
    const BoundFixture* fixture = find(object, id);
    return fixture ? fixture->origin.definition.density : 0;
}

float PhysicsObject_GetFixtureFriction(CPhysicsObject& object, int id) {
    const BoundFixture* fixture = find(object, id);
    return fixture ? fixture->pieces[0]->GetFriction() : 0;
}

float PhysicsObject_GetFixtureRestitution(CPhysicsObject& object, int id) {
    const BoundFixture* fixture = find(object, id);
    return fixture ? fixture->pieces[0]->GetRestitution() : 0;
}

void PhysicsObject_SetFixtureDensity(CPhysicsObject& object, int id, float density) {
    BoundFixture* fixture = find(object, id);
    if (!fixture || !Physics_Check(Physics_IsQuantity(density), "density is in range")) return;
    fixture->origin.definition.density = density;
    PhysicsObject_ResetMass(object);
}

void PhysicsObject_SetFixtureFriction(CPhysicsObject& object, int id, float friction) {
    const BoundFixture* fixture = find(object, id);
    if (!fixture || !Physics_Check(Physics_IsAmount(friction), "friction is in range")) return;
    for (b2Fixture* piece : fixture->pieces) piece->SetFriction(friction);
}

void PhysicsObject_SetFixtureRestitution(CPhysicsObject& object, int id, float restitution) {
    const BoundFixture* fixture = find(object, id);
    if (!fixture || !Physics_Check(Physics_IsQuantity(restitution), "restitution is in range")) return;
    for (b2Fixture* piece : fixture->pieces) piece->SetRestitution(restitution);
}

}  // namespace skl
