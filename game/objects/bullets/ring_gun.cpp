// One of the five parts of the ring gun. It swings out around its owner, where it grinds enemies and stops
// light bullets until it is worn out, and the next shot sends it off.
#include "game/objects/bullets/player_shot.h"

namespace game {
namespace {

constexpr int kParts = 5;
constexpr double kOutwardSpeed = 1.4;
constexpr int kTurn = 6;
constexpr int kWearOfHit = 2, kWearOfBlock = 8;

// A worn-out part stays, unseen: the gun asks the first part whether the ring is ready.
void wear(Self self, Num amount) {
    self[hp] -= amount;
    self[visible] = self[hp] > 0;
}

// A death can change the gun without taking the ring down.
bool owner_is_gone(Self self) {
    return !instance_exists(self[owner]) || (global[play] && global[hp][self[idx]][get]() <= 0);
}

}  // namespace

void create_ring(Self player, Num level) {
    for (int i = 0; i < kParts; ++i) {
        create(player[x], player[y], obj::o_blt_b06)[init](player, level, i * 360 / kParts);
    }
}

SKL_EVENT(o_blt_b06, Create_0) {
    event_inherited(self);
    self[owner] = noone;
    self[dis] = 0;
    self[mdis] = 28;
    self[hp] = 16;
    self[ap] = 0;
}

SKL_IMPLEMENT(o_blt_b06, Create_0, init) {
    self[owner] = args[0];
    self[idx] = args[0][idx];
    self[lv] = args[1];
    self[dir] = args[2];
    circle_owner(self);
}

SKL_METHOD(o_blt_b06, Create_0, fire) {
    if (self[dis] < self[mdis]) return;
    if (self[hp] > 0)
        create(self[x], self[y], obj::o_blt_b06_shot)[init](self[idx], self[lv], self[image_xscale], args[0]);
    instance_destroy(self);
}

// In the End Step, when the owner has moved.
SKL_EVENT(o_blt_b06, Step_2) {
    if (owner_is_gone(self)) return instance_destroy(self);
    self[dis] = min(self[dis] + kOutwardSpeed, self[mdis]);
    self[dir] -= kTurn;
    self[image_xscale] = self[owner][image_xscale];
    self[ap] = self[hp] > 0 ? 2 + 2 * self[lv] : 0;
    circle_owner(self);
}

SKL_USER_EVENT(o_blt_b06, kBulletHits) {
    leave_hit_spark(self);
    wear(self, kWearOfHit);
}

SKL_EVENT(o_blt_b06, Collision_o_bullet_e) {
    if (cancel_enemy_bullet(self)) wear(self, kWearOfBlock);
}

SKL_SHARED_EVENT(o_blt_b06, Collision_o_wall, ignore_event);
SKL_SHARED_EVENT(o_blt_b06, Other_40, ignore_event);

}  // namespace game
