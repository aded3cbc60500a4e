#include "fuzz/fuzz.h"
#include "runtime/graphics/images/codecs.h"
#include "runtime/script/script.h"
#include "runtime/world/objects/event.h"

namespace game {

const Var notes{"notes"}, itself{"itself"};

SKL_METHOD(o_thing, Create_0, greet) { result = "hello"; }

SKL_EVENT(o_thing, Create_0) {
    self[notes] = array(1, "two", array(int64(3)), make_struct());
    self[notes][3][itself] = self[notes];
    self[hspeed] = 1;
    self[alarm][0] = 5;
}

SKL_EVENT(o_thing, Collision_o_thing) { self[direction] += 10; }

}  // namespace game

namespace fuzz {

namespace {

using pack::Track;

const pack::Curve kSwing{"c_swing", {{{{0, 0}, {1, 8}}, pack::CurveChannel::kCatmullRom, 2}}};

Track showing(Track::Type type, int asset, std::vector<Track> children = {}) {
    return {type, {{0, 4, {{.index = asset, .text = "words", .wrap = true}}}}, std::move(children)};
}

pack::Sequence sample_sequence() {
    const Track size{.type = Track::kReal,
                     .keyframes = {{0, 4, {{.curve = kSwing}}}},
                     .parameter = Track::kFrameSize,
                     .label = "size"};
    const Track linked{.type = Track::kReal, .parameter = Track::kImageSpeed, .link = "size"};
    const Track tint{.type = Track::kColour,
                     .keyframes = {{0, 4, {{.curve_index = 1}}}},
                     .parameter = Track::kBlendAdd,
                     .owned_curves = {kSwing}};
    const Track mask{Track::kMask, {}, {showing(Track::kGraphic, 1, {linked, tint})}};
    const Track subject{Track::kSubject, {}, {showing(Track::kText, -1, {size})}};
    return {.name = "q_show",
            .length = 2,
            .tracks = {{Track::kClipMask, {}, {mask, subject}},
                       showing(Track::kInstance, 1),
                       showing(Track::kAudio, 0),
                       showing(Track::kParticle, 0),
                       showing(Track::kSequence, 1)},
            .loop_mode = pack::Sequence::kPingPong,
            .messages = {{0, 0, {{.messages = {"go"}}}}},
            .moments = {{1, 0, {{.text = "gc_collect"}}}},
            .functions = {{pack::Sequence::kStep, "gc_collect"}}};
}

}  // namespace

pack::GameFile sample_game() {
    pack::GameFile file;
    file.textures.add_page({skl::PNG_Encode(skl::TBitmap(32, 16, 0xFF808080))});
    const int square = file.textures.add_entry({.width = 16, .height = 16});
    const int strip = file.textures.add_entry({.width = 32, .height = 16});
    file.textures.groups = {{.name = "default", .pages = {0}, .sprites = {0}}};
    file.sprites = {{.name = "s_thing",
                     .collision = pack::Sprite::kPrecise,
                     .frames = {square},
                     .masks = {pack::make_mask(16, 16, [](int x, int y) { return x > y; })}},
                    {.name = "s_panel", .frames = {square}, .nine_slice = pack::NineSlice{4, 4, 4, 4}}};
    file.sprites[1].frames = {square, square};
    file.sprites[1].sequence = {"", 4, {showing(Track::kSpriteFrames, 1)}, pack::Sequence::kLoop};
    file.curves = {kSwing};
    file.sequences = {sample_sequence(), {"q_inner", 4, {showing(Track::kGraphic, 0)}}};
    file.tilesets = {{.name = "t_ground", .entry = strip, .columns = 2, .tile_count = 2}};
    file.sounds = {{.name = "snd_click", .data = pack::wav_image(std::vector<int16_t>(8), 1, 8000)}};
    file.shaders = {
        {"sh_tint", "#version 330 core\nuniform vec4 tint;\nout vec4 p;\nvoid main() { p = tint; }"}};
    file.fonts = {{.name = "f_plain"}};
    file.paths = {{.name = "p_line"}};
    file.time_lines = {{.name = "l_empty"}};
    file.particle_emitters = {{.name = "sparks", .life_min = 2, .life_max = 4}};
    file.particle_systems = {{.name = "ps_sparks", .emitters = {0}}};
    file.objects = {
        pack::ObjectRecord{.name = "o_thing",
                           .sprite = 0,
                           .events = {{skl::kEventCreate, 0, "skl_Object_o_thing_Create_0"},
                                      {skl::kEventCollision, 0, "skl_Object_o_thing_Collision_o_thing"}}},
        pack::ObjectRecord{.name = "o_panel", .sprite = 1, .parent = 0}};
    file.rooms = {{.name = "r_one",
                   .width = 64,
                   .height = 64,
                   .instances = {{.object = 0, .layer = "things"}, {.object = 1, .x = 8, .xscale = 2}},
                   .layers = {{"things", 0},
                              {"ground", 1, pack::TilemapLayer{0, 2, 1, {0, 1}}},
                              {"decor", 2,
                               pack::AssetLayer{.tiles = {{.image = 0, .width = 8, .height = 8}},
                                                .sprites = {{.asset = 0}},
                                                .particle_systems = {{.asset = 0}}}},
                              {"sky", 3, pack::BackgroundLayer{.sprite = 0, .htiled = true}}},
                   .views_enabled = true,
                   .views = {{.width = 64, .height = 64}},
                   .persistent = true,
                   .sequences = {0}}};
    return file;
}

}  // namespace fuzz
