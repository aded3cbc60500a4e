// The second rooms of KYR world's stages: one screen each, for one boss. Beating it clears the stage, but for
// the fifth, whose last room follows.
// The objects are o_kyr0b to o_kyr4b, in r_kyr0b to r_kyr4b.
#include "game/objects/stages/kyr/kyr.h"

namespace game {
namespace {

enum Step { kFight, kBossFalls, kBeaten, kLeaving };

struct Arena {
    int boss;  // whose hit points the bar shows
    StageClear clear;
    int satellites = noone;  // these fall silent with it
};

constexpr Arena kArena1{obj::samara, {.step = kBeaten}};
constexpr Arena kArena2{obj::mill, {.step = kBeaten}};
constexpr Arena kArena3{obj::accumulator, {.step = kBeaten}, obj::accumulator_turret};
constexpr Arena kArena4{obj::spore_organ, {.step = kBeaten}};

constexpr int kWing = obj::sunwing_wing;  // of the fifth arena's boss, which has no hit points of its own
constexpr int kWingsSilence = 60;

void enter_arena(Self self, int track, Point players_at) {
    event_inherited(self);
    play_music(track);
    self[born_y] = 80;
    place_players(players_at);
}

void begin_fight(Self self, int opponent) {
    self[boss_hp] = first(opponent)[hp];
    self[alarm][0] = kCarrierPeriod;
}

void run_alarm(Self self, const Arena& arena) {
    if (self[step] == kFight) {
        self[create_box]();
    } else {
        advance_clear(self, arena.clear);
    }
}

void run_script(Self self, const Arena& arena) {
    if (self[step] == kFight) {
        self[boss_hp] = first(arena.boss)[hp];
    } else {
        fade_when_clear(self, arena.clear);
    }
}

// Every report but the first ends the fight.
void count_report(Self self, const Arena& arena) {
    if (self[step] == kFight) {
        self[step] = kBossFalls;
        instance_destroy(arena.satellites);
    } else {
        begin_clear(self, arena.clear);
    }
}

void draw_arena(Self self, const Arena& arena) { draw_stage(self, arena.clear, self[step] == kFight); }

// Defines what the controllers of the first four arenas do alike.
void define_arena(std::string_view object, const Arena& arena) {
    const auto bound = [&arena](void (*body)(Self, const Arena&)) {
        return [&arena, body](Self self) { body(self, arena); };
    };
    define_event(object, "Alarm_0", bound(run_alarm));
    define_event(object, "Step_0", bound(run_script));
    define_event(object, user_event(kReport), bound(count_report));
    define_event(object, "Draw_0", bound(draw_arena));
}

SKL_FAMILY(arenas) {
    define_arena("o_kyr0b", kArena1);
    define_arena("o_kyr1b", kArena2);
    define_arena("o_kyr2b", kArena3);
    define_arena("o_kyr3b", kArena4);
}

void be_reborn_above(SKL_METHOD_PARAMETERS) { result = array(args[0], self[born_y]); }

}  // namespace

SKL_EVENT(o_kyr0b, Create_0) {
    enter_arena(self, snd::bgm_kyr_boss, {88, 191});
    create(488, 32, obj::samara);
    begin_fight(self, obj::samara);
}

SKL_EVENT(o_kyr1b, Create_0) {
    enter_arena(self, snd::bgm_kyr_boss, {88, 191});
    create(504, 125, obj::mill)[init](240, 344);
    begin_fight(self, obj::mill);
}

SKL_EVENT(o_kyr2b, Create_0) {
    enter_arena(self, snd::bgm_kyr_boss, {64, 207});
    begin_fight(self, obj::accumulator);
}

SKL_EVENT(o_kyr3b, Create_0) {
    enter_arena(self, snd::bgm_kyr_boss, {104, 159});
    create(316, 96, obj::spore_organ);
    begin_fight(self, obj::spore_organ);
}

SKL_SHARED_METHOD(o_kyr0b, Create_0, get_born_pos, be_reborn_above);
SKL_SHARED_METHOD(o_kyr1b, Create_0, get_born_pos, be_reborn_above);
SKL_SHARED_METHOD(o_kyr2b, Create_0, get_born_pos, be_reborn_above);
SKL_IMPLEMENT(o_kyr3b, Create_0, get_born_pos) { result = array(88, self[born_y]); }
SKL_SHARED_METHOD(o_kyr4b, Create_0, get_born_pos, be_reborn_above);

SKL_EVENT(o_kyr4b, Create_0) {
    event_inherited(self);
    play_music(snd::bgm_kyr4b);
    self[born_y] = 80;
    create(488, 96, obj::sunwing)[init](-72, 488);
    self[boss_hp] = total_hp(self, kWing);
    self[alarm][0] = kCarrierPeriod;
    place_players({88, 191});
}

SKL_EVENT(o_kyr4b, Alarm_0) {
    if (self[step] == kFight) {
        self[create_box]();
    } else if (self[step] == kBeaten) {
        self[step] = kLeaving;
        self[lock] = 1;
        global[play] = 0;
    }
}

SKL_EVENT(o_kyr4b, Step_0) {
    if (self[step] == kFight) self[boss_hp] = total_hp(self, kWing);
    if (self[step] == kLeaving) fade_to_room(self, room::r_kyr4c);
}

SKL_ON_REPORT(o_kyr4b) {
    if (self[step] == kFight) {
        self[step] = kBossFalls;
    } else {
        begin_clear(self, {.step = kBeaten, .silence = kWingsSilence});
    }
}

SKL_EVENT(o_kyr4b, Draw_0) { draw_stage(self, self[step] == kFight); }

}  // namespace game
