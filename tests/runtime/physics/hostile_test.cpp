// No argument may abort the process: every built-in and variable gets hostile numbers in a running world.
#include <random>

#include "runtime/core/calls/builtin.h"
#include "runtime/core/values/builtin_variable_names.h"
#include "runtime/physics/liquid/particles.h"
#include "tests/runtime/physics/physics_test.h"

namespace skl::test {
namespace {

constexpr int kScenes = 60;  // --gtest_random_seed=N gives others

// Some lie just inside the limits, where the solver has to cope, and some just outside.
constexpr double kHostile[] = {0,   -1,  1e-40, 1e-20, 1e-9, 2e-7, 1e-4,   0.03,  0.06, 1e3,
                               1e5, 9e5, 9e6,   9e8,   2e9,  1e20, 3.4e38, 1e300, NAN,  INFINITY};

class Hostile : public PhysicsTest {
protected:
    size_t pick(size_t count) { return random() % count; }
    double tame() { return pick(3) ? static_cast<double>(pick(6)) : static_cast<double>(pick(60)); }
    double any_number() {
        if (pick(100) >= hostility) return tame();
        const double value = kHostile[pick(std::size(kHostile))];
        return pick(4) ? value : -value;
    }
    CInstance& anyone() { return *bodies[pick(bodies.size())]; }

    void build_scene() {
        call("room_restart");
        step();
        bodies = {&floor_at(40), &post(0, 0)};
        definitions = {fixture(1, "circle", 4), fixture(2, "box", 6, 3),
                       with_points(fixture(1, "polygon"), {{0, 0}, {9, 0}, {0, 9}}),
                       with_points(fixture(0, "chain", true), {{-9, -9}, {9, -9}, {0, 9}})};
        for (int i = 0; i < 6; ++i) bodies.push_back(&body(kThing, 9 * i, 30, definitions[i % 4]));
        call("physics_particle_set_radius", 3);
        call("physics_particle_group_begin", pick(128), pick(4), 20, 20, 0, 0, 0, 0, 0, 1, 1, 0);
        call("physics_particle_group_circle", 12);
        call("physics_particle_group_end");
        joints.clear();
        for (const int i : {2, 3, 4})
            joints.push_back(call("physics_joint_revolute_create", bodies[i - 1]->i_id, bodies[i]->i_id,
                                  9 * i, 30, 0, 0, 0, 0, 0, 0, 0));
    }

    // Handles are mostly live ones, so that the other arguments get through.
    std::vector<RValue> arguments_for(const BuiltinFunction& builtin) {
        const std::string& name = builtin.name;
        std::vector<RValue> arguments(builtin.argument_count);
        for (RValue& argument : arguments) argument = any_number();
        if (arguments.empty() || pick(20) == 0) return arguments;
        if (name.starts_with("physics_fixture_")) arguments[0] = definitions[pick(definitions.size())];
        if (name.starts_with("physics_fixture_bind")) arguments[1] = -1;
        if (name == "physics_remove_fixture") arguments = {-1, pick(2)};
        if (name == "physics_test_overlap") arguments[3] = -3;
        if (!name.starts_with("physics_joint_")) return arguments;
        arguments[0] = joints[pick(joints.size())];
        if (name.ends_with("_value")) arguments[1] = pick(26);
        if (name.ends_with("_create")) {
            for (const int i : {0, 1}) arguments[i] = anyone().i_id;
        }
        if (name == "physics_joint_gear_create") {
            for (const int i : {2, 3}) arguments[i] = joints[pick(joints.size())];
        }
        return arguments;
    }

    void call_one(const BuiltinFunction& builtin) {
        const std::vector<RValue> arguments = arguments_for(builtin);
        if (builtin.name == "physics_particle_group_end")
            call("physics_particle_set_max_count", 300);  // for speed
        const RValue result = call_on(&anyone(), builtin.name, arguments);
        if (builtin.name.starts_with("physics_joint_") && builtin.name.ends_with("_create") &&
            result.real() > 0)
            joints.push_back(result);
    }

