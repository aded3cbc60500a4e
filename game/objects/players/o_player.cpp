// The parent of the four characters: reads a player's controls, keeps the figure in view, takes hits and
// brings it back after a death. Its guns are in guns.cpp.
#include "game/objects/bullets/bullet.h"
#include "game/objects/players/player.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

constexpr int kDepths = 5 + 4;  // the players swap these two in every step, so neither hides the other
constexpr int kLostBelowView = 28;
constexpr int kSideMargin = 8, kTopMargin = 2;
constexpr int kWellInView = 32;  // below its top
constexpr int kSafeAboveBottom = 24;
constexpr int kProtectedAfterHit = 90, kProtectedAfterRebirth = 180;
constexpr int kLongestHold = 120;

const Var held_time{"held_time"};  // steps for which the partner has kept him from walking back
const Var barrier{"barrier"};      // where a wall stopped him on his way right; 0 once he is past it

void switch_class(Self self, Num way) {
    const Num next = next_gun_class(self, way);
    if (next == class_in_use(self)) return;
    self[change_gun](class_in_use(self), next);
    global[use][self[idx]] = next;
}

void drop_bomb(Self self) {
    const Val bombs = global[bomb][self[idx]];
    if (bombs[get]() <= 0 || instance_exists(obj::o_bomb)) return;
    bombs[sub](1);
    create(self[idx], 0, obj::o_bomb);
    for (Self enemy : with(self, obj::o_enemy)) {
        if (enemy[met] && !enemy[boss] && in_view(enemy)) event_user(enemy, kDie);
    }
    for (Self bullet : with(self, obj::o_bullet_e)) {
        if (bullet[immunity] < kBombProof) instance_destroy(bullet);
    }
}

void read_controls(Self self) {
    const bool in_control = is_alive(self) && !first(obj::o_stage)[lock];
    const Self controls = first(obj::o_input);
    const auto action = [&](const Var& getter) { return in_control && controls[getter](self[idx]); };

    self[xdir] = action(right) - action(left);
    self[ydir] = action(down) - action(up);
    self[shot] = action(shot);
    self[jump] = action(jump);
    self[slide] = action(slide);
    if (action(lock)) global[aim_lock][self[idx]] = 1 - global[aim_lock][self[idx]];
    if (const int way = action(rgun) - action(lgun)) switch_class(self, way);
    if (action(bomb)) drop_bomb(self);
}

void drop_in(Self self, const Val& place) {
    const Self controller = first(obj::o_stage);
    self[x] = place[0];
    self[y] = place[1];
    anim_switch_force(self, kJump);
    self[yspd] = 0;
    self[miss] = 0;  // he may have been sliding
    // The camera must not take the leap for movement.
    controller[px][self[idx]] = self[x];
    controller[py][self[idx]] = body_y(self);
}

Val rebirth_place(Self self) { return first(obj::o_stage)[get_born_pos](self[x], self[y]); }

// Beside the partner, unless the view leaves him behind as well.
void catch_up_with_view(Self self) {
    Val place = rebirth_place(self);
    for (Self partner : with(self, obj::o_player)) {
        if (partner[idx] != self[idx] && is_alive(partner) && body_y(partner) >= cam_y() + kWellInView)
            place = array(partner[x], body_y(partner));
    }
    drop_in(self, place);
    self[hurt_tm] = global[time] + kProtectedAfterRebirth;
}

// The top edge of the view takes everybody down with it, through ledges too, but presses nobody into solid
// ground.
void keep_below_top(Self self) {
    const auto body_bottom = [&] { return self[y] - 1 + self[yoffset] / 2; };
    const Num height = self[y], bottom = body_bottom();
    self[y] = max(height, cam_y() + kTopMargin);
    if (self[y] == height || !coll_rect(self, self[x] - self[half_width], bottom, self[x] + self[half_width],
                                        body_bottom(), obj::o_wall))
        return;
    if (is_alive(self)) {
        catch_up_with_view(self);
    } else {
        self[y] = height;
    }
}

void watch_way_on(Self self) {
    if (self[xdir] > 0 && self[xspd] > 0 && self[x] <= self[xprevious]) {
        self[barrier] = self[x];
    } else if (self[x] > self[barrier]) {
        self[barrier] = 0;
    }
}

// The view goes back with whoever walks against its left edge, unless his partner is at the other end.
// Between that edge and a wall that the partner has passed he would be shut in, so he is not held for good.
void end_long_hold(Self self, bool at_left_edge) {
    bool held = at_left_edge && self[xdir] < 0 && self[barrier] > 0 && cam_x() > first(obj::o_stage)[min_x];
    for (Self player : with(self, obj::o_player))
        held &= is_alive(player) && (player[idx] == self[idx] || player[x] > self[barrier]);
    self[held_time] = held ? self[held_time] + 1 : 0;
    if (self[held_time] > kLongestHold) catch_up_with_view(self);
}

