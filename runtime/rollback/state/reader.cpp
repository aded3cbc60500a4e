#include "runtime/rollback/state/reader.h"

#include "runtime/core/calls/call.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/variables.h"
#include "runtime/sequences/curves/curve.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

constexpr uint32_t kKindMask = 0xFFFFFF;
constexpr size_t kSmallestValue = 4;
constexpr size_t kSmallestChannel = 13;
constexpr size_t kPointSize = std::size(CCurvePoint::kFields) * sizeof(float);

// These tell which lists hold the instance now, whichever did when it was saved.
constexpr uint32_t kLiveFlags = InstanceFlag::kOnLayer | InstanceFlag::kInCollisionTree |
                                InstanceFlag::kObjectChangePending | InstanceFlag::kInInactiveList;

constexpr int number_of(ObjectKind kind) { return static_cast<int>(kind); }

void read_point(ByteReader& in, CCurvePoint& point) {
    for (const auto field : CCurvePoint::kFields) point.*field = in.f32();
}

void read_channel(ByteReader& in, CAnimCurveChannel& channel) {
    channel.name = in.c_string();
    channel.type = in.read<CurveType>();
    channel.iterations = in.i32();
    for (uint32_t left = in.count(kPointSize); left > 0; --left)
        read_point(in, *channel.points.emplace_back(GC_New<CCurvePoint>()));
}

void read_curve(ByteReader& in, CAnimCurve& curve) {
    curve.name = in.c_string();
    const uint32_t channels = in.count(kSmallestChannel);
    curve.fromDataFile = in.bool32();
    for (uint32_t i = 0; i < channels; ++i)
        read_channel(in, *curve.channels.emplace_back(GC_New<CAnimCurveChannel>()));
}

}  // namespace

void RollbackStateReader::Place::store(RValue value) const {
    if (container->kind() == ObjectKind::Array) {
        static_cast<RefDynamicArrayOfRValue*>(container)->items[position] = std::move(value);
    } else if (position == kBoundSelf) {
        static_cast<CScriptRef*>(container)->bound_self = value.object();
    } else {
        container->members.find_or_add(position) = std::move(value);
    }
}

bool RollbackStateReader::ReadInstance(CInstance& instance, bool create) {
    const ScopedValue root(root_, &instance);
    const auto read = [&]<typename Field>(const char*, Field& field) { field = in_.read<Field>(); };
    const uint32_t flags = in_.u32();
    const int object_index = in_.i32();
    if (create) {
        if (!Object_Exists(object_index)) throw ReadError(format("there is no object %d", object_index));
        // Before the flags, some of which this sets to the object's.
        instance.SetObjectIndex(object_index, instance.IsListed() && !(flags & InstanceFlag::kDeactivated));
    }
    instance.m_Instflags = (flags & ~kLiveFlags) | (instance.m_Instflags & kLiveFlags);
    RollbackState_VisitPose(read, instance);
    instance.SetFlag(InstanceFlag::kPersistent, in_.bool32());
    instance.timer = in_.read<decltype(instance.timer)>();
    if (in_.bool32()) {
        const PathAndTimeline& path = instance.MutablePathState();
        Instance_VisitPath(read, instance);
        instance.SetPathPosition(path.i_pathposition);
        instance.SetPathPositionPrevious(path.i_pathpositionprevious);
    } else {
        instance.pPath.reset();
    }
    instance.m_nMouseOver = in_.i16();
    instance.i_lastImageNumber = in_.f32();
    return ReadVariables(instance);
}

bool RollbackStateReader::ResolvePending() {
    for (const auto& [place, id, object_index] : std::exchange(pending_, {})) {
        CInstance* instance = Instance_FindById(id);
        if (!instance) {
            Error_Raise("Couldn't find instance %d of object %d (%s) referenced in rollback data.", id,
                        object_index, Object_GetName(object_index));
            return false;
        }
        place.store(instance);
    }
    return true;
}

bool RollbackStateReader::ReadInto(Place place) {
    std::optional<RValue> value = ReadValue(place);
    if (value) place.store(std::move(*value));
    return value.has_value();
}

std::optional<RValue> RollbackStateReader::ReadValue(Place place) {
    const uint32_t kind_word = in_.u32();
    std::optional<RValue> value = ReadPayload(static_cast<Kind>(kind_word & kKindMask), place);
    if (value) value->set_marks(kind_word);
    return value;
}

std::optional<RValue> RollbackStateReader::ReadPayload(Kind kind, Place place) {
    switch (kind) {
        case Kind::Real: return in_.f64();
        case Kind::Bool: return RValue::boolean(in_.f64() != 0);
        case Kind::String: return in_.c_string();
        case Kind::Pointer: return RValue::pointer(in_.read<const void*>());
        case Kind::Int64: return RValue::int64(in_.i64());
        case Kind::Int32: return RValue::int32(in_.i32());
        case Kind::Undefined: return RValue::undefined();
        case Kind::Null: return RValue::null();
        case Kind::Array: return ReadArray();
        case Kind::Object: return ReadObject(place);
        case Kind::Ref: return ReadInstanceReference();
        default: Error_Raise("Invalid RValue in deserialisation."); return std::nullopt;
    }
}

