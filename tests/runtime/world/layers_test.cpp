#include <random>

#include "runtime/base/numeric.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/pending_changes.h"
#include "tests/support/room_test.h"
#include "tests/support/scene_test.h"

namespace skl::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class Layers : public RoomTest {
public:
    static std::vector<int> depths() {
        std::vector<int> all;
        for (const RoomLayer& each : room().layers.list) all.push_back(each.depth);
        return all;
    }

    // Null for the other kinds of element.
    static InstanceVector instances_on(const RoomLayer& on) {
        InstanceVector all;
        for (const LayerElement& element : on.elements) all.push_back(element.BoundInstance());
        return all;
    }

    static RoomLayer& layer_of(const CInstance& instance) {
        return *Layer_FindById(room(), instance.i_layer);
    }

    static void set_depth(CInstance& instance, float depth) {
        instance.SetDepth(depth);
        Run_FlushPendingChanges();
    }

    const int thing = add_object({.name = "thing"});
};

TEST_F(Layers, EqualDepthsKeepTheirOrderUntilOneMoves) {
    boot();
    const RValue a = call("layer_create", 10), b = call("layer_create", 10),
                 c = call("layer_create", 20, "Far");
    EXPECT_EQ(call("layer_get_all"), array_of(a, b, c));
    EXPECT_EQ(call("layer_get_name", a), RValue(format("_layer_%x", RValue_ToInt32(a))));
    call("layer_depth", "FAR", 10);
    EXPECT_EQ(call("layer_get_all"), array_of(c, a, b));
    call("layer_depth", a, 0);
    call("layer_depth", a, 10);
    EXPECT_EQ(call("layer_get_id_at_depth", 10), array_of(c, b, a));

    spawn(thing, 5);
    EXPECT_EQ(call("layer_get_id_at_depth", 5), array_of(-1));
}

TEST_F(Layers, ADepthChangeMovesTheInstanceOrItsOwnLayer) {
    game.rooms[0].layers = {{.name = "Near"}, {.name = "Far", .depth = 200}};
    boot();
    CInstance& mover = spawn(thing, 100);
    const int own_layer = mover.i_layer;
    EXPECT_THAT(depths(), ElementsAre(0, 100, 200));

    set_depth(mover, 110.5f);
    EXPECT_EQ(mover.i_layer, own_layer);
    EXPECT_EQ(mover.i_depth, 110.5f);

    set_depth(mover, -5.9f);
    EXPECT_EQ(mover.i_depth, -5);
    EXPECT_THAT(depths(), ElementsAre(-5, 0, 200));
    EXPECT_EQ(Layer_FindById(room(), own_layer), nullptr);

    CInstance& neighbour = spawn(thing, -10);
    set_depth(mover, -10);
    EXPECT_THAT(instances_on(layer_of(neighbour)), ElementsAre(&mover, &neighbour));
    EXPECT_EQ(mover.i_layer, neighbour.i_layer);

    Instance_DestroyTargets(thing);
    step();
    EXPECT_THAT(depths(), ElementsAre(0, 200));
}

TEST_F(Layers, RandomChangesKeepEveryInstanceOnALayerOfItsDepth) {
    game.rooms[0].layers = {{.name = "Fixed", .depth = 20}};
    boot();
    std::mt19937 random(7);
    InstanceVector all;
    for (int i = 0; i < 30; ++i) all.push_back(&spawn(thing, i));
    for (int round = 0; round < 2000; ++round) {
        CInstance& instance = *all[random() % all.size()];
        if (random() % 4 == 0) instance.IsAlive() ? instance.Deactivate() : instance.Activate();
        set_depth(instance, static_cast<float>(random() % 50));

        const std::vector<int> order = depths();
        ASSERT_TRUE(std::is_sorted(order.begin(), order.end()));
        ASSERT_LE(std::count(order.begin(), order.end(), to_int(instance.i_depth)),
                  instance.i_depth == 20 ? 2 : 1);
        ASSERT_EQ(layer_of(instance).depth, instance.i_depth);
        const InstanceVector neighbours = instances_on(layer_of(instance));
        ASSERT_TRUE(
            std::is_partitioned(neighbours.begin(), neighbours.end(), std::mem_fn(&CInstance::IsAlive)));
        ASSERT_EQ(room().layers.element_by_id.size(), all.size());
    }
}

