// The camera of a stage: follows a player who pushes out of the dead zone, never leaves the other one behind,
// comes to meet whom its edge stops, shakes, and keeps to the bounds that the stage script sets.
#include "game/objects/players/player.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

constexpr int kCatchUpSpeed = 4;
constexpr int kFarMargin = 8;   // from the right or bottom edge to a player who stays behind
constexpr int kStopMargin = 8;  // from the left or right edge to a player whom it stops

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

    Num push_forwards(Track player) const {
        return player.moved > 0 && player.position > edge + zone_end ? player.moved : 0;
    }
    Num push_back(Track player) const {
        return player.moved < 0 && player.position < edge + zone_start ? player.moved : 0;
    }

    void follow(Track player) {
        edge += push_forwards(player) + push_back(player);
        if (player.moved != 0) return;
        const Num goal = clamp(edge, player.position - zone_end, player.position - zone_start);
        edge = clamp(goal, edge - kCatchUpSpeed, edge + kCatchUpSpeed);
    }

    // Goes where the two push it and both keep their margins. Where there is no room for both, or one of them
    // is dead, the margins hold the view but do not draw it back.
    void follow(Track a, Track b, bool both_alive) {
        const Num before = edge, speed = max(abs(a.moved), abs(b.moved)) + kCatchUpSpeed;
        edge += max(push_forwards(a), push_forwards(b));
        edge += min(push_back(a), push_back(b));
        Num least = max(a.position, b.position) + kFarMargin - size;
        Num most = min(a.position, b.position) - trailing_margin;
        if (!both_alive || least > most) {
            least = min(least, before);
            most = max(most, before);
        }
        edge = clamp(clamp(edge, least, most), before - speed, before + speed);
    }
};

Track track_x(Self self, Self player) { return {player[x], player[x] - self[px][player[idx]]}; }
Track track_y(Self self, Self player) { return {body_y(player), body_y(player) - self[py][player[idx]]}; }

// Whoever walks against the edge is stopped by it, so he cannot push it. Until the view rests, it goes at its
// own speed wherever the two want to walk.
void follow_across(Self self, Axis& across, Self a, Self b, bool both_alive) {
    // While the stage is locked, a player's `xdir` can be an old one.
    const auto way = [&](Self player) { return self[lock] ? Num(0) : Num(player[xdir]); };
    const auto is_stopped = [&](Self player) {
        const Num on_screen = player[x] - across.edge;
        return (way(player) > 0 && on_screen >= across.size - kStopMargin) ||
               (way(player) < 0 && on_screen <= kStopMargin);
    };
    const auto track = [&](Self player) {
        return self[catching_up] ? Track{player[x], way(player) * kCatchUpSpeed} : track_x(self, player);
    };
    if (is_stopped(a) || is_stopped(b)) self[catching_up] = 1;
    const Num before = across.edge;
    across.follow(track(a), track(b), both_alive);
    if (across.edge == before) self[catching_up] = 0;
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
        const bool both_alive = is_alive(a) && is_alive(b);
        follow_across(self, across, a, b, both_alive);
        upright.follow(track_y(self, a), track_y(self, b), both_alive);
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

Num steady_view_x(Self self) { return self[quake] ? clamp(self[vx], self[min_x], self[max_x]) : cam_x(); }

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
