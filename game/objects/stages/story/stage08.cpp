// Stage 8: through the refinery to the wellhead, where its two keepers stand ready in the room.
// The object is o_stage07, in r_stage07.
#include "game/objects/bosses/openings.h"
#include "game/objects/enemies/enemy.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

enum Step { kAdvancing, kScrollingIn, kFight, kBeaten };

constexpr StageClear kClear{.step = kBeaten};
constexpr int kLastFreeView = 4888;
constexpr int kScrollSpeed = 2;
constexpr int kKeeper = obj::walrus;  // the walrus, and the parent of the angler

void start_scrolling_in(Self self) {
    self[step] = kScrollingIn;
    self[min_x] = self[max_x];
    remove_enemies_behind(self);
    play_music(snd::bgm_boss_heavy);
    self[alarm][0] = kCarrierPeriod;
}

void start_fight(Self self) {
    self[step] = kFight;
    self[boss_hp] = total_hp(self, kKeeper);
    wake_keepers(self);
}

// They would burn players who can no longer move.
void burst_jets(Self self) {
    for (Self jet : with(self, obj::flame_jet_down)) {
        if (!in_view(jet)) continue;
        explode_at({jet[x], jet[y]});
        instance_destroy(jet);
    }
}

}  // namespace

SKL_EVENT(o_stage07, Create_0) {
    event_inherited(self);
    self[max_x] = kLastFreeView;
    play_music(snd::bgm_stage07);
    self[born_x] = array(1144, 1216, 2256, 2664, 2864, 2952, 3424, 3520, 3632, 3792, 4568, 4688);
    self[born_y] = 40;
    self[alarm][0] = 1;
    enter_players({72, self[born_y]});
}

SKL_IMPLEMENT(o_stage07, Create_0, get_born_pos) {
    result = array(nearest_born_column(self, args[0]), self[born_y]);
}

SKL_EVENT(o_stage07, Alarm_0) {
    if (self[step] == kAdvancing) {
        settle_scenery(self, {obj::o_deco_crate, obj::o_deco_pipe});
    } else if (self[step] == kFight) {
        self[create_box]();
    } else {
        advance_clear(self, kClear);
    }
}

SKL_EVENT(o_stage07, Step_0) {
    if (self[step] == kAdvancing) {
        if (cam_x() >= self[max_x]) start_scrolling_in(self);
    } else if (self[step] == kScrollingIn) {
        if (scroll_view_to(self, right_end(), kScrollSpeed)) start_fight(self);
    } else if (self[step] == kFight) {
        self[boss_hp] = total_hp(self, kKeeper);
    } else {
        fade_when_clear(self, kClear);
    }
}

SKL_ON_REPORT(o_stage07) {
    if (self[step] != kFight) return;
    self[last] -= 1;
    if (self[last] > 0) return;
    burst_jets(self);
    begin_clear(self, kClear);
}

SKL_EVENT(o_stage07, Draw_0) { draw_stage(self, kClear, self[step] == kFight); }

}  // namespace game
