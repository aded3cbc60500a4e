// The engine with one empty room, and short ways to add objects whose events leave a trace.
#pragma once

#include "runtime/world/instances/commands.h"
#include "runtime/world/layers/layer_instances.h"
#include "runtime/world/rooms/room_table.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/engine_test.h"

namespace skl::test {

class RoomTest : public EngineTest {
public:
    using Action = std::function<void(CInstance& self)>;
    using Trace = std::vector<std::string>;

    RoomTest() { game.rooms.push_back({.name = "first"}); }

    // Gives its index.
    int add_object(pack::ObjectRecord object);

    void on(int object, int type, int subtype, Action action);
    // The event adds "<object>.<label>" to the trace.
    void trace_event(int object, int type, int subtype, const std::string& label);
    // The name of a function that adds that same name to the trace.
    std::string traced_function(const std::string& name);
    Trace take_trace() { return std::exchange(trace, {}); }

    static CRoom& room() { return *g_World.room; }
    static RoomLayer& layer(std::string_view name);
    static CInstance& spawn(int object, int depth = 0, float x = 0, float y = 0);
    // Within the next frame.
    void go_to(int room);

    Trace trace;
};

}  // namespace skl::test
