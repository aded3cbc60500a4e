#include "tests/game/bot.h"

#include "game/objects/players/player.h"
#include "game/objects/screens/title.h"
#include "game/objects/screens/weapon_grid.h"

namespace game {
namespace {

// In the order of a player's bindings.
enum Action { kUp, kDown, kLeft, kRight, kShot, kJump, kSlide, kLock, kLeftGun, kRightGun, kBomb };

constexpr int kMuzzleHeight = 22, kDuckedMuzzleHeight = 8;
constexpr int kLookAhead = 10;      // for walls and pits
constexpr int kDeepestDrop = 96;    // ground further down counts as a pit
constexpr int kLongestLead = 48;    // over the other player
constexpr int kWaitingPlace = 260;  // in a view that stands still, while there is nothing to shoot
constexpr int kFiringRange = 64;    // the flames reach little further
constexpr int kPatience = 600;      // frames, after which supplies are given up
constexpr int kShotSpeed = 5;       // roughly

// One player's fingers.
struct Hands {
    Keys& keys;
    int player;
    bool may_tap;  // only in every other frame, so that the key comes up in between

    void hold(Action action) const {
        keys.insert(first(obj::o_input)[key][action + kKeysPerPlayer * player].to_int());
    }
    void tap(Action action) const {
        if (may_tap) hold(action);
    }
    void tap_start() const {
        if (may_tap) keys.insert(skl::vk::enter);
    }
    void steer(Num across, Num downwards = 0) const {
        if (across != 0) hold(across < 0 ? kLeft : kRight);
        if (downwards != 0) hold(downwards < 0 ? kUp : kDown);
    }
};

void work_title(const Hands& hands, const Bot& bot) {
    const Self title = first(obj::o_title);
    if (title[step] == kMainMenu && title[sel] != bot.players - 1) return hands.tap(kDown);
    if (title[step] == kModeMenu && global[stage] != bot.first_stage) return hands.tap(kRight);
    if (title[step] != kStartAccepted) hands.tap_start();
}

// Takes other guns for every stage, and other ones for each player.
void pick_guns(const Hands& hands) {
    const GridCell cursor = cursor_cell(first(obj::o_select), hands.player);
    for (int row = 0; row < kGridRows; ++row) {
        const Num wanted = (global[stage] + 3 * hands.player) % kGridColumns;
        if (global[gun][hands.player][row] == wanted) continue;
        return hands.tap(cursor.column != wanted ? kRight : cursor.row != row ? kDown : kJump);
    }
    hands.tap_start();
}

// The nearest enemy that shots can hurt, a boss before any other; or noone.
Val choose_target(Self body) {
    Val target = noone;
    Num least = INFINITY;
    for (Self enemy : with(body, obj::o_enemy)) {
        if (enemy[unhit] != 0 || enemy[hp] <= 0 || !in_view(enemy)) continue;
        const Num cost =
            point_distance(body[x], body[y], enemy[x], enemy[y]) + (enemy[boss] ? 0 : kViewWidth);
        if (cost >= least) continue;
        least = cost;
        target = enemy;
    }
    return target;
}

// A pickup in view, or else a box that holds one; or noone.
Val find_supplies() {
    for (const int family : {obj::o_item, obj::o_box, obj::o_box2, obj::o_box4}) {
        for (Self supply : with(global, family)) {
            if (supply[visible] && in_view(supply, kLookAhead)) return supply;
        }
    }
    return noone;
}

// Where the middle of the target will be when a shot gets there, seen from the gun, and half its size.
struct Sighting {
    Num across, below, half_width, half_height;

    Sighting(Self body, Self target)
        : across((target[bbox_left] + target[bbox_right]) / 2 - body[x]),
          below((target[bbox_top] + target[bbox_bottom]) / 2 - (body[y] - kMuzzleHeight)),
          half_width((target[bbox_right] - target[bbox_left]) / 2),
          half_height((target[bbox_bottom] - target[bbox_top]) / 2) {
        across += (target[x] - target[xprevious]) * abs(below) / kShotSpeed;
    }

