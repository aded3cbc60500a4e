#include "game/objects/enemies/kyr/press.h"

namespace game {
namespace {

constexpr int kSlamSpeed = 8;
constexpr int kLinkHeight = 8;

}  // namespace

void stand_proof(Self self) {
    self[y] += 1;
    self[unhit] = kShotsAbsorbed;
    self[undmg] = 0;
    self[visible] = true;
    self[step] = 0;
}

void add_press_states(Self self, CreatureEvent event) {
    for (const State state : {kWait, kIdle}) anim_add(self, state, {.event = event, .image = {0}});
    anim_switch(self, kWait);
}

bool waits_for_view(Self self, Num margin) {
    if (!in_state(self, kWait)) return false;
    if (is_come(self, margin)) anim_switch(self, kIdle);
    return true;
}

bool has_player_within(Self self, Num reach) {
    for (Self player : with(self, obj::o_player)) {
        if (abs(player[x] - self[x]) <= reach) return true;
    }
    return false;
}

bool slam(Self self) {
    self[y] += kSlamSpeed;
    return position_meeting(self[x], self[bbox_bottom] + 1, obj::o_plat);
}

void draw_on_shaft(Self self, int link) {
    for (Num at_y = self[ystart]; at_y < self[y]; at_y += kLinkHeight)
        draw_sprite(self, link, 0, self[x], at_y);
    draw_self(self);
}

}  // namespace game
