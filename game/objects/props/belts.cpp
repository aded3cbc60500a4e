// Conveyor belts, in two looks. They carry players to the left, and their children with an "a" to the right.
// image_xscale is a belt's length in tiles.
#include "game/objects/props/prop.h"

namespace game::props {
namespace {

constexpr double kSpeed = 0.6;
constexpr double kFrameRate = 0.2;

struct Belt {
    const char *leftward, *rightward;
    int left_end, middle, right_end;
};

constexpr Belt kBelts[] = {
    {"o_plat20", "o_plat20a", spr::belt_left, spr::belt_middle, spr::belt_right},
    {"o_plat21", "o_plat21a", spr::belt2_left, spr::belt2_middle, spr::belt2_right},
};

void create_belt(Self self, int heading) {
    event_inherited(self);
    self[image_speed] = -heading * kFrameRate;
    self[xspd] = heading * kSpeed;
}

bool carries(Self self, Self player) {
    const Num feet = player[y];
    return coll_rect(player, player[x] - player[half_width], feet, player[x] + player[half_width], feet + 2,
                     self, false) &&
           feet <= self[y] && global[hp][player[idx]][get]() > 0 && is_standing(player);
}

// As if they walked, so that walls stop them.
void carry_players(Self self) {
    for (Self player : with(self, obj::o_player)) {
        if (!carries(self, player)) continue;
        const Num own_speed = player[xspd];
        player[xspd] = self[xspd];
        move_land_x(player);
        player[xspd] = own_speed;
    }
}

void draw_belt(Self self, const Belt& belt) {
    const auto draw_tile = [&](int sprite, Num position) {
        draw_sprite(self, sprite, self[image_index], self[x] + kTile * position, self[y]);
    };
    const Num last = self[image_xscale] - 1;
    draw_tile(belt.left_end, 0);
    draw_tile(belt.right_end, last);
    for (int i = 1; i < last; ++i) draw_tile(belt.middle, i);
}

}  // namespace

SKL_FAMILY(belts) {
    for (const Belt& belt : kBelts) {
        define_event(belt.leftward, "Create_0", [](Self self) { create_belt(self, -1); });
        define_event(belt.leftward, "Step_1", carry_players);
        define_event(belt.leftward, "Draw_0", [&belt](Self self) { draw_belt(self, belt); });
        define_event(belt.rightward, "Create_0", [](Self self) { create_belt(self, 1); });
    }
}

}  // namespace game::props
