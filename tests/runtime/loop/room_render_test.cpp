#include "runtime/loop/room_render.h"

#include "runtime/draw/shapes.h"
#include "runtime/graphics/images/codecs.h"
#include "runtime/graphics/present.h"
#include "runtime/graphics/readback.h"
#include "runtime/graphics/surface.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/loop/gui_view.h"
#include "runtime/world/cameras/camera.h"
#include "tests/support/graphics_test.h"
#include "tests/support/room_test.h"

namespace skl::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using DrawOrder = RoomTest;

TEST_F(DrawOrder, EachViewGetsItsPassesBetweenPreDrawAndTheGui) {
    const int o = add_object({.name = "o"});
    const std::pair<int, const char*> events[] = {
        {kDrawPre, "pre"}, {kDrawBegin, "begin"},        {kDrawEnd, "end"},       {kDrawPost, "post"},
        {kDrawGui, "gui"}, {kDrawGuiBegin, "gui begin"}, {kDrawGuiEnd, "gui end"}};
    for (const auto& [event, label] : events) log_named_event(o, kEventDraw, event, label);
    on(o, kEventDraw, kDrawNormal,
       [&](CInstance&) { log.push_back(format("view %d", g_World.globals.view_current)); });
    game.rooms[0].instances = {{.object = o}};
    game.rooms[0].views_enabled = true;
    game.rooms[0].views = {{}, {.visible = false}, {}};
    boot();
    step();
    EXPECT_THAT(take_log(), ElementsAre("o.pre", "o.begin", "view 0", "o.end", "o.begin", "view 2", "o.end",
                                        "o.post", "o.gui begin", "o.gui", "o.gui end"));
}

TEST_F(DrawOrder, DeepestFirstThenNewestThenPlacedOrder) {
    const int o = add_object({.name = "o"});
    for (const int event : {kDrawNormal, kDrawGui}) {
        on(o, kEventDraw, event, [&](CInstance& self) { log.push_back(format("%g", self.i_x)); });
    }
    game.rooms[0].layers = {{.name = "Cast", .depth = 10}, {.name = "Hidden", .visible = false}};
    game.rooms[0].instances = {{o, 3, 0, "Cast"}, {o, 4, 0, "Cast"}, {o, -1, 0, "Hidden"}};
    boot();
    spawn(o, -5, 5);
    spawn(o, 50, 1);
    Command_InstanceCreateLayer(o, 2, 0, "Cast");
    spawn(o, 50, -1).Deactivate();
    spawn(o, 50, -1).ClearFlag(InstanceFlag::kVisible);
    step();
    EXPECT_THAT(take_log(), ElementsAre("1", "2", "3", "4", "5", "1", "2", "3", "4", "5"));
}

TEST_F(DrawOrder, ADestroyedFirstInstanceDoesNotHideTheOthers) {
    const int o = add_object({.name = "o"});
    on(o, kEventDraw, kDrawNormal, [](CInstance& self) {
        if (self.i_x == 0) self.Destroy();
    });
    log_named_event(o, kEventDraw, kDrawGui, "gui");
    game.rooms[0].instances = {{o, 0}, {o, 1}};
    boot();
    step();
    EXPECT_THAT(take_log(), ElementsAre("o.gui"));
}

TEST_F(DrawOrder, DeactivatingAnInstanceHidesNoOther) {
    const int o = add_object({.name = "o"});
    for (const int event : {kDrawBegin, kDrawNormal, kDrawEnd}) {
        on(o, kEventDraw, event, [&, event](CInstance& self) {
            log.push_back(format("%g", self.i_x));
            if (event == kDrawNormal && self.i_x == 1) {
                call("instance_deactivate_object", 100002);
                call("layer_sprite_create", "Cast", 0, 0, 0);  // goes behind the active instances
            }
        });
    }
    game.rooms[0].layers = {{.name = "Cast"}};
    game.rooms[0].instances = {
        {o, 1, 0, "Cast", 100001}, {o, 2, 0, "Cast", 100002}, {o, 3, 0, "Cast", 100003}};
    boot();
    step();
    EXPECT_THAT(take_log(), ElementsAre("1", "2", "3", "1", "3", "1", "3"));
    step();
    EXPECT_THAT(take_log(), ElementsAre("1", "3", "1", "3", "1", "3"));
}

