// What the debugger is told once: the game's code, objects, scripts, names, rooms and time lines.
#include <filesystem>
#include <map>

#include "runtime/core/calls/builtin.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/values/variables.h"
#include "runtime/data/launch_options.h"
#include "runtime/debug/code_index.h"
#include "runtime/debug/link/answers.h"
#include "runtime/debug/link/link_state.h"
#include "runtime/storage/files/areas.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/rooms/room_table.h"
#include "runtime/world/time/timeline.h"

namespace skl {
namespace {

constexpr uint32_t kProtocolVersion = 17, kPlatform = 0;
constexpr uint64_t kNoBytecode = 0;

// The last character travels first.
void write_tag(ByteWriter& reply, std::string_view tag) {
    reply.bytes(as_bytes(std::string(tag.rbegin(), tag.rend())));
}

void write_code(ByteWriter& reply, const CCode* code) {
    reply.i32(Debug_CodeIndex(code));
    reply.u64(kNoBytecode);
}

void write_code_list(ByteWriter& reply) {
    CountedList list(reply);
    for (const CCode* code : Code_All()) {
        reply.u32(list.count());
        list.add();
        Debug_WriteString(reply, code->name);
    }
    g_DebugConsole.Output("%u code buffers added (%zu)\n", list.count(), reply.size());
}

void write_events(ByteWriter& reply, const CObjectDef& object) {
    const std::map<uint64_t, const CEvent*> events(object.own_events.begin(), object.own_events.end());
    for (int type = 0; type < kEventTypeCount; ++type) {
        CountedList list(reply);
        for (const auto& [key, event] : events) {
            if (Event_TypeOf(key) != type || !event->code) continue;
            list.add();
            reply.i32(Event_SubtypeOf(key));
            write_code(reply, event->code);
            Debug_WriteString(reply, event->code->name);
        }
    }
}

void Debug_WriteObjects(ByteWriter& reply) {
    CountedList list(reply);
    for (int index = 0; index < Object_Count(); ++index) {
        const CObjectDef* object = Object_Get(index);
        if (!object) continue;
        list.add();
        const int flags =
            object->flags & (ObjectFlag::kSolid | ObjectFlag::kVisible | ObjectFlag::kPersistent);
        for (const int field :
             {index, flags, object->sprite, object->mask, object->depth, object->parent_index})
            reply.i32(field);
        Debug_WriteString(reply, object->name);
        write_events(reply, *object);
    }
}

void Debug_WriteScripts(ByteWriter& reply) {
    reply.u32(Script_Table().size());
    for (const CCode* script : Script_Table()) {
        write_code(reply, script);
        reply.u64(kNoBytecode);  // its end
        Debug_WriteString(reply, script->script_name());
    }
}

void Debug_WriteFunctionNames(ByteWriter& reply) {
    reply.u32(BuiltinFunctionTable().size());
    for (const BuiltinFunction& function : BuiltinFunctionTable()) Debug_WriteString(reply, function.name);

    const int bound = g_DebuggerLink.known_variable_bound = kFirstNamedSlot + Code_Variable_NameCount();
    reply.i32(bound - kFirstNamedSlot);
    for (int slot = kFirstNamedSlot; slot < bound; ++slot) {
        reply.i32(slot);
        Debug_WriteString(reply, Code_Variable_NameOf(slot));
    }
}

void Debug_WriteRooms(ByteWriter& reply) {
    reply.i32(Room_GetCount());
    for (int index = 0; index < Room_GetCount(); ++index) {
        const CRoom* room = Room_Get(index);
        Debug_WriteString(reply, room ? Room_GetName(index) : kDebugNoText);
        room && room->creation_code ? write_code(reply, room->creation_code) : reply.i32(kDebugMissing);
        CountedList list(reply);
        if (!room) continue;
        for (const PlacedInstance& placed : room->placed_instances) {
            if (!placed.creation_code) continue;
            list.add();
            write_code(reply, placed.creation_code);
            Debug_WriteString(reply,
                              kDebugNoText);  // only a compiler's debug information has names for these
            reply.i32(placed.id);
        }
    }
}

void write_time_lines(ByteWriter& reply) {
    reply.i32(TimeLine_Count());
    for (int index = 0; index < TimeLine_Count(); ++index) {
        const CTimeLine* line = TimeLine_Get(index);
        Debug_WriteString(reply, line ? TimeLine_GetName(index) : kDebugNoText);
        const int moments = line ? line->GetMomentCount() : 0;
        reply.i32(moments);
        for (int moment = 0; moment < moments; ++moment) {
            const MomentAction action = line->GetMomentAction(moment);
            reply.i32(line->GetMomentTime(moment));
            write_code(reply, action.event.code ? action.event.code : Script_ByIndex(action.script));
        }
    }
}

void write_version(ByteWriter& reply) {
    reply.u32(kProtocolVersion);
    reply.u32(kPlatform);
}

constexpr std::pair<std::string_view, void (*)(ByteWriter&)> kBlocks[] = {
    {"VER_", write_version},      {"CODE", write_code_list},          {"OBJ_", Debug_WriteObjects},
    {"SCRT", Debug_WriteScripts}, {"FUNC", Debug_WriteFunctionNames}, {"CCOD", Debug_WriteRooms},
    {"TMLN", write_time_lines}};

}  // namespace

void Debug_WriteGameData(ByteReader&, ByteWriter& reply) {
    for (const auto& [tag, write] : kBlocks) {
        write_tag(reply, tag);
        write(reply);
    }
}

void Debug_WriteDebugInformation(ByteReader&, ByteWriter& reply) {
    const std::optional<Bytes> file =
        LoadSave_ReadWholeFile(std::filesystem::path(g_Launch.game_file).replace_extension(".zvdebug"));
    file && !file->empty() ? reply.bytes(*file) : reply.u32(0);
    g_DebugConsole.Output("Debug_SendZVDebug: packet size %zu\n", reply.size());
}

}  // namespace skl
