#include "runtime/core/calls/builtin.h"
#include "runtime/particles/particles.h"
#include "runtime/world/pending_changes.h"
#include "runtime/world/world.h"
#include "tests/runtime/particles/particle_test.h"

namespace skl::test {
namespace {

using testing::ElementsAre;
using testing::Field;
using testing::HasSubstr;
using Simulation = ParticleTest;

float between(double least, double most) {
    return static_cast<float>(least + Random_Real(1) * (most - least));
}

TEST_F(Simulation, ABirthDrawsItsRandomNumbersInAFixedOrder) {
    start();
    call("part_type_speed", type, 1, 2, 0, 0);
    call("part_type_direction", type, 0, 360, 0, 0);
    call("part_type_orientation", type, 10, 20, 0, 0, false);
    call("part_type_life", type, 50, 90);
    call("part_type_color_rgb", type, 0, 100, 7, 7, 200, 255);
    call("part_type_size", type, 2, 3, 0, 0);
    call("part_type_sprite", type, -1, true, false, true);
    call("part_emitter_region", system, 0, 100, 200, 300, 400, 0, 0);
    call("random_set_seed", 5);
    call("part_emitter_burst", system, 0, type, 2);
    const RandomState after = Random_SaveState();

    call("random_set_seed", 5);
    for (const Particle& born : particles()) {
        EXPECT_EQ(born.x, 100 + 100 * between(0, 1));
        EXPECT_EQ(born.y, 300 + 100 * between(0, 1));
        EXPECT_EQ(born.speed, between(1, 2));
        EXPECT_EQ(born.direction, between(0, 360));
        EXPECT_EQ(born.angle, between(10, 20));
        EXPECT_EQ(born.life, to_int(between(50, 90)));
        EXPECT_EQ(Colour_GetRed(born.colour), to_int(between(0, 100)));
        EXPECT_EQ(Colour_GetGreen(born.colour), 7);
        EXPECT_EQ(Colour_GetBlue(born.colour), to_int(between(200, 255)));
        EXPECT_EQ(born.size, between(2, 3));
        EXPECT_EQ(born.image, Random_Int(10000));
        EXPECT_EQ(born.seed, Random_Int(100000));
    }
    EXPECT_EQ(Random_SaveState(), after);
}

TEST_F(Simulation, ARunRepeatsExactly) {
    const auto run = [&] {
        start();
        call("random_set_seed", 9);
        call("part_type_life", type, 5, 30);
        call("part_type_speed", type, 1, 3, -0.05, 0.5);
        call("part_type_direction", type, 0, 360, 2, 10);
        call("part_type_gravity", type, 0.1, 270);
        call("part_type_death", type, -2, type_of_life(8));
        call("part_emitter_region", system, 0, 0, 50, 0, 50, 1, 2);
        call("part_emitter_stream", system, 0, type, 3);
        step(60);
        std::vector<float> places;
        for (const Particle& particle : particles()) places.insert(places.end(), {particle.x, particle.y});
        shut_down();
        return places;
    };
    const std::vector<float> first = run();
    EXPECT_GT(first.size(), 60u);
    EXPECT_EQ(run(), first);
}

TEST_F(Simulation, ColoursOfBirth) {
    start();
    call("part_type_colour_hsv", type, 85, 85, 255, 255, 300, 300);
    create(type);
    call("part_type_colour_mix", type, 0, 0x0000FF);
    Random_Seed(3);
    create(type);
    call("part_particles_create_colour", system, 0, 0, type, 0x123456, 1);
    step();
    Random_Seed(3);
    const uint32_t mixed = round_to_int(255 * Random_Real(1));
    EXPECT_THAT(particles(), ElementsAre(Field(&Particle::colour, 0x00FF00), Field(&Particle::colour, mixed),
                                         Field(&Particle::colour, 0x123456)));
}

TEST_F(Simulation, RegionsAndDistributions) {
    start();
    // The part of a burst over the square from -1 to 1 for which the test holds.
    const auto share = [&](int shape, int distribution, bool (*test)(float x, float y)) {
        call("part_particles_clear", system);
        call("part_emitter_region", system, 0, -1, 1, -1, 1, shape, distribution);
        call("part_emitter_burst", system, 0, type, 4000);
        return std::ranges::count_if(particles(), [&](const Particle& at) { return test(at.x, at.y); }) /
               4000.0;
    };
    const auto in_circle = [](float x, float y) { return std::hypot(x, y) <= 1.0001f; };
    const auto in_diamond = [](float x, float y) { return std::fabs(x) + std::fabs(y) <= 1.0001f; };
    const auto in_middle_third = [](float x, float) { return std::fabs(x) < 1 / 3.0f; };
    EXPECT_NEAR(share(7, 0, in_circle), 0.785, 0.03);
    EXPECT_EQ(share(1, 0, in_circle), 1);
    EXPECT_NEAR(share(1, 0, in_diamond), 0.637, 0.03);
    EXPECT_EQ(share(2, 2, in_diamond), 1);
    EXPECT_EQ(share(3, 0, [](float x, float y) { return x == y; }), 1);
    EXPECT_NEAR(share(0, 1, in_middle_third), 0.685, 0.03);
    EXPECT_NEAR(share(3, 2, in_middle_third), 0.043, 0.02);
    EXPECT_NEAR(share(0, 2, in_middle_third), (0.043 + 0.333) / 2, 0.03);
}

TEST_F(Simulation, AStreamIsBornAfterTheStepAndANegativeNumberIsAChance) {
    start();
    call("part_emitter_stream", system, 0, type_of_life(3), 2);
    step();
    EXPECT_THAT(particles(), ElementsAre(Field(&Particle::age, 0), Field(&Particle::age, 0)));
    step(9);
    EXPECT_EQ(count(), 6);
    EXPECT_EQ(particles().front().age, 2);

    call("part_system_automatic_update", system, false);
    call("part_particles_clear", system);
    step();
    EXPECT_EQ(count(), 0);
    call("part_emitter_stream", system, 0, type_of_life(9999), -4);
    for (int i = 0; i < 1000; ++i) call("part_system_update", system);
    EXPECT_NEAR(count(), 250, 45);
}

TEST_F(Simulation, GravityAddsToTheMotion) {
    start();
    call("part_type_gravity", type, 0.5, 270);
    create(type);
    call("part_type_speed", type, 5, 5, 0, 0);
    call("part_type_direction", type, 90, 90, 0, 0);
    create(type);
    call("part_type_direction", type, -360, -360, 0, 0);
    create(type);
    step(20);
    constexpr float kFallen = 0.5f * 20 * 21 / 2;
    const auto &dropped = particles()[0], &tossed = particles()[1], &thrown = particles()[2];
    EXPECT_NEAR(dropped.direction, 270, 0.001);
    EXPECT_NEAR(dropped.speed, 10, 0.001);
    EXPECT_NEAR(dropped.y, kFallen, 0.001);
    EXPECT_NEAR(tossed.y, kFallen - 100, 0.001);
    EXPECT_NEAR(thrown.x, 100, 0.001);
    EXPECT_NEAR(thrown.y, kFallen, 0.001);
    EXPECT_NEAR(thrown.direction, 296.565, 0.001);
}

TEST_F(Simulation, IncrementsChangeTheValuesAndWigglesOnlyTheMovement) {
    start();
    call("part_type_speed", type, 3, 3, -1, 0);
    call("part_type_direction", type, 0, 0, 90, 0);
    call("part_type_orientation", type, 0, 0, 5, 0, false);
    call("part_type_size", type, 1, 1, -0.3, 0);
    const int wiggling = type_of_life(100);
    call("part_type_speed", wiggling, 2, 2, 0, 1);
    call("part_type_direction", wiggling, 0, 0, 0, 30);
    create(type);
    create(wiggling);
    step(5);
    const auto &slowed = particles()[0], &wiggled = particles()[1];
    EXPECT_NEAR(slowed.x, -1, 1e-5);
    EXPECT_NEAR(slowed.y, -2, 1e-5);
    EXPECT_EQ(std::tuple(slowed.speed, slowed.angle, slowed.size), std::tuple(0, 25, 0));

    const auto swing = [](double quarters) { return 1 - std::fabs(quarters - 2); };
    double x = 0, y = 0;
    for (int age = 1; age <= 5; ++age) {
        const double direction = swing((age + 3 * wiggled.seed) % 24 / 6.0) * std::numbers::pi / 6;
        const double speed = 2 + swing((age + 4 * wiggled.seed) % 20 / 5.0);
        x += std::cos(direction) * speed;
        y -= std::sin(direction) * speed;
    }
    EXPECT_NEAR(wiggled.x, x, 1e-4);
    EXPECT_NEAR(wiggled.y, y, 1e-4);
    EXPECT_EQ(std::pair(wiggled.speed, wiggled.direction), std::pair(2.0f, 0.0f));
}

TEST_F(Simulation, ColourAndAlphaFollowEachParticlesOwnLife) {
    start();
    call("part_type_colour3", type, 0x0000C8, 0x00C800, 0xC80000);
    call("part_type_alpha3", type, 0, 1, 0.5);
    for (const int life : {24, 12, 8, 6}) {
        call("part_type_life", type, life, life);
        create(type);
    }
    const int two_colours = type_of_life(8);
    call("part_type_colour2", two_colours, 0, 0x040404);
    call("part_type_alpha2", two_colours, 1, 0);
    create(two_colours);
    step(6);
    std::vector<std::pair<uint32_t, float>> looks;
    for (const Particle& particle : particles()) looks.emplace_back(particle.colour, particle.alpha);
    using testing::Pair;
    EXPECT_THAT(looks, ElementsAre(Pair(0x006464, 0.5), Pair(0x00C800, 1), Pair(0x646400, 0.75),
                                   Pair(0x030303, 0.25)));
}

TEST_F(Simulation, OffspringJoinEmitterZeroWhereTheirParentWas) {
    start();
    const int trail = type_of_life(50), debris = type_of_life(60);
    call("part_type_life", type, 2, 2);
    call("part_type_speed", type, 10, 10, 0, 0);
    call("part_type_step", type, 1, trail);
    call("part_type_death", type, 2, debris);
    create(type);
    call("part_emitter_burst", system, call("part_emitter_create", system), type, 1);
    step(2);
    EXPECT_TRUE(particles(1).empty());
    // Those of emitter 0 were aged in the step of their birth; those of emitter 1 came too late for that.
    std::vector<std::tuple<int, int, float>> found;
    for (const Particle& particle : particles()) found.emplace_back(particle.type, particle.age, particle.x);
    EXPECT_EQ(found, (decltype(found){{trail, 2, 0},
                                      {trail, 1, 0},
                                      {debris, 1, 10},
                                      {debris, 1, 10},
                                      {debris, 0, 10},
                                      {debris, 0, 10}}));
}

TEST_F(Simulation, CirclesOfSpawningEnd) {
    start();
    const int brief = type_of_life(1), lasting = type_of_life(2), ping = type_of_life(9),
              pong = type_of_life(9);
    call("part_type_death", brief, 3, brief);
    create(brief);
    step();
    EXPECT_EQ(count(), 0);

    call("part_type_death", lasting, 1, lasting);
    create(lasting);
    step(10);
    EXPECT_EQ(count(), 1);

    call("part_particles_clear", system);
    call("part_type_step", ping, 1, pong);
    call("part_type_step", pong, 1, ping);
    create(ping);
    step();
    EXPECT_THAT(particles(), ElementsAre(Field(&Particle::type, ping), Field(&Particle::type, pong),
                                         Field(&Particle::type, ping)));
}

TEST_F(Simulation, ErrorsLeaveTheListWhole) {
    start();
    create(type_of_life(1));
    create(type_of_life(5));
    create(type);
    call("part_type_step", type, -1000, type);
    EXPECT_EQ(error_of([&] { call("part_system_update", system); }),
              "Error: a particle cannot spawn another of the same type");
    EXPECT_THAT(particles(), ElementsAre(Field(&Particle::life, 5), Field(&Particle::life, 100)));

    EXPECT_THAT(error_of([&] { create(type, 0, 0, INT32_MAX); }), HasSubstr("cannot hold more"));
    EXPECT_THAT(error_of([&] { call("part_emitter_burst", system, 0, type, INT32_MAX); }),
                HasSubstr("cannot hold more"));
    EXPECT_EQ(count(), 2);
}

// For the sanitizers. Each argument in turn is hostile, and the others are 0: the system, its emitter, the
// type.
TEST_F(Simulation, NoArgumentBringsTheProcessDown) {
    boot();
    for (const BuiltinFunction& function : BuiltinFunctionTable()) {
        if (!function.name.starts_with("part") && !function.name.starts_with("effect_c")) continue;
        const int arguments = function.argument_count == kAnyCount ? 3 : function.argument_count;
        for (int hostile = 0; hostile < arguments; ++hostile) {
            for (const double value : {-1.0, 2147483647.0, -2147483648.0, 1e300, std::nan("")}) {
                Particles_FreeAll();
                system = id_from("part_system_create");
                create(type_of_life(2));
                std::vector<RValue> values(arguments);
                values[hostile] = value;
                error_of([&] {
                    call_on(&GlobalObject(), function.name, values);
                    call("part_emitter_burst", 0, 0, 0, 1);
                    for (const char* then : {"update", "drawit", "update"})
                        call(format("part_system_%s", then), 0);
                    Run_FlushPendingChanges();
                });
            }
        }
    }
    EXPECT_TRUE(step());
}

}  // namespace
}  // namespace skl::test
