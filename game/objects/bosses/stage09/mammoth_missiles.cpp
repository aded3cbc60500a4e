// The mammoth's missiles drift for half a second, then make for the ground near a player. o_enemy61 turns
// slowly and can be shot down; o_enemy61a turns at once, is twice as fast, and cannot.
#include "game/objects/enemies/flyer.h"

namespace game {
namespace {

constexpr State kFire{"fire"}, kAim{"aim"};

constexpr int kDriftSteps = 30;
constexpr int kFarthestFromView = 160;
constexpr int kFlameDistance = 10;

void head(Self self, Num heading) {
    self[direction] = heading;
    self[image_angle] = heading;
}

void pick_target(Self self, Num spread) {
    const Val player = nearest_player(self);
    self[tx] = player ? Num(player[x] + random_range(-spread, spread)) : Num(self[x]);
}

Num target_direction(Self self) { return point_direction(self[x], self[y], self[tx], self[ty]); }

void dive(Self self, Num velocity) {
    self[speed] = velocity;
    anim_switch(self, kFly);
}

}  // namespace

SKL_EVENT(o_enemy61, Create_0) {
    event_inherited(self);
    wake(self);
    self[hp] = 30;
    self[speed] = 1;
    self[dir_spd] = 30;
    play_sound(snd::shot_missile, kNormalPriority);
}

SKL_IMPLEMENT(o_enemy61, Create_0, init) {
    head(self, args[0]);
    self[ty] = args[1];
}

SKL_STATE_METHOD(o_enemy61, fire_update) {
    pick_target(self, 16);
    anim_switch(self, kAim);
}

SKL_STATE_METHOD(o_enemy61, aim_update) {
    const Turn turn = next_turn(self, self[direction], target_direction(self));
    head(self, turn.heading);
    if (turn.aligned) dive(self, 3);
}

SKL_STATES(o_enemy61) {
    anim_add(self, kFire,
             {.event = kAirLogic, .image = {0}, .time = {kDriftSteps}, .update = self[fire_update]});
    anim_add(self, kAim, {.event = kAirLogic, .image = {0}, .time = {4}, .update = self[aim_update]});
    anim_add(self, kFly, {.event = kAirLogic, .image = {0}});
    anim_switch(self, kFire);
}

SKL_AIR_LOGIC(o_enemy61) {
    if (self[x] < cam_x() - kFarthestFromView || self[x] > cam_x() + kViewWidth + kFarthestFromView) {
        instance_destroy(self);
    } else if (self[y] >= self[ty]) {
        instance_destroy(self);
        create(self[x], self[ty], obj::o_eft_missile_burst);
    }
}

SKL_DEATH(o_enemy61) {
    instance_destroy(self);
    create(self[x], self[y], obj::o_eft_missile_burst);
    fire_dblt(self, self[x], self[y]);
}

SKL_EVENT(o_enemy61, Draw_0) {
    draw_sprite(self, spr::missile_flame, num_time(10, 5),
                self[x] - lengthdir_x(kFlameDistance, self[direction]),
                self[y] - lengthdir_y(kFlameDistance, self[direction]));
    event_inherited(self);
}

SKL_EVENT(o_enemy61a, Create_0) {
    event_inherited(self);
    self[unhit] = kShotsPass;
    self[speed] = 1.5;
}

SKL_STATE_IMPLEMENT(o_enemy61a, fire_update) {
    pick_target(self, 8);
    head(self, target_direction(self));
    dive(self, 6);
}

SKL_STATES(o_enemy61a) {
    anim_add(self, kFire,
             {.event = kAirLogic, .image = {0}, .time = {kDriftSteps}, .update = self[fire_update]});
    anim_add(self, kFly, {.event = kAirLogic, .image = {0}});
    anim_switch(self, kFire);
}

}  // namespace game
