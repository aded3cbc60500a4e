#include "tests/support/scene_test.h"

#include "runtime/data/game_data.h"

namespace skl::test {
namespace {

bool is_global_builtin(int slot) { return slot >= kInstanceVariableBoundary && slot < kBuiltinVariableCount; }

}  // namespace

SceneTest::SceneTest() {
    add_sprite({.name = "block"});
    game.rooms = {{.name = "first"}, {.name = "second"}};
}

int SceneTest::add_sprite(pack::Sprite sprite) {
    game.sprites.push_back(std::move(sprite));
    return static_cast<int>(game.sprites.size()) - 1;
}

void SceneTest::use_integer_boxes(bool enabled) {
    game.options.flags = enabled ? uint32_t{kOptionIntegerBoundingBoxes} : 0;
}

CInstance& SceneTest::create(int object, float x, float y) {
    return *Command_InstanceCreateDepth(object, x, y, 0);
}

RValue get(ZVObjectBase& self, std::string_view name, int index) {
    const int slot = Code_Variable_MemberSlot(name);
    return is_global_builtin(slot) ? BuiltinVar_Read(&self, slot, index)
                                   : Variable_ReadSlot(self, slot, index);
}

void set(ZVObjectBase& self, std::string_view name, const RValue& value, int index) {
    const int slot = Code_Variable_MemberSlot(name);
    if (is_global_builtin(slot))
        BuiltinVar_Write(&self, slot, index, value);
    else
        Variable_WriteSlot(self, slot, index, value);
}

}  // namespace skl::test