TEST_F(Layers, ElementsKeepTheOrderAndTheIdsOfTheData) {
    game.rooms[0].layers = {
        {.name = "Props",
         .content = pack::AssetLayer{.tiles = {{.x = 1}, {.x = 2}}, .sprites = {{"Lamp", 0, 3}}}},
        {.name = "Unused", .content = pack::TilemapLayer{}}};
    boot();
    EXPECT_EQ(call("layer_get_all_elements", "Props"), array_of(0, 1, 2));
    expect_results({{"layer_tile_get_x", {1}, 2},
                    {"layer_sprite_get_id", {"props", "LAMP"}, 2},
                    {"layer_get_element_type", {2}, 4},
                    {"layer_get_all_elements", {"Unused"}, array_of()}});

    CInstance& front = *Command_InstanceCreateLayer(thing, 0, 0, "Props");
    CInstance& asleep = *Command_InstanceCreateLayer(thing, 0, 0, "Props");
    asleep.Deactivate();
    Run_FlushPendingChanges();
    call("layer_sprite_create", "Props", 0, 0, -1);
    EXPECT_THAT(instances_on(layer("Props")),
                ElementsAre(&front, nullptr, nullptr, nullptr, nullptr, &asleep));
}

TEST_F(Layers, InstancesThatSleepTogetherKeepTheirOrder) {
    game.rooms[0].layers = {{.name = "Props"}};
    for (const int id : {100001, 100002, 100003})
        game.rooms[0].instances.push_back({.object = thing, .layer = "Props", .id = id});
    game.rooms[0].persistent = true;
    game.rooms.push_back({.name = "second"});
    boot();
    for (int i = 0; i < 3; ++i) Command_InstanceCreateLayer(thing, 0, 0, "Props");
    const InstanceVector before = instances_on(layer("Props"));
    const auto sleep_and_wake = [&](auto meanwhile) {
        call("instance_deactivate_all", false);
        Run_FlushPendingChanges();
        meanwhile();
        call("instance_activate_all");
        Run_FlushPendingChanges();
        return instances_on(layer("Props"));
    };
    EXPECT_EQ(sleep_and_wake([] {}), before);
    EXPECT_EQ(sleep_and_wake([&] {
                  go_to(1);
                  go_to(0);
              }),
              before);
}

TEST_F(Layers, ElementsTakeTheirRecordsValues) {
    constexpr uint32_t kTint = 0x33112233;
    const pack::PlacedAssetRecord placed{.name = "placed",
                                         .asset = 9,
                                         .x = 10,
                                         .y = 11,
                                         .xscale = 12,
                                         .yscale = 13,
                                         .colour = kTint,
                                         .speed = 14,
                                         .speed_type = 1,
                                         .frame = 15,
                                         .angle = 16};
    game.rooms[0].layers = {{.name = "Sky",
                             .content = pack::BackgroundLayer{.sprite = 1,
                                                              .vtiled = true,
                                                              .stretch = true,
                                                              .colour = kTint,
                                                              .frame = 2,
                                                              .speed = 3,
                                                              .speed_type = 1}},
                            {.name = "Props",
                             .content = pack::AssetLayer{.tiles = {{1, 2, 3, 4, 5, 6, 7, 0, 0, 8, 9, kTint}},
                                                         .sprites = {placed},
                                                         .sequences = {placed},
                                                         .particle_systems = {placed}}}};
    load();
    call("layer_set_target_room", 0);
    const auto read = [](const std::string& family, int element, std::initializer_list<const char*> fields) {
        std::vector<RValue> values;
        for (const char* field : fields) values.push_back(call("layer_" + family + "_get_" + field, element));
        return RValue_MakeArray(values);
    };
    EXPECT_EQ(read("background", 0, {"sprite", "htiled", "vtiled", "stretch", "blend", "index", "speed"}),
              array_of(1, 0, 1, 1, 0x112233, 2, 3));
    EXPECT_EQ(read("tile", 1, {"sprite", "x", "y", "xscale", "yscale", "blend", "region"}),
              array_of(1, 2, 3, 8, 9, 0x112233, array_of(4, 5, 6, 7)));
    EXPECT_EQ(read("sprite", 2, {"sprite", "x", "y", "xscale", "yscale", "blend", "speed", "index", "angle"}),
              array_of(9, 10, 11, 12, 13, 0x112233, 14, 15, 16));
    EXPECT_EQ(read("sequence", 3, {"x", "y", "xscale", "yscale", "angle"}), array_of(10, 11, 12, 13, 16));
    const auto& sequence = *Layer_FindElement<SequenceElement>(3);
    EXPECT_THAT((std::vector{sequence.speedScale, sequence.headPos, sequence.alpha}),
                ElementsAre(14, 15, 0.2f));
    const auto& particles = *Layer_FindElement<ParticleSystemElement>(4);
    EXPECT_THAT((std::vector{particles.x, particles.yscale, particles.angle, particles.alpha}),
                ElementsAre(10, 13, 16, 0.2f));
}

