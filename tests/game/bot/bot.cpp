#include "tests/game/bot/bot.h"

#include "tests/game/bot/team.h"

namespace game::bot {
namespace {

constexpr int kMostFramesInAMenu = 60 * 60, kMostFramesInAStage = 15 * 60 * 60;

std::vector<Order> orders_for(int room) {
    for (const Route* route : all_routes()) {
        const auto leg = std::ranges::find(route->legs, room, &Leg::room);
        if (leg != route->legs.end()) return leg->orders;
    }
    return {};
}

}  // namespace

Bot::Bot(const Choices& choices) : choices_(choices) {}
Bot::~Bot() = default;

Keys Bot::choose_keys() {
    if (std::exchange(room_, current_room()) != current_room()) {
        frames_in_room_ = 0;
        team_.reset();
    }
    if (++frames_in_room_ > (team_ ? kMostFramesInAStage : kMostFramesInAMenu) || (team_ && team_->stuck())) {
        throw Stuck("The bot is stuck " + describe());
    }
    if (const std::optional<Keys> keys = work_menus(choices_, keys_)) return keys_ = *keys;

    if (!team_) {
        const auto favourite = choices_.gun ? std::optional(choices_.gun->row.to_int()) : std::nullopt;
        team_ = std::make_unique<Team>(orders_for(room_), favourite);
    }
    return keys_ = team_->choose_keys(keys_);
}

bool Bot::finished_route() const { return team_ && room_ == current_room() && team_->finished_route(); }

std::string Bot::describe() const { return "in " + room_name() + (team_ ? " " + team_->describe() : ""); }

}  // namespace game::bot
