#include "tests/game/bot/route.h"

namespace game::bot {
namespace {

constexpr int kHazardProbe = 4;

struct Registry {
    std::vector<const Route*> routes;
    std::vector<void (*)(const Route&)> visitors;
};

Registry& registry() {
    static Registry instance;
    return instance;
}

bool hurts_at(Spot spot) {
    const Box probe = Box::at(spot).widened(kHazardProbe, kHazardProbe);
    for (Self hazard : with(global, obj::o_bullet_e)) {
        if (hazard[immunity] > 0 && !hazard[miss] && box_of(hazard).overlaps(probe)) return true;
    }
    return false;
}

}  // namespace

Order Order::preferring(int object) const {
    Order order = *this;
    order.preferred = object;
    return order;
}

Order Order::holding_fire() const {
    Order quiet = *this;
    quiet.fires = false;
    return quiet;
}

Order go(double at_x, double at_y, Line line) { return {Order::kGo, line, {at_x, at_y}}; }
Order jump_to(double at_x, double at_y, Line line) { return {Order::kJumpTo, line, {at_x, at_y}}; }
Order ride(double at_x, double at_y, double end_y, Line line) {
    return {Order::kRide, line, {at_x, at_y}, end_y};
}

Order wait_until(Condition condition, Line line) {
    return {.verb = Order::kWait, .line = line, .done = std::move(condition)};
}

Order wait_frames(int frames, Line line) {
    return wait_until([frames]() mutable { return frames-- <= 0; }, line);
}

Order wait_out(double at_x, double at_y, Line line) {
    return wait_until(
        [=, hurt = false]() mutable {
            return std::exchange(hurt, hurts_at({at_x, at_y})) && !hurt;
        },
        line);
}

Order fight_until(Condition condition, Line line) {
    return {.verb = Order::kFight, .line = line, .done = std::move(condition)};
}

Order destroy(int object, Line line) {
    const auto none_in_view = [object] {
        for (Self instance : with(global, object)) {
            if (in_view(instance)) return false;
        }
        return true;
    };
    return {.verb = Order::kFight, .line = line, .done = none_in_view, .quarry = object};
}

Route::Route(Mode campaign, int stage_number, std::vector<Leg> room_legs)
    : mode(campaign), stage(stage_number), legs(std::move(room_legs)) {
    registry().routes.push_back(this);
    std::ranges::sort(registry().routes, {},
                      [](const Route* route) { return std::pair(route->mode, route->stage); });
    for (const auto visit : registry().visitors) visit(*this);
}

std::string Route::name() const {
    if (mode == kBossRush) return "challenge";
    return (mode == kKyrWorld ? "k" : "") + std::to_string(stage);
}

const std::vector<const Route*>& all_routes() { return registry().routes; }

const Route* find_route(Mode campaign, int stage_number) {
    for (const Route* route : all_routes()) {
        if (route->mode == campaign && route->stage == stage_number) return route;
    }
    return nullptr;
}

void for_every_route(void (*visit)(const Route&)) {
    for (const Route* route : all_routes()) visit(*route);
    registry().visitors.push_back(visit);
}

}  // namespace game::bot