TEST_F(Layers, EffectPropertiesAreGroupedIntoParameters) {
    using Kind = pack::EffectPropertyRecord::Kind;
    game.rooms[0].layers = {{.name = "Haze",
                             .content = pack::EffectLayer{},
                             .effect = "haze",
                             .effect_properties = {{Kind::Number, "size", "1"},
                                                   {Kind::Number, "size", "2.5"},
                                                   {Kind::Text, "noise", "noise.png"},
                                                   {Kind::Colour, "tint", "#FF0000FF"},
                                                   {Kind::Text, "mask", "spr_mask"}}}};
    load();
    const LayerEffectInfo& info = *Room_Get(0)->layers.list.head()->effectInfo;
    EXPECT_FALSE(info.affectsSingleLayerOnly);
    ASSERT_EQ(info.parameters.size(), 3u);
    EXPECT_THAT(std::get<0>(info.parameters[0].values), ElementsAre(1, 2.5));
    EXPECT_THAT(std::get<0>(info.parameters[1].values), ElementsAre(1, 0, 0, 1));
    EXPECT_THAT(std::get<1>(info.parameters[2].values), ElementsAre("spr_mask"));
}

TEST_F(Layers, DestroyEventsMayDeleteTheLayerThatIsBeingEmptied) {
    on(thing, kEventDestroy, 0, [&](CInstance&) {
        log.push_back("destroyed");
        call("layer_destroy", "Doomed");
    });
    boot();
    for (const char* function : {"layer_destroy", "layer_destroy_instances"}) {
        call("layer_create", 0, "Doomed");
        for (int i = 0; i < 3; ++i) Command_InstanceCreateLayer(thing, 0, 0, "Doomed");
        call(function, "Doomed");
        EXPECT_EQ(take_log().size(), 3u) << function;
        EXPECT_EQ(call("layer_exists", "Doomed"), RValue(0));
    }
}

TEST_F(Layers, WhatDestroyEventsMakeOnALayerGoesToo) {
    const int crate = add_object({.name = "crate"});
    on(crate, kEventDestroy, 0, [&](CInstance&) { Command_InstanceCreateLayer(thing, 0, 0, "Doomed"); });
    boot();
    for (const char* function : {"layer_destroy_instances", "layer_destroy"}) {
        call("layer_create", 30, "Doomed");
        Command_InstanceCreateLayer(crate, 0, 0, "Doomed");
        call(function, "Doomed");
        step();
        EXPECT_TRUE(room().active.empty()) << function;
    }
}

TEST_F(Layers, DestroyEventsThatMakeTheirLikeLeaveTheLast) {
    on(thing, kEventDestroy, 0, [&](CInstance&) { Command_InstanceCreateLayer(thing, 0, 0, "Doomed"); });
    boot();
    for (const char* function : {"layer_destroy_instances", "layer_destroy"}) {
        call("layer_create", 30, "Doomed");
        const CInstance* old = Command_InstanceCreateLayer(thing, 0, 0, "Doomed");
        call(function, "Doomed");
        step();
        ASSERT_EQ(room().active.size(), 1) << function;
        CInstance& made = *room().active.front();
        EXPECT_NE(&made, old);
        EXPECT_THAT(instances_on(layer_of(made)), ElementsAre(&made)) << function;
        made.DestroyWithoutEvent();
        step();
    }
}

TEST_F(Layers, SleepingInstancesAreDestroyedWithTheirLayer) {
    log_named_event(thing, kEventDestroy, 0, "destroy");
    boot();
    for (const char* function : {"layer_destroy", "layer_destroy_instances"}) {
        call("layer_create", 0, "Doomed");
        Command_InstanceCreateLayer(thing, 0, 0, "Doomed");
        Command_InstanceCreateLayer(thing, 0, 0, "Doomed")->Deactivate();
        step();
        call(function, "Doomed");
        step();
        EXPECT_EQ(take_log().size(), 2u) << function;
        EXPECT_TRUE(room().active.empty() && room().inactive.empty()) << function;
    }
}

