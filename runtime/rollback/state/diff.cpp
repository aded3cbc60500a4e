#include "runtime/rollback/state/diff.h"

#include <algorithm>
#include <cinttypes>

#include "runtime/base/numeric.h"
#include "runtime/core/calls/call.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/variables.h"
#include "runtime/rollback/state/instances.h"
#include "runtime/world/objects/object_table.h"

namespace skl {
namespace {

std::string text_of(std::integral auto number) { return std::to_string(number); }
std::string text_of(float number) { return format("%f", number); }
std::string text_of(const std::string& text) { return text; }

int number_of(const void* address) { return static_cast<int>(reinterpret_cast<intptr_t>(address)); }

// Whatever the kind: `b` is compared as that of `a`.
double real_of(const RValue& value) { return std::bit_cast<double>(value.bits()); }

const MemberMap* variables_of(const ZVObjectBase& object) {
    return object.members.size() > 0 ? &object.members : nullptr;
}

// As scripts see it.
RValue self_of(const ZVObjectBase& method) {
    ZVObjectBase* self = static_cast<const CScriptRef&>(method).bound_self;
    const CInstance* instance = CInstance::From(self);
    return instance ? RValue(instance->i_id) : RValue(self);
}

}  // namespace

void StateDiff::Report(const std::string& difference) const {
    g_DebugConsole.Output("Instance %d (%s) diff in %s\n", position_, object_name_, difference.c_str());
}

template <typename Field>
bool StateDiff::CompareFields(const std::string& path, const Field& a, const Field& b) {
    if (a != b) Report(path + ": " + text_of(a) + " " + text_of(b));
    return a == b;
}

void StateDiff::DiffStates(ByteView base, ByteView rollback) {
    TConsole& console = g_DebugConsole;
    console.Output("============= Diff =============\n");
    console.Output("Diff at byte position %td\n", std::ranges::mismatch(base, rollback).in1 - base.begin());

    ByteReader base_in(base), rollback_in(rollback);
    const int64_t base_frame = StateHeader(base_in).frame, rollback_frame = StateHeader(rollback_in).frame;
    if (base_frame != rollback_frame) {
        console.Output("Diff in current frame: base: %" PRIu64 " rollback: %" PRIu64 "\n", base_frame,
                       rollback_frame);
    }
    if (base.size() != rollback.size())
        console.Output("Diff in state len: base: %zu rollback: %zu\n", base.size(), rollback.size());

    InstanceVector a, b;
    if (!RollbackState_ReadDetached(base_in, a) || !RollbackState_ReadDetached(rollback_in, b)) return;
    if (a.size() == b.size()) {
        for (position_ = 0; position_ < std::ssize(a); ++position_)
            CompareInstances(*a[position_], *b[position_]);
    } else {
        console.Output("Diff in number of instances: %zu != %zu\n", a.size(), b.size());
    }
    console.Output("=========== End Diff ===========\n");
}

void StateDiff::CompareInstances(const CInstance& a, const CInstance& b) {
    object_name_ = Object_GetName(a.i_objectindex);
    const auto compare = [&](const char* name, auto first, auto second) {
        CompareFields(name, first, second);
    };
    compare("m_Instflags", a.m_Instflags, b.m_Instflags);
    compare("i_objectindex", a.i_objectindex, b.i_objectindex);
    RollbackState_VisitPose(compare, a, b);
    compare("persistent", a.HasFlag(InstanceFlag::kPersistent), b.HasFlag(InstanceFlag::kPersistent));
    for (int alarm = 0; alarm < kAlarmCount; ++alarm) compare("timer[]", a.timer[alarm], b.timer[alarm]);
    if (a.pPath && b.pPath) {
        Instance_VisitPath(compare, a, b);
    } else if (a.pPath || b.pPath) {
        g_DebugConsole.Output("Diff in paths %d: orig path exists: %d rollback path exists: %d\n", position_,
                              a.pPath != nullptr, b.pPath != nullptr);
    }
    compare("m_nMouseOver", a.m_nMouseOver, b.m_nMouseOver);
    compare("i_lastImageNumber", a.i_lastImageNumber, b.i_lastImageNumber);

    const bool in_a = variables_of(a), in_b = variables_of(b);
    if (in_a == in_b) return CompareVariables("varMap", a.members, b.members);
    g_DebugConsole.Output("Diff in varMaps [%d]: orig varMap exists: %u rollback varMap exists: %u\n",
                          position_, in_a, in_b);
}

void StateDiff::CompareVariables(const std::string& path, const MemberMap& a, const MemberMap& b) {
    for (size_t i = 0; i < std::min(a.size(), b.size()); ++i) {
        const std::string name = path + "." + Code_Variable_NameOf(a[i].slot);
        if (CompareFields("variable ids " + name, a[i].slot, b[i].slot))
            CompareValues(name, a[i].value, b[i].value);
    }
    if (a.size() == b.size()) return;
    g_DebugConsole.Output(
        "Diff in number of hashmap elements [%d]: orig iter state: %zu rollback iter state: %zu\n", position_,
        a.size(), b.size());
}

void StateDiff::CompareValues(const std::string& path, const RValue& a, const RValue& b) {
    CompareFields("kind of rvalues of " + path, static_cast<int>(RollbackState_KindWord(a)),
                  static_cast<int>(RollbackState_KindWord(b)));
    const bool a_seen = seen_.contains(&a), b_seen = seen_.contains(&b);
    seen_.insert({&a, &b});
    if (a_seen != b_seen) {
        Report(format("graph structure: orig instance seen: %u rollback instance seens: %u", a_seen, b_seen));
    }
    if (a_seen || b_seen) return;
    if (!a.collected()) return ComparePayloads(path, a, b);
    const Nesting nesting(depth_);
    if (nesting.allowed()) ComparePayloads(path, a, b);
}

void StateDiff::ComparePayloads(const std::string& path, const RValue& a, const RValue& b) {
    switch (a.kind()) {
        case Kind::Real: CompareFields<float>(path, real_of(a), real_of(b)); break;
        case Kind::Bool: CompareFields(path, to_int(real_of(a)), to_int(real_of(b))); break;
        case Kind::Int32: CompareFields<int32_t>(path, a.bits(), b.bits()); break;
        case Kind::Pointer:
        case Kind::Int64:
        case Kind::Ref: CompareFields(path, a.bits(), b.bits()); break;
        case Kind::String:
            CompareFields<std::string>(path, a.text(), b.is_string() ? b.text() : "(null)");
            break;
        case Kind::Array: CompareArrays(path, a.array(), b.array()); break;
        case Kind::Object: CompareObjects(path, a.object(), b.object()); break;
        case Kind::Undefined:
        case Kind::Null: break;
        default: Error_Raise("Type unknown\n");
    }
}

void StateDiff::CompareArrays(const std::string& path, const RefDynamicArrayOfRValue* a,
                              const RefDynamicArrayOfRValue* b) {
    if (!a || !b) return Report(format("%s arrays: %d %d", path.c_str(), number_of(a), number_of(b)));
    if (!CompareFields(path + " array lengths", a->GetLength(), b->GetLength())) return;
    for (int i = 0; i < a->GetLength(); ++i)
        CompareValues(path + format("[%d]", i), a->items[i], b->items[i]);
}

void StateDiff::CompareObjects(const std::string& path, const ZVObjectBase* a, const ZVObjectBase* b) {
    if (a == b) return;  // an instance of the room, which neither state holds by value
    if (!a || !b) return Report(format("%s ojbs: %d %d", path.c_str(), number_of(a), number_of(b)));
    if (!CompareFields(path + " kind", static_cast<int>(a->kind()), static_cast<int>(b->kind()))) return;
    CompareContents(path, *a, *b);

    const MemberMap *in_a = variables_of(*a), *in_b = variables_of(*b);
    if (!in_a == !in_b) return CompareVariables(path + ".varMap", a->members, b->members);
    Report(format("%s obj varmaps: 0x%x 0x%x", path.c_str(), number_of(in_a), number_of(in_b)));
}

void StateDiff::CompareContents(const std::string& path, const ZVObjectBase& a, const ZVObjectBase& b) {
    if (a.IsFunction()) {
        const RValue& self = selves_.emplace_back(self_of(a));
        CompareValues(path, self, selves_.emplace_back(self_of(b)));
    } else if (a.kind() == SequenceObjectKind::kCurve) {
        CompareCurves(path, static_cast<const CAnimCurve&>(a), static_cast<const CAnimCurve&>(b));
    } else if (a.kind() == SequenceObjectKind::kCurveChannel) {
        CompareChannels(path, static_cast<const CAnimCurveChannel&>(a),
                        static_cast<const CAnimCurveChannel&>(b));
    } else if (a.kind() == SequenceObjectKind::kCurvePoint) {
        ComparePoints(path, static_cast<const CCurvePoint&>(a), static_cast<const CCurvePoint&>(b));
    }
}

void StateDiff::CompareCurves(const std::string& path, const CAnimCurve& a, const CAnimCurve& b) {
    CompareFields(path, a.name, b.name);
    const bool same_count = CompareFields(path, a.channels.size(), b.channels.size());
    CompareFields(path, a.fromDataFile, b.fromDataFile);
    for (size_t i = 0; same_count && i < a.channels.size(); ++i)
        CompareChannels(path + format(".channels[%zu]", i), *a.channels[i], *b.channels[i]);
}

void StateDiff::CompareChannels(const std::string& path, const CAnimCurveChannel& a,
                                const CAnimCurveChannel& b) {
    CompareFields(path, a.name, b.name);
    CompareFields(path, static_cast<int>(a.type), static_cast<int>(b.type));
    CompareFields(path, a.iterations, b.iterations);
    if (!CompareFields(path, a.points.size(), b.points.size())) return;
    for (size_t i = 0; i < a.points.size(); ++i)
        ComparePoints(path + format(".points[%zu]", i), *a.points[i], *b.points[i]);
}

void StateDiff::ComparePoints(const std::string& path, const CCurvePoint& a, const CCurvePoint& b) {
    for (const auto field : CCurvePoint::kFields) CompareFields(path, a.*field, b.*field);
}

}  // namespace skl
