// CInstance, one live instance of an object. Its script variables are the members of its base.
//
// Read the fields freely. A field that has a setter is written through it: the setters keep the two forms of
// the velocity, the bounding box and the collision tree in step.
#pragma once

#include <array>
#include <memory>

#include "runtime/core/values/object.h"
#include "runtime/world/geometry.h"
#include "runtime/world/objects/object_def.h"

namespace skl {

class CRoom;
class CSprite;
class IBuffer;
class PhysicsBody;
class SkeletonAnimation;
class StoredPhysicsBody;
struct RTreeNode;
struct RotatedQuad;

inline constexpr int kAlarmCount = 12;

// Stored in saved games.
struct InstanceFlag {
    enum : uint32_t {
        kDestroyed = 0x1,
        kDeactivated = 0x2,
        kCreated = 0x4,
        kBoxStale = 0x8,
        kVisible = 0x10,
        kSolid = 0x20,
        kPersistent = 0x40,
        kDestroyPerformed = 0x80,  // its Destroy or Clean Up event has begun
        kCarriedIn = 0x100,        // came from the previous room, so it gets no creation events
        kPrecise = 0x200,
        kOnLayer = 0x400,
        kTimelineRunning = 0x800,
        kTimelineLoop = 0x1000,
        kOutsideRoom = 0x2000,
        kIdentityDraw = 0x4000,
        kInCollisionTree = 0x8000,  // kept by the tree alone
        kCreatedBySequence = 0x10000,
        kInSequence = 0x20000,
        kObjectChangePending = 0x40000,
        kInInactiveList = 0x80000,
        kDeferredDestroy = 0x100000,
        kManaged = 0x200000,
        kDeferredDestroyEvent = 0x400000,
        kDrivenBySequence = 0x800000,
        kDrawnBySequence = 0x1000000,
        kRoomClosed = 0x2000000,  // it got its Clean Up event because its room or the game ended

        kHeldBySequence = kInSequence | kDrivenBySequence,
        kGone = kDestroyed | kDeferredDestroy,
        kNotAlive = kGone | kDeactivated,
    };
};

enum PathEndAction : int { kPathStop = 0, kPathRestart = 1, kPathContinue = 2, kPathReverse = 3 };

struct PathAndTimeline {
    int i_pathindex = -1;
    float i_pathposition = 0;
    float i_pathpositionprevious = 0;
    float i_pathspeed = 0;
    float i_pathscale = 0;
    float i_pathorientation = 0;
    int i_pathend = kPathStop;
    float i_pathxstart = 0;
    float i_pathystart = 0;
    int i_timelineindex = -1;
    float i_timelineprevposition = 0;
    float i_timelineposition = 0;
    float i_timelinespeed = 1;
};

class CInstance final : public ZVObjectBase {
public:
    // Made with GC_New. Entering it in the id map, a room, a layer and the collision tree is the room's work.
    CInstance(float x, float y, int id, int object_index, bool add_to_object_lists);
    ~CInstance() override;

    // Null for null and for any other kind of object.
    static CInstance* From(ZVObjectBase* object) {
        return object && object->IsInstance() ? static_cast<CInstance*>(object) : nullptr;
    }

    bool HasFlag(uint32_t any_of) const { return (m_Instflags & any_of) != 0; }
    void SetFlag(uint32_t flags, bool on = true) {
        m_Instflags = on ? m_Instflags | flags : m_Instflags & ~flags;
    }
    void ClearFlag(uint32_t flags) { m_Instflags &= ~flags; }
    bool IsAlive() const { return !HasFlag(InstanceFlag::kNotAlive); }
    bool IsA(int object_index) const { return m_pObject && m_pObject->IsA(object_index); }
    RValue Reference() const { return RValue::ref(i_id); }

    // In its object's lists; while a change is pending, in those of the old object.
    bool IsListed() const { return m_objectLink.list() != nullptr; }

    void Perform(int type, int subtype = 0);  // PerformEventSafe

