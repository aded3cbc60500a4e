// A game of one room with one instance, whose events are a test's own code.
#pragma once

#include "runtime/world/objects/event.h"
#include "tests/support/event_test.h"

namespace skl::test {

class ShellTest : public EventTest {
public:
    ShellTest() {
        game.objects = {pack::ObjectRecord{.name = "o_only"}};
        game.rooms = {{.name = "r_only", .instances = {{.object = 0}}}};
        game.header.room_order = {0};
    }

    void on(int type, int subtype, std::function<void()> body) {
        EventTest::on(0, type, subtype, [body](CInstance&) { body(); });
    }

    // Each of these events adds its type and subtype to the log.
    void log_events(int type, std::initializer_list<int> subtypes) {
        for (const int subtype : subtypes) log_event(0, type, subtype, format("%d,%d", type, subtype));
    }
};

}  // namespace skl::test
