// A record is a 32-bit tag and what the tag calls for. A container's tag is followed by the records of all it
// holds, which both directions walk with a stack of their own, so that depth is no danger.
#include "runtime/storage/buffer/value_record.h"

#include <set>
#include <typeinfo>
#include <unordered_map>

#include "runtime/core/calls/builtin.h"
#include "runtime/core/calls/call.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/variables.h"

namespace skl {
namespace {

// Simple values and arrays have their Kind as their tag.
enum Tag : uint32_t {
    kStruct = 0x100,  // class name, member count; then the prototype, and a name and a record per member
    kMethod,          // function name, member count; then the bound self and the members
    kStatics,         // script name; then as a struct
    kSeen,            // the number of an earlier container, counted from 0
    kInstance,        // a key that Variable_WriteMembersToBuffer also writes
    kGlobals,
    kStructPrototype,
};

// Places in a container besides the positions of an array and the slots of members.
constexpr int kLinkPlace = -1;  // a struct's prototype or a method's self

constexpr uint32_t tag_of(Kind kind) { return static_cast<uint32_t>(kind); }

RefDynamicArrayOfRValue* as_array(ZVObjectBase& object) {
    return object.kind() == ObjectKind::Array ? static_cast<RefDynamicArrayOfRValue*>(&object) : nullptr;
}

void put(ZVObjectBase& holder, int place, RValue value) {
    if (RefDynamicArrayOfRValue* array = as_array(holder)) {
        array->items.resize(std::max<size_t>(array->items.size(), place + 1));
        array->items[place] = std::move(value);
    } else if (place != kLinkPlace) {
        holder.members.find_or_add(place) = std::move(value);
    } else if (holder.IsFunction()) {
        static_cast<CScriptRef&>(holder).bound_self = value.object();
    } else {
        for (const ZVObjectBase* above = value.object(); above; above = above->prototype) {
            if (above == &holder) throw ReadError("a struct is its own prototype");
        }
        holder.prototype = value.object();
    }
}

}  // namespace

struct ValueRecordScope::Links {
    struct InstanceUse {
        ZVObjectBase* holder;
        int place;
        int key;
    };

    std::unordered_map<const ZVObjectBase*, int> numbers;  // of the containers written
    std::unordered_map<const ZVObjectBase*, int> keys;     // of the instances written or referred to

    std::vector<RValue> containers;  // read so far
    std::unordered_map<int, ZVObjectBase*> instances;
    std::vector<InstanceUse> uses;  // filled in last, since an instance may come later than a use of it

    int key_of(const ZVObjectBase& instance) {
        return keys.try_emplace(&instance, static_cast<int>(keys.size())).first->second;
    }

    void resolve_uses() {
        for (const InstanceUse& use : uses) {
            ZVObjectBase* instance = instances[use.key];
            if (use.place != kLinkPlace) {
                put(*use.holder, use.place, instance);
            } else if (use.holder->IsFunction()) {
                // The method of an instance that is gone must not start to run on its caller.
                put(*use.holder, use.place, instance ? instance : Struct_Create());
            }
        }
    }
};

namespace {

ValueRecordScope::Links* g_links = nullptr;

const CCode* script_of_statics(const ZVObjectBase& object) {
    const CCode* script = object.class_name ? Code_Find(object.class_name) : nullptr;
    return script && VM_GetScriptStatics(script->script_id()) == &object ? script : nullptr;
}

bool can_be_rebuilt(ZVObjectBase& object) {
    if (object.IsFunction()) return !static_cast<CScriptRef&>(object).GetName().empty();
    return as_array(object) || typeid(object) == typeid(ZVObjectBase);
}

class Writer {
public:
    explicit Writer(IBuffer& buffer) : buffer_(buffer) {}

    void write(const RValue& value) {
        pending_.push_back({value, nullptr});
        run();
    }

    void write_members(const ZVObjectBase& object) {
        begin_members(object);
        run();
    }

private:
    struct Pending {
        RValue value;
        const char* name;  // of a member
    };