// On its return the system is on the layer before the hero.
TEST_F(DrawOrder, AHeroWhoReturnsWithParticlesHidesNoOther) {
    const int hero = add_object({.name = "hero", .persistent = true}), hud = add_object({.name = "hud"});
    for (const int object : {hero, hud}) log_named_event(object, kEventDraw, kDrawGui, "gui");
    game.rooms[0].layers = {{.name = "Cast"}};
    game.rooms[0].instances = {{hero, 0, 0, "Cast"}, {hud, 0, 0, "Cast"}};
    game.rooms.push_back({.name = "second"});
    boot();
    call("part_system_create_layer", "Cast", true);
    go_to(1);
    go_to(0);
    take_log();
    step();
    EXPECT_THAT(take_log(), ElementsAre("hero.gui", "hud.gui"));
}

TEST_F(DrawOrder, DrawEventsCanBeSwitchedOff) {
    const int o = add_object({.name = "o"});
    log_named_event(o, kEventDraw, kDrawNormal, "draw");
    game.rooms[0].instances = {{o}};
    boot();
    for (const bool enabled : {false, true}) {
        call("draw_enable_drawevent", enabled);
        step();
        EXPECT_EQ(take_log().size(), enabled);
    }
}

TEST_F(DrawOrder, LayerScriptsWrapEveryPassAndMayDeleteLayers) {
    const int o = add_object({.name = "o"});
    on(o, kEventDraw, kDrawNormal, [&](CInstance& self) {
        log.push_back(format("%g", self.i_x));
        if (self.i_x == 2) call("layer_destroy", "Middle");
    });
    game.rooms[0].layers = {{.name = "Back", .depth = 3}, {.name = "Middle", .depth = 2}, {.name = "Front"}};
    game.rooms[0].instances = {
        {o, 1, 0, "Back"}, {o, 2, 0, "Middle"}, {o, -1, 0, "Middle"}, {o, 3, 0, "Front"}};
    boot();
    int passes = 0;
    const CCode& begin = define("skl_Script_begin", [&](ZVObjectBase* self, ZVObjectBase*, const Args&) {
        EXPECT_EQ(CInstance::From(self)->i_layer, layer("Back").id);
        if (g_World.event.number == kDrawNormal) log.push_back("open");
        ++passes;
        return RValue();
    });
    call("layer_script_begin", "Back", begin.script_id());
    call("layer_script_end", "Back", method([&](const Args&) {
             if (g_World.event.number == kDrawNormal) log.push_back("close");
             return RValue();
         }));
    GC_CollectAll();
    step();
    EXPECT_THAT(take_log(), ElementsAre("open", "1", "close", "2", "3"));
    EXPECT_EQ(passes, 8);
}

TEST_F(DrawOrder, ATargetLeftOnTheStackIsAnError) {
    const int o = add_object({.name = "o"});
    on(o, kEventDraw, kDrawNormal, [](CInstance&) { GR_Surface_SetTarget(0, GR_Surface_Create(8, 8)); });
    game.rooms[0].instances = {{o}};
    boot();
    EXPECT_THAT(error_of(DrawRoom), HasSubstr("Unbalanced surface stack"));
}

TEST_F(DrawOrder, TheApplicationSurfaceReturnsAtTheSizeItHad) {
    boot();
    step();
    call("surface_resize", GR_Surface_Application().id, 100, 50);
    step();
    const int first = GR_Surface_Application().id;
    for (int twice = 0; twice < 2; ++twice) {
        call("application_surface_enable", false);
        step();
    }
    EXPECT_FALSE(GR_Surface_Exists(first));
    call("application_surface_enable", true);
    step();
    EXPECT_EQ(GR_Surface_GetWidth(GR_Surface_Application().id), 100);
}

// A window of 64 by 64 pixels. The one image is a tileset of two 8-pixel tiles, and also a sprite. Its second
// tile has a red, a green, a blue and a white quarter, clockwise from the top left.
class RoomPixels : public RoomTest {
public:
    RoomPixels() {
        use_real_pixels(64);
        TBitmap image(16, 8);
        for (int y = 0; y < 8; ++y) {
            for (int x = 0; x < 8; ++x) image.at(8 + x, y) = kUpright[y < 4 ? x / 4 : 3 - x / 4];
        }
        game.textures.add_page({PNG_Encode(image), 16, 8});
        const int whole = game.textures.add_entry({.width = 16, .height = 8});
        const int trimmed = game.textures.add_entry(
            {.x = 8, .width = 8, .height = 8, .offset_x = 8, .frame_width = 16, .frame_height = 8});
        for (const int entry : {whole, trimmed}) {
            game.tilesets.push_back({.name = "tiles",
                                     .entry = entry,
                                     .tile_width = 8,
                                     .tile_height = 8,
                                     .columns = 2,
                                     .tile_count = 2});
        }
        game.sprites = {{.name = "image", .width = 16, .height = 8, .origin_x = 8, .frames = {whole}}};
    }