TEST_F(Layers, InstancesMoveAndSleepByLayer) {
    game.rooms[0].layers = {{.name = "Crowd", .depth = 30}};
    boot();
    CInstance& first = spawn(thing);
    CInstance& second = spawn(thing, 1);
    call("layer_add_instance", first.i_layer, first.i_id);
    EXPECT_THAT(instances_on(layer_of(first)), ElementsAre(&first));

    call("layer_add_instance", "Crowd", first.i_id);
    set(second, "layer", first.i_layer);
    EXPECT_THAT(depths(), ElementsAre(30));
    call("layer_depth", "Crowd", 40);
    EXPECT_EQ(array_of(get(first, "depth"), get(second, "depth")), array_of(40, 40));
    expect_results({{"layer_has_instance", {"Crowd", thing}, kTrue},
                    {"layer_has_instance", {"Crowd", second.i_id}, kTrue},
                    {"layer_has_instance", {"Crowd", 99999}, kFalse}});

    // The one at the head is asleep already, but has not moved yet.
    second.Deactivate();
    call("instance_deactivate_layer", "Crowd");
    step();
    EXPECT_EQ(room().inactive.size(), 2);
    call("instance_activate_layer", "Crowd");
    step();
    EXPECT_EQ(room().active.size(), 2);
}

TEST_F(Layers, AddingAnInstanceToItsOwnLayerPutsItInFront) {
    game.rooms[0].layers = {{.name = "Cast", .depth = 30}};
    boot();
    CInstance& first = *Command_InstanceCreateLayer(thing, 0, 0, "Cast");
    CInstance& second = *Command_InstanceCreateLayer(thing, 0, 0, "Cast");
    set(first, "depth", -5);
    call("layer_add_instance", "Cast", first.i_id);
    step();
    EXPECT_EQ(first.i_depth, 30);
    EXPECT_THAT(instances_on(layer("Cast")), ElementsAre(&first, &second));
}

TEST_F(Layers, AnInstanceThatHasLeftTheRoomStaysOffItsLayers) {
    boot();
    CInstance& gone = spawn(thing);
    const Rooted kept(&gone);
    const int layer = RValue_ToInt32(call("layer_create", 0));
    call("instance_destroy", gone.i_id);
    step();
    set(gone, "layer", layer);
    EXPECT_EQ(call("layer_get_all_elements", layer), array_of());
}

TEST_F(Layers, ATargetRoomChangesOnlyLaterEntries) {
    game.rooms[0].instances = {{.object = thing, .id = 100001}};
    boot();
    call("layer_set_target_room", 0);
    call("layer_create", 44, "Added");
    call("layer_add_instance", "Added", 100001);
    call("layer_create", 45, "Scrap");
    call("layer_add_instance", "Scrap", spawn(thing).i_id);
    call("layer_destroy", "Scrap");
    call("layer_reset_target_room");
    EXPECT_EQ(Instance_Count(thing), 2);
    EXPECT_EQ(call("layer_exists", "Added"), RValue(0));

    go_to(0);
    EXPECT_EQ(Instance_FindById(100001)->i_depth, 44);
}

TEST_F(Layers, ElementsScrollAndAnimateOnceAStep) {
    game.sprites = {{.name = "four", .frames = {-1, -1, -1, -1}, .speed = 30, .speed_per_game_frame = false}};
    game.tilesets = {{.name = "water", .frames_per_tile = 2, .frame_time_us = 25000},
                     {.name = "broken", .frame_time_us = 0}};
    game.rooms[0].layers = {
        {.name = "A",
         .content = pack::BackgroundLayer{.sprite = 0, .frame = 3.5, .speed = 15},
         .hspeed = 1.5,
         .vspeed = -2},
        {.name = "B", .content = pack::AssetLayer{.sprites = {{.asset = 0, .speed = -1}}}},
        {.name = "C", .content = pack::TilemapLayer{0, 1, 1, {0}}},
        {.name = "D", .content = pack::TilemapLayer{1, 1, 1, {0}}}};
    boot();
    step(4);
    expect_results({{"layer_get_x", {"A"}, 6},
                    {"layer_get_y", {"A"}, -8},
                    {"layer_background_get_index", {call("layer_background_get_id", "A")}, 0.5},
                    {"layer_sprite_get_index", {1}, 2},
                    {"tilemap_get_frame", {3}, 0}});
    EXPECT_NEAR(call("tilemap_get_frame", 2).real(), 2.0 / 3, 1e-5);
}

