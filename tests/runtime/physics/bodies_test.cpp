// Worlds, fixtures and bodies, against the figures of mechanics.
#include <numbers>

#include "runtime/physics/checks.h"
#include "runtime/world/rooms/room.h"
#include "tests/runtime/physics/physics_test.h"

namespace skl::test {
namespace {

using Bodies = PhysicsTest;
using std::numbers::pi;

// The velocity changes before the position does, so n steps of dt fall g x dt² x n(n + 1) / 2.
TEST_F(Bodies, FallInSubstepsAndMoveTheirInstances) {
    boot();
    const std::pair<int, double> cases[] = {{60, 100 * 1830 / 3600.0},
                                            {120, 100 * 7260 / 14400.0},
                                            {30, 100 * 1830 / 3600.0},
                                            {90, 50 + 50 * 60 * (1 + 0.25) / 8100}};
    for (const auto& [speed, fall] : cases) {
        call("physics_world_update_speed", speed);
        CInstance& box = crate(100, 0, kGhost);
        step(60);
        EXPECT_NEAR(box.i_y, fall, 0.001) << speed;
        EXPECT_NEAR(number(box, "phy_linear_velocity_y"), 100, 0.001);
        EXPECT_NEAR(number(box, "phy_speed"), 100 / 60.0, 0.001);
        EXPECT_NEAR(box.i_y - number(box, "phy_position_yprevious"), 100 / 60.0, 0.01);
    }
}

TEST_F(Bodies, OnlyPathsMoveAnythingWhilePaused) {
    boot();
    CInstance &box = crate(0, 0), &lift = post(50, 50), &plain = create(kGhost);
    plain.SetHSpeed(3);
    const RValue path = call("path_add");
    for (const int x : {0, 100}) call("path_add_point", path, x, 0, 100);
    run(lift, "path_start", path, 2, 0, false);
    call("physics_pause_enable", true);
    step(5);
    EXPECT_NEAR(number(lift, "phy_position_x"), 60, 0.001);
    EXPECT_EQ(number(box, "phy_position_y"), 0);
    call("physics_pause_enable", false);
    step();
    EXPECT_GT(box.i_y, 0);
    EXPECT_EQ(plain.i_x, 0);
}

TEST_F(Bodies, ForcesAndImpulsesFollowNewton) {
    struct Case {
        const char* name;
        std::vector<RValue> arguments;
        double vx, vy, spin;  // in metres and radians
    };
    // The crate lies on its side at the origin; its inertia is 1/6.
    const Case cases[] = {{"physics_apply_force", {0, 5, 60, 0}, 1, 0, -3},
                          {"physics_apply_impulse", {5, 0, 0, 2}, 0, 2, 6},
                          {"physics_apply_local_force", {0, 0, 60, 0}, 0, 1, 0},
                          {"physics_apply_local_impulse", {5, 0, 0, 1}, -1, 0, 3},
                          {"physics_apply_torque", {10}, 0, 0, 1},
                          {"physics_apply_angular_impulse", {-1}, 0, 0, -6}};
    boot_weightless();
    for (const Case& push : cases) {
        SCOPED_TRACE(push.name);
        CInstance &box = crate(0, 0, kGhost), &fixed = post(0, 0);
        set(box, "phy_rotation", 90);
        for (CInstance* pushed : {&box, &fixed}) call_on(pushed, push.name, push.arguments);
        step(3);
        EXPECT_NEAR(number(box, "phy_linear_velocity_x"), push.vx * 10, 0.001);
        EXPECT_NEAR(number(box, "phy_linear_velocity_y"), push.vy * 10, 0.001);
        EXPECT_NEAR(number(box, "phy_angular_velocity"), push.spin * 180 / pi, 0.001);
        EXPECT_NEAR(box.i_imageangle, -90 - push.spin * 180 / pi * 3 / 60, 0.001);
        EXPECT_EQ(number(fixed, "phy_speed"), 0);
    }
}

TEST_F(Bodies, MassFollowsTheFixturesUntilAScriptSetsIt) {
    boot();
    CInstance& box = crate(100, 0);
    EXPECT_EQ(run(box, "physics_fixture_bind_ext", fixture(2, "circle", 10), -2, 30, 0), RValue(1));
    EXPECT_NEAR(number(box, "phy_mass"), 1 + 2 * pi, 1e-5);
    EXPECT_NEAR(number(box, "phy_com_x"), 100 + 30 * 2 * pi / (1 + 2 * pi), 1e-4);
    EXPECT_NEAR(number(box, "phy_inertia"), 1 / 6.0 + 2 * pi * (0.5 + 9), 1e-4);

    EXPECT_EQ(run(box, "physics_remove_fixture", -1, 1), RValue(1));
    EXPECT_EQ(run(box, "physics_remove_fixture", -1, 1), RValue(0));
    EXPECT_EQ(run(box, "physics_remove_fixture", int{kWall}, 0), RValue(-1));
    run(box, "physics_set_density", 0, 3);
    run(box, "physics_set_friction", 0, -1);
    run(box, "physics_set_restitution", 0, 0.5);
    EXPECT_EQ(array_of(run(box, "physics_get_density", 0), run(box, "physics_get_friction", 0),
                       run(box, "physics_get_restitution", 0), run(box, "physics_get_density", 1)),
              array_of(3, 0, 0.5, 0));
    EXPECT_NEAR(number(box, "phy_mass"), 3, 1e-6);

    run(box, "physics_mass_properties", 5, 10, 0, 8);
    run(box, "physics_mass_properties", 7, 10, 0, 7);  // all of that inertia is the offset's
    run(box, "physics_fixture_bind", fixture(0, "circle", 1), -1);
    EXPECT_EQ(array_of(get(box, "phy_mass"), get(box, "phy_com_x"), get(box, "phy_inertia")),
              array_of(5, 110, 8));

    CInstance& wire = body(kThing, 0, 0, fixture(1, "edge", 0, 0, 10, 0));
    step();
    EXPECT_EQ(number(wire, "phy_mass"), 1);
    EXPECT_GT(wire.i_y, 0);
}

TEST_F(Bodies, TheFirstFixtureDecidesTheType) {
    boot();
    CInstance& thing = post(0, 0);
    const auto type = [&] { return array_of(get(thing, "phy_dynamic"), get(thing, "phy_kinematic")); };
    run(thing, "physics_fixture_bind", fixture(1, "circle", 5), -1);
    set(thing, "phy_speed_x", 0);
    set(thing, "phy_angular_velocity", 90);
    EXPECT_EQ(type(), array_of(0, 0));
    EXPECT_EQ(number(thing, "phy_angular_velocity") + number(thing, "phy_sleeping"), 0);

    set(thing, "phy_speed_x", 2);
    step(10);
    EXPECT_EQ(type(), array_of(0, 1));
    EXPECT_NEAR(thing.i_x, 20, 0.001);
    EXPECT_EQ(thing.i_y, 0);

    for (const int id : {0, 1}) run(thing, "physics_remove_fixture", -1, id);
    EXPECT_EQ(run(thing, "physics_fixture_bind", fixture(1, "circle", 5), -1), RValue(2));
    EXPECT_EQ(type(), array_of(1, 0));
}

TEST_F(Bodies, SwitchesAndDamping) {
    boot();
    const RValue sleeper = fixture(1, "box", 5, 5);
    call("physics_fixture_set_awake", sleeper, false);
    call("physics_fixture_set_linear_damping", sleeper, 60);
    CInstance &damped = body(kGhost, 0, 0, sleeper), &idle = crate(0, 0, kGhost),
              &upright = crate(0, 0, kGhost);
    set(idle, "phy_active", 0.5);
    set(upright, "phy_fixed_rotation", 1);
    run(upright, "physics_apply_impulse", 5, 0, 0, 1);
    call("physics_world_gravity", 0, 0);
    step();
    EXPECT_EQ(number(damped, "phy_sleeping"), 1);
    call("physics_world_gravity", 0, 60);
    step();
    EXPECT_NEAR(number(damped, "phy_linear_velocity_y"), 5, 0.001);
    EXPECT_EQ(idle.i_y, 0);
    EXPECT_EQ(upright.i_imageangle, 0);
    set(upright, "phy_fixed_rotation", 0);
    EXPECT_NEAR(number(upright, "phy_inertia"), 1 / 6.0, 1e-6);
}

TEST_F(Bodies, AnOffsetIsTurnedTwice) {
    boot_weightless();
    CInstance& thing = create(kThing, 100, 100);
    thing.SetImageAngle(90);
    run(thing, "physics_fixture_bind_ext", fixture(1, "circle", 2), -1, 10, 0);
    step();
    EXPECT_NEAR(number(thing, "phy_com_x"), 90, 0.001);
    EXPECT_NEAR(number(thing, "phy_com_y"), 100, 0.001);
    EXPECT_NEAR(thing.i_x, 100, 0.001);
}

TEST_F(Bodies, ObjectsBringTheirOwnAndLoseThemWithTheRoom) {
    const int ball = add_object({.name = "ball",
                                 .sprite = kBlock,
                                 .persistent = true,
                                 .physics = {.enabled = true, .shape = 0, .points = {{8, 8}, {10, 0}}}});
    const int wedge = add_object({.name = "wedge",
                                  .sprite = kBlock,
                                  .physics = {.enabled = true, .points = {{0, 0}, {30, 0}, {0, 30}}}});
    game.rooms[0].physics->gravity_y = 0.9f;  // truncated
    game.rooms[0].instances = {{.object = wedge, .x = 100, .xscale = -1}};
    boot();
    CInstance &mirrored = *g_World.room->active.front(), &rolling = create(ball, 100, 100);
    EXPECT_NEAR(number(mirrored, "phy_com_x"), 90, 0.001);
    EXPECT_NEAR(number(mirrored, "phy_mass"), 0.5 * 4.5, 0.001);
    set(rolling, "phy_rotation", 180);
    step();
    EXPECT_NEAR(number(rolling, "phy_position_y"), 108, 0.001);
    EXPECT_NEAR(rolling.i_x, 116, 0.001);

    const float left = rolling.Box().left;
    set(rolling, "phy_speed_x", 3);
    step();
    EXPECT_NEAR(rolling.Box().left, left + 3, 0.01);

    call("room_goto", 1);
    step();
    EXPECT_EQ(get(rolling, "phy_mass"), kUndefined);
    EXPECT_EQ(error_of([&] { set(rolling, "phy_speed_x", 1); }),
              "Can not set any physics properties as physics has not been in this room.");
    call("room_goto", 0);
    step();
    EXPECT_NEAR(number(rolling, "phy_mass"), 0.5 * pi, 0.001);

    rolling.SetImageXScale(2);
    EXPECT_EQ(error_of([&] { rolling.RecreatePhysicsBody(g_World.room); }),
              "Image scale for physics object using circle collision should not vary across axes: ball\n");
    EXPECT_EQ(get(rolling, "phy_mass"), kUndefined);
}

// What a script has bound to an instance: in a persistent room that is left and entered again, on an instance
// that goes along to another room, and on a copy.
class KeptBodies : public PhysicsTest {
public:
    KeptBodies() { game.rooms[1].physics = pack::RoomPhysicsRecord{.scale = 0.2f}; }