    // Life cycle.
    void SetObjectIndex(int object_index, bool add_to_object_lists);
    void ChangeObject(int object_index);
    void ApplyPendingObjectChange();
    void Activate();
    void Deactivate();
    void SetDeactivated(bool deactivated);  // without entering the activation list
    void Destroy();
    void DestroyWithoutEvent();  // performs only Clean Up
    // Takes the source's id too. The flags that tell which tree, lists and sequence hold this instance stay
    // its own.
    void CopyFrom(const CInstance& source, bool add_to_object_lists);
    // Leaves the pending lists, the collision tree and its object's lists. It keeps its object, and its body
    // in the physics world, so it can come back.
    void PutAway();
    // The same, but frees the body. It can still enter another room.
    void Unlink();
    // Its record in a saved game. Reading throws ReadError for a damaged one.
    void SaveToBuffer(IBuffer& buffer);
    void LoadFromBuffer(IBuffer& buffer, bool add_to_object_lists);

    int GetAlarm(int index) const { return static_cast<unsigned>(index) < kAlarmCount ? timer[index] : -1; }
    void SetAlarm(int index, int steps) {
        if (static_cast<unsigned>(index) < kAlarmCount) timer[index] = steps;
    }
    void SetSolid(bool solid);
    // The instance moves to a layer of that depth at the next flush.
    void SetDepth(float depth) {
        if (depth != i_depth) ChangeDepth(depth);
    }

    // Sprite and image.
    void SetSpriteIndex(int sprite);
    void SetMaskIndex(int mask);
    void SetImageXScale(float scale) { SetTransform(i_imagescalex, scale); }
    void SetImageYScale(float scale) { SetTransform(i_imagescaley, scale); }
    void SetImageAngle(float degrees) { SetTransform(i_imageangle, degrees); }
    void SetImageAlpha(float alpha);
    void SetImageBlend(uint32_t colour);
    void UpdateIdentityDrawFlag();
    float GetImageIndex() { return m_pSkeletonAnim ? RescaledImageIndex() : i_imageindex; }
    float GetImageNumber();
    void AdvanceImage();
    void SetSequencePosition(float position, bool no_events);
    SkeletonAnimation* GetSkeletonAnimation();
    const CSprite* MaskSprite() const;  // the mask, else the sprite; may be null
    bool HasShape() const;              // the sprite or the mask exists

    // Motion.
    bool SetPosition(float x, float y) {
        if (x == i_x && y == i_y && !m_pSkeletonAnim) return false;
        i_x = x;
        i_y = y;
        InvalidateBox();
        return true;
    }
    void SetHSpeed(float hspeed);
    void SetVSpeed(float vspeed);
    void SetSpeed(float speed);
    void SetDirection(float degrees);
    void AddMotion(float direction, float speed);
    void ComputeSpeedDirection();
    void ComputeComponents();
    void ApplyFrictionAndGravity();

    // Path and time line. The record is made by the first write.
    const PathAndTimeline& PathState() const;
    PathAndTimeline& MutablePathState();
    void SetPathPosition(float position);  // both limit it to 0..1
    void SetPathPositionPrevious(float position);
    void StartPath(int path, float speed, float scale, float orientation, bool relative, int end_action);
    bool AdvancePath();  // true when the step reached an end of the path

    // Bounding box and exact tests.
    void InvalidateBox() {
        SetFlag(InstanceFlag::kBoxStale);
        QueueCollisionUpdate();
    }
    const BoundingBox& Box() {
        if (HasFlag(InstanceFlag::kBoxStale)) ComputeBoundingBox(true);
        return i_bbox;
    }
    void ComputeBoundingBox(bool update_tree);
    bool TakeBoxFromSkeleton();
    RotatedQuad GetRotatedQuad() const;
    bool CollisionPoint(float x, float y, bool precise);
    bool CollisionRectangle(float x1, float y1, float x2, float y2, bool precise);
    bool CollisionEllipse(float x1, float y1, float x2, float y2, bool precise);
    bool CollisionLine(float x1, float y1, float x2, float y2, bool precise);
    bool CollisionInstance(CInstance& other, bool recompute_boxes);
    bool CollisionSkeleton(CInstance& other, bool precise);

