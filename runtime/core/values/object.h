// ZVObjectBase, the base of everything the collector owns: structs, arrays, methods, instances and the native
// classes of other modules. Objects are made with GC_New (gc.h) and never move.
#pragma once

#include <span>
#include <string_view>

#include "runtime/core/values/members.h"
#include "runtime/core/values/value.h"

namespace skl {

class Tracer;

// An open set: other modules give their classes further numbers. 8 to 18 are kept for sequences.
enum class ObjectKind : uint8_t {
    Struct = 0,
    Instance = 1,
    Method = 3,
    Property = 4,
    Array = 5,
    WeakRef = 6,
    ContainerProxy = 7,
};

// One property of a native class. `index` is the array index of the access, or kNoIndex. A null setter makes
// the property read-only.
struct PropertyRow {
    const char* name;
    RValue (*get)(ZVObjectBase& self, int index);
    void (*set)(ZVObjectBase& self, const RValue& value, int index) = nullptr;
};

// What scripts see of a native class. It must have static storage: its address names the shared prototype.
struct NativeClass {
    const char* class_name;
    const char* prototype_name;
    std::span<const PropertyRow> properties;
};

class ZVObjectBase {
public:
    explicit ZVObjectBase(ObjectKind kind = ObjectKind::Struct) : kind_(kind) {}
    virtual ~ZVObjectBase() = default;
    ZVObjectBase(const ZVObjectBase&) = delete;
    ZVObjectBase& operator=(const ZVObjectBase&) = delete;

    ObjectKind kind() const { return kind_; }
    bool IsInstance() const { return kind_ == ObjectKind::Instance; }
    bool IsFunction() const { return kind_ == ObjectKind::Method; }

    // Reports the values and objects in native fields. The collector follows members and prototype itself.
    virtual void Trace(Tracer&) const {}

    // Called on every dead object before any of them is destroyed. A destructor must not touch other objects.
    virtual void PreRelease() {}

    // Takes the class name and the shared prototype that holds the class's properties.
    void SetupPrototype(const NativeClass& native_class);
    // Scripts can get at a prototype, so having it is no proof.
    bool IsOfClass(const NativeClass& native_class) const { return native_class_ == &native_class; }

    // The stored member, own or inherited, or null. Does not run getters: variables.h does.
    const RValue* LookupVar(int slot) const;
    RValue& LookupOwnVarForWrite(int slot) { return members.find_or_add(slot); }

    // By name, for native code. GetMember runs getters and gives unset for a missing member; SetMember stores
    // an own member without running setters, and adds none to an object that is not extensible.
    bool HasMember(std::string_view name) const;
    RValue GetMember(std::string_view name);
    void SetMember(std::string_view name, RValue value);

    MemberMap members;
    ZVObjectBase* prototype = nullptr;
    const char* class_name = nullptr;  // static text
    bool extensible = true;

private:
    friend class Heap;
    friend class Tracer;

    const ObjectKind kind_;
    mutable bool mark_ = false;
    mutable uint8_t generation_ = 0;
    const NativeClass* native_class_ = nullptr;
};

// The value of kind Accessor that stands for a property in a prototype.
class CProperty final : public ZVObjectBase {
public:
    CProperty(const NativeClass& of, const PropertyRow& property)
        : ZVObjectBase(ObjectKind::Property), owner(of), row(property) {
        class_name = "Property";
    }
    const NativeClass& owner;
    const PropertyRow row;
};

// Refers to an object without keeping it alive. The collector clears the target when it dies.
class CWeakRef final : public ZVObjectBase {
public:
    explicit CWeakRef(ZVObjectBase* target);
    ZVObjectBase* target() const { return target_; }

private:
    friend class Heap;
    ZVObjectBase* target_;
};

// A new empty struct.
ZVObjectBase* Struct_Create();

// The prototype shared by all users of `key`, filled by `build` on first use and kept until Core_Reset.
ZVObjectBase* Prototype_Shared(const void* key, const char* name, void (*build)(ZVObjectBase& prototype));

}  // namespace skl