    void start(bool persistent_room = false) {
        game.rooms[0].persistent = persistent_room;
        boot();
    }
    void go(int room) {
        call("room_goto", room);
        step();
    }

    // It turns no more than the one that it was, and falls like one that was made here.
    void expect_whole(CInstance& box, double speed) {
        EXPECT_NEAR(number(box, "phy_speed_x"), speed, 0.001);
        EXPECT_EQ(number(box, "phy_fixed_rotation"), 1);
        EXPECT_EQ(run(box, "physics_get_density", 1), RValue(3));
        const float y = box.i_y;
        step(30);
        EXPECT_GT(box.i_y, y + 5);
    }

    CInstance& equipped_crate(int object) {
        CInstance& box = crate(100, 0, object);
        run(box, "physics_fixture_bind_ext", fixture(2, "circle", 5), -1, 0, 10);
        run(box, "physics_set_density", 1, 3);
        set(box, "phy_fixed_rotation", true);
        set(box, "phy_speed_x", 2);
        return box;
    }

    const int hero = add_object({.name = "hero", .persistent = true});
};

TEST_F(KeptBodies, ComeBackComeAlongAndAreCopied) {
    start(/*persistent_room=*/true);
    CInstance &box = equipped_crate(kGhost), &anchor = post(200, 0), &weight = crate(200, 20, kGhost);
    const auto tie = [&] {
        return call("physics_joint_rope_create", anchor.i_id, weight.i_id, 200, 0, 200, 20, 20, false);
    };
    const auto is_tied = [](const RValue& rope) {
        return error_of([&] { call("physics_joint_get_value", rope, 0); }).empty();
    };
    const RValue rope = tie();
    go(1);
    go(0);
    expect_whole(box, 2);
    EXPECT_NEAR(weight.i_y, 20, 0.5) << "it hangs on its rope";
    const RValue later = tie();
    EXPECT_TRUE(is_tied(rope)) << "a second one is only added";

    go(1);
    go(0);
    const RValue again = tie(), second = tie();
    EXPECT_FALSE(is_tied(rope) || is_tied(later)) << "a game may tie everything again at once";
    EXPECT_TRUE(is_tied(again) && is_tied(second));

    expect_whole(*Instance_FindById(RValue_ToInt32(run(box, "instance_copy", true))), 2);

    start();
    CInstance& traveller = equipped_crate(hero);
    go(1);
    expect_whole(traveller, 2);
    EXPECT_NEAR(number(traveller, "phy_mass"), 4 * (1 + 3 * pi / 4), 0.01) << "as large on the screen";
}

TEST_F(KeptBodies, ComeAlongToAWorldThatAScriptMakes) {
    game.rooms[1].physics.reset();
    start();
    CInstance &traveller = equipped_crate(hero), &sleeper = equipped_crate(hero);
    go(1);
    EXPECT_EQ(get(traveller, "phy_mass"), kUndefined);
    call("instance_deactivate_object", sleeper.i_id);
    step();
    call("physics_world_create", 0.1);
    expect_whole(traveller, 2);
    expect_whole(sleeper, 2);
}

TEST_F(KeptBodies, GiveWayToWhatIsBoundAfterwards) {
    const auto bind_again = [&](CInstance& box) {
        // The ids of what is replaced are not given out again.
        const double first = RValue_ToReal(run(box, "physics_fixture_bind", fixture(1, "box", 5, 5), -1));
        EXPECT_GT(first, 0);
        EXPECT_EQ(run(box, "physics_fixture_bind", fixture(1, "box", 5, 5), -1), RValue(first + 1));
        EXPECT_NEAR(number(box, "phy_mass"), 2 * std::pow(10 * g_World.room->physics_scale, 2), 0.001);
        EXPECT_EQ(number(box, "phy_speed_x") + number(box, "phy_fixed_rotation"), 0);
    };
    start(/*persistent_room=*/true);
    CInstance &box = equipped_crate(kGhost), &traveller = equipped_crate(hero);
    bind_again(*Instance_FindById(RValue_ToInt32(run(box, "instance_copy", false))));
    go(1);
    bind_again(traveller);
    go(0);
    bind_again(box);
}

TEST_F(KeptBodies, KeepTheirHullWhenMoreIsBoundLater) {
    start(/*persistent_room=*/true);
    CInstance &box = crate(100, 0, kGhost), &traveller = crate(0, 0, hero);
    const auto expect_addition = [&](CInstance& kept, bool paused = false) {
        call("physics_pause_enable", paused);
        step();
        run(kept, "physics_fixture_bind", fixture(0, "circle", 3), -1);
        EXPECT_EQ(run(kept, "physics_get_density", 0), RValue(1));
        EXPECT_EQ(number(kept, "phy_dynamic"), 1);
    };
    for (const bool paused : {false, true})
        expect_addition(*Instance_FindById(RValue_ToInt32(run(box, "instance_copy", false))), paused);
    go(1);
    expect_addition(traveller);
    go(0);
    expect_addition(box);
}

TEST_F(Bodies, AScriptCanMakeAndRescaleTheWorld) {
    game.rooms[0].physics.reset();
    boot();
    const RValue definition = call("physics_fixture_create");
    expect_errors({{"physics_world_gravity", {0, 1}, kNoWorld},
                   {"physics_fixture_set_box_shape", {definition, 1, 1}, kNoWorld},
                   {"physics_pause_enable", {1}, std::string("physics_pause_enable() ") + kNoWorld},
                   {"physics_fixture_bind",
                    {definition, -3},
                    "Cannot bind a fixture if no physics world exists for the current room"}});
    call("physics_world_create", 0);
    EXPECT_EQ(g_World.room->physics_world, nullptr);
    call("physics_world_create", 0.1);
    CInstance& box = crate(32, 0);
    call("physics_world_create", 0.05);
    step();
    EXPECT_NEAR(box.i_x, 64, 0.001);
    EXPECT_NEAR(number(box, "phy_linear_velocity_y"), 200 / 60.0, 0.001);
}

TEST_F(Bodies, OverlapIsTestedWhereTheScriptAsks) {
    boot();
    CInstance& plank = body(kGhost, 0, 0, fixture(0, "box", 20, 1));
    crate(100, 100);
    EXPECT_EQ(run(plank, "physics_test_overlap", 100, 80, 0, int{kThing}), RValue(0));
    EXPECT_EQ(run(plank, "physics_test_overlap", 100, 80, 90, int{kThing}), RValue(1));
    EXPECT_EQ(run(plank, "physics_test_overlap", 30, 0, 0, -1), RValue(1));
}

TEST_F(Bodies, MistakesAreNamed) {
    boot();
    CInstance& bare = create(kThing);
    const RValue line = with_points(fixture(1, "polygon"), {{0, 0}, {10, 0}});
    const RValue full =
        with_points(fixture(1, "polygon"), {{1, 0}, {2, 0}, {3, 1}, {3, 2}, {2, 3}, {1, 3}, {0, 2}, {0, 1}});
    const RValue shapeless = call("physics_fixture_create");
    const char* no_room =
        "The fixture must be a polygon shape, convex, ordered clockwise and have no more than 8 points";
    expect_errors({
        {"physics_fixture_set_density", {99, 1}, "The physics fixture does not exist"},
        {"physics_fixture_bind", {line, -3}, "Too few vertices in polygon shape fixture for thing"},
        {"physics_fixture_bind", {shapeless, -3}, "No fixture shape data present for thing\n"},
        {"physics_fixture_add_point",
         {shapeless, 0, 0},
         "physics_fixture_add_point called without shape having been set"},
        {"physics_fixture_add_point",
         {line, 5, -5},
         "ERROR: The polygon shape for fixture 1 is concave or ordered anti-clockwise"},
        {"physics_fixture_add_point", {full, 0, 0.5}, no_room},
        {"physics_fixture_add_point", {fixture(1, "box", 1, 1), 0, 0}, no_room},
        {"physics_apply_torque", {1}, "The instance does not have an associated physics representation"},
    });
    EXPECT_EQ(error_of([&] { set(bare, "phy_bullet", 1); }),
              "Can not set the physics property for object \"thing\", as physics have not been enabled for "
              "this object.");
    EXPECT_EQ(error_of([&] { get(bare, "phy_col_normal_y"); }),
              "Invalid index passed to phy_col_normal_y -2147483648");
}

TEST_F(Bodies, EveryDefinitionGivesOneAndDebuggingNamesWhatIsWrongWithIt) {
    boot();
    const RValue damped = fixture(1, "circle", 5);
    call("physics_fixture_set_angular_damping", damped, -1);
    const RValue definitions[] = {with_points(fixture(1, "polygon"), {{0, 0}, {10, 0}, {20, 0}}),
                                  with_points(fixture(1, "polygon"), {{0, 0}, {0.01, 0}, {0, 0.01}}),
                                  with_points(fixture(0, "chain", false), {}),
                                  with_points(fixture(0, "chain", false), {{0, 0}}),
                                  with_points(fixture(0, "chain", true), {{0, 0}, {10, 0}}),
                                  with_points(fixture(0, "chain", false), {{0, 0}, {0.04, 0}, {9, 9}}),
                                  fixture(1, "box", 0, 5),
                                  fixture(1, "box", -5, -5),
                                  fixture(0, "edge", 1, 1, 1, 1),
                                  fixture(1, "circle", NAN),
                                  fixture(1, "box", 1e30, 0),
                                  fixture(INFINITY, "circle", 5),
                                  damped};
    for (const RValue& definition : definitions) {
        SCOPED_TRACE(definition.real());
        Physics_EnableAssertReporting(false);
        CInstance& thing = body(kThing, 100, 100, definition);
        set(thing, "phy_speed_x", 2);
        step();
        EXPECT_NEAR(thing.i_x, 102, 0.01);
        run(thing, "instance_destroy");
        Physics_EnableAssertReporting();
        CInstance& refused = create(kThing);
        EXPECT_NE(error_of([&] { run(refused, "physics_fixture_bind", definition, -1); }), "");
        EXPECT_EQ(get(refused, "phy_mass"), kUndefined);
    }
}

TEST_F(Bodies, LandOnFlatMirroredAndRepetitiveGround) {
    boot();
    const RValue grounds[] = {fixture(0, "box", 40, 0), fixture(0, "box", -40, 5),
                              with_points(fixture(0, "chain", false), {{-40, 0}, {0, 0}, {0, 0}, {40, 0}}),
                              with_points(fixture(0, "polygon"), {{-40, 0}, {0, 0}, {40, 0}})};
    std::vector<CInstance*> boxes;
    for (const RValue& ground : grounds) {
        const float x = 100 * static_cast<float>(boxes.size());
        body(kWall, x, 100, ground);
        boxes.push_back(&crate(x + 5, 80));
    }
    step(90);
    for (const CInstance* box : boxes) EXPECT_NEAR(box->i_y, 92, 4) << box->i_x;
}

TEST_F(Bodies, DebugModeReportsWhatIsRefused) {
    setup.launch.debug_overlay_flags = LaunchOptions::kOverlayShown;
    boot();
    EXPECT_EQ(error_of([&] { set(crate(0, 0), "phy_linear_damping", -1); }), "damping >= 0 ");
}

}  // namespace
}  // namespace skl::test