    // Collision tree.
    bool WantsCollisionTree() const {
        return m_pObject &&
               (m_pObject->HasFlag(ObjectFlag::kInCollisionTree) || HasFlag(InstanceFlag::kSolid));
    }
    void QueueCollisionUpdate() {
        if (WantsCollisionTree()) EnterCollisionQueues();
    }
    void UpdateCollisionTree();
    void AddToCollisionTree();
    void RemoveFromCollisionTree();

    // From its object's collision shape, and from the body that it had in another room.
    void CreatePhysicsBody(CRoom* room);
    void RecreatePhysicsBody(CRoom* room);
    void DestroyPhysicsBody();
    // Takes the body out of its world, for the next room that has one.
    void StorePhysicsBody();
    // Does nothing without a stored body, and in a room without a physics world.
    void RestorePhysicsBody(CRoom& room);

    void Trace(Tracer& tracer) const override;
    void PreRelease() override;

    // What every step touches comes first, to share cache lines.
    uint32_t m_Instflags = InstanceFlag::kDrawnBySequence;
    int i_id;
    CObjectDef* m_pObject = nullptr;
    int64_t m_creationStamp;
    InstanceLink m_roomLink{this};
    std::unique_ptr<PathAndTimeline> pPath;
    std::unique_ptr<SkeletonAnimation> m_pSkeletonAnim;
    float i_x;
    float i_y;
    float i_xprevious;
    float i_yprevious;
    float i_hspeed = 0;
    float i_vspeed = 0;
    float i_friction = 0;
    float i_gravity = 0;
    int i_objectindex = 0;
    int i_spriteindex = -1;
    float i_imageindex = 0;
    float i_imagespeed = 1;
    InstanceLink m_objectLink{this};

    float i_imagescalex = 1;
    float i_imagescaley = 1;
    float i_imageangle = 0;
    float i_imagealpha = 1;
    uint32_t i_imageblend = 0xFFFFFF;
    int i_maskindex = -1;
    float i_depth = 0;
    int i_layer = -1;
    float i_direction = 0;
    float i_speed = 0;
    float i_gravitydir = 270;
    uint32_t m_collisionStamp = ~0u;
    BoundingBox i_bbox;
    InstanceLink m_collisionEventLink{this};
    InstanceLink m_treeUpdateLink{this};
    RTreeNode* m_treeLeaf = nullptr;
    std::vector<InstanceLink> m_familyLinks;  // in the with-children lists, from its object upwards

    float i_xstart;
    float i_ystart;
    float i_sequencePos = 0;
    float i_lastSequencePos = 0;
    float i_sequenceDir = 1;
    float i_lastImageNumber = -1;
    std::array<int, kAlarmCount> timer;
    int64_t m_destroyFrame = -1;
    const CCode* m_pCreationCode = nullptr;
    const CCode* m_pPreCreateCode = nullptr;
    ZVObjectBase* m_pOwner = nullptr;  // the sequence instance that drives it
    std::unique_ptr<PhysicsBody> m_pPhysicsObject;
    std::shared_ptr<const StoredPhysicsBody> m_pStoredBody;
    int16_t m_nMouseOver = 2;  // 0 outside, 1 over, 2 not yet known
    uint8_t m_pendingMarks = 0;

private:
    template <typename Transfer>
    void TransferSavedFields(Transfer transfer);
    void Retire(bool destroy_event);
    void AdoptObjectDefaults();
    void TakeFlags(uint32_t flags);
    void RefreshBox();
    void ChangeDepth(float depth);
    void SetTransform(float& field, float value);
    float RescaledImageIndex();
    void EnterCollisionQueues();
};

// Self as an instance. Raises "current self is not an instance" and gives null for anything else.
CInstance* Instance_RequireSelf(ZVObjectBase* self);

// After the sprite's frames, box or origin have changed.
void Instance_InvalidateBoxesOfSprite(int sprite);

// The instance's depth, or the current drawing depth when self is no instance.
float Instance_GetDrawDepth(ZVObjectBase* self);

}  // namespace skl