    // Leaves the picture in the back buffer.
    void draw() {
        step();
        Start_Frame();
        DrawRoom();
    }

    static uint32_t pixel(int x, int y) { return Graphics_GetPixel(x, y) | kAlphaMask; }

    static std::vector<uint32_t> quarters(int x, int y) {
        return {pixel(x + 1, y + 1), pixel(x + 6, y + 1), pixel(x + 6, y + 6), pixel(x + 1, y + 6)};
    }

    static constexpr uint32_t R = kOpaqueRed, G = kOpaqueGreen, B = kOpaqueBlue, W = kOpaqueWhite;
    const std::vector<uint32_t> kUpright = {R, G, B, W};
    const std::vector<uint32_t> kNothing = std::vector(4, kOpaqueBlack);
};

TEST_F(RoomPixels, TilesAreMirroredAndFlippedBeforeTheyAreTurned) {
    constexpr uint32_t kMirror = 1 | TileData::kMirror, kFlip = 1 | TileData::kFlip,
                       kTurn = 1 | TileData::kRotate;
    const std::vector<uint32_t> cells = {1, kMirror, kFlip, kTurn, kMirror | kTurn, kFlip | kTurn, 0, 2};
    game.rooms[0].layers = {{.name = "Whole", .content = pack::TilemapLayer{0, 8, 1, cells}},
                            {.name = "Trimmed", .content = pack::TilemapLayer{1, 8, 1, cells}, .y = 8}};
    boot();
    draw();
    const std::vector<uint32_t> expected[] = {kUpright,     {G, R, W, B}, {W, B, G, R}, {W, R, G, B},
                                              {B, G, R, W}, {R, W, B, G}, kNothing,     kNothing};
    for (const int y : {0, 8}) {
        for (int column = 0; column < 8; ++column) {
            EXPECT_EQ(quarters(8 * column, y), expected[column]) << "column " << column << " at y " << y;
        }
    }
}

TEST_F(RoomPixels, ACroppedTilesetLooksLikeAWholeOne) {
    TBitmap block(4, 5, kOpaqueRed), whole(16, 8), shared(16, 8, kOpaqueBlue);
    block.at(0, 0) = block.at(3, 4) = kOpaqueGreen;
    block.at(3, 0) = kOpaqueWhite;
    whole.Paste(block, 9, 2);
    shared.Paste(block, 6, 1);
    game.tilesets[0].entry = game.textures.add_entry(
        {.page = game.textures.add_page({PNG_Encode(whole), 16, 8}), .width = 16, .height = 8});
    game.tilesets[1].entry =
        game.textures.add_entry({.page = game.textures.add_page({PNG_Encode(shared), 16, 8}),
                                 .x = 6,
                                 .y = 1,
                                 .width = 4,
                                 .height = 5,
                                 .offset_x = 9,
                                 .offset_y = 2,
                                 .frame_width = 16,
                                 .frame_height = 8});
    std::vector<uint32_t> cells;
    for (uint32_t way = 0; way < 8; ++way) {
        cells.push_back(1 | (way & 1 ? TileData::kMirror : 0) | (way & 2 ? TileData::kFlip : 0) |
                        (way & 4 ? TileData::kRotate : 0));
    }
    game.rooms[0].layers = {{.name = "Whole", .content = pack::TilemapLayer{0, 8, 1, cells}},
                            {.name = "Cropped", .content = pack::TilemapLayer{1, 8, 1, cells}, .y = 8}};
    boot();
    draw();
    const Bytes expected = GR_Screen_ReadPixels({0, 0, 64, 8});
    EXPECT_EQ(expected, GR_Screen_ReadPixels({0, 8, 64, 8}));
    EXPECT_EQ(pixel(1, 2), kOpaqueGreen);
}

