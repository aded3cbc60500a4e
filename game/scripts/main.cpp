#include "game/game.h"

namespace game {
namespace {

constexpr double kDeadBulletSpeed = 1.4;
constexpr int kFullHitPoints = 3;
constexpr int kAllGunsAtTopLevel = 8;

bool in_view_columns(Self self, Num margin) {
    const Num view_x = cam_x();
    return self[bbox_right] >= view_x + margin && self[bbox_left] <= view_x + kViewWidth - margin;
}

bool in_view_rows(Self self, Num margin) {
    const Num view_y = cam_y();
    return self[bbox_bottom] >= view_y + margin && self[bbox_top] <= view_y + kViewHeight - margin;
}

bool is_at_entry_edge(Self self, Num margin) {
    const Num entry = self[in];
    if (entry == kInView) return in_view(self, margin);
    if (entry == kLeftOfView) return in_view_rows(self, margin) && self[bbox_right] <= cam_x() + margin;
    if (entry == kRightOfView)
        return in_view_rows(self, margin) && self[bbox_left] >= cam_x() + kViewWidth - margin;
    if (entry == kAboveView) return in_view_columns(self, margin) && self[bbox_bottom] <= cam_y() + margin;
    return in_view_columns(self, margin) && self[bbox_top] >= cam_y() + kViewHeight - margin;
}

bool players_passed_trigger(Self self) {
    if (!instance_exists(obj::o_player)) return false;
    const Point players = get_player_pos();
    const Num entry = self[in];
    if (entry == 0) return players.x >= self[it] && in_view_rows(self, 0);
    if (entry == 1) return players.x <= self[it] && in_view_rows(self, 0);
    if (entry == 2) return players.y >= self[it] && in_view_columns(self, 0);
    return players.y <= self[it] && in_view_columns(self, 0);
}

Num midway(Num a, Num b) { return a - b > 0 ? b + (a - b) / 2 : a - (a - b) / 2; }

std::string clock_text(Num seconds, Num fraction) {
    return num_string(floor(seconds / 60), 2) + ":" + num_string(seconds % 60, 2) + "." +
           num_string(fraction, 2);
}

}  // namespace

bool in_view(Self self, OrZero margin) {
    SKL_FRAME(in_view);
    return in_view_columns(self, margin) && in_view_rows(self, margin);
}

bool is_come(Self self, OrZero margin) {
    SKL_FRAME(is_come);
    if (!global[play]) return false;
    return self[it] == -1 ? is_at_entry_edge(self, margin) : players_passed_trigger(self);
}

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
    return point_direction(from_x, from_y, player[x], player[y] - ceil(player[he] / 2));
}

Num get_near_player_dir(Num from_x, Num from_y) {
    SKL_FRAME(get_near_player_dir);
    const Val player = instance_nearest(from_x, from_y, obj::o_player);
    return player ? get_player_dir(from_x, from_y, player) : 0;
}

void fire_dblt(Self self, Num from_x, Num from_y) {
    SKL_FRAME(fire_dblt);
    if (self[hp] != 0 || !global[dblt] || !in_view(self)) return;
    const Num aim = get_near_player_dir(from_x, from_y);
    create(from_x, from_y, obj::o_blt_e_aimed)[init](aim, kDeadBulletSpeed);
}

void act_hitbox(Self self, Num ahead, Num below, Num sprite, Num power) {
    SKL_FRAME(act_hitbox);
    deact_hitbox(self);
    const Val box = create(self[x] + self[image_xscale] * ahead, self[y] + below, self[hb]);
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

void clear_stage(Self self) {
    SKL_FRAME(clear_stage);
    for (Self enemy : with(self, obj::o_enemy)) event_user(enemy, kDie);
    instance_destroy(obj::o_bullet_e);
}

void next_stage() {
    SKL_FRAME(next_stage);
    global[stage] += 1;
    if (!global[oneb]) {
        for (int player = 0; player <= global[two]; ++player) global[hp][player][set](kFullHitPoints);
    }
    room_goto(room::r_select);
}

bool isfull(Num player) {
    SKL_FRAME(isfull);
    const Val levels = global[get][player];
    if (levels[0] + levels[1] + levels[2] + levels[3] != kAllGunsAtTopLevel) return false;
    return global[oneb] || global[hp][player][get]() == kFullHitPoints;
}

std::string get_rushtime_str() {
    SKL_FRAME(get_rushtime_str);
    return clock_text(floor(global[rushtime] / 60), global[rushtime] % 60);
}

std::string get_usetime_str() {
    SKL_FRAME(get_usetime_str);
    return clock_text(floor(global[usetime] / 1000), floor(global[usetime] % 1000 * 0.1));
}

}  // namespace game