    bool level() const { return abs(below) <= half_height; }
    bool level_when_ducked() const { return abs(below - kMuzzleHeight + kDuckedMuzzleHeight) <= half_height; }
    bool plumb() const { return abs(across) <= half_width; }
    bool diagonal() const { return abs(abs(across) - abs(below)) <= half_width + half_height; }
};

void walk(const Hands& hands, Self body, Num way) {
    hands.steer(way);
    const Num ahead = body[x] + way * kLookAhead;
    if (ahead > cam_x() + kViewWidth - kLookAhead) return;
    const bool wall = bool(coll_rect(body, ahead, body[y] - 16, ahead, body[y] - 12, obj::o_wall));
    const bool pit = !coll_rect(body, ahead, body[y] - 8, ahead, body[y] + kDeepestDrop, obj::o_plat);
    if (wall || pit) hands.tap(kJump);
}

void fight(const Hands& hands, Self body, const Sighting& target) {
    const Num way = sign(target.across);
    if (target.level() || target.level_when_ducked()) {
        if (body[image_xscale] != way || abs(target.across) > kFiringRange) return walk(hands, body, way);
        if (!target.level()) hands.hold(kDown);
    } else if (target.plumb()) {
        hands.steer(0, sign(target.below));
        if (target.below > 0) hands.tap(kJump);  // down through the ledge
    } else {
        walk(hands, body, way);
        if (target.diagonal()) hands.steer(0, sign(target.below));
    }
}

void fetch(const Hands& hands, Self body, Self supply) {
    if (supply.has(unhit)) return fight(hands, body, Sighting(body, supply));  // still in its box
    const Num across = supply[x] - body[x], below = supply[y] - body[y];
    if (abs(across) > kLookAhead) return walk(hands, body, sign(across));
    if (supply[yspd] != 0) return;
    if (below > 0) hands.hold(kDown);
    hands.tap(kJump);
}

void advance(const Hands& hands, Self body, const Val& target) {
    for (Self partner : with(body, obj::o_player)) {
        if (body[x] - partner[x] > kLongestLead && on_land(body)) return;
    }
    walk(hands, body, 1);
    if (!target) return;
    const Sighting seen(body, target);
    if (seen.across > 0 && !seen.level() && seen.diagonal()) hands.steer(0, sign(seen.below));
}

void take_best_gun(const Hands& hands, Self body) {
    for (int gun_class = 0; gun_class < kGunClasses; ++gun_class) {
        if (level_of(body, gun_class) > abs(level_of(body, class_in_use(body)))) hands.tap(kRightGun);
    }
}

// Runs to the right, firing, and stops only for supplies and where the stage holds the view.
void play_stage(const Hands& hands, Self body, const Val& supply) {
    hands.hold(kShot);
    take_best_gun(hands, body);
    if (supply) return fetch(hands, body, supply);

    const Val target = choose_target(body);
    const bool view_held = cam_x() >= first(obj::o_stage)[max_x];
    if (!view_held) return advance(hands, body, target);

    if (target) {
        fight(hands, body, Sighting(body, target));
        if (hit_points(body)[get]() == 1) hands.tap(kBomb);
    } else if (body[x] < cam_x() + kWaitingPlace) {
        walk(hands, body, 1);
    }
}

}  // namespace

Keys Bot::choose_keys() {
    Keys keys;
    ++frame;
    const auto hands_of = [&](int player) { return Hands{keys, player, frame % 2 == 0}; };
    if (current_room() == room::r_title) {
        work_title(hands_of(0), *this);
    } else if (current_room() == room::r_rolesel) {
        hands_of(0).tap_start();
    } else if (current_room() == room::r_select && !global[rand]) {
        for (int player = 0; player < players; ++player) pick_guns(hands_of(player));
    } else if (instance_exists(obj::o_stage)) {
        const Val supply = find_supplies();
        frames_fetching = supply ? frames_fetching + 1 : 0;
        for (Self body : with(global, obj::o_player)) {
            play_stage(hands_of(body[idx].to_int()), body, frames_fetching < kPatience ? supply : Val(noone));
        }
    }
    return keys;
}

}  // namespace game