    void run() {
        while (!pending_.empty()) {
            const Pending next = std::move(pending_.back());
            pending_.pop_back();
            if (next.name) buffer_.WriteString(next.name);
            if (next.value.is_array() || next.value.is_object()) {
                begin_object(*next.value.collected());
            } else {
                write_simple(next.value);
            }
        }
    }

    void write_simple(const RValue& value) {
        buffer_.WriteUInt32(tag_of(value.kind()));
        switch (value.kind()) {
            case Kind::Real:
            case Kind::Bool: return buffer_.WriteDouble(value.real());
            case Kind::String: return buffer_.WriteString(value.text());
            case Kind::Int32: return buffer_.WriteInt32(static_cast<int32_t>(value.integer()));
            case Kind::Pointer:
            case Kind::Int64:
            case Kind::Ref: return buffer_.WriteInt64(static_cast<int64_t>(value.bits()));
            default: return;
        }
    }

    void write_tagged(uint32_t tag, int number) {
        buffer_.WriteUInt32(tag);
        buffer_.WriteInt32(number);
    }

    void begin_object(ZVObjectBase& object) {
        if (&object == &GlobalObject()) return buffer_.WriteUInt32(kGlobals);
        if (&object == Struct_GetPrototype()) return buffer_.WriteUInt32(kStructPrototype);
        if (object.IsInstance()) return write_tagged(kInstance, g_links->key_of(object));
        if (!can_be_rebuilt(object)) return buffer_.WriteUInt32(tag_of(Kind::Undefined));

        const auto [known, is_new] =
            g_links->numbers.try_emplace(&object, static_cast<int>(g_links->numbers.size()));
        if (!is_new) return write_tagged(kSeen, known->second);
        if (const RefDynamicArrayOfRValue* array = as_array(object)) {
            write_tagged(tag_of(Kind::Array), array->GetLength());
            for (size_t i = array->items.size(); i-- > 0;) pending_.push_back({array->items[i], nullptr});
        } else if (const CScriptRef* method = CScriptRef::From(&object)) {
            begin_linked(kMethod, method->GetName(), object, method->bound_self);
        } else {
            begin_linked(script_of_statics(object) ? kStatics : kStruct,
                         object.class_name ? object.class_name : "", object, object.prototype);
        }
    }

    void begin_linked(Tag tag, std::string_view name, const ZVObjectBase& object, ZVObjectBase* link) {
        buffer_.WriteUInt32(tag);
        buffer_.WriteString(name);
        begin_members(object);
        pending_.push_back({link, nullptr});
    }

    void begin_members(const ZVObjectBase& object) {
        buffer_.WriteInt32(static_cast<int32_t>(object.members.size()));
        for (size_t i = object.members.size(); i-- > 0;) {
            pending_.push_back({object.members[i].value, Code_Variable_NameOf(object.members[i].slot)});
        }
    }

    const ValueRecordScope scope_;
    IBuffer& buffer_;
    std::vector<Pending> pending_;
};

class Reader {
public:
    explicit Reader(IBuffer& buffer) : buffer_(buffer) {}

    // Into a one-item array, since every record is read into a place of some container.
    void read_into(RefDynamicArrayOfRValue& box) {
        open_.push_back({&box, 0, 1});
        run();
    }

    void read_members(ZVObjectBase& object) {
        open_.push_back({&object, 0, buffer_.ReadCount()});
        object.members.clear();
        run();
    }

private:
    struct Open {
        ZVObjectBase* holder;
        int next;  // starts at kLinkPlace for a container that has a link
        int count;
    };

    void run() {
        while (!open_.empty()) {
            Open& top = open_.back();
            if (top.next == top.count) {
                open_.pop_back();
                continue;
            }
            ZVObjectBase& holder = *top.holder;
            int place = top.next++;
            if (place != kLinkPlace && !as_array(holder))
                place = Code_Variable_MemberSlot(buffer_.ReadString());
            put(holder, place, begin_value(holder, place));
        }
    }

