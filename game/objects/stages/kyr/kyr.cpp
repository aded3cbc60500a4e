#include "game/objects/stages/kyr/kyr.h"

namespace game {
namespace {

void shelter_players(Self self, bool sheltered) {
    for (Self player : with(self, obj::o_player)) player[miss] = sheltered;
}

}  // namespace

bool push_limit(Self self, const Var& limit, const Var& opposite) {
    const Num gap = self[opposite] - self[limit];
    const bool met_it = abs(gap) <= kPushSpeed;
    self[limit] += met_it ? gap : kPushSpeed * sign(gap);
    return met_it;
}

bool reach_limit(Self self) {
    if (cam_x() < self[max_x]) return false;
    self[step] += 1;
    self[min_x] = self[max_x];
    return true;
}

bool in_shaft(Num at_x, int view) { return at_x > view && at_x < view + kViewWidth; }

bool all_below(Self self, int line) {
    return all_players(self, [line](Self player) { return player[y] >= line; });
}

void begin_ride(Self self) {
    self[step] += 1;
    self[lock] = 1;
    shelter_players(self, true);
}

void end_ride(Self self) {
    self[step] += 1;
    self[lock] = 0;
    shelter_players(self, false);
}

void wake_boss(Self self, int object, State state) {
    remove_met_enemies_behind(self);
    switch_all(self, object, state);
    self[boss_hp] = first(object)[hp];
}

void wake_guarded_boss(Self self, int object, State state) {
    for (Self guarded : with(self, object)) guarded[unhit] = kShotsHurt;
    wake_boss(self, object, state);
}

void scroll_to_last_boss(Self self, int object, State state) {
    if (!scroll_view_to(self, right_end(), kPushSpeed)) return;
    self[step] += 1;
    wake_guarded_boss(self, object, state);
}

Val point_clear_of_blocks(Self self, Num dead_x) {
    Num ground = cam_y() + self[born_y];
    const auto is_blocked = [&] {
        return bool(coll_rect(self, dead_x - 8, ground - 32, dead_x + 8, ground, obj::o_wall));
    };
    while (is_blocked()) ground += 8;
    return array(dead_x, ground);
}

void begin_silence(Self self) {
    self[step] += 1;
    self[alarm][0] = kSilenceBeforeExit;
}

void end_silence(Self self) {
    self[step] += 1;
    self[lock] = 1;
}

void fade_to_room(Self self, int next_room) {
    if (fade_out(self)) room_goto(next_room);
}

}  // namespace game
