// The probes to the left and to the right differ by a pixel here and there; levels and jumps are tuned to
// that, so it stays.
#include <algorithm>

#include "game/game.h"

namespace game {
namespace {

constexpr int kGroundReach = 4;

// One call of move_land_x.
class Walk {
public:
    Walk(Self body, Num probe_height)
        : self_(body),
          side_(body[xspd] > 0 ? 1 : -1),
          half_(body[half_width]),
          top_(body[y] - probe_height) {}

    bool run() {
        Num remaining = abs(self_[xspd]) - 1;
        for (; remaining >= 0; remaining -= 1) {
            if (!advance(side_, side_ > 0 ? half_ + 1 : half_ - 2)) return stop();
        }
        // Even a fraction of 0 probes, so a body standing in a slope is lifted or lowered onto it.
        const Num fraction = side_ * (remaining + 1);
        return advance(fraction, (side_ > 0 ? half_ : -half_) + fraction) ? false : stop();
    }

private:
    bool touches(int object, Num from, Num to, Num top, Num bottom) const {
        return bool(coll_rect(self_, self_[x] + from, top, self_[x] + to, bottom, object));
    }

    bool blocked(Num shift, Num top, Num bottom) const {
        return touches(obj::o_wall, shift - half_, shift + half_, top, bottom) ||
               touches(obj::o_slope, shift - half_, shift + half_, top, bottom);
    }

    // `wall_reach` is the right edge of the probe for walls, relative to x.
    bool advance(Num shift, Num wall_reach) {
        const Num feet = self_[y];
        const bool level = !touches(obj::o_slope, shift - half_, shift + half_, top_, feet) &&
                           !touches(obj::o_wall, shift - half_, wall_reach, top_, feet);
        if (!level && blocked(shift, top_, feet - 1)) return false;

        self_[x] += shift;
        if (!level) {
            self_[y] -= 1;
        } else if (!blocked(0, feet, feet + 1) && blocked(0, feet, feet + 2)) {
            self_[y] += 1;
        }
        return true;
    }

    bool stop() {
        self_[x] = side_ > 0 ? floor(self_[x]) : ceil(self_[x]);
        if (!blocked(side_, top_, self_[y])) self_[x] += side_;
        return true;
    }

    Self self_;
    int side_;
    Num half_;
    Num top_;
};

// Across the width of the body.
bool band_touches(Self self, Num top, Num bottom, const Val& target) {
    return bool(coll_rect(self, self[x] - self[half_width], top, self[x] + self[half_width], bottom, target));
}

void rise(Self self) {
    const auto head = [&] { return self[y] - self[body_height]; };
    const Num rise_by = self[yspd];
    if (!band_touches(self, head() + rise_by, head(), obj::o_wall) ||
        band_touches(self, head(), self[y], obj::o_wall)) {
        self[y] += rise_by;
        return;
    }
    self[y] = round(self[y]);
    // Rounding can move the probe off the wall that was found, so the search is bounded.
    for (Num left_to_go = 2 - rise_by; left_to_go > 0; left_to_go -= 1) {
        if (band_touches(self, head() - 1, head(), obj::o_wall)) return;
        self[y] -= 1;
    }
}

// Lands on the ground under the feet, unless some of that ground reaches into the body: then it is being
// passed.
bool land(Self self, Num foot_offset) {
    const Num feet = self[y] + foot_offset;
    const std::vector<Val> ground = collision_rectangle_list(
        self, self[x] - self[half_width], feet, self[x] + self[half_width], feet + 1, obj::o_plat);
    const auto any_between = [&](Num top, Num bottom) {
        return std::ranges::any_of(ground,
                                   [&](const Val& piece) { return band_touches(self, top, bottom, piece); });
    };
    if (ground.empty() || any_between(self[y] - self[body_height], self[y] - 1 + foot_offset / 2))
        return false;

    self[y] = floor(self[y]);
    while (self[y] <= feet + 1 && !any_between(self[y], self[y] + 1)) self[y] += 1;
    self[yspd] = 0;
    return true;
}

}  // namespace

void set_mask(Self self, Num mask) {
    SKL_FRAME(set_mask);
    self[mask_index] = mask;
    self[half_width] = (self[bbox_right] - self[bbox_left]) / 2;
    self[body_height] = self[bbox_bottom] - self[bbox_top];
}

bool on_land(Self self) {
    SKL_FRAME(on_land);
    return band_touches(self, self[y], self[y] + kGroundReach, obj::o_plat);
}

bool pos_land(Self self, OrZero side) {
    SKL_FRAME(pos_land);
    const Num outer = side > 0 ? self[x] + self[half_width] : self[x] - self[half_width];
    return bool(coll_rect(self, self[x], self[y], outer, self[y] + kGroundReach, obj::o_plat));
}

bool move_x(Self self, OrZero foot_offset) {
    SKL_FRAME(move_x);
    const Num velocity = self[xspd];
    if (velocity == 0) return false;

    const Num side = sign(velocity);
    const Num reach = max(abs(velocity), 1);
    const auto wall_within = [&](Num distance) {
        const Num edge = self[x] + side * self[half_width];
        return coll_rect(self, edge, self[bbox_top], edge + side * distance, self[y] + foot_offset,
                         obj::o_wall);
    };
    if (!wall_within(reach)) {
        self[x] += velocity;
        return false;
    }
    self[x] = side > 0 ? floor(self[x]) : ceil(self[x]);
    for (Num left_to_go = reach + 2; left_to_go > 0 && !wall_within(1); left_to_go -= 1) self[x] += side;
    return true;
}

bool move_land_x(Self self, const Val& probe_height) {
    SKL_FRAME(move_land_x);
    return self[xspd] != 0 && Walk(self, or_default(probe_height, self[body_height])).run();
}

bool move_y(Self self, OrZero foot_offset) {
    SKL_FRAME(move_y);
    if (self[yspd] == 0) return false;
    if (self[yspd] < 0) {
        rise(self);
        return false;
    }
    if (foot_offset < 0) script_error("move_y: the foot offset must not be negative");

    Num remaining = self[yspd] - 1;
    for (; remaining >= 0; remaining -= 1) {
        if (land(self, foot_offset)) return true;
        self[y] += 1;
    }
    if (land(self, foot_offset)) return true;
    self[y] += remaining + 1;
    return false;
}

}  // namespace game
