// A fall is drawn from its age alone: every piece flies along a curve that its number settles.
#include "game/objects/bosses/fall.h"

#include "runtime/script/pictures.h"

namespace game {
namespace {

const Var pictures{"pictures"};  // [picture] its fields
const Var floors{"floors"};      // [column of the view] the height of the ground, from `left_edge` on
const Var left_edge{"left_edge"};
const Var age{"age"};                              // from the white-out on
const Var reach_x{"reach_x"}, reach_y{"reach_y"};  // half the size of the burst
const Var wreck{"wreck"}, blast{"blast"};
const Var wreck_x{"wreck_x"}, wreck_y{"wreck_y"}, lands_at{"lands_at"};
const Var ground{"ground"}, ground_y{"ground_y"};  // the platform below, and where it was
const Var carried{"carried"};                      // so far

constexpr int kHeld = -10000;   // the age of what a part has left behind, until the boss itself falls
constexpr int kDepth = 7;       // in front of the bosses, behind the players
constexpr int kPlainDepth = 9;  // behind the living, in front of the ground
constexpr int kBackdropDepth = 49;
constexpr int kFarthestSeen = 2 * kViewWidth;
constexpr double kSoot = 0.45;
constexpr int kWhitening = 5, kBreakUp = 10, kCooling = 16;
constexpr int kColumn = 16;
constexpr int kNoFloor = 10000;
constexpr int kLongestRide = 120;

constexpr int kPieces = 48;  // of all pictures together, or so
constexpr double kSmallest = 11, kLargest = 40;
constexpr double kGravity = 0.14, kBounce = 0.3;

constexpr double kBlastReach = 0.4;  // of the boss's size
constexpr int kWidestBlast = 110, kTallestBlast = 80;
constexpr int kBlastSpacing = 30, kBlastFrames = 10, kBlastFrameSteps = 3;
constexpr int kBurntOut = 120;  // all of it
constexpr int kWreckFrames = 4, kWreckFrameSteps = 9;

// From 0 to 1, and always the same for the same number.
double scatter(int number) {
    uint32_t bits = static_cast<uint32_t>(number) * 0x9E3779B9u;
    bits = (bits ^ bits >> 15) * 0x85EBCA6Bu;
    bits = (bits ^ bits >> 13) * 0xC2B2AE35u;
    return (bits >> 8) / double(1 << 24);
}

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

// A boss may stand before a wall that shuts its arena, or beyond the end of the room. There the ground is as
// high as beside it.
void survey_ground(Self self) {
    self[left_edge] = cam_x();
    Num beside = kNoFloor;
    for (int column = 0; column < kViewWidth / kColumn; ++column) {
        const Num middle = self[left_edge] + (column + 0.5) * kColumn;
        const bool walled = position_meeting(middle, self[y], obj::o_wall);
        if (!walled) beside = ground_below(middle, self[y]);
        self[floors][column] = beside;
    }
}

Num floor_at(Self self, Num place) {
    const Num column = clamp(floor((place - self[left_edge]) / kColumn), 0, array_length(self[floors]) - 1);
    return self[floors][column];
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

struct Flight {
    Point at;
    Num angle;
    bool rests;
};

// It rises from the blast, falls, bounces once and comes to rest on a side.
Flight fly(Self self, Point from, Num half_cell, int number, Num time) {
    const Num away_x = (from.x - self[x]) * 0.022 + (scatter(number) - 0.5) * 1.8;
    const Num upwards = 1 + 2.4 * scatter(number + 1) - (from.y - self[y]) * 0.012;
    const Num quarter_turns = round((scatter(number + 3) - 0.5) * 10);
    const Num half = half_cell * (quarter_turns % 2 == 0 ? 0.7 : 1.1);  // its torn edges reach farther

    Num lowest = 0, landing = 45, hop = 0;
    double hit = 0;
    // Where it lands depends on how deep it falls. It must not overhang an edge either.
    for (int guess = 0; guess < 2; ++guess) {
        const Num place = from.x + away_x * (landing + hop / 2);
        for (const int side : {-1, 1}) lowest = max(lowest, floor_at(self, place + side * half));
        const Num height = max(lowest - half + 2 * scatter(number + 2) - from.y, 0);
        hit = std::sqrt((upwards * upwards + 2 * kGravity * height).value());
        landing = (upwards + hit) / kGravity;
        hop = 2 * kBounce * hit / kGravity;
    }
    const Num rest = landing + hop;

    const Num aloft = min(time, landing), hopping = clamp(time - landing, 0, hop);
    Point at{from.x + away_x * (aloft + hopping * 0.5),
             from.y - upwards * aloft + kGravity * aloft * aloft / 2};
    at.y -= hopping * (kBounce * hit - kGravity * hopping / 2);
    return {at, 90 * quarter_turns * min(time, rest) / rest, time >= rest};
}

// Cuts the picture into cells with torn edges, each of them made of strips.
class Shards {
public:
    Shards(const Picture& picture, int pieces)
        : picture_(picture),
          width_(sprite_get_width(picture.sprite)),
          height_(sprite_get_height(picture.sprite)),
          origin_{sprite_get_xoffset(picture.sprite), sprite_get_yoffset(picture.sprite)} {
        const Num size = clamp(std::sqrt((width_ * height_ / pieces).value()), kSmallest, kLargest);
        columns_ = max(round(width_ / size), 1).to_int();
        rows_ = max(round(height_ / size), 1).to_int();
    }

    // Those that are still in the air, or those that lie.
    void draw(Self self, int number, Num time, bool resting) const {
        for (int row = 0; row < rows_; ++row) {
            for (int column = 0; column < columns_; ++column) {
                const Num half = height_ / rows_ / 2;
                const Point middle{width_ * (column + 0.5) / columns_, height_ * (row + 0.5) / rows_};
                const Point from{picture_.at.x + (middle.x - origin_.x) * picture_.xscale,
                                 picture_.at.y + middle.y - origin_.y};
                const int piece = number + 4 * (row * columns_ + column);
                const Flight flight = fly(self, from, half, piece, time);
                if (flight.rests == resting) draw_shard(self, row, column, middle, flight);
            }
        }
    }

private:
    static constexpr int kStrips = 4;

    Num tear(int edge, int strip) const {
        if (edge == 0) return 0;
        if (edge == columns_) return width_;
        const double jag = scatter(edge * 977 + strip) - 0.5;
        return round(width_ * (edge + jag * 0.6) / columns_);
    }

    void draw_shard(Self self, int row, int column, Point middle, const Flight& flight) const {
        for (int strip = row * kStrips; strip < (row + 1) * kStrips; ++strip) {
            const Num top = round(height_ * strip / (rows_ * kStrips));
            const Num bottom = round(height_ * (strip + 1) / (rows_ * kStrips));
            const Num left_side = tear(column, strip), right_side = tear(column + 1, strip);
            const Num across = (left_side - middle.x) * picture_.xscale, below = top - middle.y;
            const Num turned_x = across * dcos(flight.angle) + below * dsin(flight.angle);
            const Num turned_y = below * dcos(flight.angle) - across * dsin(flight.angle);
            draw_sprite_general(self, picture_.sprite, picture_.frame, left_side, top, right_side - left_side,
                                bottom - top, flight.at.x + turned_x, flight.at.y + turned_y, picture_.xscale,
                                1, flight.angle, c_white, c_white, c_white, c_white, self[image_alpha]);
        }
    }

    Picture picture_;
    Num width_, height_;
    Point origin_;
    int columns_, rows_;
};

void draw_whole(Self self) {
    for (int i = 0; i < array_length(self[pictures]); ++i) {
        const Picture picture = picture_from(self[pictures][i]);
        draw_spr(self, picture.sprite, picture.frame, picture.at.x, picture.at.y, picture.xscale);
    }
}

// White-hot at first, and sooty in the end.
void draw_shards(Self self, Num time, bool resting) {
    const Num heat = 1 - time / kCooling;
    const Tint glow(heat > 0 ? c_white : c_black, heat > 0 ? heat : min(-heat * 0.15, kSoot));
    const int count = array_length(self[pictures]);
    for (int i = 0; i < count; ++i)
        Shards(picture_from(self[pictures][i]), kPieces / count).draw(self, 1000 * i, time, resting);
}

void draw_wreck(Self self, Num time) {
    if (self[wreck] < 0) return;
    const Num below = min(self[wreck_y] + kGravity * time * time / 2, self[lands_at]);
    draw_spr(self, self[wreck], floor(self[age] / kWreckFrameSteps) % kWreckFrames, self[wreck_x], below,
             self[image_xscale]);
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

Self create_fall(Point at, Num at_depth = kDepth) {
    const Self fall = create(at, obj::o_boss_fall);
    fall[depth] = at_depth;
    fall[age] = kHeld;
    return fall;
}

void add_picture(Self fall, const Picture& picture) {
    fall[pictures][array_length(fall[pictures])] = fields_of(picture);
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

// What the pictures of this sprite's boss settle. The wreck is at the boss's place.
void set_scene(Self fall, Num sprite, Point place) {
    const std::string name_of_boss = string(sprite_get_name(sprite));
    const Num own_blast = asset_get_index(name_of_boss + "_blast");
    fall[blast] = own_blast >= 0 ? own_blast : asset_get_index("s_blast");
    fall[wreck] = asset_get_index(name_of_boss + "_wreck");
    fall[wreck_x] = place.x;
    fall[wreck_y] = place.y;
    fall[lands_at] = place.y;
    centre_on_pictures(fall);
    survey_ground(fall);
    fall[ground] = instance_position(fall[x], floor_at(fall, fall[x]), obj::o_plat);
    if (instance_exists(fall[ground])) fall[ground_y] = fall[ground][y];
}

}  // namespace

Picture picture_of(Self instance) {
    return {instance[sprite_index].to_int(),
            instance[image_index],
            {instance[x], instance[y]},
            instance[image_xscale]};
}

std::vector<Picture> pictures_of(Self self, std::initializer_list<int> objects) {
    std::vector<Picture> found;
    for (const int object : objects) {
        for (Self part : with(self, object)) found.push_back(picture_of(part));
    }
    return found;
}

void leave_picture(Self part) { add_picture(create_fall({part[x], part[y]}, part[depth]), picture_of(part)); }

void fall_apart(Self self, const Fall& fall) {
    const Self scene = create_fall({self[x], self[y]});
    scene[age] = 0;
    for (Self left : with(self, obj::o_boss_fall)) {
        if (left[age] != kHeld) continue;
        for (int i = 0; i < array_length(left[pictures]); ++i)
            add_picture(scene, picture_from(left[pictures][i]));
        instance_destroy(left);
    }
    for (const Picture& part : fall.parts) add_picture(scene, part);
    if (self[visible]) add_picture(scene, picture_of(self));

    scene[image_xscale] = self[image_xscale];
    set_scene(scene, self[sprite_index], {self[x], self[y]});
    if (fall.drops) scene[lands_at] = floor_at(scene, self[x]);
}

void take_backdrop_along(std::string_view layer, std::string_view sprite, Point at, int delay) {
    const Num backdrop = layer_get_id(layer);
    if (backdrop < 0) return;
    layer_set_visible(backdrop, false);
    const Self scene = create_fall(at, kBackdropDepth);
    const int picture = asset_get_index(sprite).to_int();
    scene[age] = -delay;
    add_picture(scene, {picture, 0, at});
    set_scene(scene, picture, at);
}

// The instance that the gatekeeper leaves has no pictures, and shows its own sprite.

SKL_EVENT(o_boss_fall, Create_0) {
    self[depth] = kPlainDepth;
    self[pictures] = array();
    self[age] = 0;
    self[ground] = noone;
    self[carried] = 0;
}

SKL_EVENT(o_boss_fall, Step_0) {
    if (self[age] == kHeld) return;
    self[age] += 1;
    ride_along(self);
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
    }
    draw_blasts(self);
}

}  // namespace game