TEST_F(RoomPixels, ElementsAndInstancesAreSeenThroughTheCamera) {
    const int o = add_object({.name = "o", .sprite = 0});
    game.rooms[0].width = 1000;
    game.rooms[0].views_enabled = true;
    game.rooms[0].views = {{.x = 500, .width = 64, .height = 64, .port_width = 64, .port_height = 64}};
    game.rooms[0].instances = {{o, 500, 0}};
    game.rooms[0].layers = {
        {.name = "Scrolled",
         .content = pack::AssetLayer{.tiles = {{.image = 0, .y = 8, .left = 8, .width = 8, .height = 8}},
                                     .sprites = {{.asset = 0, .y = 16}}},
         .x = 500},
        {.name = "Strip", .depth = 5, .content = pack::BackgroundLayer{.sprite = 0, .htiled = true}, .y = 24},
        {.name = "Fill", .depth = 9, .content = pack::BackgroundLayer{.colour = 0x800000FF}}};
    boot();
    draw();
    for (const int y : {0, 8, 16}) EXPECT_EQ(quarters(0, y), kUpright) << y;
    EXPECT_EQ(quarters(4, 24), kUpright);
    EXPECT_THAT(pixel(40, 50), IsColour(0xFF000080, 2));
}

TEST_F(RoomPixels, ThePictureIsLeftToTheScriptsWhenTheyAskForThat) {
    const int o = add_object({.name = "o", .sprite = 0});
    game.rooms[0].instances = {{o, 8, 0}};
    boot();
    for (const bool automatic : {false, true}) {
        call("application_surface_draw_enable", automatic);
        draw();
        EXPECT_EQ(quarters(8, 0), automatic ? kUpright : kNothing);
    }
}

TEST_F(RoomPixels, TheWindowIsClearedBeforeThePreDrawEventsOrWithoutThem) {
    const int o = add_object({.name = "o"});
    on(o, kEventDraw, kDrawPre, [](CInstance&) { Draw_Clear(kOpaqueRed); });
    game.rooms[0].instances = {{o}};
    boot();
    call("application_surface_draw_enable", false);
    draw();
    EXPECT_EQ(pixel(5, 5), kOpaqueRed);
    Instance_DestroyTargets(o);
    draw();
    EXPECT_EQ(pixel(5, 5), kOpaqueBlack);
}

TEST_F(RoomPixels, EachViewFillsItsPort) {
    const int o = add_object({.name = "o", .sprite = 0});
    game.rooms[0].views_enabled = true;
    game.rooms[0].views = {{.width = 32, .height = 32, .port_width = 32, .port_height = 32},
                           {.x = 100,
                            .width = 32,
                            .height = 32,
                            .port_x = 32,
                            .port_y = 32,
                            .port_width = 32,
                            .port_height = 32}};
    game.rooms[0].instances = {{o, 8, 0}, {o, 116, 8}};
    boot();
    draw();
    EXPECT_EQ(quarters(8, 0), kUpright);
    EXPECT_EQ(quarters(48, 40), kUpright);
    EXPECT_EQ(quarters(16, 8), quarters(24, 24));
}

TEST_F(RoomPixels, AViewCanBeDrawnIntoASurface) {
    const int o = add_object({.name = "o", .sprite = 0});
    game.rooms[0].views_enabled = true;
    game.rooms[0].views = {{.x = 100, .width = 32, .height = 32, .port_width = 64, .port_height = 64}};
    game.rooms[0].instances = {{o, 108, 0}};
    boot();
    const int surface = GR_Surface_Create(32, 32);
    call("view_set_surface_id", 0, surface);
    draw();
    EXPECT_EQ(quarters(8, 0), kNothing);
    EXPECT_EQ(call("surface_getpixel", surface, 9, 1), 0x0000FF);
    EXPECT_EQ(call("surface_getpixel", surface, 14, 6), 0xFF0000);
}

TEST_F(RoomPixels, ABackgroundStretchesOverTheRoom) {
    game.rooms[0].width = game.rooms[0].height = 128;
    game.rooms[0].layers = {{.name = "Sky", .content = pack::BackgroundLayer{.sprite = 0, .stretch = true}}};
    boot();
    draw();
    EXPECT_THAT((std::array{pixel(36, 4), pixel(60, 4), pixel(60, 60), pixel(36, 60)}),
                testing::ElementsAreArray(kUpright));
}

TEST_F(RoomPixels, TheCursorSpriteFollowsTheMouseInTheWindow) {
    game.rooms[0].width = game.rooms[0].height = 500;
    boot();
    g_World.globals.cursor_sprite = 0;
    call("display_set_gui_size", 32, 32);
    IO_OnMouseMove({32, 16});
    draw();
    EXPECT_EQ(quarters(32, 16), kUpright);
}

