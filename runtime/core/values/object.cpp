#include "runtime/core/values/object.h"

#include "runtime/core/collector/gc.h"
#include "runtime/core/collector/heap.h"
#include "runtime/core/values/variables.h"

namespace skl {

void ZVObjectBase::SetupPrototype(const NativeClass& native_class) {
    class_name = native_class.class_name;
    native_class_ = &native_class;
    extensible = true;
    prototype = Prototype_Shared(&native_class, native_class.prototype_name, [](ZVObjectBase&) {});
    if (prototype->members.size() > 0) return;
    for (const PropertyRow& row : native_class.properties) {
        prototype->SetMember(row.name, RValue::accessor(GC_New<CProperty>(native_class, row)));
    }
}

const RValue* ZVObjectBase::LookupVar(int slot) const {
    for (const ZVObjectBase* holder = this; holder; holder = holder->prototype) {
        const RValue* value = holder->members.find(slot);
        if (value && !value->is_unset()) return value;
    }
    return nullptr;
}

bool ZVObjectBase::HasMember(std::string_view name) const {
    return LookupVar(Code_Variable_LookupSlot(name)) != nullptr;
}

RValue ZVObjectBase::GetMember(std::string_view name) {
    const int slot = Code_Variable_LookupSlot(name);
    return slot < 0 ? RValue::unset() : Variable_ReadSlot(*this, slot);
}

void ZVObjectBase::SetMember(std::string_view name, RValue value) {
    const int slot = Code_Variable_MemberSlot(name);
    if (extensible || members.find(slot)) members.find_or_add(slot) = std::move(value);
}

CWeakRef::CWeakRef(ZVObjectBase* target) : ZVObjectBase(ObjectKind::WeakRef), target_(target) {
    class_name = "WeakRef";
    Heap::get().weak_refs.push_back(this);
}

ZVObjectBase* Struct_Create() { return GC_New<ZVObjectBase>(); }

ZVObjectBase* Prototype_Shared(const void* key, const char* name, void (*build)(ZVObjectBase&)) {
    ZVObjectBase*& prototype = Heap::get().shared_prototypes[key];
    if (!prototype) {
        prototype = Struct_Create();
        prototype->class_name = name;
        build(*prototype);
    }
    return prototype;
}

}  // namespace skl
