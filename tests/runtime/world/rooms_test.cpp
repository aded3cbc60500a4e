#include "runtime/base/slots.h"
#include "runtime/core/values/variables.h"
#include "runtime/storage/buffer/buffer.h"
#include "runtime/world/cameras/camera.h"
#include "runtime/world/collision/queries.h"
#include "runtime/world/layers/background.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/pending_changes.h"
#include "tests/support/room_test.h"

namespace skl::test {
namespace {

using testing::ElementsAre;
using Rooms = RoomTest;

TEST_F(Rooms, PlacedInstancesTakeTheirRecordsValues) {
    const int thing = add_object({.name = "thing"});
    game.rooms[0].layers = {{.name = "Things", .depth = 70}};
    game.rooms[0].instances = {{.object = -1},
                               {.object = thing,
                                .x = 5,
                                .y = -6,
                                .layer = "Things",
                                .id = 100500,
                                .xscale = 2,
                                .yscale = 7,
                                .image_speed = 0.5f,
                                .image_index = 3,
                                .colour = 0x33112233,
                                .angle = 90}};
    boot();

    ASSERT_EQ(room().active.size(), 1);
    const CInstance& placed = *Instance_FindById(100500);
    EXPECT_THAT(
        (std::vector{placed.i_x, placed.i_y, placed.i_imagescalex, placed.i_imagescaley, placed.i_imagespeed,
                     placed.i_imageindex, placed.i_imagealpha, placed.i_imageangle, placed.i_depth}),
        ElementsAre(5, -6, 2, 7, 0.5f, 3, 0.2f, 90, 70));
    EXPECT_EQ(placed.i_imageblend, 0x112233u);
    EXPECT_EQ(placed.i_layer, layer("Things").id);
    EXPECT_GT(spawn(thing).i_id, 100500);
}

TEST_F(Rooms, TheTableHasHolesAndAnOrderOfItsOwn) {
    game.rooms.resize(8, {.name = "other"});
    game.rooms[1].name = "";
    game.header.room_order = {3, 5, 3, 7};
    load();

    expect_results({{"room_exists", {1}, 0},
                    {"room_get_name", {1}, "<undefined>"},
                    {"room_duplicate", {1}, -1},
                    {"room_add", {}, 8},
                    {"room_get_name", {8}, "__newroom8"}});
    expect_errors({{"room_assign", {0, 1}, "Error assigning a room."}});
    EXPECT_EQ(Room_CountUsed(), 8);
    EXPECT_THAT((std::vector{Room_GetNext(3), Room_GetPrevious(3), Room_GetNext(9), Room_GetPrevious(9)}),
                ElementsAre(7, 5, 5, 3));
}

TEST_F(Rooms, TheOrderMayNameOnesThatTheGameAdds) {
    game.header.room_order = {0, 1};
    boot();
    ASSERT_EQ(call("room_add"), RValue(1));
    call("room_goto_next");
    step();
    EXPECT_EQ(g_World.room_index, 1);
}

TEST_F(Rooms, TooManyViewsAreALoadError) {
    game.rooms[0].views.resize(kViewCount + 1);
    EXPECT_THROW(load(), StartupError);
}

TEST_F(Rooms, DamagedRecordsAreRefusedOrHarmless) {
    game.rooms[0].instances = {{.object = 0, .layer = "A"}};
    game.rooms[0].views.resize(1);
    game.rooms[0].layers = {{.name = "A", .effect = "blur", .effect_properties = {{}}},
                            {.name = "B", .content = pack::TilemapLayer{0, 1, 2, {1, 1}}},
                            {.name = "C", .content = pack::AssetLayer{.tiles = {{}}, .sprites = {{}}}}};
    pack::ImageWriter out;
    const size_t body = out.size() + 8;
    pack::write_rooms(out, game.rooms);
    const size_t end = out.size();
    const Bytes image = out.finish();

    int refused = 0;
    for (size_t at = body; at < end; at += 4) {
        for (const uint32_t word : {0x7FFFFFFFu, 0x80000000u, 0u}) {
            Bytes damaged = image;
            std::memcpy(&damaged[at], &word, sizeof word);
            try {
                Room_Load({DataReader(damaged, body), end - body});
            } catch (const ReadError&) {
                ++refused;
            }
            Room_FreeAll();
        }
    }
    EXPECT_GT(refused, 50);
}

TEST_F(Rooms, CopyingTemplatesLeavesTheRunningRoomAlone) {
    game.sprites = {{.name = "box"}};
    const int wall = add_object({.name = "wall", .sprite = 0});
    game.rooms[0].instances = {{.object = wall}};
    game.rooms.push_back({.name = "second", .instances = {{.object = wall, .x = 100}}, .views = {{.x = 7}}});
    boot();
    ASSERT_TRUE(Position_Meeting(4, 4, kAll));

    const RValue copy = call("room_duplicate", 1);
    const int assigned = Room_Add();
    call("room_assign", assigned, 1);
    call("room_instance_add", assigned, 200.9, 0, wall);
    EXPECT_TRUE(Position_Meeting(4, 4, kAll));
    EXPECT_EQ(Instance_Count(wall), 1);

    // The copies' cameras must outlast the ends of rooms.
    go_to(RValue_ToInt32(copy));
    EXPECT_EQ(Instance_Count(wall), 1);
    go_to(assigned);
    EXPECT_EQ(Instance_Find(wall, 1)->i_x, 200);
    EXPECT_EQ(Camera_OfView(0)->x, 7);
    EXPECT_EQ(Room_Get(1)->placed_instances.size(), 1u);
}

TEST_F(Rooms, AnAssignedTemplateReplacesItsOwnCamerasOnly) {
    game.rooms[0].views = {{}, {}};
    game.rooms.push_back({.name = "second", .views = {{}, {}}});
    boot();
    const auto cameras = [] { return usage_of(Camera_Manager().slots).count; };
    const int before = cameras();
    for (int i = 0; i < 3; ++i) call("room_assign", 1, 0);
    EXPECT_EQ(cameras(), before);

    const RValue scripts_own = call("camera_create");
    call("room_set_camera", 1, 0, scripts_own);
    const RValue shared = call("room_get_camera", 1, 1);
    call("room_set_camera", call("room_add"), 0, shared);
    call("room_assign", 1, 0);
    for (const RValue& camera : {scripts_own, shared}) EXPECT_NE(call("camera_get_view_x", camera), -1);
}

TEST_F(Rooms, ScriptsPrepareATemplate) {
    const int thing = add_object({.name = "thing"});
    game.rooms.push_back({.name = "second", .instances = {{.object = thing}}});
    boot();
    expect_results({
        {"room_set_width", {1, 320}, kUndefined},
        {"room_set_height", {1, 200}, kUndefined},
        {"room_set_caption", {1, "Cellar"}, kUndefined},
        {"room_set_persistent", {1, true}, kUndefined},
        {"room_set_background_colour", {1, 255, true}, kUndefined},
        {"room_set_view_enabled", {1, true}, kUndefined},
        {"room_set_viewport", {1, 2, true, 3, 4, 5, 6}, kUndefined},
        {"room_get_viewport", {1, 2}, array_of(1, 3, 4, 5, 6)},
        {"room_get_viewport", {1, 8}, -1},
        {"room_set_camera", {1, 2, 7}, kUndefined},
        {"room_get_camera", {1, 2}, 7},
        {"room_get_camera", {1, 8}, -1},
        {"room_instance_clear", {1}, kUndefined},
    });
    go_to(1);
    const auto read = [](const char* name, int index = kNoIndex) {
        return BuiltinVar_Read(nullptr, BuiltinVar_FindByName(name), index);
    };
    EXPECT_EQ(array_of(read("room_width"), read("room_height"), read("room_caption"), read("room_persistent"),
                       read("background_colour"), read("view_enabled"), read("view_hport", 2)),
              array_of(320, 200, "Cellar", 1, 255, 1, 6));
    EXPECT_EQ(Instance_Count(thing), 0);
}

TEST_F(Rooms, DeadInstancesLeaveWhicheverListHoldsThem) {
    game.sprites = {{.name = "box"}};
    const int thing = add_object({.name = "thing", .sprite = 0});
    boot();
    CInstance& survivor = spawn(thing, 0, 100, 100);
    CInstance& waking = spawn(thing);
    waking.Deactivate();
    Run_FlushPendingChanges();
    ASSERT_TRUE(Position_Meeting(104, 104, kAll));

    // Neither has changed lists yet, and there are enough others for the tree to be rebuilt.
    waking.Activate();
    waking.Destroy();
    CInstance& dozing = spawn(thing);
    dozing.Deactivate();
    dozing.Destroy();
    for (int i = 0; i < 300; ++i) spawn(thing).Destroy();
    room().RemoveDeadInstances(false);

    EXPECT_THAT(room().active.snapshot(), ElementsAre(&survivor));
    EXPECT_TRUE(room().inactive.empty());
    EXPECT_EQ(Instance_FindById(waking.i_id), nullptr);
    EXPECT_TRUE(Position_Meeting(104, 104, kAll));
    EXPECT_FALSE(Position_Meeting(4, 4, kAll));
}

TEST_F(Rooms, ViewAndBackgroundVariablesAddressTheCurrentRoom) {
    const auto read = [](const char* name, int index) {
        return BuiltinVar_Read(nullptr, BuiltinVar_FindByName(name), index);
    };
    const auto write = [](const char* name, int index, double value) {
        BuiltinVar_Write(nullptr, BuiltinVar_FindByName(name), index, value);
    };
    game.rooms[0].backgrounds = {{.visible = false, .hspeed = 2}};
    load();
    EXPECT_EQ(read("view_wport", 0), RValue(-1));
    EXPECT_EQ(read("view_camera", 0), RValue(0));

    boot();
    write("view_xport", 1, 100.5);
    write("view_xview", 8, 2.25);
    write("view_visible", 3, 0.6);
    write("background_colour", kNoIndex, 255);
    step(3);
    EXPECT_EQ(call("view_get_xport", 1), RValue(100));
    EXPECT_EQ(read("view_xview", -1), RValue(2.25));
    EXPECT_EQ(call("view_get_visible", 3), RValue(1));
    EXPECT_EQ(read("background_color", kNoIndex), RValue(255));
    EXPECT_EQ(read("background_x", 0), RValue(6));
}

class RoomRecords : public RoomTest {
public:
    RoomRecords() {
        game.rooms[0].tiles = {{.x = 7, .depth = 3, .id = 5}};
        game.rooms[0].views = {{}};
        game.rooms[0].layers = {
            {.name = "Sky", .depth = 9, .content = pack::BackgroundLayer{}, .hspeed = 2, .id = 40},
            {.name = "Map", .depth = 5, .content = pack::TilemapLayer{0, 2, 1, {3, 4}}},
            {.name = "Props",
             .content = pack::AssetLayer{.tiles = {{.x = 1}, {.x = 2}}, .sprites = {{.x = 3}}}}};
        const int thing = add_object({.name = "thing"});
        boot();
        spawn(thing, 12, 33);
        spawn(thing, 13).Deactivate();
        step();
    }

