#include "runtime/core/threads/jobs.h"
#include "runtime/graphics/textures/texture_slots.h"
#include "runtime/storage/async.h"
#include "tests/runtime/skeletons/skeleton_test.h"

namespace skl::test {
namespace {

using testing::HasSubstr;

using SkeletonSprites = SkeletonTest;

RValue member(const RValue& object, const char* name) { return object.object()->GetMember(name); }
RValue info_of(const RValue& sprite, const char* name) {
    return member(call("sprite_get_info", sprite), name);
}
RValue item_of(const RValue& sprite, const char* list, int index, const char* name) {
    return member(RValue_ArrayElement(info_of(sprite, list), index), name);
}

TEST_F(SkeletonSprites, ABrokenRigIsReportedAndItsSpriteStays) {
    game.sprites[sprite].skeleton->json = R"({"bones": [{"parent": "nobody"}]})";
    start();
    EXPECT_THAT(take_console(),
                HasSubstr("!\nSkeleton Error Detected: s_walker - parent bone not found: nobody\n!"));
    EXPECT_EQ(ask("skeleton_slot_alpha_get", "hat"), 1);
    EXPECT_EQ(listed("skeleton_bone_list", sprite), array_of());
    EXPECT_EQ(get(*walker, "image_number"), 0);
}

TEST_F(SkeletonSprites, PagesBeyondTheListUseTheLast) {
    game.textures.add_page({PNG_Encode(parts_page())});
    pack::Sprite& record = game.sprites[sprite];
    record.frames.push_back(game.textures.add_entry({.page = 1}));
    record.skeleton->pages.push_back({1, 1});
    record.skeleton->atlas += "\nsecond.png\n\nthird.png\n";
    boot();
    const std::vector<RValue> textures = info_of(sprite, "atlas_textures").array()->items;
    ASSERT_EQ(textures.size(), 3u);
    EXPECT_NE(textures[0], textures[1]);
    EXPECT_EQ(textures[1], textures[2]);
}

TEST_F(SkeletonSprites, AreAddedFromFilesAndFreeTheirPages) {
    write_rig_files(kWalker);
    boot();
    const RValue added = call("sprite_add", kRigFile, 1, false, false, 0, 0);
    EXPECT_THAT(take_console(),
                HasSubstr("First region name: red, x: 0, y: 0\nFirst page name: parts.png, size: "
                          "32, 16\nDefault skin name: default\n"));
    EXPECT_EQ(call("sprite_get_width", added), 20);
    EXPECT_EQ(call("sprite_get_height", added), 24);
    const int slot = RValue_ToInt32(RValue_ArrayElement(info_of(added, "atlas_textures"), 0));
    EXPECT_EQ(GR_Texture_GetSlot(slot)->width, 32);
    call("sprite_delete", added);
    EXPECT_EQ(GR_Texture_GetSlot(slot), nullptr);

    game_folder.write(kRigFile, "{");
    EXPECT_EQ(call("sprite_add", kRigFile, 1, false, false, 0, 0), -1);
    EXPECT_THAT(take_console(), HasSubstr("Error: invalid JSON"));
}

TEST_F(SkeletonSprites, ReplacingOneRebuildsTheRigsOfItsInstances) {
    write_rig_files(R"({"bones": [{"name": "only"}], "animations": {"idle": {}}})");
    start();
    call("sprite_replace", sprite, kRigFile, 1, false, false, 0, 0);
    EXPECT_THAT(take_console(), HasSubstr("Default skin name: \n"));
    EXPECT_EQ(call("position_meeting", 102, 98, object), kFalse);
    EXPECT_EQ(ask("skeleton_animation_get"), "idle");
    step();
}

TEST_F(SkeletonSprites, LoadInTheBackground) {
    std::optional<RValue> status;
    on(object, kEventOther, kAsyncImageLoaded,
       [&](CInstance& self) { status = call("ds_map_find_value", get(self, "async_load"), "status"); });
    write_rig_files(kWalker);
    start();
    const auto load = [&] {
        status.reset();
        const RValue added = call("sprite_add_ext", kRigFile, 1, 0, 0, true);
        EXPECT_TRUE(step_until([&] { return JobManager::WaitUntilIdle(), status.has_value(); }, 10));
        return added;
    };
    const RValue whole = load();
    EXPECT_EQ(status, 0);
    EXPECT_EQ(call("sprite_get_height", whole), 24);
    EXPECT_NE(info_of(whole, "atlas_textures"), array_of(kNoTexture));

    std::filesystem::remove(game_folder / "rigs/parts.png");
    EXPECT_EQ(info_of(load(), "atlas_textures"), array_of(kNoTexture));
    std::filesystem::remove(game_folder / "rigs/hero.v2.atlas");
    load();
    EXPECT_EQ(status, -4);
}

TEST_F(SkeletonSprites, InfoDescribesRigsFramesAndTiming) {
    const pack::Track frames{pack::Track::kSpriteFrames, {{0, 2, {{.index = 1}}}, {2, 3, {{.index = 0}}}}};
    pack::Sequence timing{"", 5, {frames}};
    timing.messages = {{2, 0, {{.messages = {"in", "out"}}}}};
    const int timed = add_sprite({.name = "s_timed", .frames = {-1, page}, .sequence = timing});
    const int blank = add_sprite({.name = "s_blank", .frames = {}});
    boot();
    EXPECT_EQ(info_of(sprite, "num_subimages"), RValue::int32(INT32_MAX));
    EXPECT_EQ(info_of(sprite, "skin_names"), array_of("default", "pale", "festive"));
    EXPECT_EQ(item_of(sprite, "bones", 0, "parent"), kUndefined);
    EXPECT_EQ(item_of(sprite, "bones", 2, "y"), 10);
    EXPECT_EQ(item_of(sprite, "slots", 0, "dark_red"), 1);
    EXPECT_TRUE(item_of(sprite, "slots", 1, "dark_red").is_unset());
    EXPECT_EQ(item_of(sprite, "slots", 1, "blend_mode"), RValue::int32(1));
    EXPECT_EQ(info_of(sprite, "frame_info"), kUndefined);

    EXPECT_EQ(item_of(timed, "frames", 1, "w"), RValue::int32(32));
    EXPECT_EQ(item_of(timed, "frame_info", 0, "image_index"), RValue::int32(1));
    EXPECT_EQ(item_of(timed, "frame_info", 1, "duration"), 3);
    EXPECT_EQ(item_of(timed, "messages", 1, "message"), "out");
    EXPECT_EQ(info_of(blank, "frames"), 0);
    EXPECT_EQ(info_of(blank, "frame_type"), -1);
    EXPECT_EQ(call("sprite_get_info", 99), kUndefined);
}

}  // namespace
}  // namespace skl::test
