// Stage 11: down the Marrow's throat and over its gall, through two lampreys' gates, to the brood queen.
// The object is o_stage10, in r_stage10.
#include "game/objects/bosses/openings.h"
#include "game/objects/enemies/states.h"
#include "game/objects/stages/egg_cycle.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

// Each fight takes three steps: the way there, the view's move into the arena, and the fight.
enum Step {
    kToThroat,
    kIntoThroat,
    kThroatFight,
    kToGall,
    kIntoGall,
    kGallFight,
    kToNest,
    kIntoNest,
    kQueenFight,
    kQueenDying,
    kBeaten
};

struct Gate {
    Point lamprey, door;
    int trigger_x, view;
};

constexpr Gate kGates[] = {{{840, 82}, {768, 112}, 544, 488}, {{2760, 82}, {2688, 120}, 2464, 2408}};
constexpr int kThroatBound = 384, kGallBound = 2304, kNestBound = 4112;  // of the view, on the way there
constexpr int kNestTrigger = 4320, kNestLeft = 4240;
constexpr int kScrollSpeed = 2;
constexpr Stretch kPits[] = {{336, 464},   {928, 1008},  {1216, 1360}, {1920, 1984},
                             {2240, 2704}, {2976, 3552}, {3808, 3904}};
constexpr StageClear kClear{.step = kBeaten};

// True when it has just stopped the view.
bool stop_view_at(Self self, int trigger_x) {
    if (!all_players(self, [&](Self player) { return player[x] >= trigger_x; })) return false;
    self[step] += 1;
    self[min_x] = cam_x();
    self[max_x] = self[min_x];
    return true;
}

void enter_gate_fight(Self self, int gate) {
    if (!scroll_view_to(self, kGates[gate].view, kScrollSpeed)) return;
    self[step] += 1;
    const Val lamprey = self[boss][gate];
    anim_switch(lamprey, kIdle);
    self[boss_hp] = lamprey[hp];
}

void start_last_fight(Self self) {
    self[step] = kQueenFight;
    wake_queen(self);
    self[alarm][0] = kCarrierPeriod;
    self[random_order]();
}

}  // namespace

SKL_EVENT(o_stage10, Create_0) {
    event_inherited(self);
    play_music(snd::bgm_stage10);
    self[alarm][0] = 1;
    self[max_x] = kThroatBound;
    self[born_y] = 48;
    self[boss] = array();
    for (int gate = 0; gate < std::ssize(kGates); ++gate) {
        const Val lamprey = create(kGates[gate].lamprey, obj::lamprey);
        lamprey[init](create(kGates[gate].door, obj::o_wall_gate), gate);
        self[boss][gate] = lamprey;
    }
    lay_eggs(self, kNestLeft);
    self[born_x] = array(336, 464, 928, 1008, 1216, 1280, 1360, 1920, 1984, 2240, 2304, 2400, 2496, 2608,
                         2704, 2976, 3104, 3184, 3248, 3312, 3376, 3456, 3552, 3808, 3904);
    enter_players({72, 48});
}

SKL_IMPLEMENT(o_stage10, Create_0, get_born_pos) {
    const Num dead_x = args[0];
    const bool among_pits = std::ranges::any_of(kPits, [&](Stretch pits) { return pits.contains(dead_x); });
    result = array(among_pits ? nearest_born_column(self, dead_x) : dead_x, self[born_y]);
}

SKL_SHARED_METHOD(o_stage10, Create_0, random_order, shuffle_eggs);
SKL_SHARED_EVENT(o_stage10, Alarm_1, open_next_eggs);

SKL_EVENT(o_stage10, Alarm_0) {
    if (self[step] == kToThroat) {
        settle_scenery(self, {obj::o_deco_growth, obj::puffball});
    } else if (self[step] == kQueenFight) {
        self[create_box]();
    } else {
        advance_clear(self, kClear);
    }
}

SKL_EVENT(o_stage10, Step_0) {
    switch (self[step].to_int()) {
        case kToThroat: stop_view_at(self, kGates[0].trigger_x); break;
        case kIntoThroat: enter_gate_fight(self, 0); break;
        case kThroatFight: self[boss_hp] = self[boss][0][hp]; break;
        case kToGall: stop_view_at(self, kGates[1].trigger_x); break;
        case kIntoGall: enter_gate_fight(self, 1); break;
        case kGallFight: self[boss_hp] = self[boss][1][hp]; break;
        case kToNest:
            if (stop_view_at(self, kNestTrigger)) remove_enemies_behind(self);
            break;
        case kIntoNest:
            if (!scroll_view_to(self, right_end(), kScrollSpeed)) break;
            start_last_fight(self);
            [[fallthrough]];
        case kQueenFight: self[boss_hp] = first(obj::brood_queen)[hp]; break;
        default: fade_when_clear(self, kClear);
    }
}

SKL_ON_REPORT(o_stage10) {
    switch (self[step].to_int()) {
        case kThroatFight:
            self[step] = kToGall;
            self[max_x] = kGallBound;
            break;
        case kGallFight:
            self[step] = kToNest;
            self[max_x] = kNestBound;
            break;
        case kQueenFight: self[step] = kQueenDying; break;
        case kQueenDying: begin_clear(self, kClear); break;
    }
}

SKL_EVENT(o_stage10, Draw_0) {
    draw_stage(self, kClear, is_any_of(self[step], kThroatFight, kGallFight, kQueenFight));
}

}  // namespace game
