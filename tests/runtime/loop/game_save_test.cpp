#include "runtime/loop/game_save.h"

#include "runtime/core/values/variables.h"
#include "runtime/input/virtual_keys.h"
#include "runtime/particles/system.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "runtime/world/cameras/camera.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/rooms/game_control.h"
#include "tests/support/room_test.h"
#include "tests/support/sample_game.h"

namespace skl::test {
namespace {

using testing::HasSubstr;

// Room 0 is persistent and holds two walkers; room 1 is empty.
class GameSave : public EngineTest {
public:
    static constexpr int kFirst = 100001;
    static constexpr int kSecond = 100002;

    GameSave() {
        const int whoami =
            define("skl_Script_whoami", [](auto* self, auto*, const Args&) { return self; }).script_id();
        define("walker_create", [whoami](ZVObjectBase* self, auto*, const Args&) {
            self->SetMember("steps", 0);
            self->SetMember("whoami", Method_Create(whoami, self));
            Variable_WriteSlot(*self, builtin_variable_id("hspeed"), 2);
            return 0;
        });
        define("walker_step", [](ZVObjectBase* self, auto*, const Args&) {
            self->SetMember("steps", self->GetMember("steps").real() + 1);
            return 0;
        });
        game.objects.push_back(pack::ObjectRecord{
            .name = "walker",
            .events = {{kEventCreate, 0, "walker_create"}, {kEventStep, 0, "walker_step"}}});
        game.rooms = {{.name = "field",
                       .instances = {{.object = 0, .layer = "things", .id = kFirst},
                                     {.object = 0, .x = 50, .id = kSecond}},
                       .layers = {{.name = "things"}},
                       .persistent = true},
                      {.name = "empty"}};
        boot();
    }

    static RValue variable(int id, const char* name) { return Instance_FindById(id)->GetMember(name); }

    std::string saved() {
        EXPECT_TRUE(SaveGame_Save("slot"));
        return save_folder.read("slot");
    }

