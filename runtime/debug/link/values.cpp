#include "runtime/debug/link/values.h"

#include "runtime/core/values/variables.h"
#include "runtime/debug/link/link_state.h"
#include "runtime/debug/link/protocol.h"

namespace skl {
namespace {

constexpr size_t kFewHandles = 1024;

ZVObjectBase* target_of(const Rooted& reference) {
    return static_cast<CWeakRef*>(reference->object())->target();
}

void write_handle(ByteWriter& reply, const RValue& value) {
    DebuggerLink& link = g_DebuggerLink;
    reply.u64(value.bits());
    if (!value.collected() || Debug_ResolveHandle(value.bits())) return;
    if (link.handles.size() >= kFewHandles + 2 * link.handles_after_pruning) {
        std::erase_if(link.handles, [](const auto& handle) { return !target_of(handle.second); });
        link.handles_after_pruning = link.handles.size();
    }
    link.handles[value.bits()] = RValue(GC_New<CWeakRef>(value.collected()));
}

}  // namespace

void Debug_WriteValue(ByteWriter& reply, const RValue& value) {
    reply.u32(static_cast<uint32_t>(value.kind()) | value.marks());
    switch (value.kind()) {
        case Kind::Real:
        case Kind::Bool: return reply.f64(value.real());
        case Kind::String: return Debug_WriteString(reply, value.text());
        case Kind::Pointer:
        case Kind::Int64:
        case Kind::Ref: return reply.u64(value.bits());
        case Kind::Int32: return reply.i32(value.integer());
        case Kind::Array: return write_handle(reply, value);
        case Kind::Object:
            write_handle(reply, value);
            return reply.i32(value.object() ? static_cast<int>(value.object()->kind()) : 0);
        default: return;
    }
}

void Debug_WriteVariableName(ByteWriter& reply, int slot) {
    const char* name = Code_Variable_NameOf(slot);
    Debug_WriteString(reply, name ? name : kDebugNoText);
}

ZVObjectBase* Debug_ResolveHandle(uint64_t address) {
    const auto found = g_DebuggerLink.handles.find(address);
    return found == g_DebuggerLink.handles.end() ? nullptr : target_of(found->second);
}

}  // namespace skl
