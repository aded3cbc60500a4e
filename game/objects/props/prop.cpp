#include "game/objects/props/prop.h"

#include "game/objects/players/player.h"

namespace game::props {

bool is_standing(Self body) { return body[anim_event] == kGroundLogic; }

std::vector<Val> resting_bodies(Self self) {
    std::vector<Val> bodies;
    for (const int family : {obj::o_player, obj::o_enemy}) {
        for (Self body : with(self, family)) {
            if (is_standing(body)) bodies.push_back(body);
        }
    }
    for (Self pickup : with(self, obj::o_item)) {
        if (pickup[land]) bodies.push_back(pickup);
    }
    return bodies;
}

bool lies_on(Self body, Self platform) {
    return body[y] <= platform[y] && place_meeting(body, body[x], body[y] + 1, platform);
}

bool stands_on(Self player, Self platform) { return is_standing(player) && lies_on(player, platform); }

bool player_reached(Self self, Num line) {
    for (Self player : with(self, obj::o_player)) {
        if (player[x] >= line) return true;
    }
    return false;
}

void hurt_on_touch(Self player) {
    if (!is_protected(player)) take_hit(player);
}

bool survives_shot(Self self) {
    self[hp] -= self.other()[ap];
    if (self[hp] <= 0) return false;
    play_sound(snd::hit, kNormalPriority);
    return true;
}

void draw_tiled(Self self, Num frame) {
    for (int i = 0; i < self[image_xscale]; ++i) {
        draw_sprite(self, self[sprite_index], frame, self[x] + kTile * i, self[y]);
    }
}

}  // namespace game::props
