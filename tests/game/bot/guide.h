// Keeps the players' place on a room's route.
#pragma once

#include "tests/game/bot/route.h"
#include "tests/game/bot/walker.h"

namespace game::bot {

class Guide {
public:
    explicit Guide(std::vector<Order> orders);

    // Once in every frame: strikes off what is done, and what can no longer be.
    void update(const std::vector<Body>& bodies, const std::array<Walker, 2>& walkers, const Scene& scene);

    // After the last, a fight without end.
    const Order& order() const { return orders_[next_]; }
    size_t orders_done() const { return next_; }
    bool finished() const { return next_ + 1 == orders_.size(); }

    // Where the order wants the player, or else where the last one left it.
    std::optional<Footing> post(const Body& body) const;
    bool has_arrived(const Body& body) const { return arrived_[body.player]; }
    bool riding() const { return riding_; }

    std::string describe() const;

private:
    bool is_done(const std::vector<Body>& bodies, const std::array<Walker, 2>& walkers, const Scene& scene);
    bool lift_has_arrived(const Scene& scene);
    void find_post(const Scene& scene);
    bool is_beyond(Footing player, const Scene& scene) const;

    std::vector<Order> orders_;
    std::vector<bool> seen_;  // each order's place has been in view
    size_t next_ = 0;

    std::optional<Footing> post_;
    bool has_ground_ = false;  // the post is at the order's place, not just the nearest to it
    int edition_ = 0;          // of the chart, when the post was found
    bool lift_is_there_ = false, riding_ = false;
    std::array<bool, 2> arrived_{};
    std::array<bool, 2> displaced_{};  // by a death, and not yet back on the route
    std::array<bool, 2> beyond_{};
};

}  // namespace game::bot