std::optional<RValue> RollbackStateReader::ReadInstanceReference() {
    const int index = in_.i32();
    if (mapping_.empty()) return RValue::ref(index);
    if (static_cast<size_t>(index) < mapping_.size()) return RValue::ref(mapping_[index]);
    Error_Raise(
        "Instance mapping is enabled but we tried to deserialise an out of range index. %d is not in [0, "
        "%zu].",
        index, mapping_.size());
    return std::nullopt;
}

std::optional<RValue> RollbackStateReader::ReadArray() {
    const auto [object, complete] = ReadReference(number_of(ObjectKind::Array));
    if (!object) return std::nullopt;
    auto* array = static_cast<RefDynamicArrayOfRValue*>(object);
    if (complete) return array;
    const Nesting nesting(depth_);
    if (!nesting.allowed() || !array->Resize(in_.count(kSmallestValue))) return std::nullopt;
    for (int i = 0; i < array->GetLength(); ++i) {
        if (!ReadInto({array, i})) return std::nullopt;
    }
    return array;
}

std::optional<RValue> RollbackStateReader::ReadObject(Place place) {
    if (in_.bool32()) return RValue::undefined();
    const int kind = in_.i32();
    if (kind == number_of(ObjectKind::Instance)) return ReadInstanceObject(place);
    if (kind == number_of(ObjectKind::Array)) throw ReadError("an array stands in place of a struct");
    const auto [object, complete] = ReadReference(kind);
    if (!object) return std::nullopt;
    if (complete) return object;
    const Nesting nesting(depth_);
    if (!nesting.allowed() || !ReadContents(*object) || !ReadVariables(*object)) return std::nullopt;
    return object;
}

RValue RollbackStateReader::ReadInstanceObject(Place place) {
    const int id = in_.i32();
    const int object_index = in_.i32();
    if (id == kRootIdentity) return root_;
    CInstance* instance = Instance_FindById(id);
    if (!instance && place.container) pending_.push_back({place, id, object_index});
    return instance;
}

bool RollbackStateReader::ReadContents(ZVObjectBase& object) {
    if (object.IsFunction()) return !in_.bool32() || ReadInto({&object, Place::kBoundSelf});
    if (object.kind() == SequenceObjectKind::kCurve) {
        read_curve(in_, static_cast<CAnimCurve&>(object));
    } else if (object.kind() == SequenceObjectKind::kCurveChannel) {
        read_channel(in_, static_cast<CAnimCurveChannel&>(object));
    } else if (object.kind() == SequenceObjectKind::kCurvePoint) {
        read_point(in_, static_cast<CCurvePoint&>(object));
    }
    return true;
}

bool RollbackStateReader::ReadVariables(ZVObjectBase& container) {
    for (uint32_t left = in_.count(kSmallestValue); left > 0; --left) {
        if (!ReadInto({&container, Code_Variable_MemberSlot(in_.c_string())})) return false;
    }
    return true;
}

RollbackStateReader::Reference RollbackStateReader::ReadReference(int object_kind) {
    switch (const auto kind = in_.read<ReferenceKind>()) {
        case ReferenceKind::New: {
            const int number = in_.i32();
            return {objects_[number] = CreateObject(object_kind)};
        }
        case ReferenceKind::Seen: {
            const int number = in_.i32();
            ZVObjectBase* object = objects_[number];
            if (object && number_of(object->kind()) == object_kind) return {object, true};
            Error_Raise("RefID %d has no object (malformed input?).", number);
            return {};
        }
        case ReferenceKind::Anonymous: return {CreateObject(object_kind)};
        case ReferenceKind::Root:
            if (root_ && object_kind != number_of(ObjectKind::Array)) return {root_, true};
            [[fallthrough]];
        default:
            Error_Raise("Invalid ReferenceKind %d (malformed input?).", static_cast<int>(kind));
            return {};
    }
}

ZVObjectBase* RollbackStateReader::CreateObject(int object_kind) {
    switch (object_kind) {
        case number_of(ObjectKind::Struct): {
            ZVObjectBase* object = Struct_Create();
            object->prototype = Struct_GetPrototype();
            object->class_name = "___struct___";
            return object;
        }
        case number_of(ObjectKind::Array): {
            // Without an owner, the instance's next write to a shared array would go to a copy.
            RefDynamicArrayOfRValue* array = RefDynamicArrayOfRValue::CreateEmpty();
            if (root_) array->owner = reinterpret_cast<intptr_t>(static_cast<ZVObjectBase*>(root_));
            return array;
        }
        case number_of(ObjectKind::Method):
            if (ZVObjectBase* method = Method_Create(in_.i32(), nullptr).object()) return method;
            break;
        case number_of(SequenceObjectKind::kCurve): {
            // No script knows of this copy, so none would destroy it. It leaves the table when it is
            // collected.
            CAnimCurve* curve = AnimCurve_Create();
            GC_RemoveRoot(curve);
            return curve;
        }
        case number_of(SequenceObjectKind::kCurveChannel): return GC_New<CAnimCurveChannel>();
        case number_of(SequenceObjectKind::kCurvePoint): return GC_New<CCurvePoint>();
    }
    Error_Raise("No idea how to create OBJECT_KIND=%d.", object_kind);
    return nullptr;
}

}  // namespace skl
