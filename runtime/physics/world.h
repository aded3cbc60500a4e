// The physics world of a room: a Box2D world, a liquid, and the way between the room's units and the
// library's.
//
// Metres are pixels times the scale, and y points down in both. Forces, masses and gravity are not scaled. A
// body's angle turns clockwise, so image_angle is its negative.
#pragma once

#include <memory>
#include <optional>

#include "runtime/physics/categories.h"
#include "runtime/physics/contacts.h"
#include "runtime/world/geometry.h"

class b2World;

namespace skl {

class CInstance;
class CRunnerContactListener;
class LiquidSolver;
struct Liquid;

inline float Physics_ToRadians(float degrees) { return degrees * Rotation::kPi / 180; }
inline float Physics_ToDegrees(float radians) { return radians * 180 / Rotation::kPi; }

struct CPhysicsWorld {
    CPhysicsWorld();
    // Deletes its joints, and takes the bodies from their instances.
    ~CPhysicsWorld();

    float to_metres(float pixels) const { return pixels * scale; }
    Point to_metres(Point pixels) const { return pixels * scale; }
    float to_pixels(float metres) const { return metres / scale; }
    Point to_pixels(Point metres) const { return {metres.x / scale, metres.y / scale}; }

    float scale = 1;
    int update_speed = 0;  // substeps for each second
    int iterations = 10;
    bool paused = false;
    int steps = 0;  // of the game since it was made, paused or not

    CPhysicsContactStack contacts;
    CollisionCategories categories;
    std::unique_ptr<CRunnerContactListener> listener;
    std::unique_ptr<b2World> library;
    std::unique_ptr<Liquid> liquid;
    std::unique_ptr<LiquidSolver> liquid_solver;
};

// With a gravity of 10 downwards. Null for a scale that cannot be used.
std::shared_ptr<CPhysicsWorld> PhysicsWorld_Create(float scale, int update_speed);
// The settings and the gravity, without the contents.
std::shared_ptr<CPhysicsWorld> PhysicsWorld_Copy(const CPhysicsWorld& source);

// Null without a room, and in a room without physics.
CPhysicsWorld* PhysicsWorld_Current();

// Its room is entered again. Until the next step, what scripts bind and join takes the place of what is here.
void PhysicsWorld_Resume(CPhysicsWorld& world);

bool PhysicsWorld_SetScale(CPhysicsWorld& world, float scale);
// Both have a ceiling, so that a frame always ends.
void PhysicsWorld_SetUpdateSpeed(CPhysicsWorld& world, int steps_per_second);
void PhysicsWorld_SetIterations(CPhysicsWorld& world, int iterations);
// Any gravity but none wakes every dynamic body.
void PhysicsWorld_SetGravity(CPhysicsWorld& world, Point gravity);

// A frame's motion: follows paths, simulates, moves the instances and performs the collision events.
void PhysicsWorld_Update(CPhysicsWorld& world, int fps, bool any_on_path);

// Of the collision whose event is running, if the instance is part of it. Points are in pixels.
int PhysicsWorld_GetCollisionPointCount(const CPhysicsWorld& world, const CInstance& instance);
std::optional<Point> PhysicsWorld_GetCollisionPoint(const CPhysicsWorld& world, const CInstance& instance,
                                                    int index);
std::optional<Point> PhysicsWorld_GetCollisionNormal(const CPhysicsWorld& world, const CInstance& instance,
                                                     int index);

}  // namespace skl
