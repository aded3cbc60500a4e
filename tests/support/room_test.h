// The engine with one empty room, and short ways to its layers and to other rooms.
#pragma once

#include "runtime/world/instances/commands.h"
#include "runtime/world/layers/layer_instances.h"
#include "runtime/world/rooms/room_table.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/event_test.h"

namespace skl::test {

class RoomTest : public EventTest {
public:
    RoomTest() { game.rooms.push_back({.name = "first"}); }

    // The event adds "<object>.<label>" to the log.
    void log_named_event(int object, int type, int subtype, const std::string& label);

    // Before boot(): OpenGL draws, and the window and the first room are squares of this side.
    void use_real_pixels(int side);

    static CRoom& room() { return *g_World.room; }
    static RoomLayer& layer(std::string_view name);
    static CInstance& spawn(int object, int depth = 0, float x = 0, float y = 0);
    // Within the next frame.
    void go_to(int room);
};

}  // namespace skl::test