TEST_F(Layers, ElementFieldsHaveTheirOwnAnswersForMisses) {
    game.sprites = {{.name = "four", .frames = {-1, -1, -1, -1}}};
    game.rooms[0].layers = {{.name = "A"}, {.name = "B"}};
    boot();
    const RValue back = call("layer_background_create", "a", 0);
    const RValue sprite = call("layer_sprite_create", "A", 1, 2, 0);
    const RValue tile = call("layer_tile_create", "A", 1, 2, 0, 3, 4, 5, 6);
    const RValue map = call("layer_tilemap_create", "A", 0, 0, 0, 1, 1);
    expect_results({{"layer_background_get_id", {"A"}, -1},  // only the one from the data
                    {"layer_tilemap_get_id", {"A"}, -1},
                    {"layer_tilemap_exists", {"A", map}, 1},
                    {"layer_background_index", {back, -1}, -1},
                    {"layer_background_get_index", {back}, 3},
                    {"layer_background_blend", {back, -1}, -1},
                    {"layer_background_get_blend", {back}, 4294967295.0},
                    {"layer_background_get_visible", {sprite}, 1},
                    {"layer_background_get_alpha", {sprite}, 0},
                    {"layer_sprite_index", {sprite, 7}, 0},
                    {"layer_sprite_get_index", {sprite}, 7},
                    {"layer_sprite_exists", {"B", sprite}, 0},
                    {"layer_element_move", {sprite, layer("B").id}, -1},
                    {"layer_sprite_exists", {"B", sprite}, 1},
                    {"layer_tile_exists", {sprite}, 1},
                    {"layer_tile_exists", {"B", sprite}, 0},
                    {"layer_tile_get_region", {tile}, array_of(3, 4, 5, 6)},
                    {"layer_tile_region", {tile, 7, 8, 9, 10}, -1},
                    {"layer_tile_get_region", {tile}, array_of(7, 8, 9, 10)},
                    {"layer_tile_visible", {tile, -1}, -1},
                    {"layer_tile_get_visible", {tile}, 1},
                    {"layer_tilemap_destroy", {tile}, -1},
                    {"layer_tile_get_region", {tile}, -1},
                    {"layer_tile_create", {"none", 0, 0, 0, 0, 0, 0, 0}, -1}});
    EXPECT_THAT(take_console(), HasSubstr("layer_tile_create() - could not find specified layer"));
    expect_errors({{"layer_x", {1}, "layer_x() - wrong number of arguments"},
                   {"layer_tile_alpha", {}, "\"layer_tile_alpha\"() - wrong number of arguments"},
                   {"layer_script_end", {"A", "text"}, "layer_script_end :: invalid script reference"},
                   {"layer_background_create",
                    {"none", 0},
                    "layer_background_create() - could not find specified layer in current room"}});
}

TEST_F(Layers, EachFieldIsSetAndReadByItsOwnCalls) {
    boot();
    const RValue place = call("layer_create", 30, "Place");
    const RValue script = *Rooted(method([](const Args&) { return RValue(); }));
    expect_results({{"layer_get_id", {"PLACE"}, place},
                    {"layer_get_depth", {place}, 30},
                    {"layer_x", {place, 1}, -1},
                    {"layer_y", {place, 2}, -1},
                    {"layer_hspeed", {place, 3}, -1},
                    {"layer_vspeed", {place, 4}, -1},
                    {"layer_shader", {place, 5}, -1},
                    {"layer_script_begin", {place, script}, -1},
                    {"layer_script_end", {place, 6}, -1},
                    {"layer_get_x", {place}, 1},
                    {"layer_get_y", {place}, 2},
                    {"layer_get_hspeed", {place}, 3},
                    {"layer_get_vspeed", {place}, 4},
                    {"layer_get_shader", {place}, 5},
                    {"layer_get_script_begin", {place}, script},
                    {"layer_get_script_end", {place}, 6},
                    {"layer_get_visible", {place}, 1},
                    {"layer_set_visible", {place, false}, -1},
                    {"layer_get_visible", {place}, 0},
                    {"layer_get_target_room", {}, -1},
                    {"layer_is_draw_depth_forced", {}, 0},
                    {"layer_force_draw_depth", {true, 20000}, kUndefined},
                    {"layer_is_draw_depth_forced", {}, 1},
                    {"layer_get_forced_depth", {}, 16000},
                    {"layer_force_draw_depth", {false, 0}, kUndefined}});

    CInstance& instance = spawn(thing, 50);
    const RValue element = call("layer_get_all_elements", instance.i_layer).array()->items.at(0);
    expect_results({{"layer_get_element_layer", {element}, instance.i_layer},
                    {"layer_instance_get_instance", {element}, RValue::ref(instance.i_id)},
                    {"layer_instance_get_instance", {-1}, -4},
                    {"layer_element_move", {element, place}, -1}});
    EXPECT_EQ(get(instance, "layer"), place);
}

