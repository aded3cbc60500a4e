#include "runtime/core/threads/jobs.h"
#include "runtime/graphics/textures/bindings.h"
#include "runtime/graphics/textures/load_manager.h"
#include "runtime/graphics/textures/texture_groups.h"
#include "tests/support/graphics_test.h"
#include "tests/support/sprite_data.h"

namespace skl::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class Textures : public RecordingTest {
public:
    static PlatformTexture* texture_of(int slot) { return GR_Texture_GetSlot(slot)->texture; }

    SpriteData data;
};

TEST_F(Textures, FreedIdsAreReusedButPagesKeepTheirs) {
    data.add_strip(picture({"rg"}));
    data.load();
    const int page = Sprite_Get(0)->frames[0]->page;
    EXPECT_EQ(page, 1) << "after the white pixel";
    const int made = GR_Texture_CreateFromBitmap(picture({"b"}));
    GR_Texture_Free(page);
    GR_Texture_Free(made);
    EXPECT_FALSE(GR_Texture_GetSlot(page)->resident());
    EXPECT_EQ(GR_Texture_CreateFromData(1, 1, as_bytes("\x89PNG")), made);
    EXPECT_EQ(GR_Texture_CreateFromData(1, 1, as_bytes("no image")), kNoTexture);
}

TEST_F(Textures, OnlyLiveEntriesAreFollowed) {
    OwnedPageEntry entry = TexturePage_NewEntry(TexturePage_WholeTexture(0, 1, 1));
    const auto address = reinterpret_cast<int64_t>(entry.get());
    EXPECT_EQ(GR_Texture_FromValue(address).entry, entry.get());
    EXPECT_EQ(GR_Texture_FromValue(0).slot, 0);
    entry.reset();
    for (const int64_t value : {address, int64_t{-1}, int64_t{12345}, int64_t{1} << 32}) {
        EXPECT_EQ(GR_Texture_FromValue(value).slot, kNoTexture);
    }
}

TEST_F(Textures, WhatWasQueuedIsDrawnBeforeItsTextureGoes) {
    const int slot = GR_Texture_CreateFromBitmap(picture({"r"}));
    GR_D3D_PrepareTexture(texture_of(slot));
    const GpuTexture* on_device = texture_of(slot)->device.get();
    GR_Texture_Draw(slot, 0, 0);
    GR_Texture_Free(slot);
    const std::vector<RecordedDraw> draws = take_draws();
    ASSERT_EQ(draws.size(), 1);
    EXPECT_EQ(draws[0].textures[0], on_device);
}

TEST_F(Textures, AFlushedTextureIsBoundAgain) {
    const int slot = GR_Texture_CreateFromBitmap(picture({"r"}));
    GR_Texture_Draw(slot, 0, 0);
    call("texture_debug_messages", 2);
    call("texture_flush", slot);
    EXPECT_EQ(call("texture_is_ready", slot), 0);
    EXPECT_EQ(take_console(),
              "Texture unpacked - Group: None, Texture ID: 1, Width: 1, Height 1\n"
              "Texture flushed - Group: None, Texture ID: 1, Width: 1, Height 1\n");
    GR_Texture_Draw(slot, 0, 0);
    const GpuTexture* sampled = take_draws().back().textures[0];
    EXPECT_EQ(sampled, texture_of(slot)->device.get());
}

TEST_F(Textures, FlushingThemAllDrawsWhatWasQueuedAndSparesTheBackBuffer) {
    const int slot = GR_Texture_CreateFromBitmap(picture({"r"}));
    GR_Texture_Draw(slot, 0, 0);
    EXPECT_EQ(call("draw_texture_flush"), 0);
    EXPECT_EQ(take_draws().size(), 1);
    EXPECT_FALSE(GR_Texture_IsReady(slot));
    EXPECT_TRUE(GR_D3D_GetBackBufferTexture()->on_device());
}

TEST_F(Textures, MipChainsFollowTheModeAndTheLimit) {
    PlatformTexture* texture = texture_of(GR_Texture_CreateFromBitmap(TBitmap(600, 1)));
    const auto levels = [&](MipMode mode) { return GR_D3D_EnsureDeviceTexture(texture, mode)->desc.levels; };
    EXPECT_EQ(levels(MipMode::On), 10);
    EXPECT_EQ(levels(MipMode::Any), 10);
    EXPECT_EQ(levels(MipMode::MarkedOnly), 1);
    texture->marked_for_mipmaps = true;
    texture->extra_mip_levels = 2;
    EXPECT_EQ(levels(MipMode::MarkedOnly), 3);
    EXPECT_EQ(levels(MipMode::Off), 1);
    EXPECT_THAT(Image_NextMipLevel(picture({"r.g"})).pixels, ElementsAre(0x7F00007F));
}

