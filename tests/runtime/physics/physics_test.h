// A room with physics at 60 frames a second, 10 pixels to the metre and a gravity of 10.
#pragma once

#include "runtime/core/values/convert.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/scene_test.h"

namespace skl::test {

inline constexpr char kNoWorld[] = "The current room does not have a physics world representation";

template <typename... Arguments>
RValue run(CInstance& self, std::string_view name, const Arguments&... arguments) {
    return call_on(&self, name, {RValue(arguments)...});
}

inline double number(CInstance& instance, std::string_view name, int index = kNoIndex) {
    return RValue_ToReal(get(instance, name, index));
}

class PhysicsTest : public SceneTest {
public:
    // Things collide with each other and with walls. Ghosts have no collision events.
    enum Object { kThing, kWall, kGhost };

    PhysicsTest() {
        game.rooms[0].physics = pack::RoomPhysicsRecord{};
        for (const char* name : {"thing", "wall", "ghost"}) add_object({.name = name});
        for (const int partner : {kThing, kWall})
            on(kThing, kEventCollision, partner, [this](CInstance& a, CInstance& b) { on_collision(a, b); });
    }

    void boot_weightless() {
        boot();
        call("physics_world_gravity", 0, 0);
    }

    // A definition with this density, and the shape that physics_fixture_set_<shape>_shape gives it.
    template <typename... Sizes>
    static RValue fixture(float density, const std::string& shape, const Sizes&... sizes) {
        const RValue id = call("physics_fixture_create");
        call("physics_fixture_set_density", id, density);
        call("physics_fixture_set_" + shape + "_shape", id, sizes...);
        return id;
    }

    static RValue with_points(const RValue& definition, std::initializer_list<Point> points) {
        for (const Point point : points) call("physics_fixture_add_point", definition, point.x, point.y);
        return definition;
    }

    CInstance& body(int object, float x, float y, const RValue& definition) {
        CInstance& instance = create(object, x, y);
        EXPECT_EQ(run(instance, "physics_fixture_bind", definition, -1), RValue(0));
        return instance;
    }

    // A metre square that weighs a kilogram.
    CInstance& crate(float x, float y, int object = kThing) {
        return body(object, x, y, fixture(1, "box", 5, 5));
    }
    // Static, and in nobody's way.
    CInstance& post(float x, float y) { return body(kGhost, x, y, fixture(0, "circle", 1)); }
    CInstance& floor_at(float top) { return body(kWall, 320, top + 10, fixture(0, "box", 320, 10)); }

    std::function<void(CInstance& self, CInstance& other)> on_collision = [](CInstance&, CInstance&) {};
};

}  // namespace skl::test
