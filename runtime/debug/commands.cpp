#include "runtime/debug/commands.h"

#include <csignal>

#include "runtime/audio/emitters.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/memory.h"
#include "runtime/data/debug_message.h"
#include "runtime/draw/font_table.h"
#include "runtime/graphics/surface.h"
#include "runtime/particles/system.h"
#include "runtime/platform/process.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "runtime/storage/ds/registry.h"
#include "runtime/world/motion/motion_grid.h"
#include "runtime/world/motion/path.h"
#include "runtime/world/rooms/room_table.h"
#include "runtime/world/time/time_source.h"
#include "runtime/world/time/timeline.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

struct Report {
    void add_count(const std::string& family, const char* label, int count) const {
        members.SetMember(family + "Count", count);
        if (!quiet) g_DebugConsole.Output("%s: %d\n", label, count);
    }

    // Takes the usage record of any module.
    void add_table(const std::string& family, const char* label, const auto& usage) const {
        const auto [count, highest_index, slots] = usage;
        add_count(family, label, count);
        members.SetMember(family + "MaxIndex", highest_index);
        members.SetMember(family + "ArrayAllocatedSize", slots);
    }

    ZVObjectBase& members;
    bool quiet;
};

int count_existing(int slots, bool (*exists)(int index)) {
    int count = 0;
    for (int index = 0; index < slots; ++index) count += exists(index);
    return count;
}

void report_resources(const Report& report) {
    if (!report.quiet) g_DebugConsole.Output("Resource Counts\n");
    report.add_table("list", "DS Lists", DS_GetUsage(DsKind::List));
    report.add_table("map", "DS Maps", DS_GetUsage(DsKind::Map));
    report.add_table("queue", "DS Queues", DS_GetUsage(DsKind::Queue));
    report.add_table("grid", "DS Grids", DS_GetUsage(DsKind::Grid));
    report.add_table("priority", "DS Priority", DS_GetUsage(DsKind::Priority));
    report.add_table("stack", "DS Stacks", DS_GetUsage(DsKind::Stack));
    report.add_table("mpGrid", "MP Grids", MotionGrid_Count());
    report.add_table("buffer", "Buffers", Buffer_CountLive());
    report.add_count("surface", "Surfaces", GR_Surface_Count());
    report.add_table("audioEmitter", "Audio Emitters", Audio_CountEmitters());
    report.add_table("partSystem", "Particle Systems", ParticleSystem_CountExisting());
    report.add_count("partEmitter", "Particle Emitters", ParticleEmitter_CountExisting());
    report.add_table("partType", "Particle Types", ParticleType_CountExisting());
    report.add_count("timeSource", "Time Sources", TimeSource_CountAll());
    report.add_count("sprite", "Sprites", Sprite_Count());
    report.add_count("path", "Paths", count_existing(Path_Count(), Path_Exists));
    report.add_count("font", "Fonts", Font_CountLoaded());
    report.add_count("room", "Rooms", Room_CountUsed());
    report.add_count("timeline", "Timelines", TimeLine_CountLive());
    if (g_World.room) report.add_count("instance", "Instances", World_ActiveInstances().size());
}

void report_memory(const Report& report) {
    MemoryManager_PrintUsage(
        [&](const char* key, int64_t bytes) { report.members.SetMember(key, RValue::int64(bytes)); },
        report.quiet);
}

void report_private_memory(const Report& report) {
    const MemoryUsage usage = Process_GetMemoryUsage();
    report.members.SetMember("usedMem", RValue::int64(static_cast<int64_t>(usage.used + usage.free)));
}

struct Command {
    std::string_view prefix;
    void (*run)(const Report&);
};

// DumpMemory and MultithreadGCOff are known by their beginnings.
constexpr Command kCommands[] = {
    {"DumpMe", report_memory},
    {"CrashNow", [](const Report&) { std::raise(SIGSEGV); }},
    {"VMTraceOn", [](const Report&) { g_DebugSwitches.trace = true; }},
    {"VMTraceOff", [](const Report&) { g_DebugSwitches.trace = false; }},
    {"VMBadRefsIgnore", [](const Report&) { g_DebugSwitches.ignore_bad_references = true; }},
    {"VMBadRefsCrash", [](const Report&) { g_DebugSwitches.ignore_bad_references = false; }},
    {"MultithreadGCOn", [](const Report&) { GC_Settings().use_thread = true; }},
    {"MultithreadGCOf", [](const Report&) { GC_Settings().use_thread = false; }},
    {"OutputDebugOn", [](const Report&) { Console_SetDebuggerOutput(true); }},
    {"OutputDebugOff", [](const Report&) { Console_SetDebuggerOutput(false); }},
    {"BreakOnError", [](const Report&) { Error_State().break_on_error = true; }},
    {"ResourceCounts", report_resources},
    {"GetUsedMem", report_private_memory},
};

}  // namespace

void Debug_ShowMessage(const std::string& text) {
    // The console cuts off what is too long, so a long text goes in pieces.
    constexpr size_t kPiece = 1023;
    const size_t pieces = text.size() > kPiece + 1 ? (text.size() - 1) / kPiece : 0;
    for (size_t i = 0; i < pieces; ++i)
        g_ReleaseConsole.Output("%s", text.substr(i * kPiece, kPiece).c_str());
    g_ReleaseConsole.Output("%s\n", text.c_str() + pieces * kPiece);
    Debug_QueueMessage(DebugMessageKind::Script, text);
}

RValue Debug_RunCommand(const std::string& text, bool quiet) {
    const Report report{*Struct_Create(), quiet};
    for (const Command& command : kCommands) {
        if (text.starts_with(command.prefix)) command.run(report);
    }
    Debug_QueueMessage(DebugMessageKind::Script, text);
    return &report.members;
}

}  // namespace skl
