#include "tests/support/sample_game.h"

#include <cstring>

#include "runtime/base/hash.h"
#include "runtime/graphics/images/codecs.h"
#include "runtime/loop/game_save.h"
#include "runtime/script/script.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "runtime/world/objects/event.h"
#include "tests/support/sample_rig.h"

namespace game {

const Var notes{"notes"}, itself{"itself"};

static void call_builtin(Self self, const char* name, const std::vector<skl::RValue>& arguments) {
    skl::test::call_on(self.object(), name, arguments);
}

SKL_METHOD(o_thing, Create_0, greet) { result = "hello"; }

SKL_EVENT(o_thing, Create_0) {
    self[notes] = array(1, "two", array(int64(3)), make_struct());
    self[notes][3][itself] = self[notes];
    self[hspeed] = 1;
    self[alarm][0] = 5;
    self[Var{"timeline_index"}] = 0;
    self[Var{"timeline_running"}] = true;
    if (self[x] > 0) call_builtin(self, "path_start", {0, 2, 1, 0});
}

SKL_EVENT(o_thing, Alarm_0) { self[image_angle] += 90; }

SKL_EVENT(o_thing, Draw_64) {
    call_builtin(self, "draw_set_font", {0});
    call_builtin(self, "draw_text", {0, 0, "abc"});
}

SKL_EVENT(o_thing, Collision_o_thing) { self[direction] += 10; }

}  // namespace game

namespace skl::test {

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

pack::VectorArt sample_vector_art() {
    using Art = pack::VectorArt;
    const auto triangle = [](int style) {
        return Art::Mesh{style, {{0, 0}, {320, 0}, {0, 320}}, {{0, 1, 2}}, {{0, 1}}, {{0, -1}, {0, -1}}};
    };
    const Art::StyleGroup group = {
        {0xFF0000FFu, Art::Gradient{.stops = {{0, 0xFF000000}, {255, 0xFFFFFFFF}}}, Art::BitmapFill{}},
        {0xFF00FF00},
        {{triangle(0), triangle(0)}, {triangle(1)}, {triangle(2)}}};
    return {.items = {Art::Bitmap{Art::Bitmap::kPalette, 1, 1, {0, 0, 0, 0}, {}, {1, 2, 3, 255}},
                      Art::Shape{group}},
            .bounds = {0, 0, 320, 320},
            .frames = {{{.item = 1, .depth = 1, .clip_depth = 2}, {.item = 1, .depth = 2}}, {}},
            .mask_width = 16,
            .mask_height = 16,
            .masks = {std::vector<bool>(16 * 16, true)}};
}

pack::GameFile sample_game() {
    pack::GameFile file;
    file.textures.add_page({PNG_Encode(TBitmap(32, 16, 0xFF808080))});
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
    file.sprites.push_back(skeleton_sprite("s_puppet", kPuppetRig, strip));
    const int vector_sprite = static_cast<int>(file.sprites.size());
    file.sprites.push_back({.name = "s_drawing",
                            .collision = pack::Sprite::kPrecise,
                            .frames = {square},
                            .vector_art = pack::vector_block(sample_vector_art())});
    file.curves = {kSwing};
    file.sequences = {sample_sequence(), {"q_inner", 4, {showing(Track::kGraphic, 0)}}};
    file.tilesets = {{.name = "t_ground", .entry = strip, .columns = 2, .tile_count = 2}};
    file.sounds = {{.name = "snd_click", .data = pack::wav_image(std::vector<int16_t>(8), 1, 8000)}};
    file.shaders = {
        {"sh_tint", "#version 330 core\nuniform vec4 tint;\nout vec4 p;\nvoid main() { p = tint; }"}};
    file.fonts = {
        {.name = "f_plain",
         .page_entry = strip,
         .glyphs = {
             {.character = 'a', .width = 8, .height = 8, .shift = 8},
             {.character = 'b', .x = 8, .width = 8, .height = 8, .shift = 8, .kerning = {{'a', -1}}}}}};
    file.paths = {
        {.name = "p_loop", .smooth = true, .closed = true, .points = {{0, 0}, {30, 0, 50}, {30, 30}}}};
    file.time_lines = {{.name = "l_turns",
                        .moments = {{0, "skl_Object_o_thing_Alarm_0"}, {2, "skl_Object_o_thing_Alarm_0"}}}};
    file.particle_emitters = {{.name = "sparks", .life_min = 2, .life_max = 4}};
    file.particle_systems = {{.name = "ps_sparks", .emitters = {0}}};
    file.objects = {
        pack::ObjectRecord{.name = "o_thing",
                           .sprite = 0,
                           .events = {{kEventCreate, 0, "skl_Object_o_thing_Create_0"},
                                      {kEventAlarm, 0, "skl_Object_o_thing_Alarm_0"},
                                      {kEventDraw, kDrawGui, "skl_Object_o_thing_Draw_64"},
                                      {kEventCollision, 0, "skl_Object_o_thing_Collision_o_thing"}}},
        pack::ObjectRecord{.name = "o_panel", .sprite = 1, .parent = 0},
        pack::ObjectRecord{.name = "o_puppet", .sprite = 2, .parent = 0}};
    file.rooms = {{.name = "r_one",
                   .width = 64,
                   .height = 64,
                   .instances = {{.object = 0, .layer = "things"},
                                 {.object = 1, .x = 8, .xscale = 2},
                                 {.object = 2, .x = 12, .y = 20}},
                   .layers = {{"things", 0},
                              {"ground", 1, pack::TilemapLayer{0, 2, 1, {0, 1}}},
                              {"decor", 2,
                               pack::AssetLayer{.tiles = {{.image = 0, .width = 8, .height = 8}},
                                                .sprites = {{.asset = 0}, {.asset = vector_sprite}},
                                                .particle_systems = {{.asset = 0}}}},
                              {"sky", 3, pack::BackgroundLayer{.sprite = 0, .htiled = true}}},
                   .views_enabled = true,
                   .views = {{.width = 64, .height = 64}},
                   .persistent = true,
                   .sequences = {0}}};
    return file;
}

std::string resealed(std::string saved_game) {
    constexpr size_t kSealStart = 8, kSealEnd = 16;
    if (saved_game.size() < kSealEnd) return saved_game;
    const uint32_t seal[] = {static_cast<uint32_t>(saved_game.size() - kSealEnd),
                             CRC32_ComputeString(saved_game.substr(kSealEnd))};
    std::memcpy(&saved_game[kSealStart], seal, sizeof seal);
    return saved_game;
}

bool play_saved_game(EngineTest& engine, const std::string& saved_game) {
    const int buffer = Buffer_Add(IBuffer(as_bytes(resealed(saved_game))));
    SaveGame_QueueLoadBuffer(buffer);
    call("buffer_delete", buffer);
    bool loaded = false, running = false;
    try {
        error_of([&] {
            loaded = SaveGame_PerformQueuedLoad();
            running = engine.step(2);
        });
    } catch (const FatalExit&) {
    }
    if (!running) engine.boot();
    return loaded;
}

}  // namespace skl::test
