#include "game/game.h"

namespace game {
namespace {

constexpr int kKeyF1 = 112;
constexpr int kLargestWindowScale = 4;

const Var count{"count"};  // of a counter

}  // namespace

Val create(Num at_x, Num at_y, Num object, const Val& variables) {
    SKL_FRAME(create);
    return instance_create_depth(at_x, at_y, 0, object, variables);
}

Val coll_rect(Self self, Num x1, Num y1, Num x2, Num y2, const Val& target, bool precise) {
    SKL_FRAME(coll_rect);
    return collision_rectangle(self, x1, y1, x2, y2, target, precise);
}

SKL_SCRIPT(get_playerCounter) { result = self[count]; }
SKL_SCRIPT(set_playerCounter) { self[count] = args[0]; }
SKL_SCRIPT(add_playerCounter) { self[count] += args[0]; }
SKL_SCRIPT(sub_playerCounter) { self[count] -= args[0]; }
SKL_SCRIPT(minadd_playerCounter) { self[count] = min(self[count] + args[0], args[1]); }

SKL_SCRIPT(playerCounter) {
    self[count] = args[0];
    for (const Var* operation : {&get, &set, &add, &sub, &minadd}) {
        self[*operation] = method(self, operation->name() + std::string("_playerCounter"));
    }
}

Val playerCounter(Num initial) { return construct("playerCounter", {initial.value()}); }

void draw_spr(Self self, Num sprite, Num frame, Num at_x, Num at_y, Num xscale, Num yscale) {
    SKL_FRAME(draw_spr);
    draw_sprite_ext(self, sprite, frame, at_x, at_y, xscale, yscale, 0, c_white, self[image_alpha]);
}

void draw_rect(Num x1, Num y1, Num x2, Num y2, RectColour colour, Opacity opacity) {
    SKL_FRAME(draw_rect);
    draw_set_alpha(opacity);
    draw_rectangle_color(x1, y1, x2, y2, colour, colour, colour, colour, false);
    draw_set_alpha(1);
}

void draw_black(Num opacity) {
    SKL_FRAME(draw_black);
    if (opacity > 0) draw_rect(0, 0, kViewWidth, kViewHeight, c_black, opacity);
}

void draw_view(Num opacity, Num colour) {
    SKL_FRAME(draw_view);
    if (opacity > 0)
        draw_rect(cam_x(), cam_y(), cam_x() + kViewWidth, cam_y() + kViewHeight, colour, opacity);
}

Val play_sound(Num sound, Num priority, StopFirst stop_first) {
    SKL_FRAME(play_sound);
    if (stop_first) audio_stop_sound(sound);
    return audio_play_sound(sound, priority, false);
}

Val play_sound_loop(Num sound, Num priority) {
    SKL_FRAME(play_sound_loop);
    audio_stop_sound(sound);
    return audio_play_sound(sound, priority, true);
}

bool less_time(Num period, Num length) {
    SKL_FRAME(less_time);
    return global[time] % period < length;
}

Num num_time(Num period, Num steps) {
    SKL_FRAME(num_time);
    return floor(global[time] % period / steps);
}

Num swing(Self self, Num low, Num high, Num phase, Num divisor) {
    SKL_FRAME(swing);
    const Num half = (high - low) / 2;
    return low + half + half * dsin(floor(self[swing_time] / divisor) % 360 + phase);
}

Num view_lerp(Num current, Num target, Num amount, Num snap_distance) {
    if (current == target || abs(current - target) <= snap_distance) return target;
    return round(lerp(current, target, amount) * 4) / 4;
}

void background_x(const Val& layer, Num offset) {
    SKL_FRAME(background_x);
    layer_x(layer_get_id(layer), offset);
}

void background_y(const Val& layer, Num offset) {
    SKL_FRAME(background_y);
    layer_y(layer_get_id(layer), offset);
}

void window_size() {
    SKL_FRAME(window_size);
    for (int scale = 1; scale <= kLargestWindowScale; ++scale) {
        if (!keyboard_check_pressed(kKeyF1 + scale - 1)) continue;
        window_set_size(kViewWidth * scale, kViewHeight * scale);
        return;
    }
}

}  // namespace game
