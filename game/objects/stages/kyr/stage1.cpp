// Stage 1 of KYR world, first room: a long run, and a view that scrolls on by itself to the boss.
// The object is o_kyr0a, in r_kyr0a.
#include "game/objects/stages/kyr/kyr.h"

namespace game {
namespace {

enum Step { kAdvancing, kScrollingIn, kFight, kBossFalls, kBeaten, kLeaving };

constexpr int kLastFreeView = 5088;
constexpr int kBoss = obj::sundial;

// Only here is a player reborn at a fixed column: elsewhere the ground is whole.
constexpr Stretch kBrokenGround[] = {{1072, 1152}, {2080, 2256}, {2416, 3072}, {3360, 3456}, {3616, 3888}};

void start_fight(Self self) {
    self[step] = kFight;
    remove_enemies_behind(self);
    switch_all(self, kBoss, kIdle);
}

}  // namespace

SKL_EVENT(o_kyr0a, Create_0) {
    event_inherited(self);
    play_music(snd::bgm_kyr0a);
    self[max_x] = kLastFreeView;
    self[born_y] = 48;
    self[born_x] = array(1072, 1152, 2080, 2168, 2256, 2416, 2480, 2576, 2688, 2776, 2872, 2976, 3072, 3360,
                         3456, 3616, 3704, 3800, 3888);
    enter_players({88, 48});
}

SKL_IMPLEMENT(o_kyr0a, Create_0, get_born_pos) {
    const Num dead_x = args[0];
    const bool broken =
        std::ranges::any_of(kBrokenGround, [&](Stretch stretch) { return stretch.contains(dead_x); });
    result = array(broken ? nearest_born_column(self, dead_x) : dead_x, self[born_y]);
}

SKL_EVENT(o_kyr0a, Alarm_0) { end_silence(self); }

SKL_EVENT(o_kyr0a, Step_0) {
    switch (self[step].to_int()) {
        case kAdvancing: reach_limit(self); break;
        case kScrollingIn:
            if (scroll_view_to(self, right_end(), kPushSpeed)) start_fight(self);
            break;
        case kLeaving: fade_to_room(self, room::r_kyr0b); break;
    }
    if (self[step] == kFight) self[boss_hp] = first(kBoss)[hp];
}

SKL_EVENT(o_kyr0a, Step_2) {
    event_inherited(self);
    background_x("bg00", cam_x() * 0.94);
    background_x("bg04", cam_x() * 0.6);
}

SKL_ON_REPORT(o_kyr0a) {
    if (self[step] == kFight) {
        self[step] = kBossFalls;
    } else {
        self[step] = kBeaten;
        self[alarm][0] = kSilenceBeforeExit;
    }
}

SKL_EVENT(o_kyr0a, Draw_0) { draw_stage(self, self[step] == kFight); }

}  // namespace game
