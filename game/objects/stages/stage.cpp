// The pieces that stage scripts are made of.
#include "game/objects/stages/stage.h"

#include "game/scripts/states.h"

namespace game {
namespace {

constexpr int kEntrySpacing = 24;
constexpr int kBornMargin = 32;
constexpr int kFarthestColumn = 999;
constexpr int kJinglePriority = 5;
constexpr int kBannerSteps = 260;
constexpr double kFadeRate = 0.02;
constexpr double kFadeEnd = 1.2;  // beyond 1, to stay black for a moment
constexpr int kLabelRight = kViewWidth - 16;

}  // namespace

void play_music(int track) { first(obj::o_audio)[bgm_play](track); }

void enter_players(Point at) {
    for (int i = 0; i <= global[two]; ++i) {
        const Val player = create(at.x - kEntrySpacing * i, at.y, global[roleobj][global[role][i]]);
        anim_switch(player, kJump);
        player[yspd] = 0;
        player[setidx](i);
    }
}

Num right_end() { return room_width() - kViewWidth; }

void remove_enemies_behind(Self self) {
    const Num edge = cam_x();
    for (Self enemy : with(self, obj::o_enemy)) {
        if (enemy[bbox_right] < edge) instance_destroy(enemy);
    }
}

Num nearest_born_column(Self self, Num dead_x) {
    const Val columns = self[born_x];
    Num nearest = dead_x;
    Num least_distance = kFarthestColumn;
    for (int i = 0; i < array_length(columns); ++i) {
        const Num column = columns[i];
        if (column < cam_x() + kBornMargin || column > cam_x() + kViewWidth - kBornMargin) continue;
        if (abs(column - dead_x) < least_distance) {
            least_distance = abs(column - dead_x);
            nearest = column;
        }
    }
    return nearest;
}

void begin_clear(Self self, const StageClear& clear) {
    self[step] = clear.step;
    first(obj::o_audio)[bgm_stop]();
    self[alarm][0] = clear.silence;
}

void advance_clear(Self self, const StageClear& clear) {
    if (self[step] == clear.step) {
        self[step] += 1;
        self[lock] = 1;
        global[play] = 0;
        play_sound(snd::stage_clear, kJinglePriority);
        self[alarm][0] = kBannerSteps;
    } else if (self[step] == clear.step + 1) {
        self[step] += 1;
    }
}

void fade_when_clear(Self self, const StageClear& clear) {
    if (self[step] != clear.step + 2) return;
    self[alpha] += kFadeRate;
    if (self[alpha] >= kFadeEnd) next_stage();
}

void draw_story_stage(Self self, const StageClear& clear, bool boss_fight) {
    event_inherited(self);
    if (boss_fight) {
        show_en_shadow_text(cam_x() + kLabelRight, cam_y() + 8, "BOSS", fa_right, c_orange);
        show_en_shadow_text(cam_x() + kLabelRight, cam_y() + 16, self[boss_hp], fa_right, c_orange);
    } else if (self[step] > clear.step) {
        show_en_shadow_text(cam_x() + kViewWidth / 2, cam_y() + clear.banner_y, clear.banner, fa_center);
    }
}

}  // namespace game
