// The flash of whatever has just survived a hit.
#pragma once

#include "game/game.h"

namespace game {

// Draws in the colour of the hit flash for as long as it exists, if the instance is flashing.
class HitFlash {
public:
    explicit HitFlash(Self self) : on_(self[red_tm] > global[time]) {
        if (on_) shader_set(shd::hit_flash);
    }
    ~HitFlash() {
        if (on_) shader_reset();
    }
    HitFlash(const HitFlash&) = delete;

private:
    bool on_;
};

inline void start_hit_flash(Self self) {
    constexpr int kFlashSteps = 2;
    self[red_tm] = global[time] + kFlashSteps;
}

inline void draw_self_flashing(Self self) {
    const HitFlash flash(self);
    draw_self(self);
}

}  // namespace game
