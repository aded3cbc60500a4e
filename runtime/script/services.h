// The built-ins that the game uses for drawing, sound, input and storage. Another one needs only a line here.
#pragma once

#include "runtime/core/values/builtin_variable_names.h"
#include "runtime/script/service.h"

namespace game {

// Red is the low byte.
inline constexpr int c_black = 0x000000, c_white = 0xFFFFFF, c_red = 0x0000FF, c_lime = 0x00FF00,
                     c_yellow = 0x00FFFF, c_aqua = 0xFFFF00, c_orange = 0x40A0FF;
inline constexpr int fa_left = 0, fa_center = 1, fa_right = 2;

// The camera of view 0, and layers.
inline Val view_camera() { return builtin_variable(skl::builtin_variable_id("view_camera"), 0); }
inline Service<Num(const Val& camera)> camera_get_view_x{"camera_get_view_x"};
inline Service<Num(const Val& camera)> camera_get_view_y{"camera_get_view_y"};
inline Service<void(const Val& camera, Num x, Num y)> camera_set_view_pos{"camera_set_view_pos"};
inline Service<void(const Val& camera, Num width, Num height)> camera_set_view_size{"camera_set_view_size"};
void show_first_view();
inline Service<Num(const Val& name)> layer_get_id{"layer_get_id"};
inline Service<Num(Num layer)> layer_get_x{"layer_get_x"};
inline Service<Num(Num layer)> layer_get_y{"layer_get_y"};
inline Service<void(Num layer, Num x)> layer_x{"layer_x"};
inline Service<void(Num layer, Num y)> layer_y{"layer_y"};

// Drawing. A frame of -1 is the instance's own image_index.
inline Service<void(Self self)> draw_self{"draw_self"};
inline Service<void(Self self, Num sprite, Num frame, Num x, Num y)> draw_sprite{"draw_sprite"};
inline Service<void(Self self, Num sprite, Num frame, Num x, Num y, Num xscale, Num yscale, Num angle,
                    Num colour, Num alpha)>
    draw_sprite_ext{"draw_sprite_ext"};
inline Service<void(Self self, Num sprite, Num frame, Num left, Num top, Num width, Num height, Num x, Num y,
                    Num xscale, Num yscale, Num colour, Num alpha)>
    draw_sprite_part_ext{"draw_sprite_part_ext"};
inline Service<void(Num x1, Num y1, Num x2, Num y2, Num colour1, Num colour2, Num colour3, Num colour4,
                    bool outline)>
    draw_rectangle_color{"draw_rectangle_color"};
inline Service<void(Num x, Num y, const Val& text, Num xscale, Num yscale, Num angle, Num colour1,
                    Num colour2, Num colour3, Num colour4, Num alpha)>
    draw_text_transformed_color{"draw_text_transformed_color"};
inline Service<void(Num alpha)> draw_set_alpha{"draw_set_alpha"};
inline Service<void(Num font)> draw_set_font{"draw_set_font"};
inline Service<void(Num alignment)> draw_set_halign{"draw_set_halign"};
inline Service<void(Num shader)> shader_set{"shader_set"};
inline Service<void()> shader_reset{"shader_reset"};

// Fonts, sprites, surfaces and the window.
inline Service<Num(const Val& file, Num size, bool bold, bool italic, Num first_character,
                   Num last_character)>
    font_add{"font_add"};
inline Service<Num(Num surface, Num x, Num y, Num width, Num height, bool remove_background, bool smooth,
                   Num x_origin, Num y_origin)>
    sprite_create_from_surface{"sprite_create_from_surface"};
inline Service<void(Num sprite)> sprite_delete{"sprite_delete"};
inline Num application_surface() { return builtin_variable(skl::builtin_variable_id("application_surface")); }
inline Service<void(Num surface, Num width, Num height)> surface_resize{"surface_resize"};
inline Service<void(const Val& group)> texture_prefetch{"texture_prefetch"};
inline Service<void(const Val& group)> texture_flush{"texture_flush"};
inline Service<Val(Num room)> room_get_name{"room_get_name"};
inline Service<Val(Num object)> object_get_name{"object_get_name"};
inline Service<void(Num anti_aliasing, bool vsync)> display_reset{"display_reset"};
inline Service<void(Num width, Num height)> display_set_gui_size{"display_set_gui_size"};
inline Service<void(Num width, Num height)> window_set_size{"window_set_size"};
inline Service<void()> window_center{"window_center"};

// A sound is an asset or the id of one playing of it.
inline Service<Val(const Val& sound, Num priority, bool loop)> audio_play_sound{"audio_play_sound"};
inline Service<void(const Val& sound)> audio_stop_sound{"audio_stop_sound"};
inline Service<bool(const Val& sound)> audio_is_playing{"audio_is_playing"};
inline Service<Val(const Val& sound)> audio_sound_get_track_position{"audio_sound_get_track_position"};
inline Service<void(const Val& sound, Num seconds)> audio_sound_set_track_position{
    "audio_sound_set_track_position"};
inline Service<Val(const Val& sound)> audio_sound_get_gain{"audio_sound_get_gain"};
inline Service<void(const Val& sound, Num gain, Num milliseconds)> audio_sound_gain{"audio_sound_gain"};
inline Service<void()> audio_pause_all{"audio_pause_all"};
inline Service<void()> audio_resume_all{"audio_resume_all"};
inline Service<void()> audio_stop_all{"audio_stop_all"};

// Input.
inline Service<bool(Num key)> keyboard_check{"keyboard_check"};
inline Service<bool(Num key)> keyboard_check_pressed{"keyboard_check_pressed"};
inline Num keyboard_key() { return builtin_variable(skl::builtin_variable_id("keyboard_key")); }
inline Service<Num()> gamepad_get_device_count{"gamepad_get_device_count"};
inline Service<bool(Num slot)> gamepad_is_connected{"gamepad_is_connected"};
inline Service<bool(Num slot, Num button)> gamepad_button_check{"gamepad_button_check"};
inline Service<bool(Num slot, Num button)> gamepad_button_check_pressed{"gamepad_button_check_pressed"};
inline Service<Num(Num slot, Num axis)> gamepad_axis_value{"gamepad_axis_value"};

// Maps and lists. Adding a key that is there already changes nothing.
inline Service<Num()> ds_map_create{"ds_map_create"};
inline Service<void(Num map)> ds_map_destroy{"ds_map_destroy"};
inline Service<bool(Num structure, Num type)> ds_exists{"ds_exists"};
inline bool ds_map_alive(Num map) { return ds_exists(map, 1); }
inline Service<void(Num map, const Val& key, const Val& value)> ds_map_add{"ds_map_add"};
inline Service<void(Num map, const Val& key, const Val& value)> ds_map_set{"ds_map_set"};
inline Service<bool(Num map, const Val& key)> ds_map_exists{"ds_map_exists"};
inline Service<Val(Num map, const Val& key)> ds_map_find_value{"ds_map_find_value"};
inline Service<Num()> ds_list_create{"ds_list_create"};
inline Service<void(Num list)> ds_list_destroy{"ds_list_destroy"};
inline Service<void(Num list, const Val& value)> ds_list_add{"ds_list_add"};
inline Service<void(Num list, Num position)> ds_list_delete{"ds_list_delete"};
inline Service<Num(Num list)> ds_list_size{"ds_list_size"};
inline Service<Val(Num list, Num position)> ds_list_find_value{"ds_list_find_value"};

// The settings file and the system.
inline Service<void(const Val& file)> ini_open{"ini_open"};
inline Service<void()> ini_close{"ini_close"};
inline Service<Num(const Val& section, const Val& key, Num fallback)> ini_read_real{"ini_read_real"};
inline Service<void(const Val& section, const Val& key, Num value)> ini_write_real{"ini_write_real"};
inline Num current_time() { return builtin_variable(skl::builtin_variable_id("current_time")); }
inline Service<void(const Val& address)> url_open{"url_open"};
inline Service<void()> game_end{"game_end"};

}  // namespace game