    static Bytes saved(const CRoom& source) {
        IBuffer buffer;
        Camera_SerialiseAll(buffer);
        source.Serialise(buffer);
        return {buffer.UsedBytes().begin(), buffer.UsedBytes().end()};
    }

    static void restore(const Bytes& bytes) {
        room().Clear();
        IBuffer buffer(bytes);
        Camera_DeserialiseAll(buffer);
        room().Deserialise(buffer, true, Room_Get(0));
    }
};

TEST_F(RoomRecords, ARoomAndItsCamerasLoadBackAsTheyWere) {
    Camera_OfView(0)->SetViewPos(10.75f, 0);
    const Bytes bytes = saved(room());
    const int later_camera = Camera_Create().id;
    Layer_State().last_layer_id = 0;  // as in a new process

    restore(bytes);
    EXPECT_EQ(Camera_Get(later_camera), nullptr);
    EXPECT_EQ(Camera_OfView(0)->x, 10.75f);
    EXPECT_EQ(layer("Sky").x, 2);
    EXPECT_NE(Layer_FindOwnElement<BackgroundElement>(layer("Sky")), nullptr);
    EXPECT_THAT(Layer_FindOwnElement<TilemapElement>(layer("Map"))->cells.Own(), ElementsAre(3, 4));
    EXPECT_EQ(Layer_FindById(room(), room().active.front()->i_layer)->depth, 12);
    EXPECT_EQ(room().inactive.size(), 1);
    EXPECT_EQ(room().tiles.at(0).x, 7);
    const std::vector<RValue> props = call("layer_get_all_elements", "Props").array()->items;
    expect_results({{"layer_sprite_get_x", {props.at(0)}, 3},
                    {"layer_tile_get_x", {props.at(1)}, 1},
                    {"layer_tile_get_x", {props.at(2)}, 2}});
    EXPECT_EQ(saved(room()), bytes);
    EXPECT_GT(Layer_Create(room(), 0).id, 40);
}

TEST_F(RoomRecords, DamagedRecordsAreRefusedOrHarmless) {
    const Bytes bytes = saved(room());
    EXPECT_THROW(restore({bytes.begin(), bytes.end() - 1}), ReadError);
    int refused = 0;
    for (size_t at = 0; at < bytes.size(); ++at) {
        Bytes damaged = bytes;
        damaged[at] ^= 0xFF;
        try {
            restore(damaged);
        } catch (const ReadError&) {
            ++refused;
        }
    }
    EXPECT_GT(refused, 50);
}

TEST_F(RoomRecords, RoomsWithPhysicsCannotBeSaved) {
    const auto is_refused = [] {
        return error_of([] { saved(room()); }) == "ERROR: game_save unavailable for rooms using physics";
    };
    call("physics_world_create", 0.1);
    EXPECT_TRUE(is_refused());
    room().physics_world.reset();
    EXPECT_FALSE(is_refused());
    room().physics_enabled = true;
    EXPECT_TRUE(is_refused());
}

}  // namespace
}  // namespace skl::test
