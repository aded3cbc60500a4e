// The engine with a sprite and two rooms, and short ways to put instances in them and reach their variables.
#pragma once

#include "runtime/core/values/variables.h"
#include "runtime/world/instances/commands.h"
#include "tests/support/event_test.h"

namespace skl::test {

class SceneTest : public EventTest {
public:
    // Sprite kBlock is a solid square of 16 pixels with its origin at the top left. There are two empty rooms
    // of 640 by 480.
    static constexpr int kBlock = 0;
    SceneTest();

    // Before boot(). Gives its index.
    int add_sprite(pack::Sprite sprite);
    void use_integer_boxes(bool enabled = true);

    // After boot().
    CInstance& create(int object, float x = 0, float y = 0);
};

// A variable by its name.
RValue get(ZVObjectBase& self, std::string_view name, int index = kNoIndex);
void set(ZVObjectBase& self, std::string_view name, const RValue& value, int index = kNoIndex);

}  // namespace skl::test
