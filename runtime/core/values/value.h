// RValue, the value of scripts: 16 bytes, copied and destroyed like any C++ value.
//
// Strings are counted and die with their last value. Arrays and objects belong to the collector (gc.h): a
// value on the C++ stack needs no rooting, one that is kept from frame to frame does. Main thread only.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

namespace skl {

class RefDynamicArrayOfRValue;
class ZVObjectBase;

enum class Kind : uint32_t {
    Real = 0,
    String = 1,
    Array = 2,
    Pointer = 3,
    Vec3 = 4,
    Undefined = 5,
    Object = 6,  // a struct, a method or an instance
    Int32 = 7,
    Vec4 = 8,
    Vec44 = 9,
    Int64 = 10,
    Accessor = 11,
    Null = 12,
    Bool = 13,
    Iterator = 14,
    Ref = 15,  // an instance id
    Unset = 0xFFFFFF,
};

// The array index of an access that has none.
inline constexpr int kNoIndex = INT32_MIN;

// The shared, immutable text of a string value.
struct RefString {
    int references;
    const std::string text;
};

class RValue {
public:
    // Like zeroed memory, the default is the real 0.
    constexpr RValue() = default;

    // Every C++ number becomes a real, and so does `bool`: most built-ins answer 1 or 0. The other numeric
    // kinds are asked for by name.
    constexpr RValue(double real) : payload_{.real = real} {}
    template <typename Integer>
    requires std::is_integral_v<Integer>
    constexpr RValue(Integer number) : RValue(static_cast<double>(number)) {}

    RValue(std::string text);
    RValue(std::string_view text) : RValue(std::string(text)) {}
    RValue(const char* text) : RValue(std::string(text ? text : "")) {}
    RValue(RefDynamicArrayOfRValue* array);
    RValue(ZVObjectBase* object);  // undefined for null
    RValue(std::nullptr_t) = delete;

    static RValue undefined() { return {Kind::Undefined, {}}; }
    static RValue unset() { return {Kind::Unset, {}}; }
    static RValue null() { return {Kind::Null, {}}; }
    static RValue boolean(bool truth) { return {Kind::Bool, {.real = truth ? 1.0 : 0.0}}; }
    static RValue int32(int32_t number) { return {Kind::Int32, {.integer = number}}; }
    static RValue int64(int64_t number) { return {Kind::Int64, {.integer = number}}; }
    static RValue pointer(const void* address) { return {Kind::Pointer, {.pointer = address}}; }
    static RValue ref(int32_t id) { return {Kind::Ref, {.integer = kRefBase + static_cast<uint32_t>(id)}}; }
    static RValue accessor(ZVObjectBase* property) { return {Kind::Accessor, {.object = property}}; }

    RValue(const RValue& other) : payload_(other.payload_), flags_(other.flags_), kind_(other.kind_) {
        if (is_counted()) retain();
    }
    RValue(RValue&& other) noexcept
        : payload_(other.payload_), flags_(other.flags_), kind_(std::exchange(other.kind_, kUndefinedWord)) {}
    RValue& operator=(RValue other) noexcept {
        std::swap(payload_, other.payload_);
        std::swap(flags_, other.flags_);
        std::swap(kind_, other.kind_);
        return *this;
    }
    ~RValue() {
        if (is_counted()) release();
    }

    Kind kind() const { return static_cast<Kind>(kind_ & kKindMask); }
    bool is_real() const { return kind() == Kind::Real; }
    bool is_string() const { return kind() == Kind::String; }
    bool is_array() const { return kind() == Kind::Array; }
    bool is_object() const { return kind() == Kind::Object; }
    bool is_undefined() const { return kind() == Kind::Undefined; }
    bool is_unset() const { return kind() == Kind::Unset; }
    // Real, bool, int32, int64 or reference.
    bool is_number() const { return is_real() || kind() == Kind::Bool || is_integer(); }
    bool is_integer() const { return kind() == Kind::Int32 || kind() == Kind::Int64 || kind() == Kind::Ref; }

    // The payload, for a caller that has tested the kind. convert.h has the conversions.
    double real() const { return payload_.real; }  // also of a bool
    int64_t integer() const {
        return kind() == Kind::Ref ? static_cast<int32_t>(payload_.integer) : payload_.integer;
    }
    double number() const { return is_integer() ? static_cast<double>(integer()) : real(); }
    const std::string& text() const { return payload_.string->text; }
    const void* address() const { return payload_.pointer; }
    uint64_t bits() const { return __builtin_bit_cast(uint64_t, payload_); }

    // These test the kind themselves, and give null for any other.
    RefDynamicArrayOfRValue* array() const { return is_array() ? payload_.array : nullptr; }
    ZVObjectBase* object() const { return is_object() ? payload_.object : nullptr; }
    template <typename Class>
    Class* as() const {
        return dynamic_cast<Class*>(object());
    }
    // What the collector has to follow: the array, object or accessor.
    ZVObjectBase* collected() const {
        return is_array() || is_object() || kind() == Kind::Accessor ? payload_.object : nullptr;
    }

    // The top byte of the kind word belongs to the data structures, which mark nested lists and maps in it.
    // Marks are copied with the value.
    uint32_t marks() const { return kind_ & ~kKindMask; }
    void set_marks(uint32_t marks) { kind_ = (kind_ & kKindMask) | (marks & ~kKindMask); }
    uint32_t flags() const { return flags_; }
    void set_flags(uint32_t flags) { flags_ = flags; }

private:
    union Payload {
        double real = 0;
        int64_t integer;
        const void* pointer;
        RefString* string;
        RefDynamicArrayOfRValue* array;
        ZVObjectBase* object;
    };

    static constexpr uint32_t kKindMask = 0xFFFFFF;
    static constexpr uint32_t kUndefinedWord = static_cast<uint32_t>(Kind::Undefined);
    static constexpr int64_t kRefBase = 0x7FF8000000000000;

    RValue(Kind kind, Payload payload) : payload_(payload), kind_(static_cast<uint32_t>(kind)) {}

    bool is_counted() const { return is_string() || is_array(); }
    void retain() const;
    void release();

    Payload payload_{};
    uint32_t flags_ = 0;
    uint32_t kind_ = 0;
};

static_assert(sizeof(RValue) == 16);

// "number", "string", "struct", "method" and so on.
const char* RValue_KindName(const RValue& value);

}  // namespace skl
