// Pickups hop out of a broken box and wait on the ground. Whoever touches one, every living player gains by
// it. The frame of o_item_a to o_item_d is also the weapon class that they upgrade.
#include "game/objects/props/prop.h"

namespace game::props {
namespace {

const Var gi{"gi"};  // the player who collected it

constexpr int kCollect = 0;  // user event
constexpr int kTopLevel = 2;
constexpr int kMostLives = 3;
constexpr int kMostSpareBombs = 5;  // from upgrades that have nothing left to give
constexpr int kMostBombs = 20;

bool is_alive(Num player) { return global[hp][player][get]() != 0; }

void give_life(int player) {
    if (!global[one_hit]) global[hp][player][minadd](1, kMostLives);
}

void re_equip(Self self, int player, Num gun_class) {
    for (Self body : with(self, obj::o_player)) {
        if (body[idx] == player) body[change_gun](-1, gun_class);
    }
}

void upgrade_everyone(Self self, void (*upgrade)(Self self, int player)) {
    for (int player = 0; player <= global[two]; ++player) {
        if (!is_alive(player)) continue;
        if (global[bomb][player][get]() < kMostSpareBombs && isfull(player)) {
            global[bomb][player][add](1);
        } else {
            upgrade(self, player);
        }
    }
}

void upgrade_first_class(Self self, int player) {
    const Num gun_class = self[image_index];
    const Num level = global[gun_level][player][gun_class];
    if (!is_any_of(level, 0, 1)) give_life(player);
    global[gun_level][player][gun_class] = level == 0 ? 1 : kTopLevel;
}

void upgrade_other_class(Self self, int player) {
    const Num gun_class = self[image_index];
    if (global[gun_level][player][gun_class] >= kTopLevel) return give_life(player);
    global[gun_level][player][gun_class] += 1;
    if (global[use][player] == gun_class) re_equip(self, player, gun_class);
}

void upgrade_class_in_use(Self self, int player) {
    const Num gun_class = global[use][player];
    const Num level = global[gun_level][player][gun_class];
    if (level == 0) {
        global[gun_level][player][gun_class] = -1;  // the basic gun, improved
    } else if (level != 1 && !global[one_hit]) {
        give_life(player);
    } else {
        global[gun_level][player][gun_class] = kTopLevel;
        re_equip(self, player, gun_class);
    }
}

}  // namespace

SKL_EVENT(o_item, Create_0) {
    self[depth] = 2;
    self[image_speed] = 0;
    self[step] = 0;
    self[yspd] = -4.5;
    self[grav] = 0.15;
    self[land] = 0;
    set_mask(self, spr::mask_item);
}

SKL_EVENT(o_item, Step_0) {
    self[depth] = 8 - self[depth];  // by turns in front of and behind the players, so that both show
    if (self[land]) {
        if (!on_land(self)) self[land] = 0;
        return;
    }
    apply_gravity(self);
    if (move_y(self)) self[land] = 1;
    if (self[y] > room_height()) instance_destroy(self);
}

SKL_EVENT(o_item, Collision_o_player) {
    self[gi] = self.other()[idx];
    if (!is_alive(self[gi])) return;
    play_sound(snd::pickup, kHighPriority);
    event_user(self, kCollect);
    instance_destroy(self);
}

SKL_EVENT(o_item, Draw_0) {
    if (self[step] < 1 || less_time(4, 2)) draw_self(self);
}

SKL_FAMILY(pickup_frames) {
    int frame = 0;
    for (const char* pickup : {"o_item_b", "o_item_c", "o_item_d", "o_item_r", "o_item_s"}) {
        define_event(pickup, "Create_0", [own_frame = ++frame](Self self) {
            event_inherited(self);
            self[image_index] = own_frame;
        });
    }
}

SKL_USER_EVENT(o_item_a, kCollect) { upgrade_everyone(self, upgrade_first_class); }
SKL_USER_EVENT(o_item_b, kCollect) { upgrade_everyone(self, upgrade_other_class); }
SKL_USER_EVENT(o_item_r, kCollect) { upgrade_everyone(self, upgrade_class_in_use); }

SKL_USER_EVENT(o_item_s, kCollect) {
    for (int player = 0; player <= global[two]; ++player) {
        if (is_alive(player)) global[bomb][player][minadd](1, kMostBombs);
    }
}

}  // namespace game::props
