// A lamprey that hangs behind a gate and holds it shut. It can be hurt only while its mouth is open: three
// times to spit, and the last time for long enough to let out two hornets.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

const Var wall{"wall"};  // the gate
// One hangs from the roof (0), the other rears out of the floor (1). They differ in their looks alone.
const Var breed{"breed"};

constexpr int kPosesOfBreed = 2;
constexpr std::string_view kWrecks[] = {"s_enemy72_wreck", "s_enemy72_rearing_wreck"};
constexpr int kFirstHornetIndex = 6;
constexpr int kBlastReach = 32, kDeathLinks = 10;

Point mouth(Self self) { return offset(self, -27, 20); }

void spit(Self self) {
    const Point from = mouth(self);
    shoot(obj::o_blt_e_spit, from, get_near_player_dir(from.x, from.y), self[bspd] + random(2));
}

void let_out_hornet(Self self) {
    const Val hornet = create(mouth(self), obj::hornet);
    anim_switch(hornet, kCome);
    hornet[dir] = random_range(170, 200);
}

void explode_nearby(Self self) {
    explode_within(offset(self, -kBlastReach, -kBlastReach), offset(self, kBlastReach, kBlastReach));
}

}  // namespace

SKL_EVENT(o_enemy72, Create_0) {
    event_inherited(self);
    self[depth] = 8;
    self[y] += 1;
    self[visible] = true;
    self[hp] = per_player(1500);
    self[bspd] = 2;
    self[wall] = noone;
    self[breed] = 0;
}

// init(the gate, [the breed])
SKL_IMPLEMENT(o_enemy72, Create_0, init) {
    self[wall] = args[0];
    if (!is_undefined(args[1])) self[breed] = args[1];
}

SKL_STATE_METHOD(o_enemy72, idle_update) {
    const int index = args[0].to_int();
    if (index >= kFirstHornetIndex) return let_out_hornet(self);
    const bool opens = index % 2 == 1;
    self[unhit] = opens ? kShotsHurt : kShotsPass;
    if (opens) spit(self);
}

SKL_STATE_IMPLEMENT(o_enemy72, die_start) {
    self[unhit] = kShotsPass;
    self[step] = 0;
    explode_nearby(self);
    self[image_index] += kPosesOfBreed * self[breed];
    fall_apart(self,
               {.drops = true, .delay = half_of_chain(kDeathLinks), .wreck = kWrecks[self[breed].to_int()]});
}

SKL_STATE_IMPLEMENT(o_enemy72, die_update) {
    explode_nearby(self);
    self[step] += 1;
    const bool over = self[step] >= kDeathLinks;
    play_sound(over ? snd::explosion_final : snd::explosion, kLowPriority);
    if (!over) return;
    instance_destroy(self);
    report_to_stage(self);
    for (Self gate : with(self, self[wall])) {
        instance_destroy(gate);
        fall_apart(gate, {.depth = kBehindWrecksDepth});
    }
}

SKL_STATES(o_enemy72) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kIdle,
             {.event = kAirLogic,
              .image = {0, 1, 0, 1, 0, 1, 1, 1},
              .time = {50, 90, 120, 160, 190, 225, 250, 300},
              .update = self[idle_update]});
    add_die_state(self, kAirLogic, 0, kLinkSteps);
    anim_switch(self, kWait);
}

SKL_DEATH(o_enemy72) { anim_switch(self, kDying); }

SKL_EVENT(o_enemy72, Draw_0) {
    draw_sprite(self, self[sprite_index], self[image_index] + kPosesOfBreed * self[breed], self[x], self[y]);
}

}  // namespace game
