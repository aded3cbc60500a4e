// One player's fingers on the keyboard, for one frame.
#pragma once

#include "game/objects/system/input.h"
#include "tests/game/bot/geometry.h"
#include "tests/game/game_test.h"

namespace game::bot {

// In the order of a player's bindings.
enum Action { kUp, kDown, kLeft, kRight, kShot, kJump, kSlide, kLock, kLeftGun, kRightGun, kBomb };

struct Hands {
    Keys& keys;
    const Keys& keys_before;
    int player;

    void hold(Action action) const { keys.insert(key_of(action)); }
    // A key that is down comes up first.
    void tap(Action action) const { tap_key(key_of(action)); }
    void tap_start() const { tap_key(skl::vk::enter); }
    void steer(Heading heading) const {
        if (heading.across != 0) hold(heading.across < 0 ? kLeft : kRight);
        if (heading.downwards != 0) hold(heading.downwards < 0 ? kUp : kDown);
    }

private:
    int key_of(Action action) const {
        return first(obj::o_input)[key][action + kKeysPerPlayer * player].to_int();
    }
    void tap_key(int code) const {
        if (!keys_before.contains(code)) keys.insert(code);
    }
};

}  // namespace game::bot
