// What the debugger asks again and again: the frame update and the status.
#include "runtime/base/numeric.h"
#include "runtime/core/values/variables.h"
#include "runtime/debug/link/answers.h"
#include "runtime/debug/link/link_state.h"
#include "runtime/debug/link/values.h"
#include "runtime/debug/profiler/profiler.h"
#include "runtime/graphics/draw_state.h"
#include "runtime/graphics/render_states.h"
#include "runtime/graphics/surface.h"
#include "runtime/graphics/textures/texture_slots.h"
#include "runtime/loop/frame.h"
#include "runtime/platform/process.h"
#include "runtime/storage/ds/registry.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

enum FrameUpdateFlag : uint32_t { kProfile = 0x1, kUnpaced = 0x2 };

// The higher ones ask about the interpreter's frame, and there never is one.
enum StatusFlag : uint32_t { kInstances = 0x1, kRenderStates = 0x2, kTextures = 0x4, kGlobals = 0x8 };
constexpr uint64_t kNoFrame = ~uint64_t{0};

void write_frame_rate(ByteWriter& reply) {
    DebuggerLink& link = g_DebuggerLink;
    if (!Data_LayerMode()) {
        const int count = std::max(std::exchange(link.fps_count, 0), 1);
        return reply.i32(to_int(std::exchange(link.fps_total, 0) / count));
    }
    reply.u32(link.fps_samples.size());
    for (const float sample : std::exchange(link.fps_samples, {})) reply.f32(sample);
    reply.i32(g_Frame.fps);
}

void write_memory(ByteWriter& reply) {
    const MemoryUsage usage = Process_GetMemoryUsage();
    const std::scoped_lock lock(g_DebuggerConsole.lock);
    const uint64_t links_own = reply.data().capacity() + g_DebuggerConsole.text.capacity();
    reply.u32(usage.used - std::min(links_own, usage.used));
    reply.u64(usage.free);
}

void write_messages(ByteWriter& reply) {
    reply.u16(g_DebuggerLink.messages.size());
    for (const DebugMessage& message : std::exchange(g_DebuggerLink.messages, {})) {
        reply.u16(static_cast<uint16_t>(message.kind));
        Debug_WriteString(reply, message.text);
    }
}

void Debug_WriteConsoleText(ByteWriter& reply) {
    const std::scoped_lock lock(g_DebuggerConsole.lock);
    Debug_WriteString(reply, std::exchange(g_DebuggerConsole.text, {}));
}

bool is_data(const RValue& value) {
    const ZVObjectBase* object = value.object();
    return object ? !object->IsFunction() && object->kind() != ObjectKind::ContainerProxy : !value.is_unset();
}

void Debug_WriteGlobals(ByteWriter& reply, bool wanted) {
    CountedList list(reply);
    if (!wanted) return;
    for (const Member& member : GlobalObject().members) {
        if (member.slot < kFirstNamedSlot || !is_data(member.value)) continue;
        list.add();
        reply.i32(member.slot - kFirstNamedSlot);
        Debug_WriteValue(reply, member.value);
    }
}

void Debug_WriteDataStructureCounts(ByteWriter& reply) {
    for (const DsKind kind :
         {DsKind::List, DsKind::Stack, DsKind::Map, DsKind::Queue, DsKind::Priority, DsKind::Grid})
        reply.i32(DS_GetUsage(kind).capacity);
}

void Debug_WriteInstanceList(ByteWriter& reply, bool wanted) {
    CountedList list(reply);
    if (!wanted) return;
    for (const CInstance* instance : World_ActiveInstances()) {
        list.add();
        reply.i32(instance->i_id);
        reply.i32(instance->i_objectindex);
    }
}

void write_render_states(ByteWriter& reply, bool wanted) {
    if (!wanted) return reply.u32(0);
    const std::array<uint32_t, 3> draw_state{g_DrawState.colour, g_DrawState.alpha, 0};
    reply.u32(kRenderStateCount - 1 + draw_state.size());
    g_RenderStates.WriteRenderStates(reply);
    reply.write(draw_state);
}

void Debug_WriteTextureAndSurfaceLists(ByteWriter& reply, bool wanted) {
    CountedList textures(reply), surfaces(reply);
    if (!wanted) return;
    for (int slot = 0; slot < GR_Texture_SlotCount(); ++slot) {
        if (!GR_Texture_GetSlot(slot)) continue;
        textures.add();
        reply.i32(slot);
    }
    for (const auto& [id, surface] : GR_Surface_All()) {
        surfaces.add();
        reply.i32(id);
        reply.i32(surface.texture);
    }
}

void Debug_WriteRunningState(ByteWriter& reply, uint32_t flags) {
    Debug_WriteGlobals(reply, flags & kGlobals);
    Debug_WriteDataStructureCounts(reply);
    Debug_WriteInstanceList(reply, flags & kInstances);
}

void Debug_WritePausedState(ByteWriter& reply, uint32_t flags) {
    write_memory(reply);
    reply.u64(kNoFrame);
    Debug_WriteGlobals(reply, flags & kGlobals);
    Debug_WriteConsoleText(reply);
    Debug_WriteDataStructureCounts(reply);
    Debug_WriteInstanceList(reply, flags & kInstances);
    write_render_states(reply, flags & kRenderStates);
    Debug_WriteTextureAndSurfaceLists(reply, flags & kTextures);
    Debug_WriteString(reply, std::exchange(g_DebuggerLink.pending_error, {}));
}

}  // namespace

void Debug_WriteFrameUpdate(ByteReader& request, ByteWriter& reply) {
    const uint32_t echo = request.u32();
    const uint32_t flags = request.u32();
    reply.bool32(g_World.waiting_for_debugger);
    reply.u32(echo);
    write_frame_rate(reply);
    write_memory(reply);
    if (Data_LayerMode()) write_messages(reply);
    Debug_WriteConsoleText(reply);
    Profiler_SetEnabled(flags & kProfile);
    g_Frame.pacing_enabled = !(flags & kUnpaced);
    Profiler_WriteToDebugger(reply);
}

void Debug_WriteStatus(ByteReader& request, ByteWriter& reply) {
    const uint32_t flags = request.u32();
    reply.bool32(g_World.waiting_for_debugger);
    g_World.waiting_for_debugger ? Debug_WritePausedState(reply, flags)
                                 : Debug_WriteRunningState(reply, flags);
}

}  // namespace skl
