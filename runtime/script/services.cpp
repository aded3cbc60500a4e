#include "runtime/script/services.h"

#include "runtime/core/calls/builtin.h"
#include "runtime/core/calls/call.h"
#include "runtime/core/values/variables.h"
#include "runtime/script/pictures.h"

namespace game {
namespace {

// Calls through the table of built-ins, so that game code gets exactly the checks and errors that scripts
// get.
class Builtin {
public:
    constexpr explicit Builtin(std::string_view name) : name_(name) {}

    template <typename... Arguments>
    Val operator()(Self self, const Arguments&... arguments) {
        const std::array<skl::RValue, sizeof...(Arguments)> values{Val(arguments).raw()...};
        return Val(skl::VM_CallFunction(self.object(), self.other_object(), id(), values));
    }

private:
    // The table is built anew for each game that the process runs, so the remembered row may have moved.
    int id() {
        const std::span<const skl::BuiltinFunction> table = skl::BuiltinFunctionTable();
        if (static_cast<size_t>(id_) >= table.size() || table[id_].name != name_)
            id_ = skl::Builtin_Find(name_);
        return id_;
    }

    std::string_view name_;
    int id_ = -1;
};

Val read(int variable, int index = skl::kNoIndex) {
    return Val(skl::BuiltinVar_Read(nullptr, variable, index));
}

}  // namespace

#define BUILTIN(name)                  \
    []() -> Builtin& {                 \
        static Builtin builtin(#name); \
        return builtin;                \
    }()

Val view_camera() { return read(skl::builtin_variable_id("view_camera"), 0); }
Num camera_get_view_x(const Val& camera) { return BUILTIN(camera_get_view_x)(global, camera); }
Num camera_get_view_y(const Val& camera) { return BUILTIN(camera_get_view_y)(global, camera); }
void camera_set_view_pos(const Val& camera, Num x, Num y) {
    BUILTIN(camera_set_view_pos)(global, camera, x, y);
}
void camera_set_view_size(const Val& camera, Num width, Num height) {
    BUILTIN(camera_set_view_size)(global, camera, width, height);
}
void show_first_view() {
    skl::BuiltinVar_Write(nullptr, skl::builtin_variable_id("view_enabled"), skl::kNoIndex, true);
    skl::BuiltinVar_Write(nullptr, skl::builtin_variable_id("view_visible"), 0, true);
}
Num layer_get_id(const Val& name) { return BUILTIN(layer_get_id)(global, name); }
Num layer_get_x(Num layer) { return BUILTIN(layer_get_x)(global, layer); }
Num layer_get_y(Num layer) { return BUILTIN(layer_get_y)(global, layer); }
void layer_x(Num layer, Num x) { BUILTIN(layer_x)(global, layer, x); }
void layer_y(Num layer, Num y) { BUILTIN(layer_y)(global, layer, y); }

void draw_self(Self self) { BUILTIN(draw_self)(self); }
void draw_sprite(Self self, Num sprite, Num frame, Num x, Num y) {
    BUILTIN(draw_sprite)(self, sprite, frame, x, y);
}
void draw_sprite_ext(Self self, Num sprite, Num frame, Num x, Num y, Num xscale, Num yscale, Num angle,
                     Num colour, Num alpha) {
    BUILTIN(draw_sprite_ext)(self, sprite, frame, x, y, xscale, yscale, angle, colour, alpha);
}
void draw_sprite_part_ext(Self self, Num sprite, Num frame, Num left, Num top, Num width, Num height, Num x,
                          Num y, Num xscale, Num yscale, Num colour, Num alpha) {
    BUILTIN(draw_sprite_part_ext)
    (self, sprite, frame, left, top, width, height, x, y, xscale, yscale, colour, alpha);
}
void draw_rectangle_color(Num x1, Num y1, Num x2, Num y2, Num colour1, Num colour2, Num colour3, Num colour4,
                          bool outline) {
    BUILTIN(draw_rectangle_color)(global, x1, y1, x2, y2, colour1, colour2, colour3, colour4, outline);
}
void draw_text_transformed_color(Num x, Num y, const Val& text, Num xscale, Num yscale, Num angle,
                                 Num colour1, Num colour2, Num colour3, Num colour4, Num alpha) {
    BUILTIN(draw_text_transformed_color)
    (global, x, y, text, xscale, yscale, angle, colour1, colour2, colour3, colour4, alpha);
}
void draw_set_alpha(Num alpha) { BUILTIN(draw_set_alpha)(global, alpha); }
void draw_set_font(Num font) { BUILTIN(draw_set_font)(global, font); }
void draw_set_halign(Num alignment) { BUILTIN(draw_set_halign)(global, alignment); }
void shader_set(Num shader) { BUILTIN(shader_set)(global, shader); }
void shader_reset() { BUILTIN(shader_reset)(global); }

Num font_add(const Val& file, Num size, bool bold, bool italic, Num first_character, Num last_character) {
    return BUILTIN(font_add)(global, file, size, bold, italic, first_character, last_character);
}
Num sprite_create_from_surface(Num surface, Num x, Num y, Num width, Num height, bool remove_background,
                               bool smooth, Num x_origin, Num y_origin) {
    return BUILTIN(sprite_create_from_surface)(global, surface, x, y, width, height, remove_background,
                                               smooth, x_origin, y_origin);
}
void sprite_delete(Num sprite) { BUILTIN(sprite_delete)(global, sprite); }

int asset_get_index(const std::string& name_of_asset) {
    return Num(BUILTIN(asset_get_index)(global, name_of_asset)).to_int();
}
std::string sprite_get_name(Num sprite) {
    return std::string(BUILTIN(sprite_get_name)(global, sprite).raw().text());
}
Num sprite_get_number(Num sprite) { return BUILTIN(sprite_get_number)(global, sprite); }
Num sprite_get_width(Num sprite) { return BUILTIN(sprite_get_width)(global, sprite); }
Num sprite_get_height(Num sprite) { return BUILTIN(sprite_get_height)(global, sprite); }
Num sprite_get_xoffset(Num sprite) { return BUILTIN(sprite_get_xoffset)(global, sprite); }
Num sprite_get_yoffset(Num sprite) { return BUILTIN(sprite_get_yoffset)(global, sprite); }
void layer_set_visible(Num layer, bool shown) { BUILTIN(layer_set_visible)(global, layer, shown); }
void draw_sprite_general(Self self, Num sprite, Num frame, Num left, Num top, Num width, Num height, Num x,
                         Num y, Num xscale, Num yscale, Num angle, Num colour, Num alpha) {
    BUILTIN(draw_sprite_general)
    (self, sprite, frame, left, top, width, height, x, y, xscale, yscale, angle, colour, colour, colour,
     colour, alpha);
}

// A fog so deep that the distance within a room makes no difference.
Tint::Tint(Num colour, Num amount) {
    constexpr double kDepth = 1e7;
    BUILTIN(gpu_set_fog)(global, true, colour, -amount * kDepth, (1 - amount) * kDepth);
}
Tint::~Tint() { BUILTIN(gpu_set_fog)(global, false, 0, 0, 1); }

Num application_surface() { return read(skl::builtin_variable_id("application_surface")); }
void surface_resize(Num surface, Num width, Num height) {
    BUILTIN(surface_resize)(global, surface, width, height);
}
void texture_prefetch(const Val& group) { BUILTIN(texture_prefetch)(global, group); }
void texture_flush(const Val& group) { BUILTIN(texture_flush)(global, group); }
Val room_get_name(Num room) { return BUILTIN(room_get_name)(global, room); }
void display_reset(Num anti_aliasing, bool vsync) { BUILTIN(display_reset)(global, anti_aliasing, vsync); }
void display_set_gui_size(Num width, Num height) { BUILTIN(display_set_gui_size)(global, width, height); }
void window_set_size(Num width, Num height) { BUILTIN(window_set_size)(global, width, height); }
void window_center() { BUILTIN(window_center)(global); }

Val audio_play_sound(const Val& sound, Num priority, bool loop) {
    return BUILTIN(audio_play_sound)(global, sound, priority, loop);
}
void audio_stop_sound(const Val& sound) { BUILTIN(audio_stop_sound)(global, sound); }
bool audio_is_playing(const Val& sound) { return bool(BUILTIN(audio_is_playing)(global, sound)); }
Val audio_sound_get_track_position(const Val& sound) {
    return BUILTIN(audio_sound_get_track_position)(global, sound);
}
void audio_sound_set_track_position(const Val& sound, Num seconds) {
    BUILTIN(audio_sound_set_track_position)(global, sound, seconds);
}
Val audio_sound_get_gain(const Val& sound) { return BUILTIN(audio_sound_get_gain)(global, sound); }
void audio_sound_gain(const Val& sound, Num gain, Num milliseconds) {
    BUILTIN(audio_sound_gain)(global, sound, gain, milliseconds);
}
void audio_pause_all() { BUILTIN(audio_pause_all)(global); }
void audio_resume_all() { BUILTIN(audio_resume_all)(global); }
void audio_stop_all() { BUILTIN(audio_stop_all)(global); }

bool keyboard_check(Num key) { return bool(BUILTIN(keyboard_check)(global, key)); }
bool keyboard_check_pressed(Num key) { return bool(BUILTIN(keyboard_check_pressed)(global, key)); }
Num keyboard_key() { return read(skl::builtin_variable_id("keyboard_key")); }
bool gamepad_is_connected(Num slot) { return bool(BUILTIN(gamepad_is_connected)(global, slot)); }
bool gamepad_button_check(Num slot, Num button) {
    return bool(BUILTIN(gamepad_button_check)(global, slot, button));
}
bool gamepad_button_check_pressed(Num slot, Num button) {
    return bool(BUILTIN(gamepad_button_check_pressed)(global, slot, button));
}
Num gamepad_axis_value(Num slot, Num axis) { return BUILTIN(gamepad_axis_value)(global, slot, axis); }

Num ds_map_create() { return BUILTIN(ds_map_create)(global); }
void ds_map_destroy(Num map) { BUILTIN(ds_map_destroy)(global, map); }
bool ds_map_alive(Num map) {
    constexpr int kMapType = 1;
    return bool(BUILTIN(ds_exists)(global, map, kMapType));
}
void ds_map_add(Num map, const Val& key, const Val& value) { BUILTIN(ds_map_add)(global, map, key, value); }
void ds_map_set(Num map, const Val& key, const Val& value) { BUILTIN(ds_map_set)(global, map, key, value); }
bool ds_map_exists(Num map, const Val& key) { return bool(BUILTIN(ds_map_exists)(global, map, key)); }
Val ds_map_find_value(Num map, const Val& key) { return BUILTIN(ds_map_find_value)(global, map, key); }
Num ds_list_create() { return BUILTIN(ds_list_create)(global); }
void ds_list_destroy(Num list) { BUILTIN(ds_list_destroy)(global, list); }
void ds_list_add(Num list, const Val& value) { BUILTIN(ds_list_add)(global, list, value); }
void ds_list_delete(Num list, Num position) { BUILTIN(ds_list_delete)(global, list, position); }
Num ds_list_size(Num list) { return BUILTIN(ds_list_size)(global, list); }
Val ds_list_find_value(Num list, Num position) { return BUILTIN(ds_list_find_value)(global, list, position); }

void ini_open(const Val& file) { BUILTIN(ini_open)(global, file); }
void ini_close() { BUILTIN(ini_close)(global); }
Num ini_read_real(const Val& section, const Val& key, Num fallback) {
    return BUILTIN(ini_read_real)(global, section, key, fallback);
}
void ini_write_real(const Val& section, const Val& key, Num value) {
    BUILTIN(ini_write_real)(global, section, key, value);
}
Num current_time() { return read(skl::builtin_variable_id("current_time")); }
void url_open(const Val& address) { BUILTIN(url_open)(global, address); }
void game_end() { BUILTIN(game_end)(global); }

}  // namespace game
