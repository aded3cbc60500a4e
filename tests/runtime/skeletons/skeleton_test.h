// The engine with an object that shows a small rig, at 60 frames a second.
#pragma once

#include "runtime/graphics/images/codecs.h"
#include "runtime/skeletons/skeleton_rig.h"
#include "runtime/storage/ds/list.h"
#include "runtime/storage/ds/map.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/sample_rig.h"
#include "tests/support/scene_test.h"

namespace skl::test {

// A red body of 20 x 20 with a green hat on it, and a triangle for a hull. Walking takes the body 30 to the
// right, one unit a frame.
inline constexpr const char* kWalker = R"({
    "bones": [{"name": "root"}, {"name": "body", "parent": "root", "length": 5},
              {"name": "head", "parent": "body", "y": 10}],
    "slots": [{"name": "body", "bone": "body", "attachment": "red", "dark": "ff8000"},
              {"name": "hat", "bone": "head", "attachment": "hat", "blend": "additive"},
              {"name": "hull", "bone": "body", "attachment": "hull"}],
    "skins": [{"name": "default", "attachments": {
                "body": {"red": {"width": 20, "height": 20}},
                "hat": {"hat": {"path": "green", "width": 8, "height": 8}},
                "hull": {"hull": {"type": "boundingbox", "vertexCount": 3, "vertices": [0,0, 20,0, 0,20]}}}},
              {"name": "pale", "attachments": {"body": {"red": {"name": "white", "width": 20, "height": 20}}}},
              {"name": "festive", "attachments": {"hat": {"hat": {"name": "flag", "width": 12, "height": 8}}}}],
    "events": {"step": {"int": 3, "float": 0.5, "string": "left"}},
    "animations": {
        "walk": {"bones": {"body": {"translatex": [{}, {"time": 0.5, "value": 30}]}},
                 "events": [{"time": 0.125, "name": "step"}, {"time": 0.375, "name": "step", "string": "right"}]},
        "jump": {"bones": {"body": {"translatey": [{}, {"time": 1, "value": 60}]}}},
        "rest": {}}})";

class SkeletonTest : public SceneTest {
protected:
    SkeletonTest() {
        game.textures.add_page({PNG_Encode(parts_page())});
        page = game.textures.add_entry({.width = 32, .height = 16});
        sprite = add_sprite(skeleton_sprite("s_walker", kWalker, page));
        object = add_object({.name = "o_walker", .sprite = sprite});
    }

    // With a walker at (100, 100) that has been drawn at frame 0, and moves on only when it is told to.
    void start() {
        boot();
        walker = &create(object, 100, 100);
        walker->i_imagespeed = 0;
        step();
    }

    void show_frame(float frame) {
        walker->i_imageindex = frame;
        step();
    }

    template <typename... Arguments>
    RValue ask(std::string_view name, const Arguments&... arguments) {
        return call_on(walker, name, {RValue(arguments)...});
    }

    double bone_state(const char* bone, const char* key) {
        const int map = DS_Map_CreateWithPairs();
        ask("skeleton_bone_state_get", bone, map);
        return DS_Map_Get(map)->FindValue(key).number();
    }

    // What a built-in puts into the list that is its last argument.
    template <typename... Arguments>
    RValue listed(std::string_view name, const Arguments&... arguments) {
        const int list = DS_List_CreateIndex();
        ask(name, arguments..., list);
        const std::span<const RValue> items = DS_List_Get(list)->Items();
        return RValue_MakeArray({items.begin(), items.end()});
    }

    void write_rig_files(const std::string& json) {
        game_folder.write("rigs/hero.v2.json", json);
        game_folder.write("rigs/hero.v2.atlas", kPartsAtlas);
        game_folder.write("rigs/parts.png", as_text(PNG_Encode(parts_page())));
    }
    static constexpr const char* kRigFile = "rigs/hero.v2.json";

    int page, sprite, object;
    CInstance* walker = nullptr;
};

}  // namespace skl::test