TEST_F(Layers, EachFieldOfAnElementIsSetAndReadByItsOwnCalls) {
    game.rooms[0].layers = {{.name = "Props"}};
    boot();
    const struct {
        std::string family;
        RValue element;
        std::vector<const char*> numbers;
        std::vector<const char*> switches;
    } kinds[] = {
        {"layer_background_",
         call("layer_background_create", "Props", 90),
         {"xscale", "yscale", "blend", "alpha", "speed"},
         {"visible", "htiled", "vtiled", "stretch"}},
        {"layer_sprite_",
         call("layer_sprite_create", "Props", 70, 80, 90),
         {"x", "y", "xscale", "yscale", "angle", "blend", "alpha", "speed"},
         {}},
        {"layer_tile_",
         call("layer_tile_create", "Props", 70, 80, 90, 0, 0, 0, 0),
         {"x", "y", "xscale", "yscale", "blend", "alpha"},
         {"visible"}},
    };
    for (const auto& [family, element, numbers, switches] : kinds) {
        SCOPED_TRACE(family);
        const auto get = [&](const std::string& name) { return call(family + "get_" + name, element); };
        EXPECT_EQ(get("sprite"), 90);
        if (numbers[0] == std::string("x")) {
            EXPECT_EQ(array_of(get("x"), get("y")), array_of(70, 80));
        }
        call(family + "change", element, 91);
        EXPECT_EQ(get("sprite"), 91);

        for (size_t i = 0; i < numbers.size(); ++i) call(family + numbers[i], element, i + 2);
        for (size_t i = 0; i < numbers.size(); ++i) EXPECT_EQ(get(numbers[i]), i + 2) << numbers[i];
        for (const char* chosen : switches) {
            for (const char* each : switches) call(family + each, element, each == chosen);
            for (const char* each : switches) EXPECT_EQ(get(each), each == chosen) << chosen << ' ' << each;
        }
        EXPECT_EQ(call(family + "exists", "Props", element), 1);
        call(family + "destroy", element);
        EXPECT_EQ(call(family + "exists", "Props", element), 0);
    }
    const RValue background = call("layer_background_create", "Props", 0);
    call("layer_background_sprite", background, 92);
    EXPECT_EQ(call("layer_background_get_sprite", background), 92);
}

TEST_F(Layers, EachFieldOfATilemapIsSetAndReadByItsOwnCalls) {
    game.tilesets = {{.name = "other"},
                     {.name = "tiles", .tile_width = 8, .tile_height = 32, .tile_count = 8}};
    game.rooms[0].layers = {{.name = "Map", .content = pack::TilemapLayer{0, 1, 1, {0}}}};
    boot();
    constexpr double kTurned = 0x40000005, kMirrored = 0x10000005;
    const RValue map = call("layer_tilemap_create", "Map", 1, 2, 1, 3, 4);
    expect_results({{"layer_tilemap_get_id", {"Map"}, 0},
                    {"layer_tilemap_exists", {"Map", map}, 1},
                    {"tilemap_get_x", {map}, 1},
                    {"tilemap_get_y", {map}, 2},
                    {"tilemap_get_tileset", {map}, 1},
                    {"tilemap_get_width", {map}, 3},
                    {"tilemap_get_height", {map}, 4},
                    {"tilemap_get_tile_width", {map}, 8},
                    {"tilemap_get_tile_height", {map}, 32},
                    {"tilemap_x", {map, 5}, -1},
                    {"tilemap_y", {map, 6}, -1},
                    {"tilemap_tileset", {map, 0}, -1},
                    {"tilemap_set_height", {map, 7}, -1},
                    {"tilemap_set_mask", {map, 8}, -1},
                    {"tilemap_get_x", {map}, 5},
                    {"tilemap_get_y", {map}, 6},
                    {"tilemap_get_tileset", {map}, 0},
                    {"tilemap_get_width", {map}, 3},
                    {"tilemap_get_height", {map}, 7},
                    {"tilemap_get_mask", {map}, 8},
                    {"tilemap_clear", {map, 9}, -1},
                    {"tilemap_get", {map, 2, 6}, 9},
                    {"tilemap_get_global_mask", {}, 0x7FFFFFFF},
                    {"tilemap_set_global_mask", {0xFFFFFFFFu}, -1},
                    {"tilemap_get_global_mask", {}, 4294967295.0},
                    {"tile_set_rotate", {5, true}, kTurned},
                    {"tile_get_rotate", {kTurned}, 1},
                    {"tile_get_mirror", {kTurned}, 0},
                    {"tile_get_mirror", {kMirrored}, 1},
                    {"tile_get_rotate", {kMirrored}, 0},
                    {"tile_get_index", {kMirrored}, 5},
                    {"tile_set_index", {kMirrored, 7}, kMirrored + 2},
                    {"tile_set_empty", {kMirrored}, 0x10000000},
                    {"layer_tilemap_destroy", {map}, -1},
                    {"layer_tilemap_exists", {"Map", map}, 0}});
}

