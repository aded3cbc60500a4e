#include "runtime/debug/profiler/report.h"

#include <algorithm>
#include <cinttypes>
#include <map>

#include "runtime/base/text.h"
#include "runtime/core/calls/builtin.h"
#include "runtime/core/calls/code.h"
#include "runtime/data/launch_options.h"

namespace skl {
namespace {

constexpr size_t kLongestLine = 1022;
constexpr char kPlatformName[] = "Win32";  // that of os_type

// By ProfileRegion. Nothing opens those that it lacks, but they keep their numbers.
constexpr const char* kRegionNames[] = {"HandleCollision",
                                        "Collision_Instance",
                                        "Compute_BoundingBox",
                                        "PreciseCollision",
                                        "HandleStep",
                                        "HandleInstanceMovement",
                                        "PhysicsWorldUpdate",
                                        "UpdateActiveLists",
                                        "HandleAlarm",
                                        "HandleMouse",
                                        "HandleOther",
                                        "ParticleSystem_UpdateAll",
                                        "DrawRoom",
                                        "DrawTheRoom",
                                        "GraphicsFlush",
                                        "SpriteDraw",
                                        "SpriteDrawSimple",
                                        "SoundTick",
                                        "ProcessMessages",
                                        "Mainloop_Process",
                                        "RoomSpeedSync",
                                        "DoAStep",
                                        "RoundTrip",
                                        "ProfileCode",
                                        "TickDebugger",
                                        "Start_Frame",
                                        "End_Frame"};

std::string name_of(ProfileKey key) {
    const auto id = static_cast<size_t>(key.id);
    if (key.kind == ProfileKind::Region && id < std::size(kRegionNames))
        return format("[%s]", kRegionNames[id]);
    if (key.kind == ProfileKind::Code && id < Code_All().size()) return Code_All()[id]->name;
    if (key.kind == ProfileKind::Builtin && id < BuiltinFunctionTable().size())
        return BuiltinFunctionTable()[id].name;
    return "<?>";
}

std::vector<ProfileNode> merged_rows(const CallTree& tree) {
    std::vector<ProfileNode> rows;
    std::map<ProfileKey, size_t> row_of;
    for (const ProfileNode& node : std::span(tree.nodes).subspan(1)) {
        const auto [found, added] = row_of.try_emplace(node.key, rows.size());
        if (added) rows.push_back({node.key});
        rows[found->second].calls += node.calls;
        rows[found->second].total += node.total;
    }
    std::ranges::stable_sort(rows, std::greater{}, &ProfileNode::total);
    return rows;
}

double milliseconds_each(int64_t microseconds, double count) {
    return static_cast<double>(microseconds) / 1000 / std::max(count, 1.0);
}

}  // namespace

std::string Profiler_Report(const CallTree& tree) {
    std::string text;
    const auto print = [&](const std::string& line) { text += line.substr(0, kLongestLine) + '\n'; };
    print(format("%s (%s)\n", g_Launch.command_line.c_str(), kPlatformName));
    print(format("%-30s %d", "Frame Count:", tree.frames));
    print(format("%-30s %" PRId64, "Frame total ms:", tree.frame_time / 1000));
    print(format("%-30s %.2f", "Average frame time(ms):", milliseconds_each(tree.frame_time, tree.frames)));
    print(format("%-30s %.2f", "Average step time(ms):", milliseconds_each(tree.step_time, tree.frames)));
    print("");
    print(format("%-50s %-12s %-12s %s", "CALL", "MS/FRAME", "MS/CALL", "CALLS/FRAME"));
    for (const ProfileNode& row : merged_rows(tree)) {
        const auto calls = static_cast<double>(row.calls);
        print(format("%-50s %-12.3f %-12.3f %.3f", name_of(row.key).c_str(),
                     milliseconds_each(row.total, tree.frames), milliseconds_each(row.total, calls),
                     calls / std::max(tree.frames, 1)));
    }
    return text;
}

}  // namespace skl
