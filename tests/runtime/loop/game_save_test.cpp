#include "runtime/loop/game_save.h"

#include "runtime/core/values/variables.h"
#include "runtime/input/virtual_keys.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "runtime/world/rooms/room_table.h"
#include "runtime/world/world.h"
#include "tests/support/engine_test.h"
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

TEST_F(GameSave, TheRoomsOwnElementsKeepTheirIds) {
    shut_down();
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
    const RValue tile_x = call("layer_tile_get_x", tile);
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
        EXPECT_EQ(call("layer_get_all_elements", "map").array()->GetLength(), 2);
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

}  // namespace
}  // namespace skl::test
