// The pieces that stage scripts are made of.
#include "game/objects/stages/stage.h"

#include "game/campaigns.h"
#include "game/scripts/states.h"

namespace game {
namespace {

constexpr int kEntrySpacing = 24;
constexpr int kBornMargin = 32;
constexpr int kBornBottomMargin = 16;
constexpr int kFarthestRebirth = 999;
constexpr int kSettleDepth = 2;
constexpr int kFollowSpeed = 8;  // faster than any fall
constexpr int kBannerSteps = 260;
constexpr int kBannerHalfWidth = 52;
constexpr int kLabelRight = kViewWidth - 16;
constexpr int kLabelWidth = 32;  // of five digits
constexpr double kPlateOpacity = 0.6;

void remove_behind(Self self, bool only_met) {
    const Num edge = cam_x();
    for (Self enemy : with(self, obj::o_enemy)) {
        if ((!only_met || enemy[met]) && enemy[bbox_right] < edge) instance_destroy(enemy);
    }
}

Val create_player(int number, Point at) {
    return create(at.x - kEntrySpacing * number, at.y, global[roleobj][global[role][number]]);
}

// Of the entries whose position lies in the range, the one nearest to the target; the first wins a tie.
std::optional<Val> nearest_entry(const Val& entries, Num (*position)(const Val&), Num low, Num high,
                                 Num target) {
    std::optional<Val> nearest;
    Num least_distance = kFarthestRebirth;
    for (int i = 0; i < array_length(entries); ++i) {
        const Num candidate = position(entries[i]);
        if (candidate < low || candidate > high) continue;
        if (abs(candidate - target) < least_distance) {
            least_distance = abs(candidate - target);
            nearest = entries[i];
        }
    }
    return nearest;
}

std::optional<Val> nearest_entry_across(const Val& entries, Num (*position)(const Val&), Num dead_x) {
    return nearest_entry(entries, position, cam_x() + kBornMargin, cam_x() + kViewWidth - kBornMargin,
                         dead_x);
}

struct StageHere {
    const Campaign& campaign;
    int index;

