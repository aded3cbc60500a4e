// The weapon selection before a stage. Each player's figure keeps firing the gun under that player's cursor.
#include "game/campaigns.h"
#include "game/objects/bullets/player_shot.h"
#include "game/objects/players/player.h"
#include "game/objects/screens/weapon_grid.h"
#include "runtime/script/pictures.h"

namespace game {
namespace {

const Var type{"type"};                          // [player] the class of the gun on show; `gun` is its number
const Var ready{"ready"};                        // every player has a gun of every class
const Var bg{"bg"}, bgkyr{"bgkyr"};              // [stage] a sprite, and the corner of the part that is shown
const Var go_next{"go_next"}, change{"change"};  // methods

constexpr Point kGridCorner{72, 96};
constexpr Point kFigures[] = {{104, 86}, {104, 212}};
constexpr Point kMuzzle{14, -22};
constexpr int kPromptY = 218;
constexpr double kBackdropOpacity = 0.2;

// These two show something even when they are not firing.
constexpr int kRingGun = obj::o_blt_b06, kChargeGun = obj::o_blt_d07;

bool shows(Self self, int player, int bullet) {
    return gun_fires(self[type][player], self[gun][player], bullet);
}

// The second player's gun is never the first's.
void deal_guns() {
    for (int row = 0; row < kGridRows; ++row) {
        const Num dealt = irandom(kGridColumns - 1);
        global[gun][0][row] = dealt;
        if (global[two]) global[gun][1][row] = (dealt + irandom_range(1, kGridColumns - 2)) % kGridColumns;
    }
}

bool everyone_armed() {
    for (int player = 0; player <= global[two]; ++player) {
        for (int row = 0; row < kGridRows; ++row) {
            if (global[gun][player][row] < 0) return false;
        }
    }
    return true;
}

Val backdrops(const Campaign& campaign) {
    std::vector<skl::RValue> parts;
    for (const StageInfo& stage : campaign.stages)
        parts.push_back(array(stage.backdrop, stage.corner.x, stage.corner.y).raw());
    return make_array(std::move(parts));
}

void fire_preview(Self self, int player) {
    const Self figure = self[man][player];
    const Val row = self[type][player];
    const Val column = self[gun][player];
    const Num level = max(global[gun_level][player][row], 1);
    const Num charging = shows(self, player, kChargeGun) ? 150 - 25 * level : 0;
    if (global[time] >= figure[shot_tm] + charging && figure[check_shot](row, column, level)) {
        figure[shot_blt](kMuzzle.x, kMuzzle.y, row, column, level, 0);
    }
}

void choose_guns(Self self) {
    bool may_finish = true;
    for (int player = 0; player <= global[two]; ++player) {
        const GridEvent event = step_weapon_grid(self, player);
        if (event == GridEvent::kMoved) {
            play_sound(snd::cursor, kTopPriority);
            self[change](player);
        } else if (event == GridEvent::kTaken) {
            play_sound(snd::gun_taken, kTopPriority);
            self[ready] = Num(everyone_armed());
        }
        // A lone player does one thing in a step.
        if (event != GridEvent::kNothing && !global[two]) may_finish = false;
    }
    if (may_finish && self[ready] && start_pressed()) finish_selection(self);
    for (int player = 0; player <= global[two]; ++player) fire_preview(self, player);
}

void draw_backdrop(Self self) {
    // The challenge begins in an arena of the story's first stage.
    const Num shown = global[mode] == kBossRush ? Num(0) : Num(global[stage]);
    const Val part = self[global[mode] == kKyrWorld ? bgkyr : bg][shown];
    draw_sprite_part_ext(self, part[0], 0, part[1], part[2], kViewWidth, kViewHeight, 0, 0, 1, 1, c_white,
                         kBackdropOpacity);
}

}  // namespace

SKL_EVENT(o_select, Create_0) {
    if (global[rand]) {
        // No other event runs before the room changes, so nothing more is set up.
        deal_guns();
        self[go_next]();
        return;
    }
    begin_selection(self, snd::bgm_select);
    layer_set_visible(layer_get_id("second_butt"), bool{global[two]});
    self[bg] = backdrops(kStoryCampaign);
    self[bgkyr] = backdrops(kKyrCampaign);
    init_weapon_grid(self);
    self[type] = array(0, 0);
    self[gun] = array(0, 1);
    self[ready] = Num(everyone_armed());
    for (int player = 0; player <= global[two]; ++player) {
        self[man][player] = create(kFigures[player], global[roleobj][global[role][player]]);
        self[man][player][setidx](player);
    }
}

SKL_IMPLEMENT(o_select, Create_0, go_next) {
    room_goto(global[mode] == kBossRush ? room::r_rush00 : room::r_cutscene);
}

// Clears away what the player's last gun left, and shows the one under the cursor.
SKL_IMPLEMENT(o_select, Create_0, change) {
    const int player = args[0].to_int();
    const Self figure = self[man][player];
    if (shows(self, player, kChargeGun)) {
        instance_destroy(obj::charge_spark);
        figure[alarm][1] = -1;
    }
    const GridCell cell = cursor_cell(self, player);
    self[type][player] = cell.row;
    self[gun][player] = cell.column;
    for (Self bullet : with(self, obj::o_bullet_p)) {
        if (bullet[idx] == player) instance_destroy(bullet);
    }
    if (shows(self, player, kRingGun)) {
        create_ring(figure, 2);
    } else if (shows(self, player, kChargeGun)) {
        figure[eft_num] = 0;
        figure[create_eft11]();
    }
}

SKL_EVENT(o_select, Step_0) {
    if (self[step] == kChoosing) {
        choose_guns(self);
    } else if (self[step] == kFadingOut && fade_out(self)) {
        self[go_next]();
    }
}

SKL_SHARED_EVENT(o_select, Alarm_0, begin_fade_out);

SKL_EVENT(o_select, Draw_0) {
    draw_backdrop(self);
    draw_sprite(self, spr::gun_rack, Num(global[two]), 0, 0);
    draw_selection_heading(8, "武器选择");
    draw_weapon_grid(self, kGridCorner);
    if (self[step] != kChoosing) return;
    draw_grid_cursors(self, kGridCorner);
    if (!self[ready]) {
        show_zh_text(kCentreX, kPromptY, "ABCD类各选一个，按跳跃键选定", fa_center, c_aqua);
    } else if (grid_blink()) {
        draw_finish_prompt(kPromptY);
    }
}

SKL_SHARED_EVENT(o_select, Draw_64, draw_fade);

}  // namespace game
