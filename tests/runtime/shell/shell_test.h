// A game of one room with one instance, whose events are a test's own code.
#pragma once

#include "runtime/world/objects/event.h"
#include "tests/support/engine_test.h"

namespace skl::test {

class ShellTest : public EngineTest {
public:
    ShellTest() {
        game.objects = {pack::ObjectRecord{.name = "o_only"}};
        game.rooms = {{.name = "r_only", .instances = {{.object = 0}}}};
        game.header.room_order = {0};
    }

    std::string function(const std::string& name, std::function<void()> body) {
        return define(name,
                      [body](ZVObjectBase*, ZVObjectBase*, const Args&) {
                          body();
                          return RValue();
                      })
            .name;
    }

    void on(int type, int subtype, std::function<void()> body) {
        const std::string name = function(format("skl_Object_o_only_%d_%d", type, subtype), std::move(body));
        game.objects[0]->events.push_back({type, subtype, name});
    }

    // Each of these events adds its type and subtype to the log.
    void log_events(int type, std::initializer_list<int> subtypes) {
        for (const int subtype : subtypes) {
            on(type, subtype, [=, this] { log.push_back(format("%d,%d", type, subtype)); });
        }
    }

    std::vector<std::string> take_log() { return std::exchange(log, {}); }

    std::vector<std::string> log;
};

}  // namespace skl::test
