#include "runtime/sprites/sprite_assets.h"

#include "runtime/core/threads/jobs.h"
#include "runtime/graphics/textures/load_manager.h"
#include "runtime/sprites/nine_slice.h"
#include "runtime/storage/async.h"
#include "tests/support/graphics_test.h"
#include "tests/support/http_server.h"
#include "tests/support/sprite_data.h"

namespace skl::test {
namespace {

using testing::HasSubstr;

class SpriteAssets : public RecordingTest {
public:
    SpriteAssets() {
        data.bundle.write("strip.png", png_file(picture({".r......g", "...bb...."})));
        data.bundle.write("text.png", "no image");
        JobManager::Init(2);
        events.clear();
        g_AsyncHooks.perform_event = [](int event) {
            const auto field = [](const char* key) {
                return RValue_ToText(call("ds_map_find_value", Async_LoadMap(), key));
            };
            if (event != kAsyncImageLoaded) return;
            events += field("filename") + " id " + field("id") + " http " + field("http_status") +
                      " status " + field("status") + "|";
        };
    }
    ~SpriteAssets() override {
        JobManager::Shutdown();
        g_AsyncHooks = {};
    }

    // Lets the loads finish, and gives their events.
    static std::string settle() {
        JobManager::WaitUntilIdle();
        TextureLoadManager::Update();
        Async_ProcessRequests();
        return std::exchange(events, {});
    }

    static void expect_frame(int sprite, int frame, const std::vector<std::string>& rows) {
        EXPECT_EQ(Sprite_Get(sprite)->bitmaps.at(frame).pixels, picture(rows).pixels);
    }

