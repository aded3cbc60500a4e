// What collides with what, and the collision events that follow.
#include "tests/runtime/physics/physics_test.h"

namespace skl::test {
namespace {

using Contacts = PhysicsTest;

TEST_F(Contacts, ARestingBodyHasAnEventEachFrameUntilItSleeps) {
    boot();
    floor_at(100);
    CInstance &box = crate(50, 95), &bystander = crate(200, 0, kGhost);
    int events = 0;
    on_collision = [&](CInstance& self, CInstance& other) {
        ++events;
        EXPECT_EQ(number(other, "phy_collision_points"), 4);  // two corners in each of two substeps
        EXPECT_EQ(number(bystander, "phy_collision_points"), 0);
        EXPECT_NEAR(number(self, "phy_collision_x", 2) + number(self, "phy_collision_x", 3), 100, 0.01);
        EXPECT_NEAR(number(self, "phy_collision_y", 3), 100, 0.2);
        EXPECT_NEAR(number(self, "phy_col_normal_x", 0), 0, 0.001);
        EXPECT_NEAR(std::abs(number(self, "phy_col_normal_y", 0)), 1, 0.001);
        EXPECT_TRUE(get(self, "phy_collision_x", 4).is_unset());
    };
    call("physics_world_update_speed", 120);
    step(10);
    EXPECT_EQ(events, 10);
    EXPECT_EQ(number(box, "phy_collision_points"), 0);

    on_collision = [&](CInstance&, CInstance&) { ++events; };
    call("physics_world_update_speed", 540);
    step();
    EXPECT_THAT(take_console(), testing::HasSubstr("WARNING: Too many manifolds in collision\n"));
    step(60);
    events = 0;
    step(10);
    EXPECT_EQ(events, 0);
    EXPECT_NEAR(box.i_y, 95, 0.2);
}

TEST_F(Contacts, SensorsReportOnceAndTheLastContactComesFirst) {
    boot_weightless();
    call("physics_world_update_speed", 240);
    const RValue sensor = fixture(0, "box", 1, 50);
    call("physics_fixture_set_sensor", sensor, true);
    for (const float x : {11, 22}) body(kWall, x, 0, sensor);
    CInstance& box = crate(0, 0);
    set(box, "phy_speed_x", 30);
    on_collision = [&](CInstance& self, CInstance& other) {
        log.push_back(format("%g %g", other.i_x, number(self, "phy_collision_points")));
    };
    step(5);
    EXPECT_EQ(log, (Log{"22 0", "11 0"}));
    EXPECT_NEAR(box.i_x, 150, 0.01);
}

TEST_F(Contacts, AnElasticHitExchangesVelocitiesAndTellsBoth) {
    boot_weightless();
    const RValue ball = fixture(1, "circle", 5);
    call("physics_fixture_set_restitution", ball, 1);
    CInstance &cue = body(kThing, 0, 0, ball), &struck = body(kThing, 30, 0, ball);
    set(cue, "phy_speed_x", 1);
    std::vector<CInstance*> told;
    on_collision = [&](CInstance& self, CInstance&) { told.push_back(&self); };
    step(40);
    EXPECT_THAT(told, testing::UnorderedElementsAre(&cue, &struck));
    EXPECT_NEAR(number(cue, "phy_speed_x"), 0, 0.001);
    EXPECT_NEAR(number(struck, "phy_speed_x"), 1, 0.001);
}

TEST_F(Contacts, GroupsOverruleCollisionPairs) {
    boot();
    const auto in_group = [](const RValue& definition, int group) {
        call("physics_fixture_set_collision_group", definition, group);
        return definition;
    };
    const std::tuple<int, int, bool> cases[] = {
        {kThing, 0, true}, {kGhost, 0, false}, {kGhost, 3, true}, {kThing, -3, false}};
    float x = 0;
    for (const auto& [object, group, lands] : cases) {
        x += 100;
        CInstance& box = body(object, x, 80, in_group(fixture(1, "box", 5, 5), group));
        body(kWall, x, 100, in_group(fixture(0, "box", 20, 5), group));
        step(90);
        EXPECT_EQ(box.i_y < 100, lands) << x;
    }
}

TEST_F(Contacts, ThereAre32CategoriesAndChildrenShareTheirParents) {
    std::vector<int> objects;
    for (int i = 0; i < 32; ++i) {
        objects.push_back(add_object({.name = format("o%d", i)}));
        log_event(objects.back(), kEventCollision, kWall, "");
    }
    const int child = add_object({.name = "child", .parent = objects[30]});
    boot();
    floor_at(100);
    std::vector<CInstance*> boxes = {&crate(600, 80, child)};
    for (int i = 0; i < 31; ++i) boxes.push_back(&crate(10 + 15 * i, 80, objects[i]));
    step(90);
    for (const CInstance* box : boxes) EXPECT_NEAR(box->i_y, 95, 0.3);
    EXPECT_EQ(error_of([&] { crate(0, 0, objects[31]); }),
              "Unable to assign a collision category for object o31.\n"
              "Consider using parenting to reduce collision overheads where possible.");
}

TEST_F(Contacts, ChainsHaveTwoSidesAndCanBeBoundAgain) {
    boot();
    const RValue frame =
        with_points(fixture(0, "chain", true), {{-20, 0}, {0, 0}, {20, 0}, {20, 50}, {-20, 50}});
    body(kWall, 300, 100, frame);
    CInstance &wall = body(kWall, 100, 100, frame), &above = crate(100, 90), &inside = crate(100, 130);
    int events = 0;
    on_collision = [&](CInstance& self, CInstance&) { events += &self == &above; };
    step(35);
    events = 0;
    step();
    EXPECT_EQ(events, 1);  // though it lies on two edges
    step(30);
    EXPECT_NEAR(above.i_y, 95, 0.3);
    EXPECT_NEAR(inside.i_y, 145, 0.3);
    run(wall, "physics_remove_fixture", -1, 0);
    step(90);
    EXPECT_GT(above.i_y, 160);
}

TEST_F(Contacts, OnlyTheOneThatIsAwakeHasAnEvent) {
    boot();
    CInstance &sleeper = crate(100, 95), &box = crate(100, 80);
    floor_at(100);
    call("instance_deactivate_object", sleeper.i_id);
    on_collision = [&](CInstance& self, CInstance& other) {
        EXPECT_EQ(&self, &box);
        log.push_back(&other == &sleeper ? "hit" : "?");
    };
    step(30);
    EXPECT_THAT(log, testing::Contains("hit"));
}

TEST_F(Contacts, EventsMayDestroyWhatOtherContactsName) {
    boot();
    const std::function<void(CInstance&)> removals[] = {
        [](CInstance& wall) { run(wall, "physics_remove_fixture", -1, 0); },
        [](CInstance& wall) { run(wall, "instance_change", int{kGhost}, false); },
        [](CInstance& wall) { run(wall, "instance_destroy"); }};
    for (const auto& remove : removals) {
        floor_at(100);
        for (const float x : {50, 100, 150}) crate(x, 95);
        int events = 0;
        on_collision = [&](CInstance& self, CInstance& wall) {
            ++events;
            remove(wall);
            EXPECT_EQ(number(self, "phy_collision_points"), 2);
            EXPECT_EQ(number(wall, "phy_collision_points"), wall.IsAlive() ? 0 : 2);
        };
        step(60);
        EXPECT_EQ(events, 1);
    }
}

}  // namespace
}  // namespace skl::test
