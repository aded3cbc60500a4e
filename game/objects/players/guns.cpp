// The player's guns: when each may fire, what it creates, and the companions that two of them have. How a
// shot flies and what it does is up to the shot.
#include "game/objects/bullets/player_shot.h"
#include "game/objects/players/player.h"

namespace game {
namespace {

constexpr int kGunsPerClass = 9;
constexpr int kShotsPerMissile = 5;
constexpr int kPulseSteps = 7, kMostPulses = 20;
constexpr int kHalfCharge = 2, kFullCharge = 3;
constexpr int kHalfChargePause = 10, kFullChargePause = 25;
constexpr int kNone = -1;

struct Shot;

struct Pattern {
    void (*fire)(const Shot& trigger);
    int count = 1;
    double spread = 0;  // degrees or pixels
};

struct Gun {
    int bullet;
    int sound;
    int interval[2];  // steps, at level 1 and above it
    int limit;        // it fires while fewer of its bullets than this exist
    Pattern pattern;
    bool (*ready)(const Gun& weapon, Num level) = nullptr;  // in place of the plain limit
};

// One pull of the trigger.
struct Shot {
    Self player;
    const Gun& weapon;
    Num level;
    Point muzzle;
    Num aim;

    void launch(Num bullet, Point from, Num heading) const {
        launch_shot(bullet, from, {player, level, heading});
    }

    void launch_turned(Num degrees) const { launch(weapon.bullet, muzzle, aim + degrees); }

    // To the left of the line of fire, and behind the muzzle.
    void launch_beside(Num across, Num behind) const {
        launch(weapon.bullet,
               {muzzle.x + lengthdir_x(across, aim + 90) - lengthdir_x(behind, aim),
                muzzle.y + lengthdir_y(across, aim + 90) - lengthdir_y(behind, aim)},
               aim);
    }

