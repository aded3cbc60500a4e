#include "runtime/debug/profiler/profiler.h"

#include <fstream>
#include <optional>
#include <utility>

#include "runtime/core/reports/console.h"
#include "runtime/core/reports/file_errors.h"
#include "runtime/data/game_data.h"
#include "runtime/debug/code_index.h"
#include "runtime/debug/profiler/report.h"
#include "runtime/platform/clock.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

constexpr int64_t kSecond = 1'000'000;
constexpr ProfileKey kStepKey{ProfileKind::Region, static_cast<int>(ProfileRegion::DoAStep)};

struct ProfileMark {
    int node;
    int64_t start;
};

// Its times are taken on a clock that stands still while a mark is being opened, so that a function with many
// callees does not look dearer than it is.
struct Profiler final : ProfileListener {
    void enter(ProfileKind kind, int id) override { begin_mark(Timing_GetMicroseconds(), {kind, id}); }
    void enter(const CCode& code) override {
        const int64_t entered = Timing_GetMicroseconds();
        begin_mark(entered, {ProfileKind::Code, Debug_CodeIndex(&code)});
    }
    void leave() override;

    void begin_mark(int64_t entered, ProfileKey key);
    int64_t now() const { return Timing_GetMicroseconds() - overhead; }

    bool initialised = false, enabled = false, suspended = false, in_frame = false;

    CallTree tree;
    std::vector<ProfileMark> marks;
    int64_t overhead = 0;  // in this frame
    std::optional<int64_t> frame_start;
    int64_t last_step_time = 0;

    // Debuggers of games without layers are also sent every frame apart.
    std::optional<ByteWriter> history;

    std::string dump_path;
    int64_t dump_interval = 0;
    std::optional<int64_t> last_dump;
} g_profiler;

void Profiler::begin_mark(int64_t entered, ProfileKey key) {
    const int parent = marks.empty() ? CallTree::kRoot : marks.back().node;
    marks.push_back({tree.find_or_add_child(parent, key), entered - overhead});
    overhead += Timing_GetMicroseconds() - entered;
}

void Profiler::leave() {
    if (marks.empty()) return;
    const int64_t elapsed = now() - marks.back().start;
    ProfileNode& node = tree.nodes[marks.back().node];
    marks.pop_back();
    ++node.calls;
    node.total += elapsed;
    node.frame_time += elapsed;
    if (node.key == kStepKey) tree.step_time += last_step_time = elapsed;
}

bool is_active() { return g_ProfileListener == &g_profiler; }

void deactivate() {
    if (is_active()) g_ProfileListener = nullptr;
}

void record_frame(ByteWriter& history, int64_t frame_time) {
    std::vector<ProfileNode>& nodes = g_profiler.tree.nodes;
    history.u32(frame_time);
    history.u32(g_profiler.last_step_time);
    history.u32(nodes.size());
    if (nodes.size() == 1) return;
    for (ProfileNode& node : nodes) {
        history.i32(node.key.number());
        history.u32(std::exchange(node.frame_time, 0));
        history.u16(node.first_child);
        history.u16(node.next_sibling);
    }
}

void dump_to_file() {
    const auto fail = [](const char* doing) {
        Report_UnwrittenFile(g_profiler.dump_path);
        g_DebugConsole.Output("...FAILED to %s file\n", doing);
    };
    g_DebugConsole.Output("Dumping profile data to %s\n", g_profiler.dump_path.c_str());
    std::ofstream file(g_profiler.dump_path);
    if (!file) return fail("open");
    if (!(file << Profiler_Report(g_profiler.tree) << std::flush)) fail("write");
}

void dump_when_due() {
    if (g_profiler.dump_path.empty() || g_profiler.dump_interval <= 0) return;
    const int64_t now = Timing_GetMicroseconds();
    if (!g_profiler.last_dump) g_profiler.last_dump = now;
    if (now - *g_profiler.last_dump <= g_profiler.dump_interval) return;
    dump_to_file();
    g_profiler.last_dump = now;
}

void write_nodes(ByteWriter& reply, const std::vector<ProfileNode>& nodes) {
    reply.u32(nodes.size());
    if (nodes.size() == 1) return;
    for (const ProfileNode& node : nodes) {
        reply.i32(node.key.number());
        reply.u32(node.calls);
        reply.u32(node.total);
        reply.i32(node.first_child);
        reply.i32(node.next_sibling);
    }
}

}  // namespace

void Profiler_Init(const std::string& dump_path, int dump_seconds) {
    Profiler_Free();
    g_profiler.initialised = true;
    g_profiler.enabled = !dump_path.empty();
    g_profiler.dump_path = dump_path;
    g_profiler.dump_interval = dump_seconds * kSecond;
    if (dump_path.empty()) {
        if (!Data_LayerMode()) g_profiler.history.emplace();
    } else if (dump_path.find_first_of("/\\") == std::string::npos) {
        g_profiler.dump_path = LoadSave_ResolveSavePath(dump_path);
        LoadSave_CreateDirectoriesFor(g_profiler.dump_path);
    }
}

void Profiler_FinalDump() {
    if (!g_profiler.dump_path.empty()) dump_to_file();
}

void Profiler_Free() {
    deactivate();
    g_profiler = {};
}

void Profiler_BeginFrame() {
    g_profiler.overhead = 0;
    if (!g_profiler.initialised || !g_profiler.enabled || g_profiler.suspended)
        return g_profiler.frame_start.reset();
    g_ProfileListener = &g_profiler;
    g_profiler.in_frame = true;
    g_profiler.marks.clear();
    const int64_t now = Timing_GetMicroseconds();
    g_profiler.tree.time_between_frames += now - g_profiler.frame_start.value_or(now);
    g_profiler.frame_start = now;
}

int64_t Profiler_EndFrame() {
    if (!std::exchange(g_profiler.in_frame, false) || !is_active()) return 0;
    const int64_t frame_time = g_profiler.now() - *g_profiler.frame_start;
    ++g_profiler.tree.frames;
    g_profiler.tree.frame_time += frame_time;
    if (g_profiler.history) record_frame(*g_profiler.history, frame_time);
    dump_when_due();
    return g_profiler.overhead;
}

void Profiler_SetEnabled(bool enabled) {
    g_profiler.enabled = enabled;
    if (!enabled) deactivate();
}

void Profiler_SetSuspended(bool suspended) {
    g_profiler.suspended = suspended;
    if (suspended) deactivate();
}

void Profiler_WriteToDebugger(ByteWriter& reply) {
    if (g_profiler.in_frame || g_profiler.tree.frames == 0) return reply.i32(0);
    const CallTree tree = std::exchange(g_profiler.tree, {});
    g_profiler.marks.clear();
    reply.i32(tree.frames);
    for (const int64_t time : {tree.frame_time, tree.step_time, tree.time_between_frames})
        reply.f32(static_cast<float>(time) / 1000);
    write_nodes(reply, tree.nodes);
    reply.bool32(g_profiler.history.has_value());
    if (g_profiler.history) reply.bytes(std::exchange(*g_profiler.history, {}).data());
}

}  // namespace skl
