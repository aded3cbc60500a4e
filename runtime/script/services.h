// The built-ins that the game uses for drawing, sound, input and storage, with typed parameters. To give game
// code another one, declare it here and add its line to services.cpp.
#pragma once

#include "runtime/script/variables.h"

namespace game {

// Red is the low byte.
inline constexpr int c_black = 0x000000, c_white = 0xFFFFFF, c_red = 0x0000FF, c_lime = 0x00FF00,
                     c_yellow = 0x00FFFF, c_aqua = 0xFFFF00, c_orange = 0x40A0FF;
inline constexpr int fa_left = 0, fa_center = 1, fa_right = 2;

// The camera of view 0, and layers.
Val view_camera();
Num camera_get_view_x(const Val& camera);
Num camera_get_view_y(const Val& camera);
void camera_set_view_pos(const Val& camera, Num x, Num y);
void camera_set_view_size(const Val& camera, Num width, Num height);
void show_first_view();
Num layer_get_id(const Val& name);
Num layer_get_x(Num layer);
Num layer_get_y(Num layer);
void layer_x(Num layer, Num x);
void layer_y(Num layer, Num y);

// Drawing. A frame of -1 is the instance's own image_index.
void draw_self(Self self);
void draw_sprite(Self self, Num sprite, Num frame, Num x, Num y);
void draw_sprite_ext(Self self, Num sprite, Num frame, Num x, Num y, Num xscale, Num yscale, Num angle,
                     Num colour, Num alpha);
void draw_sprite_part_ext(Self self, Num sprite, Num frame, Num left, Num top, Num width, Num height, Num x,
                          Num y, Num xscale, Num yscale, Num colour, Num alpha);
void draw_rectangle_color(Num x1, Num y1, Num x2, Num y2, Num colour1, Num colour2, Num colour3, Num colour4,
                          bool outline);
void draw_text_transformed_color(Num x, Num y, const Val& text, Num xscale, Num yscale, Num angle,
                                 Num colour1, Num colour2, Num colour3, Num colour4, Num alpha);
void draw_set_alpha(Num alpha);
void draw_set_font(Num font);
void draw_set_halign(Num alignment);
void shader_set(Num shader);
void shader_reset();

// Fonts, sprites, surfaces and the window.
Num font_add(const Val& file, Num size, bool bold, bool italic, Num first_character, Num last_character);
Num sprite_create_from_surface(Num surface, Num x, Num y, Num width, Num height, bool remove_background,
                               bool smooth, Num x_origin, Num y_origin);
void sprite_delete(Num sprite);
Num application_surface();
void surface_resize(Num surface, Num width, Num height);
void texture_prefetch(const Val& group);
void texture_flush(const Val& group);
Val room_get_name(Num room);
void display_reset(Num anti_aliasing, bool vsync);
void display_set_gui_size(Num width, Num height);
void window_set_size(Num width, Num height);
void window_center();

// A sound is an asset or the id of one playing of it.
Val audio_play_sound(const Val& sound, Num priority, bool loop);
void audio_stop_sound(const Val& sound);
bool audio_is_playing(const Val& sound);
Val audio_sound_get_track_position(const Val& sound);
void audio_sound_set_track_position(const Val& sound, Num seconds);
Val audio_sound_get_gain(const Val& sound);
void audio_sound_gain(const Val& sound, Num gain, Num milliseconds);
void audio_pause_all();
void audio_resume_all();
void audio_stop_all();

// Input.
bool keyboard_check(Num key);
bool keyboard_check_pressed(Num key);
Num keyboard_key();
bool gamepad_is_connected(Num slot);
bool gamepad_button_check(Num slot, Num button);
bool gamepad_button_check_pressed(Num slot, Num button);
Num gamepad_axis_value(Num slot, Num axis);

// Maps and lists. Adding a key that is there already changes nothing.
Num ds_map_create();
void ds_map_destroy(Num map);
bool ds_map_alive(Num map);
void ds_map_add(Num map, const Val& key, const Val& value);
void ds_map_set(Num map, const Val& key, const Val& value);
bool ds_map_exists(Num map, const Val& key);
Val ds_map_find_value(Num map, const Val& key);
Num ds_list_create();
void ds_list_destroy(Num list);
void ds_list_add(Num list, const Val& value);
void ds_list_delete(Num list, Num position);
Num ds_list_size(Num list);
Val ds_list_find_value(Num list, Num position);

// The settings file and the system.
void ini_open(const Val& file);
void ini_close();
Num ini_read_real(const Val& section, const Val& key, Num fallback);
void ini_write_real(const Val& section, const Val& key, Num value);
Num current_time();
void url_open(const Val& address);
void game_end();

}  // namespace game