TEST_F(Textures, TheGlobalScaleShrinksThePagesThatAllowIt) {
    EXPECT_THAT(error_of([] { call("texture_global_scale", 3); }), HasSubstr("positive power of 2"));
    data.add_strip(TBitmap(8, 4));
    data.textures.pages[0].scalable = true;
    data.load();
    call("texture_global_scale", 2);
    const GpuTexture* page =
        GR_D3D_EnsureDeviceTexture(texture_of(Sprite_Get(0)->frames[0]->page), MipMode::Off);
    call("texture_global_scale", 1);
    EXPECT_EQ(page->desc.width, 4);
    EXPECT_EQ(page->desc.height, 2);
}

TEST_F(Textures, ASmallerImageRepeatsItsEdge) {
    PlatformTexture* texture = GR_D3D_CreateTexture(4, 3, SurfaceFormat::Rgba8Unorm);
    const TBitmap image = picture({"rg"});
    EXPECT_TRUE(Graphics::CopySurface(texture, 2, 1, image.bytes(), SurfaceFormat::Rgba8Unorm));
    EXPECT_EQ(GR_D3D_GetTexturePixels(*texture)->pixels, picture({"rgg.", "rgg.", "...."}).pixels);
    EXPECT_FALSE(Graphics::CopySurface(texture, 2, 2, image.bytes(), SurfaceFormat::Rgba8Unorm));
    EXPECT_THAT(take_console(), HasSubstr("does not have enough data"));
    GR_D3D_FreeTexture(texture);
}

TEST_F(Textures, ATargetIsNeitherSampledNorFreed) {
    const int slot = GR_Texture_CreateBlank(8, 8, true, SurfaceFormat::Rgba8Unorm);
    GR_D3D_SetTexture(2, texture_of(slot));
    GR_D3D_SetTexture(-1, texture_of(slot));
    for (int level = 1; level <= 8; ++level) EXPECT_TRUE(GR_D3D_PushTargets());
    EXPECT_FALSE(GR_D3D_PushTargets());
    GR_D3D_SetRenderTarget(1, texture_of(slot));
    GR_D3D_SetTexture(2, texture_of(slot));
    EXPECT_EQ(GR_D3D_GetStageTexture(2), nullptr);
    EXPECT_EQ(take_console(), "Trying to set texture that is also bound as surface - bailing...\n");
    EXPECT_THAT(error_of([&] { GR_Texture_Free(slot); }), HasSubstr("call surface_reset_target"));
    GR_D3D_PopTargets();
    EXPECT_TRUE(GR_Texture_Free(slot));
}

TEST_F(Textures, NoDamageToTheChunksCrashesTheReaders) {
    data.add_strip(picture({"rg"}), 2).nine_slice.emplace();
    data.sprites[0].masks = {{0x80}};
    data.textures.groups = {{.name = "group", .pages = {0}}};
    data.textures.named_images = {{"image", 0}};
    const Bytes file = data.write();
    int refused = 0;
    for (size_t i = 0; i < file.size(); ++i) {
        Bytes damaged = file;
        damaged[i] ^= 0x7F;
        try {
            data.load(damaged);
        } catch (const ReadError&) {
            ++refused;
        }
        Sprite_FreeAll();
        GR_Texture_FreeAll();
    }
    EXPECT_GT(refused, 50);
}

// Sprite 0 is in the data file; sprite 1 is on the first of the two pages of the group "stage".
class PagesInFiles : public Textures {
public:
    void load(pack::TextureGroup::Load type) {
        data.add_strip(picture({"w"}));
        data.add_strip(picture({"rg"}));
        data.textures.pages[1] = {.data = {}, .width = 2, .height = 1};
        data.textures.add_page({.data = {}, .width = 1, .height = 1, .index_in_group = 1});
        data.textures.groups = {{.name = "common", .pages = {0}},
                                {"stage", "pages", ".png", type, {1, 2}, {1}, {4}, {5, 6}}};
        std::filesystem::create_directory(data.bundle / "pages");
        data.bundle.write("pages/stage_0.png", png_file(picture({"rg"})));
        data.bundle.write("pages/stage_1.png", png_file(picture({"b"})));
        data.load();
        JobManager::Init(2);
    }
    ~PagesInFiles() override { JobManager::Shutdown(); }

    static GroupStatus status() { return TextureGroup_GetStatus(1); }
    static GroupStatus settle() {
        JobManager::WaitUntilIdle();
        TextureLoadManager::Update();
        return status();
    }
    static bool draw() { return GR_TPE_Draw(Sprite_Get(1)->frames[0], 0, 0); }

    static constexpr int kResidentPage = 1, kFirstPage = 2, kSecondPage = 3;
};