void keep_in_view(Self self) {
    const auto feet_in = [&](int ground) {
        return bool(coll_rect(self, self[x] - 6, self[y], self[x] + 5, self[y], ground));
    };
    // A shaking edge would push whoever stands at it further and further.
    const int moved_by_edge = x_in_view_at(self, steady_view_x(first(obj::o_stage)), kSideMargin);
    if (!moved_by_edge) watch_way_on(self);
    // The edge of the view can push a player into rising ground.
    if (moved_by_edge && (feet_in(obj::o_wall) || feet_in(obj::o_slope))) self[y] -= 1;
    keep_below_top(self);
    end_long_hold(self, moved_by_edge > 0);
}

bool lies_on_safe_ground(Self self) {
    const Val ground = coll_rect(self, self[x] - self[half_width], self[y], self[x] + self[half_width],
                                 self[y] + 4, obj::o_plat);
    return self[y] <= cam_y() + kViewHeight - kSafeAboveBottom && ground && ground[fixed];
}

void refill_hit_points(Self self) { hit_points(self)[set](global[one_hit] ? 1 : 3); }

void set_up_gun(Self self) { self[change_gun](class_in_use(self), class_in_use(self)); }

}  // namespace

bool is_protected(Self self) { return self[miss] || self[hurt_tm] > global[time]; }

void take_hit(Self self) {
    hit_points(self)[sub](1);
    if (!is_alive(self)) return anim_switch(self, kDying);
    self[hurt_tm] = global[time] + kProtectedAfterHit;
    play_sound(self[hurtsfx], kHighPriority);
}

SKL_EVENT(o_player, Create_0) {
    self[depth] = 5;
    for (const Var* variable :
         {&xspd, &yspd, &xdir, &miss, &hurt_tm, &yoffset, &bltnum, &eft_num, &held_time, &barrier})
        self[*variable] = 0;
    self[hurtsfx] = snd::hurt_vosk;
    self[alarm][kGunSetUpAlarm] = 1;  // by then it knows whose it is
    anim_init(self);
}

SKL_IMPLEMENT(o_player, Create_0, setidx) {
    self[idx] = args[0];
    if (!is_alive(self)) refill_hit_points(self);  // the room changed before he was reborn
    self[bnobj] = args[0] == 0 ? obj::o_blt_basic_p1 : obj::o_blt_basic_p2;
    self[depth] -= args[0];
}

SKL_IMPLEMENT(o_player, Create_0, add_xspd) {
    const Num top_speed = self[walk_spd] * self[walk_rate];
    self[xspd] += self[xdir] * self[acc];
    if (abs(self[xspd]) > top_speed) self[xspd] = sign(self[xspd]) * top_speed;
}

SKL_IMPLEMENT(o_player, Create_0, sub_xspd) {
    self[xspd] = max(0, abs(self[xspd]) - self[acc]) * sign(self[xspd]);
}

SKL_IMPLEMENT(o_player, Create_0, reborn) {
    if (lies_on_safe_ground(self)) {
        anim_switch(self, kStand);
    } else {
        drop_in(self, rebirth_place(self));
    }
    self[miss] = 0;
    self[visible] = true;
    refill_hit_points(self);
    self[hurt_tm] = global[time] + kProtectedAfterRebirth;
    set_up_gun(self);
}

// The firing pose has two phases.
SKL_EVENT(o_player, Alarm_0) {
    if (self[fire] == 1) {
        self[fire] = 2;
        self[alarm][kFiringPoseAlarm] = self[fire_tm];
    } else {
        self[fire] = 0;
    }
}

SKL_EVENT(o_player, Alarm_1) { self[create_eft11](); }

SKL_EVENT(o_player, Alarm_2) {
    const bool on_show = current_room() == room::r_rolesel || current_room() == room::r_select;
    if (!on_show) set_up_gun(self);
}

SKL_EVENT(o_player, Step_0) {
    self[depth] = kDepths - self[depth];
    if (!global[play]) return;

    read_controls(self);
    if (self[y] > cam_y() + kViewHeight + kLostBelowView)
        anim_switch(self, is_alive(self) ? kDying4 : kDying3);
    self[lockshot] = global[aim_lock][self[idx]] && self[shot];
    if (!self[lockshot]) self[lockdir] = kNoDirection;
    anim_update(self);
    keep_in_view(self);
}

SKL_EVENT(o_player, Collision_o_bullet_e) {
    if (is_protected(self) || self.other()[miss]) return;
    take_hit(self);
    event_user(self.other(), kBulletHits);
}

SKL_EVENT(o_player, Collision_o_enemy) {
    if (!is_protected(self) && !self.other()[undmg]) take_hit(self);
}

SKL_SHARED_EVENT(o_player, CleanUp_0, anim_destroy);

}  // namespace game
