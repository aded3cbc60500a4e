// Plays one room of a stage with one player or two, and keeps two together.
#pragma once

#include "tests/game/bot/pilot.h"

namespace game::bot {

class Team {
public:
    explicit Team(std::vector<Order> orders, std::optional<int> favourite_class = {})
        : guide_(std::move(orders)), favourite_class_(favourite_class) {}

    // For the next frame.
    Keys choose_keys(const Keys& keys_before);

    bool finished_route() const { return guide_.finished(); }
    // It has long got no further and hurt no boss.
    bool stuck() const;
    // The order in hand, and where each player is and what it is trying.
    std::string describe() const;

private:
    Scene look_around(const Body& body);
    bool is_held(const Scene& scene, const std::vector<Target>& targets) const;
    void keep_together(const Scene& scene);
    void note_progress(const std::vector<Target>& targets);

    Guide guide_;
    std::optional<int> favourite_class_;
    std::optional<Chart> chart_;
    std::vector<Body> bodies_;
    std::array<Walker, 2> walkers_;
    std::array<Pilot, 2> pilots_;
    std::array<Intent, 2> intents_;

    int frame_ = 0;
    Box bounds_;
    int bounds_moved_at_ = 0;
    bool met_the_bounds_ = false;  // since then

    int progress_at_ = 0;
    size_t orders_done_ = 0;
    double least_to_go_ = INFINITY;
    double boss_hit_points_ = 0;
};

}  // namespace game::bot
