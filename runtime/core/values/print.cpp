// The printed form of values (declared in convert.h).
#include <algorithm>
#include <cinttypes>

#include "runtime/base/numeric.h"
#include "runtime/base/scope.h"
#include "runtime/base/text.h"
#include "runtime/core/calls/call.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/convert.h"
#include "runtime/core/values/variables.h"

namespace skl {
namespace {

constexpr size_t kDeepestNesting = 256;

// The containers being printed. Shared by nested calls, because a toString method may print its own struct.
std::vector<const ZVObjectBase*> g_open;

bool is_open(const ZVObjectBase& container) {
    return g_open.size() >= kDeepestNesting || std::ranges::find(g_open, &container) != g_open.end();
}

std::string real_text(double real) {
    if (std::isnan(real)) return "NaN";
    if (std::isinf(real)) return real > 0 ? "inf" : "-inf";
    // The first number that is too large for the integer would come out as the largest that is not.
    const auto whole = to_int<int64_t>(real);
    const bool is_whole = static_cast<double>(whole) == real && real < 0x1p63;
    return is_whole ? std::to_string(whole) : format("%.2f", real);
}

// Takes a copy: a toString method may change the container that the item came from.
void append_item(std::string& text, RValue item) {
    if (item.is_string()) {
        text += '"' + item.text() + '"';
    } else {
        RValue_AppendText(text, item);
    }
}

void append_array(std::string& text, const RefDynamicArrayOfRValue& array) {
    text += "[ ";
    for (size_t i = 0; i < array.items.size(); ++i) {
        if (i > 0) text += ',';
        append_item(text, array.items[i]);
    }
    text += " ]";
}

// The own members, then the properties of a native class.
std::vector<int> printed_slots(const ZVObjectBase& object) {
    std::vector<int> slots;
    for (const Member& member : object.members) {
        if (!member.value.is_unset()) slots.push_back(member.slot);
    }
    if (!object.prototype) return slots;
    for (const Member& member : object.prototype->members) {
        if (member.value.kind() == Kind::Accessor) slots.push_back(member.slot);
    }
    return slots;
}

void append_struct(std::string& text, ZVObjectBase& object) {
    const char* separator = "{ ";
    for (const int slot : printed_slots(object)) {
        text += std::exchange(separator, ", ");
        const char* name = Code_Variable_NameOf(slot);
        text += name ? name : "?";
        text += " : ";
        append_item(text, Variable_ReadSlot(object, slot));
    }
    text += *separator == '{' ? "{ }" : " }";
}

void append_container(std::string& text, const RValue& value) {
    ZVObjectBase& container = *value.collected();
    if (is_open(container)) {
        text +=
            value.is_array() ? "\"Warning: recursive array found\"" : "\"Warning: recursive struct found\"";
        return;
    }
    g_open.push_back(&container);
    const ScopeExit close([] { g_open.pop_back(); });

    RValue own_text;
    if (value.is_array()) {
        append_array(text, *value.array());
    } else if (Method_TryCallOnSelf(&container, own_text, container.GetMember("toString"))) {
        RValue_AppendText(text, own_text);
    } else {
        append_struct(text, container);
    }
}

}  // namespace

void RValue_AppendText(std::string& text, const RValue& value) {
    switch (value.kind()) {
        case Kind::Real:
        case Kind::Bool: text += real_text(value.real()); break;
        case Kind::Int32:
        case Kind::Int64: text += std::to_string(value.integer()); break;
        case Kind::Ref: text += format("ref %" PRId64, value.integer()); break;
        case Kind::String: text += value.text(); break;
        case Kind::Pointer: text += value.address() ? format("%016" PRIX64, value.bits()) : "null"; break;
        case Kind::Array:
        case Kind::Object: append_container(text, value); break;
        case Kind::Unset: text += "<unset>"; break;
        default: text += RValue_KindName(value); break;
    }
}

std::string RValue_ToText(const RValue& value) {
    std::string text;
    RValue_AppendText(text, value);
    return text;
}

void Struct_ToString(RValue& result, ZVObjectBase* self, ZVObjectBase*, const Args&) {
    std::string text;
    append_struct(text, *self);
    result = std::move(text);
}

}  // namespace skl