TEST_F(PagesInFiles, DrawingLoadsTheGroupAndBorrowsMeanwhile) {
    load(pack::TextureGroup::kFilesAsGroup);
    EXPECT_FALSE(draw());
    EXPECT_EQ(status(), GroupStatus::Loading);
    call("texturegroup_set_mode", false, false, 0);
    EXPECT_TRUE(draw());
    EXPECT_EQ(texture_of(kFirstPage), texture_of(kResidentPage));
    EXPECT_FALSE(GR_Texture_Draw(kFirstPage, 0, 0));

    EXPECT_EQ(settle(), GroupStatus::Fetched);
    EXPECT_EQ(call("texturegroup_get_status", "stage"), static_cast<int>(GroupStatus::Fetched));
    EXPECT_EQ(array_of(call("texturegroup_get_sprites", "stage"), call("texturegroup_get_fonts", "stage"),
                       call("texturegroup_get_tilesets", "stage")),
              array_of(array_of(1), array_of(4), array_of(5, 6)));
    EXPECT_THAT(take_console(), HasSubstr("Loaded texture - pages/stage_1.png - "));
    EXPECT_EQ(call("texturegroup_get_textures", "stage"), array_of(kFirstPage, kSecondPage));
    call("texture_flush", "stage");
    EXPECT_EQ(status(), GroupStatus::Loaded);

    EXPECT_EQ(call("texturegroup_unload", "stage"), 0);
    EXPECT_EQ(status(), GroupStatus::Unloaded);
    EXPECT_TRUE(GR_Texture_GetSlot(kResidentPage)->resident());
    EXPECT_FALSE(GR_Texture_GetSlot(kSecondPage)->resident());
    EXPECT_EQ(call("texturegroup_unload", "common"), -1);
    EXPECT_THAT(take_console(), HasSubstr("common is in WAD and can't be unloaded"));
}

TEST_F(PagesInFiles, PagesLoadOneByOneUnlessLoadingIsExplicit) {
    data.textures.named_images = {{"the_fallbacktexture", 0}};
    load(pack::TextureGroup::kFilesByPage);
    call("texturegroup_set_mode", true);
    EXPECT_TRUE(draw());
    settle();
    EXPECT_TRUE(GR_Texture_GetSlot(kFirstPage)->borrowed);

    GR_Texture_Free(kResidentPage);
    EXPECT_EQ(texture_of(kFirstPage), nullptr) << "the lender is gone";

    call("texturegroup_set_mode", false);
    draw();
    settle();
    EXPECT_TRUE(GR_Texture_IsReady(kFirstPage));
    EXPECT_FALSE(GR_Texture_GetSlot(kSecondPage)->resident());
}

TEST_F(PagesInFiles, NamingAPageStartsItsLoad) {
    load(pack::TextureGroup::kFilesByPage);
    const auto expect_loaded = [&] {
        settle();
        EXPECT_EQ(call("texture_is_ready", kFirstPage), 1);
        EXPECT_EQ(call("texturegroup_unload", "stage"), 0);
    };
    for (const RValue& texture : {RValue(kFirstPage), call("sprite_get_texture", 1, 0)}) {
        call("texture_preload", texture);
        expect_loaded();
        call("texture_set_priority", texture, 5);
        expect_loaded();
    }
}

TEST_F(PagesInFiles, FlushingAGroupLeavesTheLoadsThatDrawingStarted) {
    load(pack::TextureGroup::kFilesByPage);
    draw();
    call("texture_flush", "stage");
    settle();
    EXPECT_TRUE(GR_Texture_IsReady(kFirstPage));

    call("texturegroup_load", "stage");
    call("texture_flush", "stage");
    settle();
    EXPECT_FALSE(GR_Texture_GetSlot(kSecondPage)->resident());
}

TEST_F(PagesInFiles, AFailedLoadEndsAndCanBeTriedAgain) {
    load(pack::TextureGroup::kFilesAsGroup);
    for (const char* contents : {"", "no image", "\x89PNG but damaged"}) {
        data.bundle.write("pages/stage_1.png", contents);
        call("texturegroup_load", "stage");
        EXPECT_EQ(settle(), GroupStatus::Unloaded);
        EXPECT_TRUE(TextureGroup_Get(1)->failed);
    }
    std::filesystem::create_directory(data.saves / "pages");
    data.saves.write("pages/stage_1.png", png_file(picture({"bbb"})));
    EXPECT_TRUE(TextureLoadManager::LoadGroup(1, false, false));
    EXPECT_EQ(GR_Texture_GetSlot(kSecondPage)->width, 3);
    EXPECT_FALSE(TextureGroup_Get(1)->failed);
}

TEST_F(PagesInFiles, UnloadingCancelsTheLoad) {
    load(pack::TextureGroup::kFilesAsGroup);
    call("texturegroup_load", "stage", false);
    call("texturegroup_unload", "stage");
    EXPECT_EQ(settle(), GroupStatus::Unloaded);

    static std::string listing;
    TextureGroup_DrawDebugInfo({[](float x, float y, const std::string& text) {
                                    listing += format("%g,%g %s|", x, y, text.c_str());
                                },
                                [](const std::string& text) { return 40 * static_cast<int>(text.size()); },
                                15});
    EXPECT_THAT(listing, testing::EndsWith(
                             "270,130 Status:|10,145 common|270,145 Loaded|10,160 stage|270,160 Unloaded|"));
}

}  // namespace
}  // namespace skl::test