    static inline std::string events;
    SpriteData data;
};

TEST_F(SpriteAssets, AStripIsCutIntoFrames) {
    EXPECT_EQ(call("sprite_add", "missing.png", 1, false, false, 0, 0), -1);
    EXPECT_EQ(call("sprite_add", "text.png", 1, false, false, 0, 0), -1);
    EXPECT_EQ(call("sprite_add", "strip.png", 2, false, false, 3, 1), 0);
    expect_frame(0, 1, {"....", "b..."});
    EXPECT_EQ(Sprite_Get(0)->xoffset, 3);
    EXPECT_EQ(Sprite_Get(Sprite_Add("strip.png", {.frames = -1}))->width, 9);
    EXPECT_EQ(Sprite_Get(Sprite_Add("strip.png", {.frames = INT32_MAX}))->num_subimages, 9);
}

TEST_F(SpriteAssets, ReplacingKeepsTheIdentityButNotTheOldMasks) {
    data.add_strip(picture({"r"})).masks = {{0x80}};
    data.sprites.emplace_back();
    data.load();
    EXPECT_FALSE(Sprite_Replace(0, "text.png", {}));
    EXPECT_TRUE(Sprite_Get(0)->GetMask(0));
    EXPECT_TRUE(Sprite_Replace(0, "strip.png", {}));
    EXPECT_FALSE(Sprite_Get(0)->GetMask(0));
    EXPECT_EQ(Sprite_Find("sprite0"), 0);

    EXPECT_TRUE(Sprite_Assign(0, 0));
    EXPECT_EQ(call("sprite_assign", 1, 0), 1);
    EXPECT_EQ(Sprite_Find("__newsprite1"), 1);
    EXPECT_EQ(Sprite_Get(1)->width, 9);
    EXPECT_FALSE(Sprite_Replace(2, "strip.png", {}));
}

TEST_F(SpriteAssets, ACopyHasTheMaskOfItsSourceUntilItsFramesChange) {
    data.add_strip(picture({"rrrr"}), 2).masks = {{0x40}};
    data.load();
    const int copy = Sprite_Duplicate(0), other = Sprite_AddBlank();
    call("sprite_assign", other, 0);
    call("sprite_assign", Sprite_AddBlank(), copy);
    for (const int sprite : {copy, other, other + 1}) {
        ASSERT_TRUE(Sprite_Get(sprite)->GetMask(1)) << sprite;
        EXPECT_EQ(*Sprite_Get(sprite)->GetMask(1), 0x40) << sprite;
    }
    call("sprite_merge", copy, copy);
    EXPECT_FALSE(Sprite_Get(copy)->GetMask(1));
}

TEST_F(SpriteAssets, ADuplicateFromAReducedPageKeepsItsSize) {
    pack::Sprite& record = data.add_strip(picture({"rg"}));
    record.width = 6;
    record.height = 2;
    record.nine_slice.emplace();
    data.textures.entries[0] = {0, 0, 0, 2, 1, 2, 0, 6, 2, 4, 2};
    data.load();

    const int copy = Sprite_Duplicate(0);
    expect_frame(copy, 0, {".rg"});
    EXPECT_EQ(Sprite_Get(copy)->frames[0]->target_width, 6);
    EXPECT_NE(Sprite_Get(copy)->nineslice, Sprite_Get(0)->nineslice);
    call("sprite_collision_mask", copy, true, 0, 0, 0, 0, 0, 0, 0);
    EXPECT_EQ(Sprite_Get(copy)->bbox, (RectF{2, 0, 5, 1}));
    EXPECT_EQ(Sprite_Get(copy)->frames[0]->target_x, 2);
}

TEST_F(SpriteAssets, MergingAndMaskingNeedDuplicates) {
    data.add_strip(picture({"rg"}));
    data.add_strip(picture({"ww..", "...."}));
    data.load();
    const int colours = RValue_ToInt32(call("sprite_duplicate", 0)), stencil = Sprite_Duplicate(1);
    EXPECT_THAT(error_of([&] { call("sprite_merge", 0, stencil); }), HasSubstr("the destination sprite"));
    EXPECT_THAT(error_of([&] { call("sprite_set_alpha_from_sprite", colours, 1); }),
                HasSubstr("the source sprite"));

    call("sprite_merge", colours, stencil);
    call("sprite_merge", colours, colours);
    expect_frame(colours, 3, {"w."});
    call("sprite_set_alpha_from_sprite", stencil, colours);
    EXPECT_EQ(Pixel_Alpha(Sprite_Get(stencil)->bitmaps[0].at(1, 0)), 85);

    call("sprite_save_strip", colours, "shots/strip.png");
    EXPECT_EQ(PNG_Decode(as_bytes(data.saves.read("shots/strip.png")))->pixels, picture({"rgw.rgw."}).pixels);

    EXPECT_EQ(call("sprite_save", colours, 1, "shots/frame.png"), 1);
    EXPECT_EQ(PNG_Decode(as_bytes(data.saves.read("shots/frame.png")))->pixels, picture({"w."}).pixels);

    const int slots = GR_Texture_SlotCount();
    Sprite_Delete(colours);
    Sprite_Duplicate(0);
    EXPECT_EQ(GR_Texture_SlotCount(), slots);
}

TEST_F(SpriteAssets, PagesAreFetchedAndFlushedBySprite) {
    data.add_strip(picture({"rg"}));
    data.load();
    const int page = Sprite_Get(0)->frames[0]->page;
    for (const auto& [name, argument, ready] :
         {std::tuple{"sprite_prefetch", 0, 1}, {"sprite_flush", 0, 0}, {"texture_prefetch", page, 1}}) {
        call(name, argument);
        EXPECT_EQ(call("texture_is_ready", page), ready) << name;
    }
    EXPECT_EQ(array_of(call("sprite_flush", 0), call("sprite_flush", 99)), array_of(0, -1));
}

TEST_F(SpriteAssets, APartOfASurfaceBecomesAnotherFrame) {
    data.add_strip(picture({"rg"}));
    data.load();
    const RValue copy = call("sprite_duplicate", 0), surface = call("surface_create", 4, 3);
    call("surface_set_target", surface);
    call("draw_clear", 0xFF0000);
    call("surface_reset_target");
    EXPECT_EQ(call("sprite_add_from_surface", copy, surface, 1, 0, 3, 2, false, false), 1);
    expect_frame(RValue_ToInt32(copy), 1, {"bb"});
    EXPECT_EQ(call("sprite_add_from_surface", copy, 99, 0, 0, 3, 2, false, false), -1);
}

TEST_F(SpriteAssets, ABackgroundLoadCropsItsFramesAndCanBeEdited) {
    EXPECT_EQ(call("sprite_add_ext", "strip.png", 4, 1, 0, true), 0);
    EXPECT_EQ(Sprite_Get(0)->num_subimages, 0);
    EXPECT_EQ(settle(), "strip.png id 0 http 200 status 0|");

    CSprite& sprite = *Sprite_Get(0);
    EXPECT_EQ(sprite.bbox, (RectF{0, 0, 1, 1}));
    EXPECT_EQ(sprite.frames[1]->source_x, 3);
    EXPECT_EQ(sprite.GetFrameBounds(1), (RectF{1, 1, 2, 2}));
    EXPECT_TRUE(GR_Texture_IsReady(sprite.frames[0]->page));

    call("sprite_collision_mask", 0, true, 0, 0, 0, 0, 0, 0, 0);
    EXPECT_EQ(sprite.frames[1]->source_x, 3);
    EXPECT_EQ(sprite.GetMask(2)[1], 0x80);
    expect_frame(Sprite_Duplicate(0), 3, {"..", ".."});
}

TEST_F(SpriteAssets, EveryBackgroundFailureEndsInOneEvent) {
    data.saves.write("empty.png", "");
    EXPECT_EQ(Sprite_AddExt("missing.png", 1, 0, 0, false), -1);
    Sprite_AddExt("empty.png", 1, 0, 0, false);
    Sprite_AddExt("text.png", 1, 0, 0, false);
    Sprite_Delete(Sprite_AddExt("strip.png", -3, 0, 0, false));
    EXPECT_EQ(settle(),
              "missing.png id -1 http 0 status -3|empty.png id 0 http 200 status -4|"
              "text.png id 1 http 200 status -5|strip.png id 2 http 200 status -2|");
    EXPECT_EQ(settle(), "");
}

TEST_F(SpriteAssets, DownloadsReportHowTheyEnded) {
    HttpServer server;
    const auto outcome = [] {
        std::string event;
        for (int frame = 0; frame < 20000 && event.empty(); ++frame) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            event = settle();
        }
        return event.substr(event.find(" id ") + 1);
    };

    server.file = "no image";
    Sprite_Add(server.url("/file"), {});
    EXPECT_EQ(outcome(), "id 0 http 200 status -1|");
    Sprite_AddExt(server.url("/other"), 1, 0, 0, false);
    EXPECT_EQ(outcome(), "id 1 http 201 status -4|");

    server.file = png_file(picture({"rg"}));
    EXPECT_FALSE(Sprite_Replace(0, server.url("/file"), {.frames = 2}));
    EXPECT_EQ(outcome(), "id 0 http 200 status 0|");
    expect_frame(0, 1, {"g"});
    Sprite_AddExt(server.url("/file"), 1, 0, 0, false);
    EXPECT_EQ(outcome(), "id 2 http 200 status 0|");
    EXPECT_EQ(Sprite_Get(2)->width, 2);
}

}  // namespace
}  // namespace skl::test