    bool is_last() const { return index == campaign.size() - 1; }
    std::string banner() const { return "STAGE " + campaign.number_of(index) + " CLEAR"; }
};

StageHere stage_here() {
    const int story_stage = kStoryCampaign.stage_in(current_room());
    if (story_stage >= 0) return {kStoryCampaign, story_stage};
    return {kKyrCampaign, kKyrCampaign.stage_in(current_room())};
}

}  // namespace

void play_music(int track) { first(obj::o_audio)[bgm_play](track); }

void enter_players(Point at) {
    for (int i = 0; i <= global[two]; ++i) {
        const Val player = create_player(i, at);
        anim_switch(player, kJump);
        player[yspd] = 0;
        player[setidx](i);
    }
}

void place_players(Point at) {
    for (int i = 0; i <= global[two]; ++i) create_player(i, at)[setidx](i);
}

Num right_end() { return room_width() - kViewWidth; }

bool scroll_view_to(Self self, Num goal, Num velocity) {
    const bool arrived = self[min_x] + velocity >= goal;
    self[min_x] = arrived ? goal : self[min_x] + velocity;
    self[max_x] = self[min_x];
    return arrived;
}

void follow_down(Self self, Num line) {
    for (Self player : with(self, obj::o_player)) {
        if (player[y] <= line) continue;
        const Num top = min(player[y] - self[cmax_y], cam_y() + kFollowSpeed);
        self[min_y] = clamp(top, self[min_y], self[max_y]);
    }
}

void start_rumble(Self self) {
    self[set_quake]();
    play_sound_loop(snd::rumble, kLowPriority);
}

void stop_rumble(Self self) {
    self[stop_quake]();
    audio_stop_sound(snd::rumble);
}

void settle_scenery(Self self, std::initializer_list<int> objects) {
    for (const int object : objects) {
        for (Self scenery : with(self, object)) scenery[y] += kSettleDepth;
    }
}

void remove_enemies_behind(Self self) { remove_behind(self, false); }

void remove_met_enemies_behind(Self self) { remove_behind(self, true); }

void switch_all(Self self, int object, State state) {
    for (Self each : with(self, object)) anim_switch(each, state);
}

Num total_hp(Self self, int object) {
    Num total = 0;
    for (Self each : with(self, object)) total += each[hp];
    return total;
}

std::optional<Val> born_column_in_view(Self self, Num dead_x) {
    return nearest_entry_across(
        self[born_x], [](const Val& column) -> Num { return column; }, dead_x);
}

Num nearest_born_column(Self self, Num dead_x) { return born_column_in_view(self, dead_x).value_or(dead_x); }

Val point_array(std::span<const Point> points) {
    std::vector<skl::RValue> pairs;
    for (const Point& point : points) pairs.push_back(array(point.x, point.y).raw());
    return make_array(std::move(pairs));
}

std::optional<Val> nearest_born_point(const Val& points, Num below_top) {
    return nearest_entry(
        points, [](const Val& point) -> Num { return point[1]; }, cam_y() + kBornMargin,
        cam_y() + kViewHeight - kBornBottomMargin, cam_y() + below_top);
}

std::optional<Val> nearest_born_point_across(const Val& points, Num dead_x) {
    return nearest_entry_across(
        points, [](const Val& point) -> Num { return point[0]; }, dead_x);
}

Val born_point_of_climb(Self self, Num dead_x) {
    return nearest_born_point(self[born_pos]).value_or(array(dead_x, cam_y() + kViewHeight / 2));
}

bool fade_out(Self self, Num end, Num rate) {
    self[alpha] += rate;
    return self[alpha] >= end;
}

void begin_clear(Self self, const StageClear& clear) {
    self[step] = clear.step;
    first(obj::o_audio)[bgm_stop]();
    self[alarm][0] = clear.silence;
}

void announce_clear(Self self, const StageClear& clear) {
    self[step] = clear.step + 1;
    self[lock] = 1;
    global[play] = 0;
    const bool ends_campaign = stage_here().is_last();
    play_sound(ends_campaign ? snd::campaign_clear : snd::stage_clear, kTopPriority);
    self[alarm][0] = kBannerSteps;
    if (ends_campaign) global[usetime] = current_time() - global[starttime];
}

void advance_clear(Self self, const StageClear& clear) {
    if (self[step] == clear.step) {
        announce_clear(self, clear);
    } else if (self[step] == clear.step + 1) {
        self[step] += 1;
    }
}

void fade_when_clear(Self self, const StageClear& clear) {
    if (self[step] != clear.step + 2 || !fade_out(self, clear.fade_end)) return;
    if (stage_here().is_last()) {
        room_goto(room::r_end);
    } else {
        next_stage();
    }
}

void draw_plate(Num left_edge, Num top, Num right_edge, Num bottom) {
    draw_rect(left_edge, top, right_edge, bottom, c_black, kPlateOpacity);
}

void draw_banner(Num top, const std::string& text) {
    const Num middle = cam_x() + kViewWidth / 2;
    draw_plate(middle - kBannerHalfWidth, top - 3, middle + kBannerHalfWidth, top + 10);
    show_en_shadow_text(middle, top, text, fa_center);
}

void draw_stage(Self self, bool boss_fight) {
    event_inherited(self);
    if (!boss_fight) return;
    draw_plate(cam_x() + kLabelRight - kLabelWidth, cam_y() + 6, cam_x() + kLabelRight + 2, cam_y() + 25);
    show_en_shadow_text(cam_x() + kLabelRight, cam_y() + 8, "BOSS", fa_right, c_orange);
    show_en_shadow_text(cam_x() + kLabelRight, cam_y() + 16, self[boss_hp], fa_right, c_orange);
}

void draw_stage(Self self, const StageClear& clear, bool boss_fight) {
    draw_stage(self, boss_fight);
    if (boss_fight || self[step] <= clear.step) return;
    draw_banner(cam_y() + clear.banner_y, stage_here().banner());
}

}  // namespace game
