// A stationary shooter: faces the nearest player, picks one of three stances and fires aimed pairs.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

void come_into_play(Self self) {
    wake(self);
    player_dir(self);
    self[act_time] = self[shot_tm][0] / 2;
    anim_switch(self, "stand");
}

void choose_stance(Self self) {
    const Val player = nearest_player(self);
    if (!player) return;
    player_dir(self);
    if (abs(player[x] - self[x]) > 2 * abs(player[y] - self[y])) {
        anim_switch(self, "stand");
    } else {
        anim_switch(self, self[y] > player[y] ? "aim_up" : "aim_down");
    }
}

void begin_shot(Self self) {
    if (self[anim] == "stand") {
        anim_switch(self, "shot");
    } else {
        anim_switch(self, self[anim] == "aim_up" ? "shot_up" : "shot_down");
    }
}

// A steep shot goes no further round than straight up (90) or straight down (270).
void fire_steeply(Self self, Point from, Num vertical) {
    const Val player = nearest_player(self);
    if (!player || !in_view(self)) return;
    const Num aim = get_player_dir(from.x, from.y, player);
    const bool upper_bound = (self[image_xscale] > 0) == (vertical == 90);
    fire(self, from, upper_bound ? min(aim, vertical) : max(aim, vertical));
}

void end_shot(Self self, const char* stance) {
    self[step] = 1 - self[step];
    self[act_time] = self[shot_tm][self[step]];
    anim_switch(self, stance);
}

}  // namespace

SKL_EVENT(o_enemy01, Create_0) {
    event_inherited(self);
    self[hit_sfx] = snd::hit_soft;
    set_mask(self, spr::mask_stand);
    self[step] = 0;
    self[bspd] = 1.5;
    self[shot_tm] = array(100, 10);  // the pauses after the second and after the first shot of a pair
}

SKL_METHOD(o_enemy01, Other_10, shot_start) {
    if (in_view(self)) fire_at_player(self, muzzle(self, 7, -20));
}

SKL_METHOD(o_enemy01, Other_10, shot_update) {
    if (args[0] == 0) end_shot(self, "stand");
}

SKL_METHOD(o_enemy01, Other_10, shot_down_start) { fire_steeply(self, muzzle(self, 6, -14), 270); }

SKL_METHOD(o_enemy01, Other_10, shot_down_update) {
    if (args[0] == 0) end_shot(self, "aim_down");
}

SKL_METHOD(o_enemy01, Other_10, shot_up_start) { fire_steeply(self, muzzle(self, 7, -30), 90); }

SKL_METHOD(o_enemy01, Other_10, shot_up_update) {
    if (args[0] == 0) end_shot(self, "aim_up");
}

SKL_SHARED_METHOD(o_enemy01, Other_10, die_start, common_die_start);
SKL_SHARED_METHOD(o_enemy01, Other_10, die_update, common_die_update);

SKL_EVENT(o_enemy01, Other_11) {
    anim_add(self, "wait", {.event = 2, .image = {0}});
    anim_add(self, "stand", {.event = 2, .image = {0}});
    anim_add(self, "shot",
             {.event = 2,
              .image = {1, 0},
              .time = {4, 8},
              .start = self[shot_start],
              .update = self[shot_update]});
    anim_add(self, "aim_down", {.event = 2, .image = {2}});
    anim_add(self, "shot_down",
             {.event = 2,
              .image = {3, 2},
              .time = {4, 8},
              .start = self[shot_down_start],
              .update = self[shot_down_update]});
    anim_add(self, "aim_up", {.event = 2, .image = {4}});
    anim_add(self, "shot_up",
             {.event = 2,
              .image = {5, 4},
              .time = {4, 8},
              .start = self[shot_up_start],
              .update = self[shot_up_update]});
    anim_add(self, "die",
             {.event = 3, .image = {4}, .time = {20}, .start = self[die_start], .update = self[die_update]});
    anim_switch(self, "wait");
}

SKL_EVENT(o_enemy01, Other_12) {
    if (self[anim] == "wait") {
        if (is_come(self)) come_into_play(self);
    } else if (is_any_of(self[anim], "stand", "aim_up", "aim_down")) {
        choose_stance(self);
        if (act_time_over(self)) begin_shot(self);
    }
}

SKL_SHARED_EVENT(o_enemy01, Other_13, death_flight);
SKL_SHARED_EVENT(o_enemy01, Other_14, common_death);

}  // namespace game
