#include "tests/game/bot/scout.h"

#include "game/objects/players/player.h"
#include "game/objects/stages/stage.h"
#include "tests/game/bot/walker.h"

namespace game::bot {
namespace {

constexpr double kStride = 32;  // after which a player has got further
constexpr double kDensest = 8;
constexpr double kCloseUp = 24;
constexpr double kChangeableReach = 96;       // ground that goes or comes within this makes a place new
constexpr int kCoarse = 128;                  // bounds that differ by less count as the same
constexpr int kTopMargin = 48, kMargin = 24;  // from the view's edges to two players at its ends
constexpr int kSettlingFrames = 6;
constexpr double kSettled = 12;
constexpr int kLongestWalk = 1500;

}  // namespace

int stage_step() { return number(first(obj::o_stage)[game::step]); }

Scout::Scout(GameTest& game, const Search& search)
    : game_(game), search_(search), run_(game, search.choices) {}

bool Scout::in_play() const {
    return instance_exists(obj::o_stage) && global[game::play] && !first(obj::o_stage)[lock] &&
           instance_exists(obj::o_player);
}

void Scout::tour(const std::function<void()>& visit) {
    for (int room = -1; run_.in_stage();) {
        follow_route();
        if (!run_.in_stage() || !in_play()) continue;
        if (std::exchange(room, current_room()) != current_room()) chart_.emplace(player().gait);
        chart_->update();
        if (player().alive() && player().grounded) visit();
    }
}

bool Scout::is_further() {
    const std::array room_and_step{current_room(), stage_step()};
    const Spot feet = player().feet;
    if (room_and_step == room_and_step_ && distance(feet, last_stop_) < kStride) return false;
    room_and_step_ = room_and_step;
    last_stop_ = feet;
    return true;
}

std::vector<double> Scout::places_on(const Ledge& ledge) const {
    const Span open = ledge.span.narrowed(1);
    std::vector<double> all;
    if (search_.near) {
        for (double at = open.nearest(search_.near->x - kCloseUp); at <= search_.near->x + kCloseUp; ++at)
            if (open.contains(at)) all.push_back(at);
        return all;
    }
    for (double inside = 0; inside <= open.length() / 2;
         inside += std::clamp(inside, kDensest, std::max(search_.spacing, kDensest))) {
        all.push_back(open.from + inside);
        all.push_back(open.to - inside);
    }
    return all;
}

Box Scout::inner_view() { return see_view().widened(-kDensest, -kDensest); }

std::vector<Place> Scout::places_in(const Box& area) const {
    std::vector<Place> places;
    for (const Ledge& ledge : chart_->ledges_in(area)) {
        for (const double at : places_on(ledge)) {
            const Spot feet = ledge.nearest(at);
            const bool wanted = !search_.near || std::abs(feet.y - search_.near->y) <= kCloseUp;
            if (wanted && area.contains(feet)) places.push_back({ledge, feet});
        }
    }
    return places;
}

std::vector<Place> Scout::new_places_in(const Box& area) {
    std::vector<Place> places = places_in(area);
    std::erase_if(places, [&](const Place& place) {
        const auto& [ledge, feet] = place;
        const Box around = Box::at(feet).widened(kChangeableReach, kChangeableReach / 2);
        // On ground that moves, a place moves with it.
        const double from = ledge.ground.prop ? ledge.span.from : 0;
        const Box bounds = see_bounds();
        const std::array key{current_room(),
                             stage_step(),
                             ledge.id,
                             int(feet.x - from),
                             int(chart_->pieces_in(around).size()),
                             int(bounds.across.from / kCoarse),
                             int(bounds.across.to / kCoarse),
                             int(bounds.top() / kCoarse),
                             int(bounds.bottom() / kCoarse)};
        return !given_.insert(key).second;
    });
    return places;
}

std::vector<Place> Scout::new_places_around() {
    const Box near = see_view().widened(kViewWidth / 2, kViewHeight / 2), bounds = see_bounds();
    return new_places_in({{std::max(near.across.from, bounds.across.from + kDensest),
                           std::min(near.across.to, bounds.across.to - kDensest)},
                          {std::max(near.top(), bounds.top() + kDensest),
                           std::min(near.bottom(), bounds.bottom() + kBelowView)}});
}

void Scout::play(const Keys& keys) {
    protect_players();
    game_.step_holding(keys);
    keys_ = keys;
}

void Scout::follow_route() {
    protect_players();
    keys_ = run_.step();
}

void Scout::wait() { game_.step_holding(keys_ = {}); }

std::vector<Spot> Scout::views_of(Spot feet) const {
    const Box bounds = see_bounds();
    const auto within = [](double edge, Span bound, int size) {
        return Span{bound.from, std::max(bound.from, bound.to - size)}.nearest(edge);
    };
    std::vector<Spot> views;
    for (const double from_left : {kViewWidth - kMargin, kMargin}) {
        for (const double from_top :
             {kTopMargin, kViewHeight / 2, kViewHeight - kMargin, kViewHeight + kBelowView}) {
            const Spot view{within(feet.x - from_left, bounds.across, kViewWidth),
                            within(feet.y - from_top, bounds.upright, kViewHeight)};
            if (std::ranges::find(views, view) == views.end()) views.push_back(view);
        }
    }
    return views;
}

Spot Scout::partners_place(Spot feet) const {
    const Box view{see_view().across.narrowed(kMargin),
                   {see_view().top() + kTopMargin, see_view().bottom() - kMargin}};
    Spot best = feet;
    for (const Ledge& ledge : chart_->ledges_in(view)) {
        for (const double end : {view.across.from, view.across.to}) {
            const Spot spot = ledge.nearest(end);
            if (view.contains(spot) && distance(spot, feet) > distance(best, feet)) best = spot;
        }
    }
    return best;
}

bool Scout::put_player(Spot feet, Spot view) {
    const Self stage = first(obj::o_stage);
    cam_set_pos(view.x, view.y);
    const Spot partners = partners_place(feet);
    for (Self figure : with(global, obj::o_player)) {
        const Spot spot = figure[idx] == 0 ? feet : partners;
        anim_switch(figure, game::kStand);
        figure[xspd] = 0;
        figure[yspd] = 0;
        figure[x] = spot.x;
        figure[y] = spot.y - 1;
        stage[px][figure[idx]] = figure[x];
        stage[py][figure[idx]] = figure[y];
    }
    for (int frame = 0; frame < kSettlingFrames; ++frame) play({});
    if (!in_play()) return false;
    const Body body = player();
    return body.alive() && body.grounded && distance(body.feet, feet) < kSettled;
}

bool Scout::walk_to(Spot place) {
    Walker walker;
    for (int frame = 0; frame < kLongestWalk && in_play(); ++frame) {
        const Body body = player();
        if (body.grounded && distance(body.feet, place) < kSettled / 2) return true;
        chart_->update();
        const Scene scene{*chart_, see_view(), see_bounds(), false};
        walker.find_feet(body, scene);
        Keys keys;
        if (walker.ledge()) {
            const Footing goal{chart_->ledge_nearest(place)->id, place.x};
            walker.take(walker.towards(goal, body, scene), body, hands_on(keys));
        }
        play(keys);
    }
    return false;
}

void Notes::add(const std::string& what, Spot at) {
    constexpr double kSameStretch = 40;
    std::vector<Span>& stretches =
        stretches_[skl::format("y %.0f in %s, step %d: ", at.y, room_name().c_str(), stage_step()) + what];
    for (Span& stretch : stretches) {
        if (!stretch.widened(kSameStretch).contains(at.x)) continue;
        stretch = stretch.joined({at.x, at.x});
        return;
    }
    stretches.push_back({at.x, at.x});
}

Findings Notes::findings() const {
    Findings all;
    for (const auto& [what, stretches] : stretches_) {
        for (const Span stretch : stretches)
            all.push_back(skl::format("x %.0f to %.0f, ", stretch.from, stretch.to) + what);
    }
    return all;
}

}  // namespace game::bot
