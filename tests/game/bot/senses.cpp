#include "tests/game/bot/senses.h"

#include "game/objects/players/player.h"
#include "game/objects/props/prop.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/rooms/room_table.h"
#include "tests/game/game_test.h"

namespace game::bot {

std::vector<Body> see_players() {
    std::vector<Body> bodies;
    for (Self player : with(global, obj::o_player)) {
        bodies.push_back({
            .instance = player[id].to_int(),
            .player = player[idx].to_int(),
            .feet = {number(player[x]), number(player[y] + player[yoffset] + 1)},
            .fall_speed = number(player[yspd]),
            .facing = player[image_xscale].to_int(),
            .hit_points = hit_points(player)[get]().to_int(),
            .grounded = props::is_standing(player),
            .ducked = in_state(player, kDuck),
            .tucked = player[yoffset] > 0,
            .gait = {number(player[walk_spd]), number(player[jump_spd]), number(player[grav])},
        });
    }
    std::ranges::sort(bodies, {}, &Body::player);
    return bodies;
}

Box box_of(Self instance) {
    return {{number(instance[bbox_left]), number(instance[bbox_right])},
            {number(instance[bbox_top]), number(instance[bbox_bottom])}};
}

Box see_view() {
    return {Span{0, kViewWidth}.shifted(number(cam_x())), Span{0, kViewHeight}.shifted(number(cam_y()))};
}

Box see_bounds() {
    const Self controller = first(obj::o_stage);
    const auto between = [&](const Var& least, const Var& most, int size) {
        const Span edge = Span{number(controller[least]), number(controller[most])}.ordered();
        return Span{edge.from, edge.to + size};
    };
    return {between(min_x, max_x, kViewWidth), between(min_y, max_y, kViewHeight)};
}

std::string to_text(Spot spot) { return skl::format("(%.0f, %.0f)", spot.x, spot.y); }

std::string room_name() { return skl::Room_GetName(current_room()); }
std::string object_name(Self instance) { return skl::Object_GetName(instance[object_index].to_int()); }

}  // namespace game::bot