TEST_F(RoomPixels, EveryPassShowsTheWholeRangeOfDepths) {
    const int o = add_object({.name = "o"});
    for (const auto& [event, y] : {std::pair{kDrawNormal, 0}, {kDrawPost, 8}, {kDrawGui, 16}}) {
        on(o, kEventDraw, event, [y](CInstance& self) {
            call_on(&self, "draw_sprite", {0, 0, self.i_x, y});
        });
    }
    boot();
    call("application_surface_draw_enable", false);  // it would cover what Post Draw shows
    spawn(o, -16000, 8);
    spawn(o, 16000, 32);
    g_World.globals.cursor_sprite = 0;
    IO_OnMouseMove({8, 24});
    draw();
    for (const int x : {8, 32}) {
        for (const int y : {8, 16}) EXPECT_EQ(quarters(x, y), kUpright) << x << ", " << y;
    }
    EXPECT_EQ(quarters(8, 24), kUpright);
    call("application_surface_draw_enable", true);
    draw();
    EXPECT_EQ(quarters(8, 0), kUpright);
    EXPECT_EQ(quarters(32, 0), kUpright);
}

TEST_F(RoomPixels, AScriptDrawsATilemapAndSavesTheScreen) {
    const int o = add_object({.name = "o"});
    RValue map;
    on(o, kEventDraw, kDrawNormal, [&](CInstance& self) { call_on(&self, "draw_tilemap", {map, 24, 16}); });
    game.rooms[0].instances = {{o}};
    game.rooms[0].layers = {{.name = "Hidden", .visible = false}};
    boot();
    map = call("layer_tilemap_create", "Hidden", 0, 0, 0, 1, 1);
    call("tilemap_set", map, 1, 0, 0);
    draw();
    EXPECT_EQ(quarters(24, 16), kUpright);

    call("screen_save", "screen.png");
    const std::string file = save_folder.read("screen.png");
    const std::optional<TBitmap> saved = PNG_Decode(as_bytes(file));
    ASSERT_TRUE(saved);
    EXPECT_EQ(saved->width, 64);
    EXPECT_EQ(saved->at(30, 17), kOpaqueGreen);

    const RValue uvs = array_of(0.5, 0, 1, 1, 8, 0, 0.5, 1);
    expect_results(
        {{"tileset_get_uvs", {1}, uvs}, {"texture_get_uvs", {call("tileset_get_texture", 1)}, uvs}});
}

TEST_F(RoomPixels, ASurfaceTargetGivesTheCameraBack) {
    const int o = add_object({.name = "o"});
    on(o, kEventDraw, kDrawNormal, [](CInstance& self) {
        GR_Surface_SetTarget(0, GR_Surface_Create(8, 8));
        GR_Surface_ResetTarget();
        call("draw_set_colour", 0xFFFFFF);
        call_on(&self, "draw_tile", {0, 1, -3, 108, 0});
    });
    game.rooms[0].views_enabled = true;
    game.rooms[0].views = {{.x = 100, .width = 64, .height = 64, .port_width = 64, .port_height = 64}};
    game.rooms[0].instances = {{o}};
    boot();
    draw();
    EXPECT_EQ(quarters(8, 0), kUpright);
}

TEST_F(RoomPixels, TheGuiCoversThePictureAndNotItsBars) {
    const int o = add_object({.name = "o"});
    on(o, kEventDraw, kDrawGui, [](CInstance& self) { call_on(&self, "draw_sprite", {0, 0, 0, 0}); });
    game.rooms[0].instances = {{o}};
    game.rooms[0].background_colour = 0x808080;
    boot();
    step();
    call("surface_resize", GR_Surface_Application().id, 64, 32);
    call("display_set_gui_size", 64, 32);
    draw();
    EXPECT_EQ(pixel(30, 8), kOpaqueBlack);
    EXPECT_EQ(pixel(30, 20), 0xFF808080);
    EXPECT_EQ(quarters(0, 16), kUpright);
    EXPECT_EQ(Graphics_WindowToGUI(10, 48).y, 32);

    call("display_set_gui_maximise", 1, 1, 8, 0);
    draw();
    EXPECT_EQ(quarters(8, 0), kUpright);
}

TEST_F(RoomPixels, OnlyTheVisibleCellsOfATilemapAreDrawn) {
    setup.window = WindowKind::None;
    game.rooms[0].layers = {{.name = "Map",
                             .content = pack::TilemapLayer{0, 200, 200, std::vector<uint32_t>(200 * 200, 1)},
                             .x = -804}};
    boot();
    step();
    const int64_t before = gpu().counts.vertices;
    step();
    constexpr int kCells = 9 * 9, kSurfaceCopy = 1;
    EXPECT_EQ(gpu().counts.vertices - before, 6 * (kCells + kSurfaceCopy));
}

}  // namespace
}  // namespace skl::test