    bool load_bytes(const std::string& bytes) {
        save_folder.write("slot", bytes);
        call("game_load", "slot");
        return SaveGame_PerformQueuedLoad();
    }
};

TEST_F(GameSave, LoadsBackToTheSameStateInAFreshEngine) {
    // As many ids are given out here as in the engine that loads.
    call("instance_destroy", call("instance_create_depth", 0, 0, 0, 0));
    step(3);
    g_World.globals.health = 12.3456789;
    g_World.globals.caption_score = "Points";
    GlobalObject().SetMember("second", variable(kSecond, "whoami"));
    VirtualKey_Add(1, 2, 30, 40, 'A');
    const std::string bytes = saved();
    step(4);
    const std::string later = saved();

    shut_down();
    boot();
    call("instance_create_depth", 0, 0, 0, 0);
    GlobalObject().SetMember("stray", 1);
    ASSERT_TRUE(load_bytes(bytes));
    GC_CollectAll();
    EXPECT_EQ(saved(), bytes);
    EXPECT_EQ(variable(kSecond, "x"), 56);
    EXPECT_EQ(g_World.globals.health, 12.3456789);
    EXPECT_EQ(VirtualKey_Table()[0].key, 'A');
    EXPECT_EQ(call("instance_number", 0), 2);
    EXPECT_EQ(VM_InvokeMethodValue(nullptr, nullptr, GlobalObject().GetMember("second")).object(),
              Instance_FindById(kSecond));
    step(4);
    EXPECT_EQ(saved(), later);
}

TEST_F(GameSave, WhatLiesOnTheLayersKeepsItsOrderAndItsIds) {
    shut_down();
    game.rooms[0].instances.push_back({.object = 0, .layer = "things"});
    game.rooms[0].layers = {{.name = "things"},
                            {.name = "map", .content = pack::TilemapLayer{0, 2, 1, {3, 4}}},
                            {.name = "sky", .content = pack::BackgroundLayer{}},
                            {.name = "props",
                             .content = pack::AssetLayer{.tiles = {{.x = 5}, {.x = 6}},
                                                         .sprites = {{"lamp", 0, 7}, {"post", 0, 8}}}}};
    boot();
    const RValue map = call("layer_tilemap_get_id", "map"), sky = call("layer_background_get_id", "sky");
    const RValue post = call("layer_sprite_get_id", "props", "post");
    const RValue tile = call("layer_get_all_elements", "props").array()->items[0];
    call("layer_tilemap_create", "map", 0, 0, 0, 1, 1);
    call("layer_background_create", "sky", 9);
    call("layer_sprite_create", "props", 0, 0, 0);
    call("tilemap_set", map, 6, 0, 0);
    call("layer_element_move", tile, call("layer_get_id", "sky"));
    call("layer_element_move", tile, call("layer_get_id", "props"));
    const RValue tile_x = call("layer_tile_get_x", tile);
    const auto elements = [] {
        std::vector<RValue> ids;
        for (const char* layer : {"things", "map", "sky", "props"})
            std::ranges::copy(call("layer_get_all_elements", layer).array()->items, std::back_inserter(ids));
        return ids;
    };
    const std::vector<RValue> before = elements();
    const std::string bytes = saved();

    for (const bool fresh_engine : {false, true}) {
        if (fresh_engine) {
            shut_down();
            boot();
        }
        ASSERT_TRUE(load_bytes(bytes));
        EXPECT_EQ(call("tilemap_get", map, 0, 0), 6);
        EXPECT_EQ(call("layer_background_get_sprite", sky), -1);
        EXPECT_EQ(call("layer_sprite_get_x", post), 8);
        EXPECT_EQ(call("layer_sprite_get_id", "props", "post"), post);
        EXPECT_EQ(call("layer_tile_get_x", tile), tile_x);
        EXPECT_EQ(call("layer_tilemap_get_id", "map"), map);
        EXPECT_EQ(elements(), before);
        EXPECT_EQ(saved(), bytes);
    }
}

TEST_F(GameSave, KeepsPersistentRoomsThatWereLeft) {
    step(2);
    call("room_goto", 1);
    step();
    const std::string bytes = saved();
    const auto steps_after_returning = [&] {
        call("room_goto", 0);
        step(3);
        return variable(kFirst, "steps");
    };
    const RValue expected = steps_after_returning();
    ASSERT_TRUE(load_bytes(bytes));
    EXPECT_EQ(g_World.room_index, 1);
    EXPECT_EQ(call("instance_number", 0), 0);
    EXPECT_EQ(steps_after_returning(), expected);
}

TEST_F(GameSave, AnIdIsNeverGivenOutAgain) {
    const std::string bytes = saved();
    const RValue placed = call("room_instance_add", 1, 0, 0, 0);
    const RValue layer = call("layer_create", 0), element = call("layer_background_create", layer, -1);
    ASSERT_TRUE(load_bytes(bytes));
    EXPECT_GT(call("instance_create_depth", 0, 0, 0, 0).number(), placed.number());
    const RValue later_layer = call("layer_create", 0);
    EXPECT_GT(later_layer.number(), layer.number());
    EXPECT_GT(call("layer_background_create", later_layer, -1).number(), element.number());
}

TEST_F(GameSave, TheRoomsCamerasEndWithItAfterALoadToo) {
    shut_down();
    game.rooms[0].persistent = false;
    game.rooms[0].clear_view_backgrounds = game.rooms[0].clear_display_buffer = true;
    game.rooms[0].views = {{}, {}};
    boot();
    const auto cameras = [] { return usage_of(Camera_Manager().slots).count; };
    const int before = cameras();
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(load_bytes(saved()));
        EXPECT_TRUE(g_World.room->clear_view_backgrounds && g_World.room->clear_display_buffer);
        for (const int room : {1, 0}) {
            call("room_goto", room);
            step();
        }
        EXPECT_EQ(cameras(), before);
    }
}

TEST_F(GameSave, LayersKeepTheirEffects) {
    define("skl_Script_rain", [](ZVObjectBase*, ZVObjectBase*, const Args&) { return RValue::undefined(); });
    GlobalObject().SetMember("weather_info",
                             R"({"name": "rain", "type": "effect", "parameters": [{"name": "drops"}]})");
    const auto effect = [] { return Layer_FindByName(*g_World.room, "things")->effect; };
    const RValue rain = call("fx_create", "weather");
    call("fx_set_parameter", rain, "drops", 70);
    call("layer_set_fx", "things", rain);
    call("layer_enable_fx", "things", false);
    const std::string bytes = saved();
    call("layer_clear_fx", "things");
    ASSERT_TRUE(load_bytes(bytes));
    EXPECT_EQ(call("fx_get_parameter", effect(), "drops"), 70);
    EXPECT_FALSE(Layer_FindByName(*g_World.room, "things")->effectRequested);
    call("layer_clear_fx", "things");
    ASSERT_TRUE(load_bytes(saved()));
    EXPECT_TRUE(effect().is_undefined());
}

TEST_F(GameSave, OlderOnesWithoutRigsOrWithoutAnyDetailsStillLoad) {
    step(2);
    const RValue things = call("layer_get_id", "things");
    const std::string bytes = saved();
    int loaded = 0;  // a part of a section is of no use
    for (size_t size = bytes.size() - 1; size > 16 && loaded < 2; --size)
        loaded += load_bytes(resealed(bytes.substr(0, size)));
    EXPECT_EQ(loaded, 2);
    step();
    EXPECT_EQ(variable(kFirst, "steps"), 3);
    EXPECT_EQ(variable(kFirst, "layer"), things);
}

TEST_F(GameSave, ADamagedSaveIsRefusedAndTheGameGoesOn) {
    const std::string bytes = saved();
    step(2);
    const CInstance* untouched = Instance_FindById(kFirst);
    for (size_t at = 0; at < bytes.size(); at += at < 20 ? 1 : 211) {
        std::string changed = bytes;
        changed[at] ^= 0x10;
        EXPECT_FALSE(load_bytes(changed)) << at;
        EXPECT_FALSE(load_bytes(bytes.substr(0, at))) << at;
    }
    EXPECT_THAT(take_console(), HasSubstr("Game load failed, it is damaged"));
    EXPECT_EQ(Instance_FindById(kFirst), untouched);
}

TEST_F(GameSave, ARequestForARoomThatDoesNotExistIsRefused) {
    std::string bytes = saved();
    bytes.replace(20, 4, std::string("\0\0\0\x10", 4));
    EXPECT_FALSE(load_bytes(resealed(bytes)));
    EXPECT_THAT(take_console(), HasSubstr("a room that does not exist"));
    EXPECT_EQ(g_World.room_request, kNoRoomChange);
}

TEST_F(GameSave, ALoadThatFailsHalfWayIsUndone) {
    std::string bytes = saved();
    step(2);
    const std::string running = saved();
    for (size_t size = 16; size < bytes.size(); size += 97) {
        EXPECT_FALSE(load_bytes(resealed(bytes.substr(0, size)))) << size;
        ASSERT_EQ(saved(), running) << size;
    }
    bytes.replace(bytes.find("Script_whoami"), 13, "Script_nobody");
    EXPECT_EQ(error_of([&] { load_bytes(resealed(bytes)); }), "Save game format has changed");
    step();
    EXPECT_EQ(variable(kFirst, "steps"), 3);
}

TEST_F(GameSave, BuffersAreLoadedAtTheNextStepEvenWhenDeleted) {
    EXPECT_EQ(call("game_save_buffer", Buffer_Create(100, BufferKind::Fixed, 1)), RValue::boolean(false));
    const int buffer = Buffer_Create(0, BufferKind::Grow, 300);  // rounded up to the widest alignment
    EXPECT_EQ(call("game_save_buffer", buffer), RValue::boolean(true));
    step(5);
    call("game_load_buffer", buffer);
    call("buffer_delete", buffer);
    EXPECT_EQ(variable(kFirst, "steps"), 5);
    step();
    EXPECT_EQ(variable(kFirst, "steps"), 1);
}

TEST_F(GameSave, FailuresAreReportedOnTheConsole) {
    EXPECT_FALSE(SaveGame_Save("/elsewhere/slot"));
    EXPECT_THAT(take_console(), HasSubstr("Unable to write"));
    EXPECT_FALSE(SaveGame_QueueLoad("missing"));
    EXPECT_THAT(take_console(), HasSubstr("not found"));
    saved();
    EXPECT_TRUE(SaveGame_QueueLoad("slot"));
    EXPECT_FALSE(SaveGame_QueueLoad("slot"));
    EXPECT_THAT(take_console(), HasSubstr("being ignored"));
}

TEST_F(GameSave, OnlyTheParticleSystemsThatItKnowsGoOn) {
    const RValue known = call("part_system_create");
    saved();
    const RValue later = call("part_system_create");
    ASSERT_TRUE(load_bytes(save_folder.read("slot")));
    EXPECT_EQ(call("part_system_exists", known), 1);
    EXPECT_EQ(call("part_system_exists", later), 0);
}

TEST_F(GameSave, ARoomHasItsOwnParticleSystemsWhateverTookTheirIds) {
    shut_down();
    game.particle_emitters = {{}};
    game.particle_systems = {{.emitters = {0}}};
    game.rooms[0].layers.push_back(
        {.name = "fire", .content = pack::AssetLayer{.particle_systems = {{.asset = 0}}}});
    boot();
    const std::string bytes = saved();
    shut_down();
    boot();
    call("room_goto", 1);
    step();
    const RValue stars = call("part_system_create");
    ASSERT_TRUE(load_bytes(bytes));
    EXPECT_EQ(call("part_system_exists", stars), 0);
    EXPECT_EQ(ParticleSystem_CountExisting().count, 1);
    EXPECT_EQ(call("layer_get_all_elements", "fire").array()->items.size(), 1u);
}

// Everything that happens is an entry of the log, and one entry saves the game.
class GameSavedByAnEvent : public RoomTest {
public:
    GameSavedByAnEvent() {
        for (const int object : {prop, hero}) {
            for (const auto& [type, subtype, label] : {std::tuple{kEventPreCreate, 0, "pre-create"},
                                                       {kEventCreate, 0, "create"},
                                                       {kEventDestroy, 0, "destroy"},
                                                       {kEventCleanUp, 0, "clean up"},
                                                       {kEventOther, kOtherGameStart, "game start"},
                                                       {kEventOther, kOtherRoomStart, "room start"},
                                                       {kEventOther, kOtherRoomEnd, "room end"},
                                                       {kEventOther, kOtherGameEnd, "game end"}}) {
                on(object, type, subtype, [this, label](CInstance& self) {
                    happen(format("%s %d %s", self.m_pObject->name.c_str(), self.i_id % 10, label));
                });
            }
        }
        const auto happening = [&](const char* name) { return function(name, [=, this] { happen(name); }); };
        game.rooms[0].creation_code = happening("room code");
        game.rooms[0].instances = {{.object = prop,
                                    .id = 100001,
                                    .creation_code = happening("own code"),
                                    .pre_create_code = happening("early code")},
                                   {.object = hero, .id = 100002},
                                   {.object = prop, .id = 100003}};
        game.rooms[0].views = {{}};
        game.rooms.push_back({.name = "second", .instances = {{.object = prop, .id = 100004}}});
    }

