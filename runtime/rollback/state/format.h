// What the writer, the reader and the comparison of saved states agree on. docs/rollback.md has the layout.
#pragma once

#include "runtime/base/bytes.h"
#include "runtime/base/scope.h"
#include "runtime/core/reports/error.h"
#include "runtime/world/instances/instance.h"

namespace skl {

// Stands before every array, struct, method and curve, so that sharing and cycles survive.
enum class ReferenceKind : uint8_t {
    New,        // its number follows, then its contents
    Seen,       // only its number follows
    Root,       // the instance whose record this is
    Anonymous,  // only its contents follow
};

// In place of the id of the instance whose record this is.
inline constexpr int kRootIdentity = -1;

inline uint32_t RollbackState_KindWord(const RValue& value) {
    return static_cast<uint32_t>(value.kind()) | value.marks();
}

// A state begins with these.
struct StateHeader {
    explicit StateHeader(ByteReader& in) : frame(in.i64()), room(in.i32()) {}

    int64_t frame;
    int room;
};

inline constexpr size_t kPoseFieldCount = 30;

// Calls visit(name, the field of each instance...) for the fields from the sprite to the bounding box, in
// the order of a record.
template <typename Visit, typename... Instances>
void RollbackState_VisitPose(Visit visit, Instances&... instances) {
#define SKL_VISIT(field) visit(#field, instances.field...)
    SKL_VISIT(i_spriteindex), SKL_VISIT(i_sequencePos), SKL_VISIT(i_lastSequencePos),
        SKL_VISIT(i_sequenceDir);
    SKL_VISIT(i_imageindex), SKL_VISIT(i_imagespeed), SKL_VISIT(i_imagescalex), SKL_VISIT(i_imagescaley);
    SKL_VISIT(i_imageangle), SKL_VISIT(i_imagealpha), SKL_VISIT(i_imageblend), SKL_VISIT(i_maskindex);
    SKL_VISIT(i_depth), SKL_VISIT(i_x), SKL_VISIT(i_y), SKL_VISIT(i_xstart), SKL_VISIT(i_ystart);
    SKL_VISIT(i_xprevious), SKL_VISIT(i_yprevious), SKL_VISIT(i_direction), SKL_VISIT(i_speed);
    SKL_VISIT(i_friction), SKL_VISIT(i_gravitydir), SKL_VISIT(i_gravity), SKL_VISIT(i_hspeed),
        SKL_VISIT(i_vspeed);
    SKL_VISIT(i_bbox.left), SKL_VISIT(i_bbox.right), SKL_VISIT(i_bbox.top), SKL_VISIT(i_bbox.bottom);
}

// The same for the path and the time line, of instances that have them.
template <typename Visit, typename... Instances>
void RollbackState_VisitPath(Visit visit, Instances&... instances) {
    SKL_VISIT(pPath->i_pathindex), SKL_VISIT(pPath->i_pathposition), SKL_VISIT(pPath->i_pathpositionprevious);
    SKL_VISIT(pPath->i_pathspeed), SKL_VISIT(pPath->i_pathscale), SKL_VISIT(pPath->i_pathorientation);
    SKL_VISIT(pPath->i_pathend), SKL_VISIT(pPath->i_pathxstart), SKL_VISIT(pPath->i_pathystart);
    SKL_VISIT(pPath->i_timelineindex), SKL_VISIT(pPath->i_timelineprevposition);
    SKL_VISIT(pPath->i_timelineposition), SKL_VISIT(pPath->i_timelinespeed);
#undef SKL_VISIT
}

// One level of a walk through nested values, which must end in an error before it overflows the stack.
class Nesting {
public:
    static constexpr int kDeepest = 2000;

    explicit Nesting(int& depth) : level_(depth, depth + 1), allowed_(depth <= kDeepest) {
        if (!allowed_) Error_Raise("Rollback state is nested more than %d deep.", kDeepest);
    }
    bool allowed() const { return allowed_; }

private:
    ScopedValue<int> level_;
    bool allowed_;
};

}  // namespace skl
