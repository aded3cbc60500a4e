#include "game/game.h"

namespace game {
namespace {

constexpr double kDeadBulletSpeed = 1.4;

Num midway(Num a, Num b) { return a - b > 0 ? b + (a - b) / 2 : a - (a - b) / 2; }

}  // namespace

Point get_player_pos() {
    SKL_FRAME(get_player_pos);
    const Val one = instance_find(obj::o_player, 0);
    const Val another = instance_find(obj::o_player, 1);
    if (!one) return {cam_x() + kViewWidth / 2, cam_y() + kViewHeight / 2};
    if (!another) return {one[x], one[y]};
    return {midway(one[x], another[x]), midway(one[y], another[y])};
}

Val nearest_player(Self self) { return instance_nearest(self[x], self[y], obj::o_player); }

void view_dir(Self self) {
    SKL_FRAME(view_dir);
    self[image_xscale] = cam_x() + kViewWidth / 2 > self[x] ? 1 : -1;
}

void player_dir(Self self) {
    SKL_FRAME(player_dir);
    if (const Val player = nearest_player(self)) self[image_xscale] = player[x] > self[x] ? 1 : -1;
}

Num get_player_dir(Num from_x, Num from_y, const Val& player) {
    SKL_FRAME(get_player_dir);
    return point_direction(from_x, from_y, player[x], player[y] - ceil(player[body_height] / 2));
}

Num get_near_player_dir(Num from_x, Num from_y) {
    SKL_FRAME(get_near_player_dir);
    const Val player = instance_nearest(from_x, from_y, obj::o_player);
    return player ? get_player_dir(from_x, from_y, player) : 0;
}

void fire_dblt(Self self, Num from_x, Num from_y) {
    SKL_FRAME(fire_dblt);
    if (self[hp] != 0 || !global[last_bullets] || !in_view(self)) return;
    const Num aim = get_near_player_dir(from_x, from_y);
    create(from_x, from_y, obj::o_blt_e_aimed)[init](aim, kDeadBulletSpeed);
}

void act_hitbox(Self self, Num ahead, Num below, Num sprite, Num power) {
    SKL_FRAME(act_hitbox);
    deact_hitbox(self);
    const Val box = create(self[x] + self[image_xscale] * ahead, self[y] + below, self[hit_box_object]);
    self[hitbox] = box;
    box[dx] = ahead;
    box[dy] = below;
    box[sprite_index] = sprite;
    box[image_xscale] = self[image_xscale];
    box[owner] = self;
    box[ap] = power;
}

void deact_hitbox(Self self) {
    SKL_FRAME(deact_hitbox);
    if (self[hitbox] != noone) instance_destroy(self[hitbox]);
    self[hitbox] = noone;
}

}  // namespace game
