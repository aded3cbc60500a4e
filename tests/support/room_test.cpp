#include "tests/support/room_test.h"

namespace skl::test {

int RoomTest::add_object(pack::ObjectRecord object) {
    game.objects.emplace_back(std::move(object));
    return static_cast<int>(game.objects.size()) - 1;
}

void RoomTest::on(int object, int type, int subtype, Action action) {
    const std::string function = format("event_%d_%d_%d", object, type, subtype);
    define(function, [action](ZVObjectBase* self, ZVObjectBase*, const Args&) {
        action(*CInstance::From(self));
        return RValue();
    });
    game.objects.at(object)->events.push_back({type, subtype, function});
}

void RoomTest::trace_event(int object, int type, int subtype, const std::string& label) {
    on(object, type, subtype,
       [this, label](CInstance& self) { trace.push_back(self.m_pObject->name + "." + label); });
}

std::string RoomTest::traced_function(const std::string& name) {
    define(name, [this, name](ZVObjectBase*, ZVObjectBase*, const Args&) {
        trace.push_back(name);
        return RValue();
    });
    return name;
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
