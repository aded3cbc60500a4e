// The engine with objects whose events are a test's own code, and a log for them to write to.
#pragma once

#include "runtime/world/instances/instance.h"
#include "tests/support/engine_test.h"

namespace skl::test {

class EventTest : public EngineTest {
public:
    using Log = std::vector<std::string>;

    // Before boot(). Gives its index.
    int add_object(pack::ObjectRecord object);

    // Before boot().
    void on(int object, int type, int subtype,
            std::function<void(CInstance& self, CInstance& other)> handler);
    void on(int object, int type, int subtype, std::function<void(CInstance& self)> handler);
    // The event adds the text to the log.
    void log_event(int object, int type, int subtype, std::string text);

    // These define a function, for a room's creation code and the like, and give its name.
    std::string function(const std::string& name, std::function<void()> body);
    // It adds its name to the log.
    std::string logging_function(const std::string& name);

    Log take_log() { return std::exchange(log, {}); }

    Log log;

private:
    void define_event(int object, int type, int subtype,
                      std::function<void(ZVObjectBase* self, ZVObjectBase* other)> body);
};

}  // namespace skl::test
