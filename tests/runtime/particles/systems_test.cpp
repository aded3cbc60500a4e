#include "runtime/core/calls/builtin.h"
#include "runtime/world/layers/room_layers.h"
#include "tests/runtime/particles/particle_test.h"
#include "tests/support/scene_test.h"

namespace skl::test {
namespace {

using testing::HasSubstr;

class Systems : public ParticleTest {
public:
    Systems() {
        game.rooms[0].layers = {
            {.name = "Front"}, {.name = "Smoke", .depth = 30}, {.name = "Back", .depth = 70}};
        game.rooms.push_back({.name = "second", .layers = {{.name = "Back", .depth = 5}}});
    }

    // Its name, which a dynamic layer lacks, and its depth.
    static std::string layer_of(int id) {
        const RoomLayer* layer = Layer_FindById(room(), id_from("part_system_get_layer", id));
        return layer ? format("%s@%d", layer->name.c_str(), layer->depth) : "none";
    }
};

TEST_F(Systems, IdsAreUsedAgainAndCounted) {
    start();
    expect_results({{"part_type_create", {}, 1},
                    {"part_type_destroy", {0}, kUndefined},
                    {"part_type_exists", {0}, 0},
                    {"part_type_create", {}, 0},
                    {"part_system_create", {}, 1},
                    {"part_particles_create", {1, 0, 0, 0, 0}, kUndefined},
                    {"part_emitter_exists", {1, 0}, 1},
                    {"part_emitter_create", {1}, 1},
                    {"part_system_destroy", {0}, kUndefined},
                    {"part_system_exists", {0}, 0},
                    {"part_emitter_create", {0}, -1},
                    {"part_particles_count", {0}, 0},
                    {"part_system_create", {0}, -1},
                    {"part_system_create_layer", {"Nowhere"}, -1}});
    call("debug_event", "ResourceCounts");
    EXPECT_THAT(take_console(), HasSubstr("Particle Systems: 1\nParticle Emitters: 2\nParticle Types: 2\n"));

    call("part_emitter_stream", 0, 0, 0, 1);
    call("part_emitter_stream", 1, 2, 0, 1);
    call("part_particles_create", 0, 0, 0, 0, 1);
    call("part_particles_create", 1, 0, 0, 2, 1);
    EXPECT_EQ(take_console(),
              "part_emitter_stream :: particle system does not exist!\n"
              "part_emitter_stream :: specified emitter does not exist\n"
              "part_particles_create :: particle system does not exist!\n"
              "part_particles_create :: particle type does not exist!\n");
}

TEST_F(Systems, ParticlesOutliveTheirEmitterAndTheirType) {
    start();
    call("part_type_speed", type, 1, 1, 0, 0);
    call("part_emitter_stream", system, 0, type, 1);
    step();
    call("part_emitter_destroy", system, 0);
    step(3);
    call("part_type_destroy", type);
    step(3);
    ASSERT_EQ(count(), 1);
    EXPECT_EQ(std::pair(particles()[0].age, particles()[0].x), std::pair(6, 3.0f));
    EXPECT_EQ(call("part_emitter_create", system), RValue(0));
    EXPECT_EQ(count(), 0);
}

TEST_F(Systems, MoveBetweenLayersAndLeaveNoneBehind) {
    start();
    const size_t layers = room().layers.by_id.size();
    call("part_system_depth", system, 10);
    call("part_system_depth", system, 30);
    EXPECT_EQ(layer_of(system), "@0");
    step();
    EXPECT_EQ(layer_of(system), "@30");

    for (const auto& [name, after_clearing] : {std::pair{"Front", "Front@0"}, {"Back", "@0"}}) {
        EXPECT_EQ(call("part_system_layer", system, name), RValue(-1));
        EXPECT_EQ(call("part_system_get_layer", system), RValue(layer(name).id));
        call("part_system_clear", system);
        EXPECT_EQ(layer_of(system), after_clearing);
    }
    EXPECT_EQ(call("part_emitter_exists", system, 0), RValue(0));
    EXPECT_EQ(room().layers.by_id.size(), layers);

    // The pending change dies with its system.
    call("part_system_depth", system, 10);
    call("part_system_destroy", system);
    EXPECT_EQ(id_from("part_system_create_layer", "Smoke"), system);
    step();
    EXPECT_EQ(layer_of(system), "Smoke@30");

    call("layer_set_target_room", 1);
    EXPECT_EQ(layer_of(id_from("part_system_create_layer", "Back")), "@0");
}

TEST_F(Systems, PersistentOnesFollowIntoTheNextRoom) {
    const int o = add_object({.name = "o"});
    int made_late = -1;
    on(o, kEventCleanUp, 0, [&](CInstance&) { made_late = id_from("part_system_create"); });
    start();
    spawn(o);
    create(type);
    call("part_system_depth", system, 8);
    const int on_back = id_from("part_system_create_layer", "Back", true);
    const int on_smoke = id_from("part_system_create_layer", layer("Smoke").id, true);
    const int local = id_from("part_system_create_layer", "Back");
    id_from("part_system_create_layer", "Back");
    go_to(1);
    EXPECT_EQ(count(), 1);
    EXPECT_EQ(layer_of(system), "@8");
    EXPECT_EQ(layer_of(on_back), "Back@5");
    EXPECT_EQ(layer_of(on_smoke), "Smoke@30");
    EXPECT_EQ(made_late, local);
    EXPECT_EQ(layer_of(made_late), "@0");
    EXPECT_EQ(ParticleSystem_CountExisting().count, 4);
}

TEST_F(Systems, NeedDataWithLayers) {
    game.header.major_version = 1;
    game.rooms = {{.name = "plain"}};
    boot();
    EXPECT_EQ(call("part_system_create"), RValue(-1));
    EXPECT_EQ(Builtin_Find("part_system_create_layer"), -1);
}

class Assets : public Systems {
public:
    Assets() {
        game.particle_emitters = {{.name = "drip", .number = 2},
                                  {.name = "pop", .mode = pack::ParticleEmitter::kBurst, .number = 5}};
        game.particle_systems = {{.name = "ps_fountain", .emitters = {0, 1}}};
    }

