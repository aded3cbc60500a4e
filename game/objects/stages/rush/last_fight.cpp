// The last fight of the boss challenge: the pontiff, and further right the seraph. Then the run is over.
// The object is o_rush11, in r_rush11.
#include "game/objects/bosses/openings.h"
#include "game/objects/stages/rush/rush.h"

namespace game {
namespace {

enum Step {
    kChoosing,
    kPontiff,
    kPontiffFalls,
    kToSeraph,
    kSeraph,
    kSeraphFalls,
    kSilence,
    kCompleted,
    kLeaving
};

constexpr int kSilenceSteps = 150, kBannerSteps = 240;

void meet_pontiff(Self self) {
    self[step] = kPontiff;
    release_players({56, 168});
    self[alarm][0] = kCarrierPeriod;
    wake_pontiff(self);
    show_hp(self, obj::pontiff_flame);
}

void meet_seraph(Self self) {
    self[min_x] = self[max_x];
    self[step] = kSeraph;
    self[alarm][0] = kCarrierPeriod;
    call_seraph({self[min_x], 0}, 28);
    show_hp(self, obj::seraph_fang);
}

bool in_fight(Self self) { return self[step] == kPontiff || self[step] == kSeraph; }

void run_script(Self self) {
    switch (self[step].to_int()) {
        case kChoosing: self[step_weapon_select](); break;
        case kPontiff: show_hp(self, obj::pontiff_flame); break;
        case kToSeraph:
            if (cam_x() >= self[max_x]) meet_seraph(self);
            break;
        case kSeraph: show_hp(self, obj::seraph_fang); break;
        case kLeaving:
            if (fade_out(self, 1)) room_goto(room::r_end);
            break;
    }
}

}  // namespace

SKL_EVENT(o_rush11, Create_0) {
    event_inherited(self);
    self[max_x] = 0;
}

SKL_EVENT(o_rush11, Alarm_0) {
    if (in_fight(self)) {
        self[create_box]();
    } else if (self[step] == kSilence) {
        self[step] = kCompleted;
        self[lock] = 1;
        global[play] = 0;
        play_sound(snd::stage_clear, kTopPriority);
        self[alarm][0] = kBannerSteps;
    } else if (self[step] == kCompleted) {
        self[step] = kLeaving;
    }
}

SKL_EVENT(o_rush11, Step_0) {
    run_script(self);
    if (self[step] >= kPontiff && self[step] <= kSeraph) global[rushtime] += 1;
}

// Each boss reports when it is beaten, and again when it is gone.
SKL_ON_REPORT(o_rush11) {
    switch (self[step].to_int()) {
        case kChoosing: meet_pontiff(self); break;
        case kPontiff:
            self[step] = kPontiffFalls;
            self[alarm][0] = -1;
            break;
        case kPontiffFalls:
            self[step] = kToSeraph;
            self[max_x] = right_end();
            break;
        case kSeraph: self[step] = kSeraphFalls; break;
        case kSeraphFalls:
            self[step] = kSilence;
            first(obj::o_audio)[bgm_stop]();
            self[alarm][0] = kSilenceSteps;
            break;
    }
}

SKL_EVENT(o_rush11, Draw_0) {
    draw_challenge(self, in_fight(self));
    if (self[step] < kCompleted) return;
    draw_banner(cam_y() + kViewHeight / 2, "RUSH COMPLETED");
}

}  // namespace game