TEST_F(Layers, TilemapCellsAreFoundByPixelAndChecked) {
    game.tilesets = {{.name = "tiles", .tile_count = 8}};
    game.rooms[0].layers = {{.name = "Map", .x = 32}};
    boot();
    const RValue map = call("layer_tilemap_create", "Map", 0, 0, 0, 10, 10);
    const RValue empty = call("layer_tilemap_create", "Map", 0, 0, 0, 0, 0);
    expect_results({{"tilemap_get_cell_x_at_pixel", {map, 47.9, 8}, 0},
                    {"tilemap_get_cell_x_at_pixel", {map, 191.9, 8}, 9},
                    {"tilemap_get_cell_x_at_pixel", {map, 192, 8}, -1},
                    {"tilemap_get_cell_y_at_pixel", {map, 40, NAN}, -1},
                    {"tilemap_set_at_pixel", {map, 1, NAN, 0}, kFalse},
                    {"tilemap_set_at_pixel", {map, 0xC0000001u, 33, 17}, kTrue},
                    {"tilemap_set", {map, 8, 0, 0}, kFalse},
                    {"tilemap_set", {map, 1, 10, 0}, kFalse},
                    {"tilemap_set", {empty, 1, 0, 0}, kFalse},
                    {"tilemap_set_mask", {map, 7}, -1},
                    {"tilemap_set", {map, 8, 0, 0}, kTrue},
                    {"tilemap_set_width", {map, 0}, -1},
                    {"tilemap_set_width", {map, 3}, -1},
                    {"tilemap_get", {map, 0, 1}, 3221225473.0},
                    {"tilemap_get_at_pixel", {map, 50, 17}, 0},
                    {"tilemap_get", {map, 3, 0}, -1},
                    {"tile_set_mirror", {-1, 0}, -268435457},
                    {"tile_set_flip", {0, 0.5}, 0},
                    {"tile_get_empty", {0x10000000}, 1}});
    expect_errors({{"tilemap_get", {empty, 0, 0}, "tilemap_get() - tilemap element corrupted"},
                   {"tile_get_flip", {}, "tilemap_tile_get_flip() - wrong number of arguments"},
                   {"layer_tilemap_create", {"Map", 0, 0, 0, -1, 1}, "a tilemap cannot have -1 by 1 cells"},
                   {"tilemap_set_width", {map, 2e9}, "a tilemap cannot have 2000000000 by 10 cells"}});
}

TEST_F(Layers, TilesetInfoListsOnlyAnimatedTiles) {
    game.tilesets = {{.name = "water", .tile_count = 2, .frames_per_tile = 2, .frames = {0, 0, 1, 5}}};
    load();
    ZVObjectBase& info = *call("tileset_get_info", 0).object();
    EXPECT_EQ(info.GetMember("frame_length_ms"), RValue(100));
    EXPECT_EQ(info.GetMember("frames").object()->GetMember("1"), array_of(1, 5));
    EXPECT_FALSE(info.GetMember("frames").object()->HasMember("0"));
    expect_results({{"tileset_get_info", {1}, kUndefined}, {"tileset_get_name", {0}, "water"}});
}

}  // namespace
}  // namespace skl::test