    void happen(const std::string& entry) {
        log.push_back(entry);
        if (std::ssize(log) == saving_entry) call("game_save", "slot");
    }

    // The log of the action in a new game, whose given entry saves it. Then another new game loads that.
    Log log_of(const std::function<void()>& action, int entry) {
        shut_down();
        saving_entry = entry;
        boot();
        if (action) {
            take_log();
            action();
        }
        const Log whole = take_log();
        saving_entry = 0;
        shut_down();
        boot();
        take_log();
        call("game_load", "slot");
        EXPECT_TRUE(step(2)) << whole[entry - 1];
        return whole;
    }

    const int prop = add_object({.name = "prop"});
    const int hero = add_object({.name = "hero", .persistent = true});
    int saving_entry = 0;
};

TEST_F(GameSavedByAnEvent, TheStartOfARoomGoesOnBehindIt) {
    size_t length = 1;
    for (size_t entry = 1; entry <= length; ++entry) {
        const Log start = log_of(nullptr, static_cast<int>(entry));
        length = start.size();
        EXPECT_EQ(take_log(), Log(start.begin() + entry, start.end())) << start[entry - 1];
    }
    EXPECT_EQ(length, 15u);
}

TEST_F(GameSavedByAnEvent, WhoIsDyingIsDead) {
    for (const int entry : {1, 2}) {
        log_of([&] { call("instance_destroy", 100002); }, entry);
        EXPECT_EQ(Instance_Count(hero), 0);
        EXPECT_EQ(Instance_Count(prop), 2);
    }
}

TEST_F(GameSavedByAnEvent, WhatEndedARoomOrTheGameIsUndone) {
    const auto end = [&] {
        Command_GameEnd();
        step();
    };
    const struct {
        std::function<void()> leave;
        int entries;
        bool persistent_room;
    } ways_out[] = {{[&] { go_to(1); }, 5, false}, {end, 9, false}, {end, 9, true}};
    for (const auto& [leave, entries, persistent_room] : ways_out) {
        game.rooms[0].persistent = persistent_room;
        for (int entry = 1; entry <= entries; ++entry) {
            const Log whole = log_of(leave, entry);
            EXPECT_THAT(whole[entries - 1], testing::EndsWith("clean up"));
            EXPECT_EQ(take_log(), Log());
            EXPECT_EQ(g_World.room_index, 0);
            EXPECT_EQ(Instance_Count(kAll), 3);
            EXPECT_NE(Camera_OfView(0), nullptr);
            go_to(1);
            EXPECT_EQ(take_log().size(), persistent_room ? 7u : 9u);
        }
    }
}

TEST_F(GameSavedByAnEvent, TheLastRoomsCleanUpStillHasTheRoomsThatWereLeft) {
    for (auto& room : game.rooms) room.persistent = true;
    const auto end_in_second_room = [&] {
        go_to(1);
        take_log();
        Command_GameEnd();
        step();
    };
    EXPECT_EQ(log_of(end_in_second_room, 6)[5], "prop 4 clean up");
    EXPECT_EQ(g_World.room_index, 1);
    go_to(0);
    EXPECT_EQ(Instance_Count(prop), 2);
}

}  // namespace
}  // namespace skl::test
