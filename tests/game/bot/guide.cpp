#include "tests/game/bot/guide.h"

#include <filesystem>

#include "runtime/base/text.h"

namespace game::bot {
namespace {

constexpr double kPlaceTolerance = 12;  // between a place and its ground
constexpr double kNearEnough = 3;
constexpr double kLiftTolerance = 4;
constexpr double kEdgeMargin = 12;

bool is_way_point(const Order& order) { return order.verb == Order::kGo || order.verb == Order::kJumpTo; }
bool has_place(const Order& order) { return is_way_point(order) || order.verb == Order::kRide; }

bool is_at(Footing post, const Body& body, const Ledge& underfoot, const Chart& chart) {
    const Ledge ledge = *chart.ledge(post.ledge);
    if (ledge.ground.sweep) return underfoot.id == ledge.id;
    const Spot place = ledge.nearest(post.x);
    return std::abs(place.x - body.feet.x) <= kNearEnough &&
           std::abs(place.y - body.feet.y) <= 2 * kNearEnough;
}

}  // namespace

Guide::Guide(std::vector<Order> orders) : orders_(std::move(orders)) {
    orders_.push_back(fight_until([] { return false; }));
    seen_.resize(orders_.size());
}

void Guide::update(const std::vector<Body>& bodies, const std::array<Walker, 2>& walkers,
                   const Scene& scene) {
    for (size_t i = next_; i < orders_.size(); ++i) {
        if (scene.view.widened(-kEdgeMargin, 0).contains(orders_[i].place)) seen_[i] = true;
    }
    for (const Body& body : bodies) displaced_[body.player] |= !body.alive();
    while (is_done(bodies, walkers, scene)) {
        ++next_;
        edition_ = 0;
        lift_is_there_ = riding_ = false;
        arrived_ = {};
        // Whoever was reborn beyond this place may be beyond the next as well.
        if (is_way_point(order())) displaced_ = std::exchange(beyond_, {});
    }
}

void Guide::find_post(const Scene& scene) {
    if (std::exchange(edition_, scene.chart.edition()) == scene.chart.edition()) return;
    const Spot place = order().place;
    const Ledge* ledge = scene.chart.ledge_nearest(place);
    if (!ledge) return post_.reset();
    post_ = {ledge->id, ledge->span.nearest(place.x)};
    has_ground_ = distance(place, ledge->nearest(place.x)) <= kPlaceTolerance;
}

bool Guide::lift_has_arrived(const Scene& scene) {
    if (!lift_is_there_) find_post(scene);
    const std::optional<Ledge> lift = post_ ? scene.chart.ledge(post_->ledge) : std::nullopt;
    if (!lift) {
        // One that came to fetch the players is replaced by the one that takes them.
        lift_is_there_ = false;
        return riding_;
    }
    const double top = lift->ground.box.top();
    const bool at_start = std::abs(top - order().place.y) <= kLiftTolerance;
    lift_is_there_ |= at_start && has_ground_ && lift->ground.prop;
    riding_ = lift_is_there_ && !at_start;
    return riding_ && std::abs(top - order().end_y) < kLiftTolerance / 2;
}

// The way on from the player is shorter than from the post, or there is none back to it.
bool Guide::is_beyond(Footing player, const Scene& scene) const {
    const auto later = std::find_if(orders_.begin() + next_ + 1, orders_.end(), has_place);
    if (later == orders_.end()) return false;
    const auto cost = [&](Footing from, Footing to) {
        const std::optional<Path> path = scene.chart.find_path(from, to, scene.bounds);
        return path ? path->cost : INFINITY;
    };
    const Footing next_post{scene.chart.ledge_nearest(later->place)->id, later->place.x};
    const double onwards = cost(player, next_post);
    return onwards < cost(*post_, next_post) || (std::isfinite(onwards) && std::isinf(cost(player, *post_)));
}

bool Guide::is_done(const std::vector<Body>& bodies, const std::array<Walker, 2>& walkers,
                    const Scene& scene) {
    if (order().verb == Order::kRide) return lift_has_arrived(scene);
    if (!is_way_point(order())) return order().done();

    const bool scrolled_off = seen_[next_] && !scene.bounds.widened(-kEdgeMargin, 0).contains(order().place);
    if (scrolled_off) return true;
    find_post(scene);
    if (!post_ || !has_ground_) return false;
    for (const Body& body : bodies) {
        const std::optional<Ledge>& ledge = walkers[body.player].ledge();
        if (!body.grounded || !ledge) continue;
        if (std::exchange(displaced_[body.player], false) && is_beyond({ledge->id, body.feet.x}, scene)) {
            arrived_[body.player] = beyond_[body.player] = true;
        }
        if (is_at(*post_, body, *ledge, scene.chart)) arrived_[body.player] = true;
    }
    return std::ranges::all_of(bodies, [&](const Body& body) { return has_arrived(body); });
}

std::optional<Footing> Guide::post(const Body& body) const {
    return has_arrived(body) ? std::nullopt : post_;
}

std::string Guide::describe() const {
    if (finished()) return "after the route's last order";
    const std::string file = std::filesystem::path(order().line.file_name()).filename();
    std::string text = skl::format("at order %zu (%s:%u)", next_ + 1, file.c_str(), order().line.line());
    if (!has_place(order())) return text + ", whose condition does not come true";
    text += (riding_ ? ", riding from " : ", making for ") + to_text(order().place);
    return has_ground_ ? text : text + ", where there is no ground";
}

}  // namespace game::bot
