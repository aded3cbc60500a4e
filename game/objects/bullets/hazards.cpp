// Enemy "bullets" that stay: the traps that rooms place, and the harmful parts that bosses carry about.
#include "game/objects/bullets/bullet.h"

namespace game {
namespace {

const Var ix{"ix"};            // the way it is going, -1 or 1
const Var wait_tm{"wait_tm"};  // steps at rest
const Var hold_tm{"hold_tm"};  // steps at full reach
const Var add_tm{"add_tm"};    // steps for each unit
const Var len{"len"};          // its reach, in units
const Var by{"by"};            // y at rest

constexpr int kUnit = 8;
constexpr int kFlameFrames = 4, kFlickerSteps = 2;
constexpr int kWarningSteps = 18;  // for which a trap shows that it is about to strike
constexpr int kThrusterPeriod = 120, kThrusterBurn = 60;

enum JetPhase { kJetRests, kJetGrows, kJetHolds, kJetShrinks };
enum PistonPhase { kPistonRests, kPistonFalls, kPistonRises };

void create_hazard(Self self) {
    event_inherited(self);
    self[immunity] = kBombProof;
}

void create_timed_trap(Self self) {
    create_hazard(self);
    self[depth] = 8;
    self[step] = 0;
    self[hold_tm] = 10;
    self[add_tm] = 2;
}

void set_timing(SKL_METHOD_PARAMETERS) {
    self[alarm][0] = args[0];
    self[wait_tm] = args[1];
    self[len] = args[2];
}

void enter_phase(Self self, int next, const Var& duration) {
    self[step] = next;
    self[alarm][0] = self[duration];
}

// The flame is its sprite stretched by `scale`; x moves by `shift` with each unit.
void cycle_jet(Self self, const Var& scale, int shift) {
    const auto grow = [&](int units) {
        self[scale] += units;
        self[x] += units * shift;
    };
    self[alarm][0] = self[add_tm];
    if (self[step] == kJetRests) {
        if (in_view(self)) play_sound(snd::jet, kLowPriority);
        self[step] = kJetGrows;
        self[miss] = 0;
        grow(1);
    } else if (self[step] == kJetGrows) {
        grow(1);
        if (self[scale] >= self[len]) enter_phase(self, kJetHolds, hold_tm);
    } else if (self[step] == kJetHolds) {
        self[step] = kJetShrinks;
    } else {
        grow(-1);
        if (self[scale] > 1) return;
        self[miss] = 1;
        enter_phase(self, kJetRests, wait_tm);
    }
}

// The mask is one unit stretched, but the picture is put together from pieces, which point to the right.
void draw_jet(Self self, Point nozzle, int aim, Num units) {
    const auto draw_piece = [&](int sprite, Num frame, Num unit) {
        draw_sprite_ext(self, sprite, frame, nozzle.x + lengthdir_x(unit * kUnit, aim),
                        nozzle.y + lengthdir_y(unit * kUnit, aim), 1, 1, aim, c_white, 1);
    };
    const Num flicker = floor(global[time] / kFlickerSteps) % kFlameFrames;
    const bool rests = self[step] == kJetRests;
    const bool cold = rests && self[alarm][0] > kWarningSteps;
    if (rests) {
        draw_piece(cold ? spr::jet_pilot : spr::jet_sputter, flicker, 0);
    } else {
        for (int unit = 1; unit < units - 1; ++unit)
            draw_piece(spr::jet_flame, (unit + kFlameFrames - flicker) % kFlameFrames, unit);
        draw_piece(spr::jet_root, flicker, 0);
        draw_piece(spr::jet_tip, flicker, units - 1);
    }
    draw_piece(spr::jet_nozzle, cold ? 0 : 1, 0);
}

}  // namespace

SKL_FAMILY(hazards) {
    for (const char* trap :
         {"o_blt_e06", "o_blt_e15", "o_blt_e15a", "o_blt_e15b", "o_blt_e17", "o_blt_kyr_thruster"})
        define_lasting(trap);
    for (const char* part : {"o_blt_kyr_rotor", "o_blt_kyr_base", "o_blt_kyr_flyer_body",
                             "o_blt_kyr_walker_body", "o_blt_kyr_giant_body", "o_blt_kyr_hatch_flame"}) {
        define_lasting(part);
        define_event(part, "Create_0", create_hazard);
    }
}

// A flame that patrols a ledge.
SKL_EVENT(o_blt_e06, Create_0) {
    create_hazard(self);
    self[spd] = 1;
}

SKL_IMPLEMENT(o_blt_e06, Create_0, init) {
    self[ix] = args[0];
    self[min_x] = args[1];
    self[max_x] = args[2];
}

SKL_EVENT(o_blt_e06, Step_0) {
    self[x] += self[ix] * self[spd];
    if ((self[ix] > 0 && self[x] >= self[max_x]) || (self[ix] < 0 && self[x] <= self[min_x])) self[ix] *= -1;
}

// Flame jets: downwards, to the left and to the right.
SKL_EVENT(o_blt_e15, Create_0) {
    create_timed_trap(self);
    self[miss] = 1;
}

SKL_SHARED_METHOD(o_blt_e15, Create_0, init, set_timing);
SKL_EVENT(o_blt_e15, Alarm_0) { cycle_jet(self, image_yscale, 0); }
SKL_EVENT(o_blt_e15a, Alarm_0) { cycle_jet(self, image_xscale, -kUnit); }
SKL_EVENT(o_blt_e15b, Alarm_0) { cycle_jet(self, image_xscale, 0); }

SKL_EVENT(o_blt_e15, Draw_0) { draw_jet(self, {self[x], self[y]}, 270, self[image_yscale]); }
SKL_EVENT(o_blt_e15a, Draw_0) {
    draw_jet(self, {self[x] + self[image_xscale] * kUnit, self[y]}, 180, self[image_xscale]);
}
SKL_EVENT(o_blt_e15b, Draw_0) { draw_jet(self, {self[x], self[y]}, 0, self[image_xscale]); }

// A spiked piston. A room may give it another head, by its frame.
SKL_EVENT(o_blt_e17, Create_0) {
    create_timed_trap(self);
    self[image_speed] = 0;
    self[y] += 2;
    self[by] = self[y];
}

SKL_SHARED_METHOD(o_blt_e17, Create_0, init, set_timing);

SKL_EVENT(o_blt_e17, Alarm_0) {
    self[alarm][0] = self[add_tm];
    self[y] += self[step] == kPistonRises ? -kUnit : kUnit;
    if (self[step] == kPistonRests) {
        self[step] = kPistonFalls;
    } else if (self[step] == kPistonFalls) {
        if ((self[y] - self[by]) / kUnit >= self[len]) enter_phase(self, kPistonRises, hold_tm);
    } else if (self[y] <= self[by]) {
        enter_phase(self, kPistonRests, wait_tm);
    }
}

SKL_EVENT(o_blt_e17, Draw_0) {
    for (Num rod_y = self[by]; rod_y < self[y]; rod_y += kUnit)
        draw_spr(self, spr::piston_rod, 0, self[x], rod_y);
    draw_self(self);
    const bool quiet = self[step] == kPistonRests && self[alarm][0] > kWarningSteps;
    draw_spr(self, spr::piston_gland, quiet ? 0 : 1, self[x], self[by]);
}

SKL_IMPLEMENT(o_blt_kyr_rotor, Create_0, init) {
    self[dx] = args[0];
    self[dy] = args[1];
}

// An exhaust that burns half of the time, from the step `start` on.
SKL_EVENT(o_blt_kyr_thruster, Create_0) {
    create_hazard(self);
    self[start] = 0;
    self[age] = 0;
    self[visible] = false;
    self[miss] = 1;
}

SKL_EVENT(o_blt_kyr_thruster, Step_0) {
    self[age] += 1;
    const Num lit_for = self[age] - self[start];
    self[visible] = lit_for >= 0 && lit_for % kThrusterPeriod < kThrusterBurn;
    self[miss] = !self[visible];
}

}  // namespace game
