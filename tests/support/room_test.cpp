#include "tests/support/room_test.h"

#include "runtime/world/layers/room_layers.h"
#include "runtime/world/rooms/game_control.h"

namespace skl::test {

void RoomTest::log_named_event(int object, int type, int subtype, const std::string& label) {
    on(object, type, subtype,
       [this, label](CInstance& self) { log.push_back(self.m_pObject->name + "." + label); });
}

void RoomTest::use_real_pixels(int side) {
    setup.window = WindowKind::Offscreen;
    game.header.window_width = game.header.window_height = side;
    game.rooms[0].width = game.rooms[0].height = side;
}

RoomLayer& RoomTest::layer(std::string_view name) {
    RoomLayer* found = Layer_FindByName(room(), name);
    if (!found) throw std::runtime_error("no layer " + std::string(name));
    return *found;
}

CInstance& RoomTest::spawn(int object, int depth, float x, float y) {
    return *Command_InstanceCreateDepth(object, x, y, depth);
}

void RoomTest::go_to(int room) {
    Command_RoomGoto(room);
    step();
}

}  // namespace skl::test
