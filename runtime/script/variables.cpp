#include "runtime/script/variables.h"

#include "runtime/core/calls/call.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/variables.h"
#include "runtime/world/instances/targets.h"

namespace game {
namespace {

using skl::RValue;

const char* holder_name(skl::ZVObjectBase* holder) {
    const skl::CInstance* instance = skl::CInstance::From(holder);
    if (instance && instance->m_pObject) return instance->m_pObject->name.c_str();
    return holder == &skl::GlobalObject() ? "global" : "struct";
}

// The own variable when it holds a plain number: the case that has to be fast.
RValue* own_number(skl::ZVObjectBase& holder, int slot) {
    RValue* value = slot >= skl::kFirstNamedSlot ? holder.members.find(slot) : nullptr;
    return value && value->is_real() ? value : nullptr;
}

}  // namespace

Val Val::operator[](Num index) const { return Val(skl::RValue_ArrayElement(raw_, index.to_int())); }

Val make_array(std::vector<RValue> items) { return Val(skl::RValue_MakeArray(std::move(items))); }

int array_length(const Val& value) { return value.raw().is_array() ? value.raw().array()->GetLength() : 0; }

Val make_struct() { return Val(RValue(skl::Struct_Create())); }

int Var::resolve() const { return slot_ = skl::Code_Variable_MemberSlot(name_); }

Self::Self(const Val& target)
    : object_(skl::Variable_FindHolder(target.raw(), nullptr, nullptr)), other_(object_) {
    if (!object_) skl::Variable_RaiseNoInstance(target.to_int());
}

bool Self::has(const Var& variable) const { return object_->LookupVar(variable.slot()) != nullptr; }

Self::operator Val() const {
    const skl::CInstance* instance = skl::CInstance::From(object_);
    return Val(instance ? instance->Reference() : RValue(object_));
}

Globals::operator Self() const { return {&skl::GlobalObject(), &skl::GlobalObject()}; }

Place::Place(const Place& array, int index)
    : holder_(array.holder_),
      slot_(array.slot_),
      depth_(array.depth_ + 1),
      other_(array.other_),
      indices_(array.indices_) {
    indices_.at(array.depth_) = index;
}

Val Place::get() const {
    RValue value = skl::Variable_ReadSlot(*holder_, slot_, depth_ > 0 ? indices_[0] : skl::kNoIndex);
    if (value.is_unset()) {
        skl::Error_Raise("Variable %s.%s not set before reading it.", holder_name(holder_),
                         skl::Code_Variable_NameOf(slot_));
    }
    for (int level = 1; level < depth_; ++level) value = skl::RValue_ArrayElement(value, indices_[level]);
    return Val(std::move(value));
}

Num Place::number() const {
    skl::ZVObjectBase& holder = *holder_;
    if (depth_ > 0) return get();
    if (const RValue* own = own_number(holder, slot_)) return own->real();
    if (slot_ < skl::kInstanceVariableBoundary && holder.IsInstance()) {
        return skl::RValue_ToReal(skl::BuiltinVar_Read(&holder, slot_));
    }
    return get();
}

void Place::set(const Val& value) const {
    skl::ZVObjectBase& holder = *holder_;
    RValue* own = depth_ == 0 && !skl::g_InstanceWriteGuard ? own_number(holder, slot_) : nullptr;
    if (own) {
        *own = value.raw();
        return;
    }
    if (depth_ <= 1) {
        skl::Variable_WriteSlot(holder, slot_, depth_ > 0 ? indices_[0] : skl::kNoIndex, value.raw());
        return;
    }
    if (!skl::Variable_MayWrite(holder, slot_)) return;
    RValue* element = &holder.LookupOwnVarForWrite(slot_);
    for (int level = 0; element && level < depth_; ++level) {
        element = skl::RValue_ArrayElementForWrite(*element, indices_[level]);
    }
    if (element) *element = value.raw();
}

Val Place::call(std::span<const RValue> arguments) const {
    return Val(skl::VM_InvokeMethodValue(holder_, other_, get().raw(), arguments));
}

}  // namespace game
