// Scales an object's collision shape for one instance, and asks the physics world for a body of that shape.
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/hooks.h"
#include "runtime/world/instances/instance.h"

namespace skl {
namespace {

// The first point is the centre, and the x of the second the radius.
std::optional<PhysicsShape> circle_of(const CInstance& instance, float metres_per_pixel) {
    const CObjectDef& object = *instance.m_pObject;
    const std::vector<Point>& points = object.physics.points;
    const float scale = instance.i_imagescalex;
    if (points.size() < 2) {
        Error_Raise("Corrupt shape data for %s\n", object.name.c_str());
        return std::nullopt;
    }
    if (!(std::abs(scale - instance.i_imagescaley) < 0.0001f)) {
        Error_Raise("Image scale for physics object using circle collision should not vary across axes: %s\n",
                    object.name.c_str());
        return std::nullopt;
    }
    return PhysicsShape{metres_per_pixel * points[1].x * scale, {}, points[0] * -scale};
}

PhysicsShape polygon_of(const CInstance& instance, float metres_per_pixel) {
    PhysicsShape shape;
    for (const Point point : instance.m_pObject->physics.points) {
        shape.polygon.push_back({metres_per_pixel * point.x * instance.i_imagescalex,
                                 metres_per_pixel * point.y * instance.i_imagescaley});
    }
    // A mirrored shape must keep its winding.
    if (instance.i_imagescalex * instance.i_imagescaley < 0)
        std::reverse(shape.polygon.begin(), shape.polygon.end());
    return shape;
}

std::optional<PhysicsShape> shape_of(const CInstance& instance, float metres_per_pixel) {
    switch (instance.m_pObject->physics.shape) {
        case ObjectPhysics::kCircle: return circle_of(instance, metres_per_pixel);
        case ObjectPhysics::kBox:
        case ObjectPhysics::kPolygon: return polygon_of(instance, metres_per_pixel);
        default: return PhysicsShape{};
    }
}

void create_object_body(CRoom& room, CInstance& instance) {
    const CObjectDef* object = instance.m_pObject;
    if (!object || !object->physics.enabled || !Sprite_Exists(instance.i_spriteindex)) return;
    const std::optional<float> metres_per_pixel = g_WorldHooks.physics.metres_per_pixel(room);
    if (!metres_per_pixel) return;
    if (object->physics.points.empty())
        return g_DebugConsole.Output("Physics data with no vertices found, ignoring\n");
    if (const std::optional<PhysicsShape> shape = shape_of(instance, *metres_per_pixel))
        g_WorldHooks.physics.create_body(room, instance, *shape);
}

}  // namespace

void CInstance::CreatePhysicsBody(CRoom* room) {
    if (!room) return;
    create_object_body(*room, *this);
    RestorePhysicsBody(*room);
}

void CInstance::RecreatePhysicsBody(CRoom* room) {
    DestroyPhysicsBody();
    CreatePhysicsBody(room);
}

void CInstance::DestroyPhysicsBody() { m_pPhysicsObject.reset(); }

void CInstance::StorePhysicsBody() {
    if (m_pPhysicsObject) m_pStoredBody = m_pPhysicsObject->Store();
    DestroyPhysicsBody();
}

void CInstance::RestorePhysicsBody(CRoom& room) {
    if (m_pStoredBody && g_WorldHooks.physics.metres_per_pixel(room))
        std::exchange(m_pStoredBody, nullptr)->Restore(room, *this);
}

}  // namespace skl
