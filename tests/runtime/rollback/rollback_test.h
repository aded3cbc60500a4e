// Rooms with a layer for the players, and a managed object.
#pragma once

#include "runtime/rollback/game.h"
#include "tests/support/scene_test.h"

namespace skl::test {

class RollbackTest : public SceneTest {
public:
    RollbackTest() {
        for (pack::RoomRecord& room : game.rooms) room.layers = {{.name = "Instances", .depth = 100}};
    }

    const int pawn = add_object({.name = "pawn", .sprite = kBlock, .managed = true});
    const int wall = add_object({.name = "wall", .sprite = kBlock});
};

inline ZVObjectBase* struct_of(std::initializer_list<std::pair<const char*, RValue>> members) {
    ZVObjectBase* object = Struct_Create();
    for (const auto& [name, value] : members) object->SetMember(name, value);
    return object;
}

inline RValue global(std::string_view name) { return get(GlobalObject(), name); }

}  // namespace skl::test