    // The place of bullet i in a row that is centred on the line of fire.
    Num rank(int i) const { return i - (weapon.pattern.count - 1) / 2.0; }
};

void play_shot_sound(int sound) {
    if (global[play]) play_sound(sound, kHighPriority);
}

void fan(const Shot& s) {
    for (int i = 0; i < s.weapon.pattern.count; ++i) s.launch_turned(s.rank(i) * s.weapon.pattern.spread);
}

void fan_of_pairs(const Shot& s) {
    for (const int rank : {1, -1, 3, -3}) s.launch_turned(rank * s.weapon.pattern.spread);
}

void scatter(const Shot& s) {
    s.launch_turned(random_range(-s.weapon.pattern.spread, s.weapon.pattern.spread));
}

void abreast(const Shot& s) {
    for (int i = 0; i < s.weapon.pattern.count; ++i) s.launch_beside(s.rank(i) * s.weapon.pattern.spread, 0);
}

void wedge(const Shot& s) {
    for (int i = 0; i < s.weapon.pattern.count; ++i) {
        s.launch_beside(s.rank(i) * s.weapon.pattern.spread, 8 * abs(s.rank(i)));
    }
}

void basic(const Shot& s) { s.launch(s.player[bnobj], s.muzzle, s.aim); }

void with_missile(const Shot& s) {
    s.launch_turned(0);
    s.player[bltnum] += 1;
    if (s.player[bltnum] < kShotsPerMissile) return;
    s.player[bltnum] = 0;
    s.launch(obj::o_blt_a02_extra, s.muzzle, s.aim);
}

void both_ways(const Shot& s) {
    s.launch_turned(0);
    launch_shot(obj::o_blt_a05_back, s.muzzle, {s.player, s.level, s.aim + 180, -s.player[image_xscale]});
}

void throw_ring(const Shot& s) {
    for (Self part : with(s.player, obj::o_blt_b06)) part[fire](s.aim);
    create_ring(s.player, s.level);
}

void spiral(const Shot& s) {
    const int arms = s.level > 1 ? 5 : 4;
    for (int i = 0; i < arms; ++i) s.launch(s.weapon.bullet, {s.player[x], s.player[y] - 16}, i * 360 / arms);
}

Num charge_stage(Self self, Num level) { return min(floor(self[eft_num] / (6 - level)), kFullCharge); }

// Two strands, half a wave apart.
void double_helix(const Shot& s) {
    constexpr int kStrands[2][5] = {{obj::o_blt_d07_full_a, obj::o_blt_d07_full_b, obj::o_blt_d07_full_a,
                                     obj::o_blt_d07_full_c, obj::o_blt_d07_full_d},
                                    {obj::o_blt_d07_full_e, obj::o_blt_d07_full_f, obj::o_blt_d07_full_e,
                                     obj::o_blt_d07_full_g, obj::o_blt_d07_full_h}};
    for (int strand = 0; strand < 2; ++strand) {
        for (int i = 0; i < 5; ++i) {
            launch_shot(kStrands[strand][i], s.muzzle,
                        {.player = s.player,
                         .level = s.level,
                         .direction = s.aim,
                         .phase = 180 * strand,
                         .delay = 5 * i});
        }
    }
}

void release_charge(const Shot& s) {
    const Num charge = charge_stage(s.player, s.level);
    const bool full = charge == kFullCharge;
    play_shot_sound(full ? snd::shot_charged : snd::shot_energy);
    s.player[shot_tm] = global[time] + (full ? kFullChargePause : kHalfChargePause);
    if (full) {
        s.player[alarm][kChargeAlarm] = kFullChargePause;
        double_helix(s);
    } else if (charge == kHalfCharge) {
        s.launch(obj::o_blt_d07_half, s.muzzle, s.aim);
    } else {
        s.launch_turned(0);
    }
    s.player[eft_num] = 0;
    instance_destroy(obj::charge_spark);
}

bool limit_plus_level(const Gun& weapon, Num level) {
    return instance_number(weapon.bullet) < weapon.limit + level;
}

bool limit_each_way(const Gun& weapon, Num) {
    return instance_number(obj::o_blt_a05_back) < weapon.limit &&
           instance_number(weapon.bullet) < weapon.limit;
}

bool ring_is_open(const Gun& weapon, Num) {
    return instance_exists(weapon.bullet) && first(weapon.bullet)[dis] >= first(weapon.bullet)[mdis];
}

constexpr Pattern kSingle{fan};

// clang-format off
constexpr Gun kBasicGun{kNone, snd::shot_basic, {6, 6}, 5, {basic}};

constexpr Gun kGuns[kGunClasses][kGunsPerClass] = {
    {   // bullet        sound              interval        limit  pattern
        {obj::o_blt_a00, snd::shot_machine, {6, 6},         8,     kSingle},
        {obj::o_blt_a01, snd::shot_machine, {7, 7},         8,     kSingle},
        {obj::o_blt_a02, snd::shot_machine, {7, 7},         6,     {with_missile}},
        {obj::o_blt_a03, snd::shot_rapid,   {4, 3},         kNone, kSingle},
        {obj::o_blt_a04, snd::shot_scatter, {6, 4},         8,     {scatter, 1, 3.6}},
        {obj::o_blt_a05, snd::shot_machine, {7, 7},         7,     {both_ways}, limit_each_way},
        {obj::o_blt_a06, snd::shot_energy,  {10, 8},        8,     kSingle, limit_plus_level},
        {obj::o_blt_a07, snd::shot_energy,  {18, 11},       5,     kSingle},
        {obj::o_blt_a08, snd::shot_machine, {7, 5},         kNone, {abreast, 2, 8}},
    }, {
        {obj::o_blt_b00, snd::shot_fire,    {7, 7},         5,     kSingle},
        {obj::o_blt_b01, snd::shot_laser,   {12, 12},       2,     kSingle},
        {obj::o_blt_b02, snd::shot_flame,   {8, 5},         kNone, kSingle},
        {obj::o_blt_b03, snd::shot_energy,  {24, 18},       kNone, kSingle},
        {obj::o_blt_b04, snd::shot_orb,     {32, 22},       kNone, kSingle},
        {obj::o_blt_b05, snd::shot_energy,  {24, 16},       kNone, kSingle},
        {obj::o_blt_b06, snd::shot_energy,  {kNone, kNone}, kNone, {throw_ring}, ring_is_open},
        {obj::o_blt_b07, snd::shot_laser,   {36, 36},       1,     kSingle},
        {obj::o_blt_b08, snd::shot_energy,  {kNone, kNone}, 1,     {spiral}},
    }, {
        {obj::o_blt_c00, snd::shot_spread,  {8, 8},         6,     {fan, 5, 15}},
        {obj::o_blt_c01, snd::shot_spread,  {9, 9},         6,     {fan, 5, 17}},
        {obj::o_blt_c02, snd::shot_spread,  {6, 6},         7,     {fan, 3, 18}},
        {obj::o_blt_c03, snd::shot_rapid,   {6, 6},         11,    {fan, 5, 15}},
        {obj::o_blt_c04, snd::shot_rapid,   {18, 18},       5,     {fan_of_pairs, 4, 12}},
        {obj::o_blt_c05, snd::shot_rapid,   {24, 16},       kNone, kSingle},
        {obj::o_blt_c06, snd::shot_spread,  {9, 9},         6,     {wedge, 5, 13}},
        {obj::o_blt_c07, snd::shot_spread,  {14, 14},       1,     {fan, 9, 9}},
        {obj::o_blt_c08, snd::shot_energy,  {kNone, kNone}, 1,     kSingle},
    }, {
        {obj::o_blt_d00, snd::shot_rocket,  {38, 28},       kNone, kSingle},
        {obj::o_blt_d01, snd::shot_rocket,  {42, 32},       kNone, kSingle},
        {obj::o_blt_d02, snd::shot_missile, {34, 24},       kNone, kSingle},
        {obj::o_blt_d03, snd::shot_energy,  {6, 5},         8,     {scatter, 1, 3}},
        {obj::o_blt_d04, snd::shot_flame,   {34, 26},       kNone, kSingle},
        {obj::o_blt_d05, snd::shot_cannon,  {65, 45},       kNone, kSingle},
        {obj::o_blt_d06, snd::shot_energy,  {kNone, kNone}, 1,     kSingle},
        {obj::o_blt_d07, kNone,             {kNone, kNone}, 5,     {release_charge}},
        {obj::o_blt_d08, snd::shot_missile, {15, 10},       2,     kSingle, limit_plus_level},
    },
};
// clang-format on

const Gun* find_gun(Num gun_class, Num number) {
    if (number < 0 || number >= kGunsPerClass) return nullptr;
    return &kGuns[is_any_of(gun_class, kClassA, kClassB, kClassC) ? gun_class.to_int() : kClassD]
                 [number.to_int()];
}

}  // namespace

bool gun_fires(Num gun_class, Num number, int bullet) {
    const Gun* weapon = find_gun(gun_class, number);
    return weapon && weapon->bullet == bullet;
}

Num next_gun_class(Self self, Num way) {
    Num gun_class = class_in_use(self);
    do {
        gun_class = (gun_class + way + kGunClasses) % kGunClasses;
    } while (gun_class != kClassA && level_of(self, gun_class) <= 0);
    return gun_class;
}

// Limits count the bullets of both players, except for the basic gun.
SKL_IMPLEMENT(o_player, Create_0, check_shot) {
    const Num level = args[2];
    if (level <= 0) {
        result = instance_number(self[bnobj]) < kBasicGun.limit;
    } else if (const Gun* weapon = find_gun(args[0], args[1]); !weapon) {
        result = false;
    } else if (weapon->ready) {
        result = weapon->ready(*weapon, level);
    } else {
        result = weapon->limit == kNone || instance_number(weapon->bullet) < weapon->limit;
    }
}

SKL_IMPLEMENT(o_player, Create_0, shot_blt) {
    const Point muzzle{self[x] + self[image_xscale] * args[0], self[y] + args[1]};
    create(muzzle, obj::o_eft_muzzle)[image_xscale] = self[image_xscale];

    const Num level = args[4];
    const Gun* weapon = level <= 0 ? &kBasicGun : find_gun(args[2], args[3]);
    if (!weapon) return;
    if (weapon->sound != kNone) play_shot_sound(weapon->sound);
    weapon->pattern.fire({self, *weapon, level, muzzle, args[5]});
    if (const int interval = weapon->interval[level > 1]; interval != kNone) {
        self[shot_tm] = global[time] + interval;
    }
}

// A pickup leaves no class (-1), so that the companions stay and only take the new level.
SKL_IMPLEMENT(o_player, Create_0, change_gun) {
    const auto is_gun = [&](Num gun_class, int bullet) {
        return gun_class >= 0 && gun_fires(gun_class, gun_of(self, gun_class), bullet);
    };
    const Num old_class = args[0], new_class = args[1];
    if (is_gun(old_class, obj::o_blt_b06)) {
        instance_destroy(obj::o_blt_b06);
    } else if (is_gun(old_class, obj::o_blt_d07)) {
        instance_destroy(obj::charge_spark);
        self[alarm][kChargeAlarm] = -1;
    }

    if (is_gun(new_class, obj::o_blt_b06)) {
        const Num level = level_of(self, kClassB);
        for (Self part : with(self, obj::o_blt_b06)) part[lv] = level;
        if (!instance_exists(obj::o_blt_b06)) create_ring(self, level);
    } else if (is_gun(new_class, obj::o_blt_d07)) {
        self[eft_num] = 0;
        self[create_eft11]();
    }
}

// One pulse of the charge gun: a spark from each third of the circle.
SKL_IMPLEMENT(o_player, Create_0, create_eft11) {
    self[alarm][kChargeAlarm] = kPulseSteps;
    const Num charge = charge_stage(self, max(level_of(self, kClassD), 1));
    for (int from = 0; from < 360; from += 120) {
        const Num angle = from == 0 ? random(120) : random_range(from, from + 120);
        create(self[x], self[y], obj::charge_spark)[init](self, angle, charge);
    }
    if (self[eft_num] < kMostPulses) self[eft_num] += 1;
}

}  // namespace game
