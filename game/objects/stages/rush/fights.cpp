// The first eleven fights of the boss challenge.
// The objects are o_rush00 to o_rush10, in r_rush00 to r_rush10.
#include "game/objects/bosses/openings.h"
#include "game/objects/stages/egg_cycle.h"
#include "game/objects/stages/rush/rush.h"

namespace game {
namespace {

const Var ei{"ei"};              // the side from which the flyers join: 0 is the left
const Var enemy_tm{"enemy_tm"};  // the pause between them

constexpr double kSlowFade = 0.015;
constexpr int kGunClasses = 4, kGunLevel = 2;
constexpr int kFlyerPause = 600;

void meet_emperor(Self self) {
    self[ei] = 0;
    self[enemy_tm] = kFlyerPause;
    call_emperor(0);
    self[alarm][1] = self[enemy_tm];
}

void meet_queen(Self self) {
    wake_queen(self);
    settle_scenery(self, {obj::puffball});
}

struct Fight {
    Point players_at;
    int opponent;
    void (*wake)(Self);  // brings the boss into play
    int next_room;
    Bar bar = Bar::kOne;
    int silence = 150;  // between the boss's end and the fade
    int fight_step = 1;
    int leaving_step = 3;
};

constexpr Fight kCarrier{
    .players_at = {112, 136},
    .opponent = obj::carrier,
    .wake = [](Self self) { self[boss] = call_carrier(0); },
    .next_room = room::r_rush01,
    .bar = Bar::kParts,
    .silence = 0,
    .fight_step = 0,
    .leaving_step = 2,
};

constexpr Fight kGate{
    .players_at = {48, 80},
    .opponent = obj::gate_core,
    .wake = wake_gate,
    .next_room = room::r_rush02,
    .silence = 80,
};

// The furnace rises out of the floor before it can be fought.
constexpr int kFurnaceRising = 1;
constexpr Fight kFurnace{
    .players_at = {112, 152},
    .opponent = obj::frame_furnace,
    .wake = nullptr,  // see the controller
    .next_room = room::r_rush03,
    .fight_step = 2,
    .leaving_step = 4,
};

constexpr Fight kIdol{
    .players_at = {56, 176},
    .opponent = obj::idol,
    .wake = wake_idol,
    .next_room = room::r_rush04,
    .silence = 90,
};

constexpr Fight kCarillon{
    .players_at = {56, 152},
    .opponent = obj::carillon,
    .wake = call_carillon,
    .next_room = room::r_rush05,
    .bar = Bar::kParts,
};

constexpr Fight kMirage{
    .players_at = {56, 136},
    .opponent = obj::mirage,
    .wake = [](Self self) { call_mirage(self[min_x]); },
    .next_room = room::r_rush06,
    .silence = 80,
};

constexpr Fight kEmperor{
    .players_at = {80, 160},
    .opponent = obj::emperor,
    .wake = meet_emperor,
    .next_room = room::r_rush07,
};

constexpr Fight kWellhead{
    .players_at = {56, 136},
    .opponent = obj::walrus,  // the walrus, and the parent of the angler
    .wake = wake_keepers,
    .next_room = room::r_rush08,
    .bar = Bar::kAll,
    .silence = 0,
    .leaving_step = 2,
};

constexpr Fight kMammoth{
    .players_at = {112, 136},
    .opponent = obj::mammoth,
    .wake = [](Self) { call_mammoth(0); },
    .next_room = room::r_rush09,
    .bar = Bar::kParts,
};

constexpr Fight kMotherLode{
    .players_at = {72, 184},
    .opponent = obj::mother_lode,
    .wake = wake_mother_lode,
    .next_room = room::r_rush10,
};

constexpr Fight kQueen{
    .players_at = {64, 152},
    .opponent = obj::brood_queen,
    .wake = meet_queen,
    .next_room = room::r_rush11,
};

void update_bar(Self self, const Fight& fight) { show_hp(self, fight.opponent, fight.bar); }

void begin_fight(Self self, const Fight& fight) {
    self[step] = fight.fight_step;
    release_players(fight.players_at);
    self[alarm][0] = kCarrierPeriod;
    fight.wake(self);
    update_bar(self, fight);
}

void end_fight(Self self, const Fight& fight) {
    self[step] = fight.leaving_step - 1;
    self[alarm][0] = fight.silence;
    self[alarm][1] = -1;
    instance_destroy(obj::o_mess);  // nothing comes out once the boss has fallen
}

void run_script(Self self, const Fight& fight) {
    if (choosing_guns(self)) {
        self[step_weapon_select]();
    } else if (self[step] == fight.fight_step) {
        update_bar(self, fight);
        global[rushtime] += 1;
    } else if (self[step] == fight.leaving_step && fade_out(self, kFadeEnd, kSlowFade)) {
        room_goto(fight.next_room);
    }
}

void run_alarm(Self self, const Fight& fight) {
    if (self[step] == fight.fight_step) {
        self[create_box]();
    } else if (fight.silence > 0 && self[step] == fight.leaving_step - 1) {
        self[step] = fight.leaving_step;
    }
}

void draw_fight(Self self, const Fight& fight) {
    draw_challenge(self, !choosing_guns(self) && self[step] == fight.fight_step);
}

// Start was pressed on the weapon screen, or the boss is beaten.
void begin_or_end(Self self, const Fight& fight) {
    if (choosing_guns(self)) {
        begin_fight(self, fight);
    } else if (self[step] == fight.fight_step) {
        end_fight(self, fight);
    }
}

auto bound(const Fight& fight, void (*body)(Self, const Fight&)) {
    return [&fight, body](Self self) { body(self, fight); };
}

void define_fight(std::string_view object, const Fight& fight) {
    define_event(object, "Alarm_0", bound(fight, run_alarm));
    define_event(object, "Step_0", bound(fight, run_script));
    define_event(object, "Draw_0", bound(fight, draw_fight));
}

SKL_FAMILY(rush_fights) {
    define_fight("o_rush00", kCarrier);
    define_fight("o_rush01", kGate);
    define_fight("o_rush02", kFurnace);
    define_fight("o_rush07", kWellhead);
    const std::pair<std::string_view, const Fight&> plain[] = {
        {"o_rush03", kIdol},    {"o_rush04", kCarillon},   {"o_rush05", kMirage}, {"o_rush06", kEmperor},
        {"o_rush08", kMammoth}, {"o_rush09", kMotherLode}, {"o_rush10", kQueen}};
    for (const auto& [object, fight] : plain) {
        define_fight(object, fight);
        define_event(object, user_event(kReport), bound(fight, begin_or_end));
    }
}

}  // namespace

SKL_EVENT(o_rush00, Create_0) {
    event_inherited(self);
    play_music(snd::bgm_rush);
    for (int player = 0; player <= global[two]; ++player) {
        for (int row = 0; row < kGunClasses; ++row) global[gun_level][player][row] = kGunLevel;
    }
    begin_fight(self, kCarrier);
}

// The carrier reports when it is beaten, and again when it is gone.
SKL_ON_REPORT(o_rush00) { self[step] += 1; }

SKL_EVENT(o_rush01, Create_0) {
    event_inherited(self);
    post_sniper(0);
}

SKL_ON_REPORT(o_rush01) {
    if (choosing_guns(self)) {
        begin_fight(self, kGate);
    } else {
        end_fight(self, kGate);
    }
}

SKL_USER_EVENT(o_rush01, kSniperDied) { self[alarm][1] = kSniperPause; }

SKL_EVENT(o_rush01, Alarm_1) {
    if (self[step] == kGate.fight_step) post_sniper(0);
}

SKL_ON_REPORT(o_rush02) {
    if (choosing_guns(self)) {
        self[step] = kFurnaceRising;
        release_players(kFurnace.players_at);
        raise_frame(self);
    } else if (self[step] == kFurnaceRising) {
        self[step] = kFurnace.fight_step;
        stop_rumble(self);
        self[alarm][0] = kCarrierPeriod;
        update_bar(self, kFurnace);
    } else if (self[step] == kFurnace.fight_step) {
        end_fight(self, kFurnace);
    }
}

SKL_EVENT(o_rush06, Alarm_1) {
    if (self[step] != kEmperor.fight_step) return;
    self[alarm][1] = self[enemy_tm];
    create(cam_x() + kViewWidth * self[ei], cam_y() + random_range(48, 96), obj::rocket_gunner);
}

SKL_ON_REPORT(o_rush07) {
    if (choosing_guns(self)) {
        begin_fight(self, kWellhead);
    } else if (self[step] == kWellhead.fight_step) {
        self[last] -= 1;
        if (self[last] <= 0) self[step] = kWellhead.leaving_step;
    }
}

// The floor of the lair is low, and so are the carriers.
SKL_EVENT(o_rush09, Create_0) {
    event_inherited(self);
    self[bmin_y] = 180;
    self[bmax_y] = 196;
}

SKL_EVENT(o_rush10, Create_0) {
    event_inherited(self);
    lay_eggs(self, 0);
}

SKL_SHARED_METHOD(o_rush10, Create_0, random_order, shuffle_eggs);
SKL_SHARED_EVENT(o_rush10, Alarm_1, open_next_eggs);

}  // namespace game
