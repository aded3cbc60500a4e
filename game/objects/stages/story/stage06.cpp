// Stage 6: across the salt flats and the brine pools, past two road rams, to the mirage.
// The object is o_stage05, in r_stage05.
#include "game/objects/bosses/openings.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

enum Step { kToFirstRam, kFirstRam, kToSecondRam, kSecondRam, kToMirage, kMirageFight, kBeaten };

const Var wall{"wall"};  // keeps the players from getting behind a ram

struct Stop {
    int view, wall_x;
};

constexpr Stop kFirstStop{3152, 3472}, kSecondStop{4204, 4520};
constexpr int kWallCells = 23;
constexpr Stretch kPools{1904, 2992};
constexpr StageClear kClear{.step = kBeaten};

void head_for(Self self, const Stop& stop) {
    self[max_x] = stop.view;
    self[wall] = create(stop.wall_x, 0, obj::o_wall_t);
    self[wall][image_yscale] = kWallCells;
}

void close_arena(Self self) {
    self[step] += 1;
    self[min_x] = self[max_x];
}

void start_last_fight(Self self) {
    play_music(snd::bgm_boss_heavy);
    remove_enemies_behind(self);
    call_mirage(self[min_x]);
    self[alarm][0] = kCarrierPeriod;
}

}  // namespace

SKL_EVENT(o_stage05, Create_0) {
    event_inherited(self);
    self[alarm][0] = 1;
    play_music(snd::bgm_stage05);
    self[born_y] = 48;
    self[born_x] = array(1984, 2064, 2144, 2240, 2320, 2416, 2480, 2576, 2656, 2784, 2864, 2928, 2992);
    head_for(self, kFirstStop);
    enter_players({88, 80});
}

SKL_IMPLEMENT(o_stage05, Create_0, get_born_pos) {
    const Num dead_x = args[0];
    result = array(kPools.contains(dead_x) ? nearest_born_column(self, dead_x) : dead_x, self[born_y]);
}

SKL_EVENT(o_stage05, Alarm_0) {
    if (self[step] == kToFirstRam) {
        settle_scenery(self, {obj::o_deco_crate, obj::o_deco_bush, obj::o_deco_barrel});
    } else if (self[step] == kMirageFight) {
        self[create_box]();
    } else {
        advance_clear(self, kClear);
    }
}

SKL_EVENT(o_stage05, Step_0) {
    const bool at_bound = cam_x() >= self[max_x];
    switch (self[step].to_int()) {
        case kToFirstRam:
        case kToSecondRam:
            if (!at_bound) break;
            close_arena(self);
            create(self[min_x] + 464, 184, obj::road_ram);
            [[fallthrough]];
        case kFirstRam:
        case kSecondRam: self[boss_hp] = first(obj::road_ram_gauge)[hp]; break;
        case kToMirage:
            if (!at_bound) break;
            close_arena(self);
            start_last_fight(self);
            [[fallthrough]];
        case kMirageFight: self[boss_hp] = first(obj::mirage)[hp]; break;
        default: fade_when_clear(self, kClear);
    }
}

SKL_ON_REPORT(o_stage05) {
    switch (self[step].to_int()) {
        case kFirstRam:
            self[step] = kToSecondRam;
            instance_destroy(self[wall]);
            head_for(self, kSecondStop);
            break;
        case kSecondRam:
            self[step] = kToMirage;
            self[max_x] = right_end();
            instance_destroy(self[wall]);
            break;
        case kMirageFight: begin_clear(self, kClear); break;
    }
}

SKL_EVENT(o_stage05, Draw_0) {
    draw_stage(self, kClear, is_any_of(self[step], kFirstRam, kSecondRam, kMirageFight));
}

}  // namespace game
