#include "tests/game/bot/chart.h"

#include <queue>
#include <set>

namespace game::bot {
namespace {

constexpr int kFramesBetweenSurveys = 60;  // for walls that something moves
constexpr int kFramesBetweenEditions = 4;
constexpr double kOutOfBoundsCost = 400;

const Piece* find_piece(const std::vector<Piece>& pieces, int instance) {
    const auto found = std::ranges::lower_bound(pieces, instance, {}, &Piece::instance);
    return found != pieces.end() && found->instance == instance ? &*found : nullptr;
}

}  // namespace

void Chart::update() {
    bool stale = ++frame_ % kFramesBetweenSurveys == 0 || instance_number(obj::o_plat) != instances_;
    bool moved = false;
    for (size_t i = 0; i < pieces_.size() && !stale; ++i) {
        if (!pieces_[i].prop) continue;
        stale = !follow_prop(pieces_[i]);
        moved |= pieces_[i].as_charted() != charted_[i];
    }
    if (stale) {
        survey();
    } else if (moved && frame_ % kFramesBetweenEditions == 0) {
        redraw();
    }
}

void Chart::survey() {
    instances_ = instance_number(obj::o_plat);
    pieces_ = survey_ground();
    redraw();
}

void Chart::redraw() {
    std::vector<Piece> before = std::exchange(charted_, {});
    for (const Piece& piece : pieces_) charted_.push_back(piece.as_charted());
    if (charted_ == before) return;
    ++edition_;

    const auto forget_hops_near_changes = [&](const std::vector<Piece>& these,
                                              const std::vector<Piece>& those) {
        for (const Piece& piece : these) {
            if (const Piece* same = find_piece(those, piece.instance); same && *same == piece) continue;
            std::erase_if(hops_, [&](const auto& entry) {
                return range_of_hops(ledges_.at(entry.first)).overlaps(piece.box);
            });
        }
    };
    forget_hops_near_changes(before, charted_);
    forget_hops_near_changes(charted_, before);

    ledges_.clear();
    for (const Piece& piece : charted_) {
        for (const Ledge& found : ledges_on(piece, charted_)) ledges_[found.id] = found;
    }
    std::erase_if(hops_, [&](const auto& entry) { return !ledges_.contains(entry.first); });
}

Ledge Chart::at_present(Ledge charted) const {
    if (!charted.ground.prop) return charted;
    const Piece& piece = *find_piece(pieces_, charted.ground.instance);
    return {charted.id, piece, piece.box.across};
}

std::optional<Ledge> Chart::ledge(int ledge_id) const {
    const auto found = ledges_.find(ledge_id);
    if (found == ledges_.end()) return {};
    return at_present(found->second);
}

std::vector<Ledge> Chart::ledges_in(const Box& area) const {
    std::vector<Ledge> found;
    for (const auto& [ledge_id, charted] : ledges_) {
        if (!charted.ground.prop && !charted.box().overlaps(area)) continue;
        if (const Ledge present = at_present(charted); present.box().overlaps(area)) found.push_back(present);
    }
    return found;
}

std::vector<Piece> Chart::pieces_in(const Box& area) const {
    std::vector<Piece> found;
    for (const Piece& piece : pieces_) {
        if (Box{piece.sweep.value_or(piece.box.across), piece.box.upright}.overlaps(area))
            found.push_back(piece);
    }
    return found;
}

const Ledge* Chart::ledge_nearest(Spot spot) const {
    const Ledge* nearest = nullptr;
    double least = INFINITY;
    for (const auto& [ledge_id, charted] : ledges_) {
        const double away = distance(spot, charted.nearest(spot.x));
        // A lift that lies flush with the floor is meant, not the floor.
        if (away > least || (away == least && !charted.ground.prop)) continue;
        least = away;
        nearest = &charted;
    }
    return nearest;
}

const std::vector<Hop>& Chart::hops_from(int ledge_id) {
    const auto [entry, is_new] = hops_.try_emplace(ledge_id);
    if (!is_new) return entry->second;
    const Ledge& from = ledges_.at(ledge_id);
    for (const auto& [other_id, other] : ledges_) {
        if (other_id == ledge_id) continue;
        std::ranges::copy(find_hops(from, other, charted_, gait_), std::back_inserter(entry->second));
    }
    return entry->second;
}

// A* over the hops, since what a ledge costs to cross depends on where it was entered.
std::optional<Path> Chart::find_path(Footing from, Footing to, const Box& bounds) {
    struct Arrival {
        Footing at;
        double cost;
        const Hop* by;
        size_t after;
    };
    std::vector<Arrival> arrivals{{from, 0, nullptr, 0}};
    using Ranked = std::pair<double, size_t>;
    std::priority_queue<Ranked, std::vector<Ranked>, std::greater<>> open;
    std::set<const Hop*> taken;
    for (open.emplace(0, 0); !open.empty();) {
        const size_t index = open.top().second;
        open.pop();
        const Arrival here = arrivals[index];
        if (!taken.insert(here.by).second) continue;
        if (here.at.ledge == to.ledge) {
            Path path{{}, here.cost + std::abs(to.x - here.at.x)};
            for (size_t i = index; i != 0; i = arrivals[i].after) path.hops.push_back(*arrivals[i].by);
            std::ranges::reverse(path.hops);
            return path;
        }
        for (const Hop& hop : hops_from(here.at.ledge)) {
            if (taken.contains(&hop) || !ledges_.contains(hop.to)) continue;
            const bool leaves = hop.move != Move::kWalk && !bounds.contains(hop.landing);
            const double cost =
                here.cost + std::abs(hop.takeoff - here.at.x) + hop.cost + (leaves ? kOutOfBoundsCost : 0);
            open.emplace(cost + std::abs(to.x - hop.landing.x), arrivals.size());
            arrivals.push_back({{hop.to, hop.landing.x}, cost, &hop, index});
        }
    }
    return {};
}

}  // namespace game::bot
