// Ledges that a player can get on to, but not away from: by the chart, by the bot, or by keys pressed at
// random.
#include <random>

#include "tests/game/bot/copies.h"
#include "tests/game/bot/scout.h"

namespace game::bot {
namespace {

constexpr int kPatience = 1800, kLongerPatience = 5400;  // frames
constexpr int kFramesBetweenLooks = 30;
constexpr double kFarAway = 260;
constexpr double kHeadroom = 64;

class Pockets {
public:
    Pockets(GameTest& game, const Search& search)
        : scout_(game, search), route_(*find_route(search.choices.mode, search.choices.stage)) {}

    Findings find() {
        scout_.tour([&] {
            if (scout_.is_further()) look_around();
        });
        return notes_.findings();
    }

private:
    void look_around() {
        here_ = footing_of(scout_.player().feet);
        std::vector<Ledge> dead_ends;
        int last = -1;
        for (const Place& place : scout_.new_places()) {
            if (std::exchange(last, place.ledge.id) == place.ledge.id) continue;
            if (leads_on(here_, footing_on(place.ledge)) && !leads_anywhere(footing_on(place.ledge)))
                dead_ends.push_back(place.ledge);
        }
        const std::vector<bool> traps =
            in_copies(dead_ends.size(), [&](int i) { return !gets_away(dead_ends[i]); });
        for (size_t i = 0; i < dead_ends.size(); ++i) {
            if (traps[i]) notes_.add("there is no way on", dead_ends[i].nearest(footing_on(dead_ends[i]).x));
        }
    }

    Footing footing_of(Spot spot) { return {scout_.chart().ledge_nearest(spot)->id, spot.x}; }
    static Footing footing_on(const Ledge& ledge) {
        const Span view = see_view().across;
        return {ledge.id, Span{view.nearest(ledge.span.from), view.nearest(ledge.span.to)}.middle()};
    }

    // Without leaving the bounds.
    bool leads_on(Footing from, Footing to) {
        const Box bounds = see_bounds().widened(kHalfWidth, kHeadroom);
        const std::optional<Path> path = scout_.chart().find_path(from, to, see_bounds());
        return path && std::ranges::all_of(path->hops, [&](const Hop& hop) {
                   return hop.move == Move::kWalk || bounds.contains(hop.landing);
               });
    }

    // Back to where the bot is, or to any place on its route.
    bool leads_anywhere(Footing from) {
        if (leads_on(from, here_)) return true;
        const auto leg = std::ranges::find(route_.legs, current_room(), &Leg::room);
        return leg != route_.legs.end() && std::ranges::any_of(leg->orders, [&](const Order& order) {
                   const bool has_place =
                       order.verb == Order::kGo || order.verb == Order::kJumpTo || order.verb == Order::kRide;
                   return has_place && leads_on(from, footing_of(order.place));
               });
    }

    // True as well if he does not get there.
    bool gets_away(const Ledge& ledge) {
        const Spot place = ledge.nearest(footing_on(ledge).x);
        if (!scout_.walk_to(place)) return true;
        const auto is_away = [&] {
            if (!scout_.in_play()) return true;
            const Body body = scout_.player();
            if (!body.alive() || !body.grounded) return false;
            const Footing now = footing_of(body.feet);
            return distance(body.feet, place) > kFarAway || (now.ledge != ledge.id && leads_anywhere(now));
        };
        const auto is_away_after = [&](int patience, auto play) {
            for (int frame = 1; frame <= patience; ++frame) {
                play(frame);
                if (scout_.in_play()) scout_.chart().update();
                if (frame % kFramesBetweenLooks == 0 && is_away()) return true;
            }
            return false;
        };
        std::mt19937 random(1);
        Keys keys;
        return is_away_after(kPatience, [&](int) { scout_.follow_route(); }) ||
               is_away_after(kLongerPatience, [&](int frame) {
                   if (frame % 20 == 0) keys = press_at_random(random);
                   scout_.play(keys);
               });
    }

    Keys press_at_random(std::mt19937& random) const {
        Keys keys;
        const Hands hands = scout_.hands_on(keys);
        hands.steer({int(random() % 3) - 1, random() % 6 == 0});
        if (random() % 2) hands.hold(kJump);
        if (random() % 2) hands.hold(kShot);
        return keys;
    }

    Scout scout_;
    const Route& route_;
    Footing here_{};
    Notes notes_;
};

}  // namespace

Findings find_pockets(GameTest& game, const Search& search) { return Pockets(game, search).find(); }

}  // namespace game::bot
