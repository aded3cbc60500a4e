// Where the world and the loop call sequences, physics, particles, skeletons and the debugger.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "runtime/base/hook.h"
#include "runtime/world/geometry.h"

namespace skl {

class CInstance;
class CRoom;
class CSprite;
class DataReader;
struct ParticleSystemElement;
struct SequenceElement;

// The animation state of an instance with a skeletal sprite. It is posed by the instance's image index,
// position, scales and angle.
class SkeletonAnimation {
public:
    virtual ~SkeletonAnimation() = default;
    virtual std::unique_ptr<SkeletonAnimation> Clone() const = 0;
    // False once the sprite has been given another rig.
    virtual bool IsOf(const CSprite& sprite) const = 0;
    // Of the animation on its first track, at the sprite's speed.
    virtual float GetFrameCount(const CSprite& sprite) const = 0;
    virtual void ScaleFrame(float factor) = 0;
    virtual std::optional<BoundingBox> GetBoundingBox(CInstance& posed) = 0;
    virtual bool CollidePoint(CInstance& posed, Point point) = 0;
    virtual bool CollideRectangle(CInstance& posed, const BoundingBox& rectangle) = 0;
    virtual bool CollideEllipse(CInstance& posed, const BoundingBox& bounds) = 0;
    virtual bool CollideLine(CInstance& posed, Point from, Point to) = 0;
    // Against the other's skeleton, or else its mask.
    virtual bool CollideInstance(CInstance& posed, CInstance& other) = 0;
};

// The sequence that times the frames of a sprite.
class FrameSequence {
public:
    struct Key {
        float start;
        float length;
    };

    virtual ~FrameSequence() = default;
    virtual bool HasFramesTrack() const = 0;
    virtual int KeyCount() const = 0;
    virtual Key KeyAt(int index) const = 0;
    // The image index on its way from one key's to the next, and that of the key alone. -1 between keys.
    virtual float ImageAt(float position) const = 0;
    virtual float FrameAt(float position) const = 0;
    virtual float SpeedPerStep(double fps) const = 0;
    // True when the position wrapped.
    virtual bool ApplyLoopMode(float& position, float& direction) const = 0;
    // Those between the two positions. `step` is how far the head moves, in the direction that it has now.
    virtual void QueueMessageEvents(int element_id, float from, float to, float step) const = 0;
};

// An instance's body on its way to another physics world, or to a copy of the instance.
class StoredPhysicsBody {
public:
    virtual ~StoredPhysicsBody() = default;
    // In a room with a physics world. An instance that has a body gets only what scripts have bound to this.
    virtual void Restore(CRoom& room, CInstance& instance) const = 0;
};

// An instance's body. Destroying it takes it out of the physics world.
class PhysicsBody {
public:
    virtual ~PhysicsBody() = default;
    virtual std::shared_ptr<const StoredPhysicsBody> Store() const = 0;
};

// An object's collision shape, scaled for one instance. No radius and no points: no shape.
struct PhysicsShape {
    std::optional<float> radius;  // metres
    std::vector<Point> polygon;   // metres
    Point offset;                 // pixels
};

struct WorldHooks {
    struct {
        Hook<std::unique_ptr<SkeletonAnimation>(const CSprite&)> create;
        // Of its first animation; nothing for a sprite without a skeleton.
        Hook<std::optional<int>(const CSprite&)> frame_count;
    } skeletons;

    struct {
        Hook<const FrameSequence*(const CSprite*)> of_sprite;  // null for none
        Hook<void(CRoom&, int type, int subtype)> perform_event_for_room;
        Hook<void(CRoom&, DataReader& list)> read_room_list;
        // Makes the element's sequence instance and records its id.
        Hook<void(SequenceElement&)> create_instance;
        Hook<void(int instance_id)> perform_create_event;
        // With `events` it performs its Clean Up event first, and destroys the instances that it has made.
        Hook<void(int instance_id, bool events)> free_instance;
    } sequences;

    struct {
        // Nothing when the room has no physics world.
        Hook<std::optional<float>(const CRoom&)> metres_per_pixel;
        Hook<void(CRoom&, CInstance&, const PhysicsShape&)> create_body;
        // These two set the room's physics world.
        Hook<void(CRoom&, int fps)> create_world;
        Hook<void(CRoom&, const CRoom& source)> copy_world;
        // When a persistent room is entered again. Its bodies are still there.
        Hook<void(CRoom&)> resume_world;
    } physics;

    struct {
        Hook<void()> apply_depth_changes;
        // Makes the system of the element's asset and records its id.
        Hook<void(ParticleSystemElement&)> create_for_element;
    } particles;

    struct {
        Hook<bool()> is_restarting;
        Hook<void()> enter_main_loop;
        Hook<void()> begin_frame;
        Hook<int64_t()> end_frame;  // gives the microseconds that the profiler took
        Hook<void()> tick;
        Hook<void()> room_changed;
    } debugger;
};

inline WorldHooks g_WorldHooks;

}  // namespace skl
