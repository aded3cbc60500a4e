#include "runtime/rollback/state/writer.h"

#include <algorithm>

#include "runtime/core/calls/call.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/variables.h"
#include "runtime/sequences/curves/curve.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

// Only up to the first NUL: the reader would take the rest for the next field.
void write_text(ByteWriter& out, const char* text) { out.bytes(as_bytes({text, std::strlen(text) + 1})); }

// Gathered first, since one long write costs far less than thirty short ones.
void write_pose(ByteWriter& out, const CInstance& instance) {
    std::array<uint32_t, kPoseFieldCount> pose;
    size_t next = 0;
    RollbackState_VisitPose(
        [&](const char*, auto field) { pose.at(next++) = std::bit_cast<uint32_t>(field); }, instance);
    out.write(pose);
}

// Any other is gone for good before a state that refers to it is restored.
bool is_in_room(const CInstance& instance) {
    return !instance.HasFlag(InstanceFlag::kGone) && Instance_FindById(instance.i_id) == &instance;
}

void write_point(ByteWriter& out, const CCurvePoint& point) {
    for (const auto field : CCurvePoint::kFields) out.f32(point.*field);
}

void write_channel(ByteWriter& out, const CAnimCurveChannel& channel) {
    write_text(out, channel.name.c_str());
    out.write(channel.type);
    out.i32(channel.iterations);
    out.u32(channel.points.size());
    for (const CCurvePoint* point : channel.points) write_point(out, *point);
}

void write_curve(ByteWriter& out, const CAnimCurve& curve) {
    write_text(out, curve.name.c_str());
    out.u32(curve.channels.size());
    out.bool32(curve.fromDataFile);
    for (const CAnimCurveChannel* channel : curve.channels) write_channel(out, *channel);
}

}  // namespace

RollbackStateWriter::RollbackStateWriter(ByteWriter& out, const InstanceVector& instances) : out_(out) {
    positions_.reserve(instances.size());
    for (size_t i = 0; i < instances.size(); ++i) positions_.try_emplace(instances[i]->i_id, i);
}

bool RollbackStateWriter::WriteInstance(CInstance& instance) {
    const ScopedValue root(root_, &instance);
    instance.Box();
    out_.u32(instance.m_Instflags & ~(InstanceFlag::kOnLayer | InstanceFlag::kInCollisionTree));
    out_.i32(instance.i_objectindex);
    write_pose(out_, instance);
    out_.bool32(instance.HasFlag(InstanceFlag::kPersistent));
    out_.write(instance.timer);
    out_.bool32(instance.pPath != nullptr);
    if (instance.pPath) Instance_VisitPath([&](const char*, auto field) { out_.write(field); }, instance);
    out_.i16(instance.m_nMouseOver);
    out_.f32(instance.i_lastImageNumber);
    return WriteVariables(instance);
}

bool RollbackStateWriter::WriteValue(const RValue& value) {
    if (value.kind() == Kind::Ref) {
        WriteInstanceReference(value);
        return true;
    }
    if (const CInstance* instance = CInstance::From(value.object()); instance && !is_in_room(*instance)) {
        out_.write(Kind::Undefined);
        return true;
    }
    out_.u32(RollbackState_KindWord(value));
    switch (value.kind()) {
        case Kind::Real:
        case Kind::Bool:
        case Kind::Pointer:
        case Kind::Int64: out_.u64(value.bits()); return true;
        case Kind::Int32: out_.i32(static_cast<int32_t>(value.integer())); return true;
        case Kind::String: write_text(out_, value.text().c_str()); return true;
        case Kind::Undefined:
        case Kind::Null: return true;
        case Kind::Array: return WriteArray(*value.array());
        case Kind::Object: return WriteObject(*value.object());
        default:
            Error_Raise("Can't serialize RValue with kind=%d (%s).", static_cast<int>(value.kind()),
                        RValue_KindName(value));
            return false;
    }
}

void RollbackStateWriter::WriteInstanceReference(const RValue& value) {
    const auto id = static_cast<int>(value.integer());
    const auto saved = positions_.find(id);
    if (saved == positions_.end() && !positions_.empty()) return out_.write(Kind::Undefined);
    out_.u32(RollbackState_KindWord(value));
    out_.i32(positions_.empty() ? id : saved->second);
}

bool RollbackStateWriter::WriteArray(const RefDynamicArrayOfRValue& array) {
    if (WriteReference(array)) return true;
    const Nesting nesting(depth_);
    out_.i32(array.GetLength());
    return nesting.allowed() &&
           std::ranges::all_of(array.items, [&](const RValue& item) { return WriteValue(item); });
}

bool RollbackStateWriter::WriteObject(const ZVObjectBase& object) {
    out_.bool32(false);  // it is not null: a value without an object is undefined
    out_.i32(static_cast<int>(object.kind()));
    if (object.IsInstance()) {
        const auto& instance = static_cast<const CInstance&>(object);
        out_.i32(&instance == root_ ? kRootIdentity : instance.i_id);
        out_.i32(instance.i_objectindex);
        return true;
    }
    if (WriteReference(object)) return true;
    const Nesting nesting(depth_);
    return nesting.allowed() && WriteContents(object) && WriteVariables(object);
}

bool RollbackStateWriter::WriteContents(const ZVObjectBase& object) {
    if (object.IsFunction()) {
        const auto& method = static_cast<const CScriptRef&>(object);
        out_.i32(method.function_id);
        out_.bool32(method.bound_self != nullptr);
        return !method.bound_self || WriteValue(method.bound_self);
    }
    if (object.kind() == SequenceObjectKind::kCurve) {
        write_curve(out_, static_cast<const CAnimCurve&>(object));
    } else if (object.kind() == SequenceObjectKind::kCurveChannel) {
        write_channel(out_, static_cast<const CAnimCurveChannel&>(object));
    } else if (object.kind() == SequenceObjectKind::kCurvePoint) {
        write_point(out_, static_cast<const CCurvePoint&>(object));
    }
    return true;
}

bool RollbackStateWriter::WriteReference(const ZVObjectBase& object) {
    const auto [entry, is_new] = numbers_.try_emplace(&object, numbers_.size());
    out_.write(is_new ? ReferenceKind::New : ReferenceKind::Seen);
    out_.i32(entry->second);
    return !is_new;
}

bool RollbackStateWriter::WriteVariables(const ZVObjectBase& object) {
    const size_t first = sorted_.size();
    const ScopeExit forget([&] { sorted_.resize(first); });
    for (const Member& member : object.members) {
        if (!member.value.is_unset()) sorted_.push_back(&member);
    }
    const size_t end = sorted_.size();
    std::ranges::sort(sorted_.begin() + first, sorted_.end(), {}, &Member::slot);

    out_.u32(end - first);
    for (size_t i = first; i < end; ++i) {
        write_text(out_, Code_Variable_NameOf(sorted_[i]->slot));
        if (!WriteValue(sorted_[i]->value)) return false;
    }
    return true;
}

}  // namespace skl
