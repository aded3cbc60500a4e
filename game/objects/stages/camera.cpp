// The camera of a stage: follows a player who pushes out of the dead zone, never leaves the other one behind,
// catches up with those whom its edge stops, shakes, and keeps to the bounds that the stage script sets.
#include "game/objects/players/player.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

constexpr int kCatchUpSpeed = 4;
constexpr int kFarMargin = 8;   // from the right or bottom edge to a player who stays behind
constexpr int kStopMargin = 8;  // from the left or right edge to a player whom it stops
constexpr int kBodyHeight = 24;

const Var qx{"qx"}, qy{"qy"};  // this step's shake

// A player along one axis.
struct Track {
    Num position, moved;
};

// The camera along one axis. Forwards is right or down.
struct Axis {
    Num edge;
    Num zone_start, zone_end;
    int size;
    int trailing_margin;  // from the left or top edge to a player who stays behind

    bool pushes_forwards(Track player) const { return player.moved > 0 && player.position > edge + zone_end; }
    bool pushes_back(Track player) const { return player.moved < 0 && player.position < edge + zone_start; }

    void follow(Track player) {
        if (pushes_forwards(player) || pushes_back(player)) {
            edge += player.moved;
        } else if (player.moved == 0) {
            catch_up(player.position, player.position);
        }
    }

    void follow(Track a, Track b) {
        if (pushes_forwards(a) && pushes_forwards(b)) {
            edge += max(a.moved, b.moved);
        } else if (pushes_back(a) && pushes_back(b)) {
            edge += min(a.moved, b.moved);
        } else {
            if (pushes_forwards(b)) std::swap(a, b);
            if (pushes_forwards(a)) edge = min(b.position - trailing_margin, edge + a.moved);
            if (pushes_back(a)) std::swap(a, b);
            if (pushes_back(b)) edge = max(a.position + kFarMargin - size, edge + b.moved);
        }
    }

    // Where the view was held, as in a fight, both can come to its edge. They cannot move on, so neither
    // pushes it.
    bool stops(Track a, Track b) const {
        return a.moved == 0 && b.moved == 0 &&
               (min(a.position, b.position) >= edge + size - kStopMargin ||
                max(a.position, b.position) <= edge + kStopMargin);
    }

    void approach(Num goal) { edge = clamp(goal, edge - kCatchUpSpeed, edge + kCatchUpSpeed); }

    // Until all who stand from `first` to `last` are inside the dead zone, or on both sides of it. True
    // before that.
    bool catch_up(Num first, Num last) {
        const Num goal = first > edge + zone_end    ? first - zone_end
                         : last < edge + zone_start ? last - zone_start
                                                    : edge;
        approach(goal);
        return edge != goal;
    }

    // One who stays behind can leave the other outside the view, and then come closer without pushing it.
    // At its top edge nobody can push it either, since that stops every jump.
    void uncover(Num first, Num last) {
        const Num highest = last - size, lowest = first - kBodyHeight;
        if (highest > lowest) return;
        approach(clamp(edge, highest, lowest));
    }
};

Track track_x(Self self, Self player) { return {player[x], player[x] - self[px][player[idx]]}; }
Track track_y(Self self, Self player) { return {body_y(player), body_y(player) - self[py][player[idx]]}; }

void follow_both(Self self, Axis& across, Track a, Track b) {
    if (!self[catching_up] && !across.stops(a, b)) return across.follow(a, b);
    self[catching_up] = across.catch_up(min(a.position, b.position), max(a.position, b.position));
}

Point follow_players(Self self) {
    Axis across{cam_x(), self[cmin_x], self[cmax_x], kViewWidth, 8};
    Axis upright{cam_y(), self[cmin_y], self[cmax_y], kViewHeight, 32};
    const int players = instance_number(obj::o_player);
    if (players == 1) {
        across.follow(track_x(self, first(obj::o_player)));
        upright.follow(track_y(self, first(obj::o_player)));
    } else if (players == 2) {
        const Self a = instance_find(obj::o_player, 0);
        const Self b = instance_find(obj::o_player, 1);
        follow_both(self, across, track_x(self, a), track_x(self, b));
        upright.follow(track_y(self, a), track_y(self, b));
        if (is_alive(a) && is_alive(b)) upright.uncover(min(body_y(a), body_y(b)), max(body_y(a), body_y(b)));
    } else {
        return {across.edge, upright.edge};
    }
    for (Self player : with(self, obj::o_player)) {
        self[px][player[idx]] = player[x];
        self[py][player[idx]] = body_y(player);
    }
    return {across.edge, upright.edge};
}

}  // namespace

SKL_EVENT(o_stage, Step_2) {
    if (self[quake]) cam_set_pos(self[vx], self[vy]);
    const Point rest = follow_players(self);
    self[qx] = 0;
    self[qy] = 0;
    if (self[quake]) {
        self[vx] = rest.x;
        self[vy] = rest.y;
        self[qx] = random_range(-2, 2);
        self[qy] = random_range(-1, 1);
    }
    // The shake comes after the bounds, so that it also shows at the end of the room.
    cam_set_pos(clamp(rest.x, self[min_x], self[max_x]) + self[qx],
                clamp(rest.y, self[min_y], self[max_y]) + self[qy]);
}

}  // namespace game