    void write_one(std::string_view variable) {
        const double value = any_number();
        set(anyone(), variable, value);
    }

    // The old one takes its joints along. The new one gets a body only if its pose allows.
    void replace_someone() {
        CInstance*& instance = bodies[pick(bodies.size())];
        run(*instance, "instance_destroy");
        instance = &create(kThing);
        for (const char* variable : {"x", "y", "image_angle"}) set(*instance, variable, any_number());
        run(*instance, "physics_fixture_bind", definitions[pick(definitions.size())], -1);
    }

    void expect_all_in_range() {
        for (CInstance* instance : bodies)
            ASSERT_TRUE(!instance->m_pPhysicsObject ||
                        std::isfinite(instance->i_x + instance->i_y + instance->i_imageangle));
        for (const Point position : PhysicsWorld_Current()->liquid->positions)
            ASSERT_TRUE(std::isfinite(position.x + position.y));
    }

    std::mt19937 random;
    size_t hostility = 0;  // percent
    std::vector<CInstance*> bodies;
    std::vector<RValue> definitions, joints;
};

TEST_F(Hostile, NumbersNeverAbort) {
    boot();
    call("buffer_create", 64, 1, 1);
    // Each scene dwells on one family.
    const std::string_view prefixes[] = {"physics_", "physics_joint_", "physics_fixture_",
                                         "physics_particle_", "physics_apply_"};
    std::vector<BuiltinFunction> families[std::size(prefixes)];
    std::vector<std::string_view> variables;
    for (const BuiltinFunction& builtin : BuiltinFunctionTable()) {
        for (size_t i = 0; i < std::size(prefixes); ++i) {
            if (builtin.name.starts_with(prefixes[i])) families[i].push_back(builtin);
        }
    }
    for (const std::string_view name : kBuiltinVariableNames) {
        if (name.starts_with("phy_")) variables.push_back(name);
    }

    const int first = GTEST_FLAG_GET(random_seed) * kScenes;
    for (int seed = first; seed < first + kScenes; ++seed) {
        SCOPED_TRACE(seed);
        random.seed(seed);
        hostility = 10 + seed % 4 * 20;
        build_scene();
        for (int frame = 0; frame < 40; ++frame) {
            for (int i = 0; i < 10; ++i) {
                const QuietErrors quiet;
                const auto& builtins = families[pick(2) ? 0 : seed % std::size(families)];
                if (pick(100) == 0)
                    replace_someone();
                else if (pick(5) == 0)
                    write_one(variables[pick(variables.size())]);
                else
                    call_one(builtins[pick(builtins.size())]);
            }
            call("physics_pause_enable", false);
            step();
            call("physics_world_update_speed", 60);  // the highest takes long
            if (pick(4) == 0) call("physics_world_update_iterations", 10);
            expect_all_in_range();
        }
        take_console();
    }
}

// In the end the solver multiplies an infinite impulse by the post's inverse mass, which is 0.
TEST_F(Hostile, APlatformThatPullsForEverLeavesThePostAtRest) {
    boot();
    CInstance &post = body(kGhost, 195, 161, fixture(0, "box", 8, 5)),
              &weight = body(kGhost, 132, 179, fixture(1, "box", 8, 5)),
              &platform = body(kGhost, 135, 164, fixture(0, "box", 8, 5));
    set(platform, "phy_speed_x", 5);
    for (const CInstance* anchor : {&platform, &post})
        call("physics_joint_revolute_create", anchor->i_id, weight.i_id, anchor->i_x, anchor->i_y, -90, 90,
             false, 10, 1, false, false);
    step(600);
    ASSERT_EQ(number(post, "phy_speed") + number(post, "phy_angular_velocity"), 0);
    run(post, "instance_copy", false);
}

}  // namespace
}  // namespace skl::test
