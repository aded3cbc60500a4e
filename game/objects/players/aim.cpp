// The five aims, and the states and directions that go with them.
#include "game/objects/players/player.h"

namespace game {
namespace {

struct AimRow {
    Aim aim;
    int degrees, forward_turn;  // the direction is degrees + forward_turn * facing
    const char *standing, *walking, *falling;
};

// In the order of Aim.
constexpr AimRow kAims[] = {
    {Aim::kLevel, 90, -90, "stand", "walk", "fall"},
    {Aim::kUp, 90, 0, "aim_up", "walk_up", "fall_up"},
    {Aim::kUp45, 90, -45, "aim_up45", "walk_up45", "fall_up45"},
    {Aim::kDown45, 270, 45, "aim_down", "walk_down", "fall_down45"},
    {Aim::kDown, 270, 0, "stand", "walk", "fall_down"},
};

const AimRow& row_of(Aim aim) { return kAims[static_cast<int>(aim)]; }

}  // namespace

std::optional<Aim> aim_of_state(const Val& state) {
    if (state == "duck") return Aim::kLevel;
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

const char* standing_state(Aim aim) { return row_of(aim).standing; }
const char* walking_state(Aim aim) { return row_of(aim).walking; }
const char* falling_state(Aim aim) { return row_of(aim).falling; }

bool is_walking(Self self) {
    const Val state = self[anim];
    return std::ranges::any_of(kAims, [&](const AimRow& row) { return state == row.walking; });
}

bool is_falling(Self self) {
    const Val state = self[anim];
    return std::ranges::any_of(kAims, [&](const AimRow& row) { return state == row.falling; });
}

}  // namespace game
