// Stage 5: through the loading hall and up the clock tower, on foot and on two lifts. The second lift stops
// for the cuckoo, for the two hourglasses, and in the belfry for the carillon.
// The object is o_stage04, in r_stage04.
#include "game/objects/bosses/openings.h"
#include "game/objects/bosses/stage05/clockwork.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

enum Step {
    kHall,
    kEnteringTower,
    kFirstClimb,
    kBoardingFirstLift,
    kFirstRide,
    kSecondClimb,
    kBoardingSecondLift,
    kRideToDial,
    kLookingUpAtDial,
    kDialJewels,
    kCuckooFight,
    kCuckooBeaten,
    kLeavingDial,
    kRideToGalleries,
    kLookingUpAtGalleries,
    kGalleryJewels,
    kHourglassFight,
    kHourglassesBeaten,
    kLeavingGalleries,
    kRideToBelfry,
    kLookingUpAtBelfry,
    kCarillonFight,
    kCarillonDying,
    kBeaten,
};

const Var plat2{"plat2"};  // the second lift

constexpr int kTowerLeft = 1280, kTowerDoor = 1360;
constexpr int kFirstLiftY = 2480, kSecondLiftY = 1760;

// The top of the view where the rides begin and end, and in the arenas.
constexpr int kFirstBoarding = 2312, kFirstArrival = 1880, kSecondBoarding = 1592;
constexpr int kDialArrival = 1240, kDialView = 1184;
constexpr int kGalleryArrival = 368, kGalleryView = 312;
constexpr int kBelfryArrival = 32, kBelfryView = 0;

constexpr int kPushSpeed = 4, kGlideSpeed = 2;
constexpr int kPauseAfterFight = 60;
constexpr StageClear kClear{.step = kBeaten};

bool all_above(Self self, int height) {
    return all_players(self, [&](Self player) { return player[y] < height; });
}

void hold_view(Self self) {
    self[step] += 1;
    self[min_y] = cam_y();
    self[max_y] = self[min_y];
}

// Up (-1) or down (1). At the goal the script moves on, and this is true.
bool glide(Self self, int way, int goal) {
    self[min_y] += way * kGlideSpeed;
    const bool arrived = way * (self[min_y] - goal) >= 0;
    if (arrived) {
        self[min_y] = goal;
        self[step] += 1;
    }
    self[max_y] = self[min_y];
    return arrived;
}

void glide_to_ride(Self self, int way, int goal) {
    if (glide(self, way, goal)) play_sound_loop(snd::elevator, kLowPriority);
}

// The same for the lift and the view together.
bool ride(Self self, Self lift, int goal) {
    lift[y] -= self[plat_spd];
    self[min_y] -= self[plat_spd];
    self[max_y] = self[min_y];
    if (self[min_y] > goal) return false;
    self[step] += 1;
    audio_stop_sound(snd::elevator);
    return true;
}

void wake_arena(Self self, Num below, int jewels) {
    for (const auto& [object, state] : {std::pair{obj::lift_gargoyle, kShot}, {obj::lift_jewel, kOpen}}) {
        for (Self part : with(self, object)) {
            if (part[y] <= below) continue;
            part[met] = 1;
            anim_switch(part, state);
        }
    }
    self[last] = jewels;
}

// One spawner behind each door of the two galleries. The lower gallery's follow a second later.
void man_galleries(int spawner, int delay) {
    for (const auto& [height, wait] : {std::pair{408, delay}, {464, delay + 60}}) {
        for (int door : {1344, 1632}) create(door, height, spawner)[alarm][0] = wait;
    }
}

void begin_gallery_fight(Self self) {
    wake_arena(self, -INFINITY, 3);
    man_galleries(obj::jack_spawner, 540);
    man_galleries(obj::diving_jack_spawner, 1140);
}

void read_boss_hp(Self self) {
    switch (self[step].to_int()) {
        case kCuckooFight: self[boss_hp] = first(obj::cuckoo)[hp]; break;
        case kHourglassFight: self[boss_hp] = total_hp(self, obj::hourglass); break;
        case kCarillonFight: self[boss_hp] = first(obj::carillon)[get_hp](); break;
    }
}

void start_last_fight(Self self) {
    play_music(snd::bgm_boss_main);
    call_carillon(self);
    self[alarm][0] = kCarrierPeriod;
}

