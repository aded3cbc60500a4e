// The parent of all enemies and bosses: their defaults, their state machine, and what a player's shot does to
// them.
#include "game/objects/enemies/enemy.h"

namespace game {

SKL_EVENT(o_enemy, Create_0) {
    self[depth] = 6;
    self[hp] = 10;
    self[ap] = 1;
    self[xspd] = 0;
    self[yspd] = 0;
    self[visible] = false;
    self[red_tm] = 0;
    self[y] -= 1;  // placed on the ground's top edge, it stands on the pixel above
    self[wake_side] = kInView;
    self[wake_at] = -1;
    self[boss] = 0;
    self[met] = 0;
    self[grav] = 0.15;
    self[unhit] = kShotsPass;
    self[undmg] = 1;
    self[hit_sfx] = snd::hit;
    self[half_width] = 0;
    self[body_height] = 0;
    anim_init(self);
    event_user(self, kDeclareMethods);
    event_user(self, kBuildStates);
}

SKL_IMPLEMENT(o_enemy, Create_0, getcy) {
    result = self[bbox_top] + (self[bbox_bottom] - self[bbox_top]) / 2;
}

SKL_SHARED_EVENT(o_enemy, Step_0, anim_update);

SKL_EVENT(o_enemy, Collision_o_bullet_p) {
    if (!in_view(self) || self.other()[ap] == 0) return;
    if (self[unhit] > kShotsHurt) {
        if (self[unhit] == kShotsAbsorbed) spend_shot(self);
        return;
    }
    suffer_shot(self);
}

SKL_SHARED_EVENT(o_enemy, Draw_0, draw_self_flashing);

SKL_SHARED_EVENT(o_enemy, CleanUp_0, anim_destroy);

}  // namespace game
