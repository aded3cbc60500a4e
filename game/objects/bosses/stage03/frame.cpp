// The great frame that ends stage 3. It rises to the min_y that its creator gives it and mans itself with a
// furnace, two gunners and two shields. Nothing hurts it: it falls with its furnace.
#include "game/objects/bosses/boss.h"
#include "game/objects/bosses/openings.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

constexpr int kRiseSpeed = 2;
constexpr int kRailStart = 48, kRailEnd = 144;
constexpr int kOrbit = 34;
constexpr int kDeathLinks = 20;

void create_crew(Self self) {
    create(offset(self), obj::frame_furnace);
    create(offset(self, -kRailStart), obj::frame_rail_gunner)[init](-1, self[x] - kRailEnd,
                                                                    self[x] - kRailStart);
    create(offset(self, kRailStart), obj::frame_rail_gunner)[init](1, self[x] + kRailStart,
                                                                   self[x] + kRailEnd);
    create(offset(self, 0, -kOrbit), obj::frame_shield)[init](0, kOrbit);
    create(offset(self, 0, kOrbit), obj::frame_shield)[init](2, kOrbit);
}

}  // namespace

void raise_frame(Self self) {
    create(room_width() - kViewWidth / 2, 320, obj::great_frame)[min_y] = 75;
    start_rumble(self);
}

SKL_EVENT(o_enemy21, Create_0) {
    event_inherited(self);
    self[depth] = 12;
    self[boss] = 1;
    self[visible] = true;
}

SKL_STATE_IMPLEMENT(o_enemy21, die_start) {
    begin_explosion_chain(self);
    fall_apart(self, {.delay = half_of_chain(kDeathLinks)});
}

SKL_STATE_IMPLEMENT(o_enemy21, die_update) {
    if (!continue_chain_to_blast(self, kDeathLinks)) return;
    instance_destroy(self);
    report_to_stage(self);
    instance_destroy(obj::frame_furnace);
    play_sound(snd::explosion_final, kHighPriority);
}

SKL_STATES(o_enemy21) {
    anim_add(self, kUp, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kIdle, {.event = kGroundLogic, .image = {0}});
    add_die_state(self, kAirLogic, 0, kLinkSteps);
    anim_switch(self, kUp);
}

SKL_GROUND_LOGIC(o_enemy21) {
    if (!in_state(self, kUp)) return;
    self[y] -= kRiseSpeed;
    if (self[y] > self[min_y]) return;
    anim_switch(self, kIdle);
    create_crew(self);
    report_to_stage(self);
}

SKL_DEATH(o_enemy21) { anim_switch(self, kDying); }

// The crew is to be seen from the start, and comes alive at the top.
SKL_EVENT(o_enemy21, Draw_0) {
    event_inherited(self);
    if (!in_state(self, kUp)) return;
    for (const int side : {-1, 1}) {
        draw_sprite(self, spr::enemy23, 0, self[x] + side * kRailStart, self[y]);
        draw_sprite(self, spr::enemy24, 0, self[x], self[y] + side * kOrbit);
    }
    draw_sprite(self, spr::enemy22, 0, self[x], self[y] - 1);
}

}  // namespace game
