// A fall is drawn from its age alone: every piece flies along a curve that its number settles.
#include "game/objects/bosses/fall.h"

#include <numeric>

#include "game/objects/bosses/debris.h"
#include "runtime/script/pictures.h"

namespace game {
namespace {

const Var pictures{"pictures"};  // [picture] its fields
const Var floors{"floors"};      // [column] the height of the ground, from `left_edge` on
const Var left_edge{"left_edge"};
const Var age{"age"};                              // from the white-out on
const Var reach_x{"reach_x"}, reach_y{"reach_y"};  // half the size of the burst
const Var wreck{"wreck"}, blast{"blast"};
const Var wreck_x{"wreck_x"}, wreck_y{"wreck_y"}, lands_at{"lands_at"};
const Var drift{"drift"};                              // the wreck's way to the side, a step, while it falls
const Var ground{"ground"}, ground_y{"ground_y"};      // the platform below, and where it was
const Var carried{"carried"};                          // so far
const Var dust{"dust"}, touches_down{"touches_down"};  // the wreck raises dust, at this age

constexpr int kHeld = -10000;    // the age of what a part has left behind, until the boss itself falls
constexpr int kLyingDepth = 11;  // behind the lift that may come down there
constexpr int kFarthestSeen = 2 * kViewWidth;
constexpr double kSoot = 0.34;
constexpr int kTremblingSteps = 4;
constexpr int kWhitening = 5, kBreakUp = 10, kCooling = 16;
constexpr int kBeyondView = 336;  // where pieces can still come down
constexpr int kColumns = (kViewWidth + 2 * kBeyondView) / Ground::kColumn;
constexpr int kLongestRide = 120;

constexpr int kPieces = 48;  // of all pictures together, or so

constexpr double kBlastReach = 0.4;  // of the boss's size
constexpr int kWidestBlast = 110, kTallestBlast = 80;
constexpr int kBlastSpacing = 30, kBlastFrames = 10, kBlastFrameSteps = 3;
constexpr int kSmokiest = 36;   // when the blasts hide the most
constexpr int kBurntOut = 120;  // all of it
constexpr int kWreckFrames = 4, kWreckFrameSteps = 9;
constexpr int kWreckMargin = 64;  // the least between its middle and the view's edge
constexpr int kDustFrames = 8, kDustFrameSteps = 5;

Val fields_of(const Picture& picture) {
    return array(picture.sprite, picture.frame, picture.at.x, picture.at.y, picture.xscale);
}

Picture picture_from(const Val& fields) {
    return {fields[0].to_int(), fields[1], {fields[2], fields[3]}, fields[4]};
}

// The lowest ground in view: what falls passes the ledges.
Num ground_below(Num column_x, Num from) {
    constexpr int kProbe = 8;
    const auto solid = [&](Num height) { return position_meeting(column_x, height, obj::o_plat); };
    Num ground = kNoFloor;
    bool inside = solid(from);
    for (Num below = from; below < cam_y() + kViewHeight; below += kProbe) {
        const bool was_inside = inside;
        inside = solid(below);
        if (!inside || was_inside) continue;
        ground = below;
        while (solid(ground - 1)) ground -= 1;
    }
    return ground;
}

// In a wall and beyond the ends of the room, the ground is as high as at the nearest open place.
void survey_ground(Self self) {
    self[left_edge] = cam_x() - kBeyondView;
    std::vector<std::optional<Num>> heights(kColumns);
    for (int column = 0; column < kColumns; ++column) {
        const Num middle = self[left_edge] + (column + 0.5) * Ground::kColumn;
        const bool outside = middle < 0 || middle > room_width();
        if (!outside && !position_meeting(middle, self[y], obj::o_wall))
            heights[column] = ground_below(middle, self[y]);
    }
    std::vector<int> open(kColumns);
    std::iota(open.begin(), open.end(), 0);
    std::erase_if(open, [&](int column) { return !heights[column]; });
    for (int column = 0; column < kColumns; ++column) {
        const auto nearest =
            std::ranges::min_element(open, {}, [&](int other) { return std::abs(other - column); });
        self[floors][column] = nearest == open.end() ? Num(kNoFloor) : *heights[*nearest];
    }
}

Ground surveyed_ground(Self self) {
    std::vector<Num> heights;
    for (int column = 0; column < kColumns; ++column) heights.push_back(self[floors][column]);
    return {self[left_edge], std::move(heights)};
}

// A lift takes along what has fallen onto it, but nothing of that is left for its next fight.
void ride_along(Self self) {
    if (!instance_exists(self[ground])) return;
    const Num way = self[ground][y] - self[ground_y];
    if (way == 0) return;
    self[ground_y] += way;
    self[y] += way;
    self[wreck_y] += way;
    self[lands_at] += way;
    for (int i = 0; i < array_length(self[floors]); ++i) self[floors][i] += way;
    for (int i = 0; i < array_length(self[pictures]); ++i) self[pictures][i][3] += way;
    self[carried] += abs(way);
    self[image_alpha] = min(2 * (1 - self[carried] / kLongestRide), 1);
    if (self[image_alpha] <= 0) instance_destroy(self);
}

// It trembles until it bursts.
void draw_whole(Self self) {
    const bool trembles = self[age] != kHeld && self[age] < 0;
    const int beat = floor(self[age] / kTremblingSteps).to_int();
    const Num aside = trembles ? round(3 * scatter(beat) - 1.5) : Num(0);
    for (int i = 0; i < array_length(self[pictures]); ++i) {
        const Picture picture = picture_from(self[pictures][i]);
        draw_spr(self, picture.sprite, picture.frame, picture.at.x + aside, picture.at.y, picture.xscale);
    }
}

// White-hot at first, and sooty in the end. Those that are still in the air, or those that lie.
void draw_shards(Self self, Num time, bool resting) {
    const Num heat = 1 - time / kCooling;
    const Tint glow(heat > 0 ? c_white : c_black, heat > 0 ? heat : min(-heat * 0.15, kSoot));
    const Ground ground = surveyed_ground(self);
    const int count = array_length(self[pictures]);
    for (int i = 0; i < count; ++i) {
        const Shards shards(picture_from(self[pictures][i]), kPieces / count);
        for (int piece = 0; piece < shards.count(); ++piece) {
            const Throw way({self[x], self[y]}, shards, piece, 1000 * i + 4 * piece);
            const Flight flight = way.after(time, ground);
            if (flight.rests == resting && flight.at.y < cam_y() + 2 * kViewHeight)
                shards.draw(piece, flight.at, flight.angle, self[image_alpha]);
        }
    }
}

Num wreck_height(Self self, Num time) {
    return min(self[wreck_y] + kGravity * time * time / 2, self[lands_at]);
}

// A boss that is still there, though unseen, is where its wreck is: the last of its explosions go off there.
void bring_boss_down(Self self) {
    if (self[age] < kBreakUp) return;
    for (Self boss : with(self, self[owner])) {
        const Num above_ground = self[lands_at] - (boss[bbox_bottom] - boss[y]);
        boss[y] = max(boss[y], min(wreck_height(self, self[age] - kBreakUp), above_ground));
    }
}

// The rubble in which it will lie appears when it touches the ground, into which it then has sunk a little.
void draw_wreck(Self self, Num time) {
    if (self[wreck] < 0) return;
    const Tint glow(c_white, max(1 - time / kCooling, 0));
    const Num frame = floor(self[age] / kWreckFrameSteps) % kWreckFrames;
    const Num height = wreck_height(self, time);
    const Num aloft = asset_get_index(string(sprite_get_name(self[wreck])) + "_aloft");
    if (aloft < 0 || self[age] >= self[touches_down])
        return draw_spr(self, self[wreck], frame, self[wreck_x], height, self[image_xscale]);
    const Num left = self[wreck_x] - sprite_get_xoffset(aloft) * self[image_xscale];
    const Num top = height - sprite_get_yoffset(aloft);
    const Num shown = min(self[lands_at] + 1 - top, sprite_get_height(aloft));
    draw_sprite_part_ext(self, aloft, frame, 0, 0, sprite_get_width(aloft), shown, left, top,
                         self[image_xscale], 1, c_white, self[image_alpha]);
}

// To both sides of the wreck.
void draw_dust(Self self) {
    const Num frame = floor((self[age] - self[touches_down]) / kDustFrameSteps);
    if (self[wreck] < 0 || frame < 0 || frame >= kDustFrames) return;
    const Num half = sprite_get_width(self[wreck]) * 0.3;
    for (const int side : {-1, 1})
        draw_spr(self, self[dust], frame, self[wreck_x] + side * (half + 3 * frame),
                 surveyed_ground(self).below(self[wreck_x]), side);
}

// It runs from the middle outwards, with what has burnt longest on top, so that no place flares up twice.
void draw_blasts(Self self) {
    if (self[age] > kBurntOut) return;
    const int columns = max(round(2 * self[reach_x] / kBlastSpacing), 1).to_int();
    const int rows = max(round(2 * self[reach_y] / kBlastSpacing), 1).to_int();
    const auto place = [](int cell, int cells, int number) {
        return (cell + 0.5 + (scatter(number) - 0.5) * 1.4) / cells * 2 - 1;
    };
    const auto draw_aged = [&](int i, int frame) {
        const Num across = place(i % columns, columns, i) * self[reach_x];
        const Num below = place(i / columns, rows, i + 500) * self[reach_y];
        const Num start = kWhitening + point_distance(0, 0, across, below) / 7 + 6 * scatter(i + 900);
        if (floor((self[age] - start) / kBlastFrameSteps) == frame)
            draw_sprite(self, self[blast], frame, self[x] + across, self[y] + below);
    };
    for (int frame = 0; frame < kBlastFrames; ++frame) {
        for (int i = 0; i < columns * rows; ++i) draw_aged(i, frame);
    }
}

Self create_fall(Point at, Num at_depth) {
    const Self fall = create(at, obj::o_boss_fall);
    fall[depth] = at_depth;
    fall[age] = kHeld;
    return fall;
}

void add_picture(Self fall, const Picture& picture) {
    fall[pictures][array_length(fall[pictures])] = fields_of(picture);
}

// What parts have left behind joins the boss's fall.
void add_held(Self fall, const std::function<bool(Self)>& wanted) {
    for (Self left : with(fall, obj::o_boss_fall)) {
        if (left[age] != kHeld || !wanted(left)) continue;
        for (int i = 0; i < array_length(left[pictures]); ++i)
            add_picture(fall, picture_from(left[pictures][i]));
        instance_destroy(left);
    }
}

void centre_on_pictures(Self fall) {
    Num left_side = kNoFloor * 10, right_side = -left_side, top = left_side, bottom = -top;
    for (int i = 0; i < array_length(fall[pictures]); ++i) {
        const Picture picture = picture_from(fall[pictures][i]);
        const Num width = sprite_get_width(picture.sprite) * picture.xscale;
        const Num from_x = picture.at.x - sprite_get_xoffset(picture.sprite) * picture.xscale;
        const Num from_y = picture.at.y - sprite_get_yoffset(picture.sprite);
        left_side = min(left_side, min(from_x, from_x + width));
        right_side = max(right_side, max(from_x, from_x + width));
        top = min(top, from_y);
        bottom = max(bottom, from_y + sprite_get_height(picture.sprite));
    }
    fall[x] = (left_side + right_side) / 2;
    fall[y] = (top + bottom) / 2;
    fall[reach_x] = min((right_side - left_side) * kBlastReach, kWidestBlast);
    fall[reach_y] = min((bottom - top) * kBlastReach, kTallestBlast);
}

// What the pictures of this sprite's boss settle. The wreck is at the boss's place, or on the ground below.
void set_scene(Self fall, Num sprite, Point place, const Fall& how = {}) {
    const std::string name_of_boss = string(sprite_get_name(sprite));
    const Num own_blast = asset_get_index(name_of_boss + "_blast");
    fall[blast] = own_blast >= 0 ? own_blast : asset_get_index("s_blast");
    fall[wreck] = asset_get_index(how.wreck.empty() ? name_of_boss + "_wreck" : std::string(how.wreck));
    fall[wreck_x] = place.x;
    fall[wreck_y] = place.y;
    fall[dust] = asset_get_index("s_fall_dust");
    centre_on_pictures(fall);
    survey_ground(fall);
    const Num margin = max(sprite_get_width(fall[wreck]) / 2, kWreckMargin);
    const Num lies_at = clamp(place.x, cam_x() + margin, cam_x() + kViewWidth - margin);
    fall[lands_at] = how.drops ? surveyed_ground(fall).below(lies_at) : place.y;
    const Num depth_of_fall = max(fall[lands_at] - place.y, 0);
    const Num steps = ceil(std::sqrt((2 * depth_of_fall / kGravity).value()));
    fall[touches_down] = kBreakUp + steps;
    fall[drift] = steps > 0 ? (lies_at - place.x) / steps : Num(0);
    fall[ground] = instance_position(fall[x], surveyed_ground(fall).below(fall[x]), obj::o_plat);
    if (instance_exists(fall[ground])) fall[ground_y] = fall[ground][y];
}

}  // namespace

Picture picture_of(Self instance) {
    return {instance[sprite_index].to_int(),
            instance[image_index],
            {instance[x], instance[y]},
            instance[image_xscale]};
}

void leave_picture(Self part) {
    add_picture(create_fall({part[x], part[y]}, part[depth]), picture_of(part));
    part[visible] = false;
}

void fall_apart(Self self, const Fall& fall) {
    const Self scene = create_fall({self[x], self[y]}, fall.depth);
    scene[age] = -fall.delay;
    add_held(scene, [&](Self part) { return part[depth] >= self[depth]; });
    for (const Picture& part : fall.parts) add_picture(scene, part);
    if (self[visible]) add_picture(scene, picture_of(self));
    add_held(scene, [](Self) { return true; });
    self[visible] = false;

    scene[image_xscale] = self[image_xscale];
    set_scene(scene, self[sprite_index], {self[x], self[y]}, fall);
    if (fall.drops) scene[owner] = self[id];
}

void take_backdrop_along(std::string_view layer, std::string_view sprite, Point at, int delay, int at_depth) {
    const Num backdrop = layer_get_id(layer);
    if (backdrop < 0) return;
    layer_set_visible(backdrop, false);
    const Self scene = create_fall(at, at_depth);
    const int picture = asset_get_index(sprite).to_int();
    scene[age] = -delay;
    add_picture(scene, {picture, 0, at});
    set_scene(scene, picture, at);
}

SKL_EVENT(o_boss_fall, Create_0) {
    self[pictures] = array();
    self[owner] = noone;
    self[ground] = noone;
    self[carried] = 0;
}

SKL_EVENT(o_boss_fall, Step_0) {
    if (self[age] == kHeld) return;
    self[age] += 1;
    ride_along(self);
    if (self[age] < 0) return;
    if (self[age] == 0) play_sound(snd::explosion_core, kHighPriority);
    if (self[age] == clamp(self[touches_down], kSmokiest, kBurntOut))
        self[depth] = max(self[depth], kLyingDepth);
    bring_boss_down(self);
    if (self[age] > kBreakUp && self[age] <= self[touches_down]) self[wreck_x] += self[drift];
    if (self[wreck] >= 0 && self[lands_at] < kNoFloor && self[touches_down] > kBreakUp &&
        self[age] == self[touches_down])
        play_sound(snd::slam, kNormalPriority);
}

SKL_EVENT(o_boss_fall, Draw_0) {
    if (abs(self[x] - cam_x() - kViewWidth / 2) > kFarthestSeen) return;
    if (self[age] < 0) return draw_whole(self);
    const Num time = self[age] - kBreakUp;
    if (time < 0) {
        const Tint glow(c_white, min(self[age] / kWhitening, 1));
        draw_whole(self);
    } else {
        draw_shards(self, time, true);
        draw_wreck(self, time);
        draw_shards(self, time, false);
        draw_dust(self);
    }
    draw_blasts(self);
}

}  // namespace game
