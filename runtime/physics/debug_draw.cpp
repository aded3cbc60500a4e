#include "runtime/physics/debug_draw.h"

#include "runtime/draw/shapes.h"
#include "runtime/physics/joint.h"
#include "runtime/physics/library.h"

namespace skl {
namespace {

constexpr std::pair<uint32_t, uint32_t> kLibraryFlags[] = {{kDebugShapes, b2Draw::e_shapeBit},
                                                           {kDebugJoints, b2Draw::e_jointBit},
                                                           {kDebugCentresOfMass, b2Draw::e_centerOfMassBit},
                                                           {kDebugBoundingBoxes, b2Draw::e_aabbBit},
                                                           {kDebugPairs, b2Draw::e_pairBit}};

// Draws what is given in metres, in the current colour.
class Pen {
public:
    explicit Pen(const CPhysicsWorld& world) : world_(world) {}

    void line(b2Vec2 from, b2Vec2 to) const {
        const Point a = pixels(from), b = pixels(to);
        Draw_Line(a.x, a.y, b.x, b.y);
    }

    void outline(std::span<const b2Vec2> corners, const b2Transform& at = {b2Vec2_zero, b2Rot(0)}) const {
        for (size_t i = 0; i < corners.size(); ++i)
            line(b2Mul(at, corners[i]), b2Mul(at, corners[(i + 1) % corners.size()]));
    }

    void fill(std::span<const b2Vec2> corners) const {
        for (size_t i = 2; i < corners.size(); ++i) {
            const Point a = pixels(corners[0]), b = pixels(corners[i - 1]), c = pixels(corners[i]);
            Draw_Triangle(a.x, a.y, b.x, b.y, c.x, c.y, false);
        }
    }

    void circle(b2Vec2 centre, float radius, bool hollow) const {
        const auto [x, y] = pixels(centre);
        const float reach = world_.to_pixels(radius);
        Draw_Ellipse(x - reach, y - reach, x + reach, y + reach, hollow);
    }

    void cross(b2Vec2 centre) const {
        constexpr float kReach = 2;  // pixels
        const auto [x, y] = pixels(centre);
        Draw_Line(x - kReach, y - kReach, x + kReach, y + kReach);
        Draw_Line(x + kReach, y - kReach, x - kReach, y + kReach);
    }

private:
    Point pixels(b2Vec2 metres) const { return world_.to_pixels(to_point(metres)); }

    const CPhysicsWorld& world_;
};

class CPhysicsDebugRender final : public b2Draw {
public:
    explicit CPhysicsDebugRender(const CPhysicsWorld& world) : pen_(world) {}

    void DrawPolygon(const b2Vec2* corners, int32 count, const b2Color& colour) override {
        PenIn(colour).outline({corners, corners + count});
    }
    void DrawSolidPolygon(const b2Vec2* corners, int32 count, const b2Color& colour) override {
        PenIn(colour).fill({corners, corners + count});
    }
    void DrawCircle(const b2Vec2& centre, float radius, const b2Color& colour) override {
        PenIn(colour).circle(centre, radius, true);
    }
    void DrawSolidCircle(const b2Vec2& centre, float radius, const b2Vec2&, const b2Color& colour) override {
        PenIn(colour).circle(centre, radius, false);
    }
    void DrawSegment(const b2Vec2& from, const b2Vec2& to, const b2Color& colour) override {
        PenIn(colour).line(from, to);
    }
    void DrawTransform(const b2Transform& frame) override {
        constexpr float kAxisMetres = 0.4f;
        DrawSegment(frame.p, frame.p + kAxisMetres * frame.q.GetXAxis(), {1, 0, 0});
        DrawSegment(frame.p, frame.p + kAxisMetres * frame.q.GetYAxis(), {0, 0, 1});
    }
    // The library would dot the ends of edges and joints, which the lines show well enough.
    void DrawPoint(const b2Vec2&, float, const b2Color&) override {}

private:
    const Pen& PenIn(const b2Color& colour) const {
        const auto byte = [](float channel) { return std::min(to_int(channel * 256), 255); };
        Draw_SetColour(Colour_FromRGB(byte(colour.r), byte(colour.g), byte(colour.b)));
        return pen_;
    }

    Pen pen_;
};

void draw_pulley(const Pen& pen, b2PulleyJoint& pulley, const b2Body& body) {
    if (pulley.GetBodyA() == &body)
        pen.line(pulley.GetAnchorA(), pulley.GetGroundAnchorA());
    else
        pen.line(pulley.GetAnchorB(), pulley.GetGroundAnchorB());
    pen.line(pulley.GetGroundAnchorA(), pulley.GetGroundAnchorB());
}

void draw_joint(const Pen& pen, b2Joint& joint, const b2Body& body) {
    switch (PhysicsJoint_FindByLibraryJoint(joint).kind) {
        case JointKind::Revolute: return pen.cross(joint.GetAnchorA());
        case JointKind::Prismatic: return pen.line(joint.GetAnchorA(), body.GetPosition());
        case JointKind::Distance: return pen.line(joint.GetAnchorA(), joint.GetAnchorB());
        case JointKind::Pulley: return draw_pulley(pen, static_cast<b2PulleyJoint&>(joint), body);
        default: return;
    }
}

void draw_shape(const Pen& pen, const b2Shape& shape, const b2Body& body) {
    if (shape.GetType() == b2Shape::e_circle) pen.circle(body.GetPosition(), shape.m_radius, true);
    if (shape.GetType() != b2Shape::e_polygon) return;
    const auto& polygon = static_cast<const b2PolygonShape&>(shape);
    pen.outline(std::span(polygon.m_vertices).first(polygon.m_count), body.GetTransform());
}

}  // namespace

void PhysicsWorld_DrawDebug(CPhysicsWorld& world, uint32_t flags) {
    CPhysicsDebugRender renderer(world);
    for (const auto& [ours, theirs] : kLibraryFlags) {
        if (flags & ours) renderer.AppendFlags(theirs);
    }
    world.library->SetDebugDraw(&renderer);
    world.library->DebugDraw();
    world.library->SetDebugDraw(nullptr);
}

void PhysicsObject_DrawDebug(const CPhysicsObject& object) {
    const Pen pen(object.world);
    const b2Body& body = *object.body;
    for (const b2Fixture* fixture = body.GetFixtureList(); fixture; fixture = fixture->GetNext())
        draw_shape(pen, *fixture->GetShape(), body);
    for (const b2JointEdge* edge = body.GetJointList(); edge; edge = edge->next)
        draw_joint(pen, *edge->joint, body);
}

}  // namespace skl
