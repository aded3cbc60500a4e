// Small routines that the whole game shares: creating, drawing, text, sound and timing.
#pragma once

#include "runtime/script/script.h"

namespace game {

using OrZero = Default<0>;

// At depth 0. The members of the struct `variables` are set before the Create event.
Val create(Num at_x, Num at_y, Num object, const Val& variables = undefined);
inline Val create(Point at, Num object) { return create(at.x, at.y, object); }

// The first instance of the target that the rectangle touches, other than `self`; or noone.
Val coll_rect(Self self, Num x1, Num y1, Num x2, Num y2, const Val& target, bool precise = true);

// A struct that counts a player's hit points or bombs.
Val playerCounter(Num initial);

// With the instance's own alpha.
void draw_spr(Self self, Num sprite, Num frame, Num at_x, Num at_y, Num xscale = 1, Num yscale = 1);
using RectColour = Default<c_black>;
using Opacity = Default<1>;
void draw_rect(Num x1, Num y1, Num x2, Num y2, RectColour colour = {}, Opacity opacity = {});
void draw_black(Num opacity);             // over the GUI
void draw_view(Num opacity, Num colour);  // over the view

// These leave the font and the alignment as they set them.
using Align = Default<fa_left>;
using Colour = Default<c_white>;
using Shadow = Default<c_black>;
using Scale = Default<1>;
using Angle = Default<0>;
void show_text(Num at_x, Num at_y, const Val& text, Num align, Num colour, Num xscale, Num yscale, Num angle);
void show_en_text(Num at_x, Num at_y, const Val& text, Align align = {}, Colour colour = {},
                  Scale xscale = {}, Scale yscale = {}, Angle angle = {});
void show_zh_text(Num at_x, Num at_y, const Val& text, Align align = {}, Colour colour = {},
                  Scale xscale = {}, Scale yscale = {}, Angle angle = {});
void show_shadow_text(Num at_x, Num at_y, const Val& text, Num align, Num colour, Num shadow, Num xscale,
                      Num yscale, Num angle);
void show_en_shadow_text(Num at_x, Num at_y, const Val& text, Align align = {}, Colour colour = {},
                         Shadow shadow = {}, Scale xscale = {}, Scale yscale = {}, Angle angle = {});
void show_zh_shadow_text(Num at_x, Num at_y, const Val& text, Align align = {}, Colour colour = {},
                         Shadow shadow = {}, Scale xscale = {}, Scale yscale = {}, Angle angle = {});

// Padded with zeros.
std::string num_string(const Val& number, int width);

// When too many sounds play at once, a new one silences one of lower priority, or is not heard.
enum SoundPriority {
    kTunePriority,
    kLowPriority,     // what few would miss: footsteps, rumbling, a blast among many
    kNormalPriority,  // enemies' guns, hits, things that break
    kHighPriority,    // the players' own, pickups, warnings, a boss's last blast
    kBombPriority,
    kTopPriority  // menus and jingles
};

// A sound that is playing already is cut off, not layered.
using StopFirst = Default<true>;
Val play_sound(Num sound, Num priority, StopFirst stop_first = {});
Val play_sound_loop(Num sound, Num priority);

// On the game's clock: true for `length` steps of every period; a number that rises every `steps` steps.
bool less_time(Num period, Num length);
Num num_time(Num period, Num steps);

// A sine between low and high that advances one degree every `divisor` steps of swing_time.
Num swing(Self self, Num low, Num high, Num phase, Num divisor);

// One smoothing step, on a grid of quarter pixels.
Num view_lerp(Num current, Num target, Num amount, Num snap_distance);

void background_x(const Val& layer, Num offset);
void background_y(const Val& layer, Num offset);

// F1 to F4 choose one to four times the size of the view.
void window_size();

}  // namespace game
