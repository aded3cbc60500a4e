// The five aims, and the states and directions that go with them.
#include "game/objects/players/player.h"

namespace game {
namespace {

struct AimRow {
    Aim aim;
    int degrees, forward_turn;  // the direction is degrees + forward_turn * facing
    State standing, walking, falling;
};

// In the order of Aim.
constexpr AimRow kAims[] = {
    {Aim::kLevel, 90, -90, kStand, kWalk, kFall},
    {Aim::kUp, 90, 0, kAimUp, kWalkUp, kFallUp},
    {Aim::kUp45, 90, -45, kAimUp45, kWalkUp45, kFallUp45},
    {Aim::kDown45, 270, 45, kAimDown, kWalkDown, kFallDown45},
    {Aim::kDown, 270, 0, kStand, kWalk, kFallDown},
};

const AimRow& row_of(Aim aim) { return kAims[static_cast<int>(aim)]; }

}  // namespace

std::optional<Aim> aim_of_state(const Val& state) {
    if (state == kDuck) return Aim::kLevel;
    for (const AimRow& row : kAims) {
        if (is_any_of(state, row.standing, row.walking, row.falling)) return row.aim;
    }
    return std::nullopt;
}

std::optional<Aim> aim_of_direction(Num degrees) {
    for (const AimRow& row : kAims) {
        if (is_any_of(degrees, row.degrees + row.forward_turn, row.degrees - row.forward_turn))
            return row.aim;
    }
    return std::nullopt;
}

Aim held_aim(Self self) {
    if (self[ydir] == 0) return Aim::kLevel;
    if (self[xdir] == 0) return self[ydir] == 1 ? Aim::kDown : Aim::kUp;
    return self[ydir] == 1 ? Aim::kDown45 : Aim::kUp45;
}

Num aim_direction(Self self, Aim aim) {
    return row_of(aim).degrees + row_of(aim).forward_turn * self[image_xscale];
}

State standing_state(Aim aim) { return row_of(aim).standing; }
State walking_state(Aim aim) { return row_of(aim).walking; }
State falling_state(Aim aim) { return row_of(aim).falling; }

bool is_walking(Self self) {
    return std::ranges::any_of(kAims, [&](const AimRow& row) { return in_state(self, row.walking); });
}

bool is_falling(Self self) {
    return std::ranges::any_of(kAims, [&](const AimRow& row) { return in_state(self, row.falling); });
}

}  // namespace game
