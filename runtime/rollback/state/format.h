// What the writer, the reader and the comparison of saved states agree on. docs/rollback.md has the layout.
#pragma once

#include "runtime/base/bytes.h"
#include "runtime/base/scope.h"
#include "runtime/core/reports/error.h"
#include "runtime/world/instances/instance_fields.h"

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

// The fields from the sprite to the bounding box, in the order of a record.
void RollbackState_VisitPose(auto visit, auto&... instances) {
    Instance_VisitSprite(visit, instances...);
    Instance_VisitPlayhead(visit, instances...);
    Instance_VisitPose(visit, instances...);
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
