// The running engine with short ways to make objects, give them events and put instances in the room.
#pragma once

#include "runtime/core/variables.h"
#include "runtime/world/instances/commands.h"
#include "tests/support/engine_test.h"

namespace skl::test {

class SceneTest : public EngineTest {
public:
    using Handler = std::function<void(CInstance& self, CInstance& other)>;
    using Log = std::vector<std::string>;

    // Sprite kBlock is a solid square of 16 pixels with its origin at the top left. There are two empty rooms
    // of 640 by 480.
    static constexpr int kBlock = 0;
    SceneTest();

    // Before boot(). These give the index.
    int add_object(pack::ObjectRecord record);
    int add_sprite(pack::Sprite sprite);
    void on(int object, int type, int subtype, Handler handler);
    // The event appends the text to the log.
    void log_event(int object, int type, int subtype, std::string text);
    void use_integer_boxes(bool enabled = true);

    // After boot().
    CInstance& create(int object, float x = 0, float y = 0);
    Log take_log() { return std::exchange(log, {}); }

    Log log;
};

// A variable by its name.
RValue get(ZVObjectBase& self, std::string_view name, int index = kNoIndex);
void set(ZVObjectBase& self, std::string_view name, const RValue& value, int index = kNoIndex);

}  // namespace skl::test
