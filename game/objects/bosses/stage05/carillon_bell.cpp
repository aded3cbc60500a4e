// The bells of the carillon, which places them and rings them. The brass ones, o_enemy43, can be shot down;
// shots pass the iron ones, o_enemy43a, which fall only with the carillon.
#include "game/objects/bosses/stage05/clockwork.h"

namespace game {
namespace {

const Var index{"index"};  // its place in the row
const Var blt{"blt"};      // its latest shot, which stays beneath it

}  // namespace

SKL_EVENT(o_enemy43, Create_0) {
    set_up_clockwork(self, per_player(300));
    self[depth] = 8;
    self[met] = 1;
    self[blt] = noone;
}

SKL_IMPLEMENT(o_enemy43, Create_0, init) {
    self[index] = args[0];
    self[dx] = args[1];
}

SKL_IMPLEMENT(o_enemy43, Create_0, shot) { self[blt] = create(offset(self, 0, 16), obj::o_blt_e_drop); }

SKL_IMPLEMENT(o_enemy43, Create_0, ready) {
    self[met] = 1;
    self[unhit] = kShotsHurt;
}

SKL_IMPLEMENT(o_enemy43, Create_0, sync_pos) {
    self[x] = args[0] + self[dx];
    for (Self bullet : with(self, self[blt])) bullet[x] = self[x];
}

SKL_STATES(o_enemy43) {
    anim_add(self, kIdle, {.event = kAirLogic, .image = {0}});
    anim_switch(self, kIdle);
}

SKL_DEATH(o_enemy43) {
    blow_up(self, self[x], self[y]);
    instance_destroy(self[blt]);
    first(obj::carillon)[gun_die](self[index]);
    fire_dblt(self, self[x], self[y]);
}

SKL_EVENT(o_enemy43a, Create_0) { event_inherited(self); }

SKL_IMPLEMENT(o_enemy43a, Create_0, ready) { self[met] = 1; }

SKL_DEATH(o_enemy43a) {
    explode_at(offset(self));
    instance_destroy(self);
}

}  // namespace game