void run_script(Self self) {
    switch (self[step].to_int()) {
        case kHall:
            if (!all_players(self, [](Self player) { return player[x] >= kTowerDoor; })) break;
            self[step] = kEnteringTower;
            self[min_x] = cam_x();
            break;
        case kEnteringTower:
            self[min_x] += kPushSpeed;
            if (self[min_x] < kTowerLeft) break;
            self[step] = kFirstClimb;
            self[min_y] = 0;
            break;
        case kFirstClimb:
            if (all_above(self, kFirstLiftY)) hold_view(self);
            break;
        case kBoardingFirstLift: glide_to_ride(self, -1, kFirstBoarding); break;
        case kFirstRide:
            if (ride(self, self[plat], kFirstArrival)) self[min_y] = 0;
            break;
        case kSecondClimb:
            if (all_above(self, kSecondLiftY)) hold_view(self);
            break;
        case kBoardingSecondLift: glide_to_ride(self, -1, kSecondBoarding); break;
        case kRideToDial: ride(self, self[plat2], kDialArrival); break;
        case kLookingUpAtDial:
            if (glide(self, -1, kDialView)) wake_arena(self, kDialView, 7);
            break;
        case kLeavingDial: glide_to_ride(self, 1, kDialArrival); break;
        case kRideToGalleries: ride(self, self[plat2], kGalleryArrival); break;
        case kLookingUpAtGalleries:
            if (glide(self, -1, kGalleryView)) begin_gallery_fight(self);
            break;
        case kLeavingGalleries: glide_to_ride(self, 1, kGalleryArrival); break;
        case kRideToBelfry: ride(self, self[plat2], kBelfryArrival); break;
        case kLookingUpAtBelfry:
            if (glide(self, -1, kBelfryView)) start_last_fight(self);
            break;
        default: fade_when_clear(self, kClear);
    }
}

// With the last of the awaited reports the script moves on, and this is true.
bool count_report(Self self) {
    self[last] -= 1;
    if (self[last] > 0) return false;
    self[step] += 1;
    return true;
}

void call_hourglasses(Self self) {
    for (int at_x : {1440, 1536}) create(at_x, 344, obj::hourglass);
    self[last] = 2;
}

void clear_galleries(Self self) {
    fell_woken_gargoyles(self);
    instance_destroy(obj::o_mess);
    self[alarm][0] = kPauseAfterFight;
}

}  // namespace

SKL_EVENT(o_stage04, Create_0) {
    event_inherited(self);
    self[cmin_y] = 96;
    self[cmax_y] = 176;
    self[min_y] = room_height() - kViewHeight;
    cam_set_pos(0, self[min_y]);
    play_music(snd::bgm_stage04);
    self[plat_spd] = 0.4;
    self[plat] = create(kTowerLeft, kFirstLiftY, obj::elevator_floor);
    self[plat2] = create(kTowerLeft, kSecondLiftY, obj::elevator_floor);
    enter_players({72, 3384});
}

SKL_IMPLEMENT(o_stage04, Create_0, get_born_pos) { result = array(1368, cam_y() + kViewHeight / 2); }

SKL_EVENT(o_stage04, Alarm_0) {
    if (is_any_of(self[step], kCuckooBeaten, kHourglassesBeaten)) {
        self[step] += 1;
    } else if (self[step] == kCarillonFight) {
        self[create_box]();
    } else {
        advance_clear(self, kClear);
    }
}

SKL_EVENT(o_stage04, Step_0) {
    run_script(self);
    read_boss_hp(self);
}

SKL_ON_REPORT(o_stage04) {
    switch (self[step].to_int()) {
        case kDialJewels:
            if (!count_report(self)) break;
            create(1488, 1240, obj::cuckoo)[init](1376, 1600);
            read_boss_hp(self);
            break;
        case kCuckooFight:
            self[step] = kCuckooBeaten;
            self[alarm][0] = kPauseAfterFight;
            break;
        case kGalleryJewels:
            if (!count_report(self)) break;
            call_hourglasses(self);
            read_boss_hp(self);
            break;
        case kHourglassFight:
            if (count_report(self)) clear_galleries(self);
            break;
        case kCarillonFight: self[step] = kCarillonDying; break;
        case kCarillonDying: begin_clear(self, kClear); break;
    }
}

SKL_EVENT(o_stage04, Draw_0) {
    draw_stage(self, kClear, is_any_of(self[step], kCuckooFight, kHourglassFight, kCarillonFight));
}

}  // namespace game
