#include "runtime/core/values/clone.h"

#include <unordered_map>

#include "runtime/core/calls/call.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"

namespace skl {
namespace {

// Keeps a long chain of containers from overflowing the machine stack.
constexpr int kDeepestNesting = 2000;

class Cloner {
public:
    explicit Cloner(double depth) : depth_(depth) {}

    RValue clone(const RValue& source, int level) {
        if (source.is_unset()) Error_Raise("HASH argument is unset");
        if (!source.is_array() && !source.is_object()) return source;
        if (const auto found = clones_.find(source.collected()); found != clones_.end()) return found->second;
        if (level >= depth_) return source;
        if (level >= kDeepestNesting) {
            Error_Raise("variable_clone :: value is nested deeper than %d levels", kDeepestNesting);
            return source;
        }
        return source.is_array() ? clone_array(*source.array(), level)
                                 : clone_struct(*source.object(), level);
    }

private:
    RValue clone_array(const RefDynamicArrayOfRValue& source, int level) {
        auto* copy = RefDynamicArrayOfRValue::Create(std::vector<RValue>(source.items.size()));
        clones_[&source] = copy;
        for (size_t i = source.items.size(); i-- > 0;) copy->items[i] = clone(source.items[i], level + 1);
        return copy;
    }

    RValue clone_struct(const ZVObjectBase& source, int level) {
        ZVObjectBase* copy = Struct_Create();
        copy->class_name = source.class_name;
        // The properties of a native class read fields that a plain struct does not have.
        const bool plain = source.kind() == ObjectKind::Struct && typeid(source) == typeid(ZVObjectBase);
        if (plain || source.IsFunction()) copy->prototype = source.prototype;
        clones_[&source] = copy;

        for (const Member& member : source.members) {
            if (member.value.is_unset()) continue;
            const CScriptRef* method = CScriptRef::From(member.value);
            RValue value = !method                         ? clone(member.value, level + 1)
                           : method->bound_self == &source ? RValue(method->Rebind(copy))
                                                           : member.value;
            copy->LookupOwnVarForWrite(member.slot) = std::move(value);
        }
        return copy;
    }

    const double depth_;
    std::unordered_map<const ZVObjectBase*, RValue> clones_;
};

}  // namespace

RValue Value_Clone(const RValue& source, double depth) { return Cloner(depth).clone(source, 0); }

}  // namespace skl