    RValue begin_value(ZVObjectBase& holder, int place) {
        switch (const uint32_t tag = buffer_.ReadUInt32()) {
            case tag_of(Kind::Real): return buffer_.ReadDouble();
            case tag_of(Kind::Bool): return RValue::boolean(buffer_.ReadDouble() != 0);
            case tag_of(Kind::String): return buffer_.ReadString();
            case tag_of(Kind::Int32): return RValue::int32(buffer_.ReadInt32());
            case tag_of(Kind::Int64): return RValue::int64(buffer_.ReadInt64());
            case tag_of(Kind::Ref): return RValue::ref(static_cast<int32_t>(buffer_.ReadInt64()));
            case tag_of(Kind::Pointer):
                return RValue::pointer(reinterpret_cast<const void*>(buffer_.ReadInt64()));
            case tag_of(Kind::Null): return RValue::null();
            case tag_of(Kind::Unset): return RValue::unset();
            case tag_of(Kind::Array): return open(RValue_MakeArray(), 0);
            case kStruct: return open(new_struct(buffer_.ReadString()), kLinkPlace);
            case kMethod: return open(Method_Create(function_id(buffer_.ReadString()), nullptr), kLinkPlace);
            case kStatics: return open(VM_GetScriptStatics(function_id(buffer_.ReadString())), kLinkPlace);
            case kSeen: return seen(buffer_.ReadUInt32());
            case kGlobals: return &GlobalObject();
            case kStructPrototype: return Struct_GetPrototype();
            case kInstance: g_links->uses.push_back({&holder, place, buffer_.ReadInt32()}); break;
            default:
                if (tag > tag_of(Kind::Ref)) throw ReadError("a value of an unknown kind");
        }
        return RValue::undefined();
    }

    RValue open(RValue container, int first_place) {
        if (!container.collected()) throw SaveFormatChanged();
        open_.push_back({container.collected(), first_place, buffer_.ReadCount()});
        return g_links->containers.emplace_back(std::move(container));
    }

    static RValue seen(uint32_t number) {
        if (number >= g_links->containers.size())
            throw ReadError("a reference to a value that was not stored");
        return g_links->containers[number];
    }

    static int function_id(const std::string& name) {
        return name.starts_with(kScriptPrefix) ? Script_IdOfName(name) : Builtin_Find(name);
    }

    static ZVObjectBase* new_struct(const std::string& class_name) {
        static std::set<std::string> lasting_names;
        ZVObjectBase* object = Struct_Create();
        if (!class_name.empty()) object->class_name = lasting_names.insert(class_name).first->c_str();
        return object;
    }

    const ValueRecordScope scope_;
    IBuffer& buffer_;
    std::vector<Open> open_;
};

}  // namespace

ValueRecordScope::ValueRecordScope() {
    if (g_links) return;
    links_ = std::make_unique<Links>();
    g_links = links_.get();
}

ValueRecordScope::~ValueRecordScope() {
    if (!links_) return;
    links_->resolve_uses();
    g_links = nullptr;
}

void RValue_WriteToBuffer(IBuffer& buffer, const RValue& value) { Writer(buffer).write(value); }

RValue RValue_ReadFromBuffer(IBuffer& buffer) {
    RefDynamicArrayOfRValue* box = RefDynamicArrayOfRValue::CreateEmpty();
    Reader(buffer).read_into(*box);
    return std::move(box->items[0]);
}

void Variable_WriteMembersToBuffer(IBuffer& buffer, const ZVObjectBase& object) {
    Writer writer(buffer);
    buffer.WriteInt32(g_links->key_of(object));
    writer.write_members(object);
}

void Variable_ReadMembersFromBuffer(IBuffer& buffer, ZVObjectBase& object) {
    Reader reader(buffer);
    g_links->instances[buffer.ReadInt32()] = &object;
    reader.read_members(object);
}

void Variable_Global_WriteToBuffer(IBuffer& buffer) { Writer(buffer).write_members(GlobalObject()); }
void Variable_Global_ReadFromBuffer(IBuffer& buffer) { Reader(buffer).read_members(GlobalObject()); }

}  // namespace skl