    static RValue member(const RValue& info, std::string_view name) { return get(*info.object(), name); }
    static RValue emitter_info(int index) {
        return call("array_get", member(call("particle_get_info", 0), "emitters"), index);
    }
};

TEST_F(Assets, EveryFieldComesThroughTheDataFile) {
    game.particle_emitters[0] = {"drip",
                                 pack::ParticleEmitter::kStream,
                                 -3,
                                 2,
                                 1,
                                 10,
                                 20,
                                 4,
                                 6,
                                 7,
                                 8,
                                 9.5f,
                                 false,
                                 true,
                                 false,
                                 {0xFF000001, 0x00000002, 0x00000003},
                                 true,
                                 11.9f,
                                 12,
                                 13,
                                 14,
                                 {15, 16, 17, 18},
                                 {19, 20, 21, 22},
                                 23,
                                 24,
                                 {25, 26, 27, 28},
                                 {29, 30, 31, 32},
                                 true,
                                 {33, 34},
                                 {35, 36}};
    game.particle_systems[0] = {"ps_fountain", {0}, 1, 2, true};
    boot();
    const RValue expected = call("json_parse", R"({
        "name": "ps_fountain", "xorigin": 1, "yorigin": 2, "oldtonew": false, "emitters": [{
        "name": "drip", "mode": 0, "number": -3, "xmin": 8, "xmax": 12, "ymin": 17, "ymax": 23,
        "distribution": 2, "shape": 1, "parttype": {
            "ind": 0, "sprite": 7, "frame": 9, "animate": false, "stretch": true, "random": false, "shape": 8,
            "size_min": 15, "size_max": 16, "size_incr": 17, "size_wiggle": 18, "xscale": 13, "yscale": 14,
            "life_min": 11, "life_max": 12, "death_type": 33, "death_number": 34, "step_type": 35,
            "step_number": 36, "speed_min": 19, "speed_max": 20, "speed_incr": 21, "speed_wiggle": 22,
            "dir_min": 25, "dir_max": 26, "dir_incr": 27, "dir_wiggle": 28, "grav_amount": 23, "grav_dir": 24,
            "ang_min": 29, "ang_max": 30, "ang_inc": 31, "ang_wiggle": 32, "ang_relative": true,
            "color1": 4278190081.0, "color2": 2, "color3": 3, "alpha1": 1, "alpha2": 0, "alpha3": 0,
            "additive": true}}]})");
    EXPECT_EQ(RValue_ToText(call("particle_get_info", 0)), RValue_ToText(expected));
    EXPECT_EQ(call("particle_get_info", 1), kUndefined);

    call("part_type_clear", 0);
    EXPECT_EQ(member(member(emitter_info(0), "parttype"), "life_min"), RValue(100));
    EXPECT_EQ(member(member(emitter_info(0), "parttype"), "additive"), kTrue);
}

TEST_F(Assets, EmittersAreReversedAndBurstOnce) {
    boot();
    system = id_from("part_system_create", 0);
    EXPECT_EQ(particles(0).size(), 5u);
    step(2);
    EXPECT_EQ(particles(0).size(), 5u);
    EXPECT_EQ(particles(1).size(), 4u);
    ParticleSystem_RepeatBursts(system);
    EXPECT_EQ(count(), 14);
    EXPECT_EQ(layer_of(id_from("part_system_create_layer", "Back", false, 0)), "Back@70");
}

TEST_F(Assets, PlacedSystemsEndWithTheirRoomAndWorkAgainAfterARestart) {
    game.rooms[0].layers[1].content = pack::AssetLayer{.particle_systems = {{.asset = 0}, {.asset = 9}}};
    boot();
    system = 0;
    EXPECT_EQ(layer_of(system), "Smoke@30");
    go_to(1);
    EXPECT_EQ(ParticleSystem_CountExisting().count, 0);

    EXPECT_EQ(call("part_type_create"), RValue(2));
    call("part_system_create");
    call("part_type_destroy", 1);
    EXPECT_EQ(member(emitter_info(1), "parttype"), kUndefined);
    call("game_restart");
    step();
    EXPECT_EQ(ParticleSystem_CountExisting().count, 1);
    EXPECT_EQ(ParticleType_CountExisting().count, 2);
    EXPECT_EQ(count(), 5);
}

TEST_F(Assets, APersistentRoomStartsItsPlacedSystemsAnew) {
    game.rooms[0].persistent = true;
    game.rooms[0].layers[1].content = pack::AssetLayer{.particle_systems = {{.asset = 0}}};
    boot();
    go_to(1);
    EXPECT_EQ(ParticleSystem_CountExisting().count, 0);
    go_to(0);
    system = 0;
    EXPECT_EQ(layer_of(system), "Smoke@30");
    EXPECT_EQ(count(), 5);
}

TEST_F(Assets, AnEmitterThatTheFileLacksIsRefused) {
    game.particle_systems[0].emitters = {2};
    EXPECT_THAT([&] { load(); }, testing::ThrowsMessage<StartupError>(HasSubstr("no particle emitter 2")));
}

}  // namespace
}  // namespace skl::test
