// One player's legs: they take it to any footing that the chart has a path to.
#pragma once

#include "tests/game/bot/chart.h"
#include "tests/game/bot/hands.h"

namespace game::bot {

// What a player is in the midst of, in one frame.
struct Scene {
    Chart& chart;
    Box view, bounds;
    bool scrolling;  // the stage is moving the bounds
};

// What the legs would do in this frame.
struct Stride {
    enum State { kStanding, kWalking, kAwaitingLeap, kLeaping, kFlying, kHeldByTheView, kLost };

    State state = kStanding;
    int way = 0;
    double left_to_go = 0;
    Move move = Move::kWalk;
    std::optional<Steering> steering{};  // of the leap
    bool in_step = false;                // two players must make this leap at once

    bool leaves_by_a_key() const { return state == kLeaping && move != Move::kStepOff; }
};

class Walker {
public:
    // First in every frame.
    void find_feet(const Body& body, const Scene& scene);
    // The ledge underfoot; in the air, the one to be landed on.
    const std::optional<Ledge>& ledge() const { return ledge_; }

    Stride towards(Footing goal, const Body& body, const Scene& scene);
    Stride stand(const Body& body) const;
    // A jump straight to the goal, if it can be made from here.
    std::optional<Stride> jump_to(Footing goal, const Body& body, const Scene& scene) const;

    // Presses the keys but for those of aiming.
    void take(const Stride& stride, const Body& body, const Hands& hands);

private:
    void steer_for_safety(const Body& body, const Scene& scene);
    void plan(Footing goal, const Body& body, const Scene& scene);
    Stride walk(double to_x, double stretch_end, const Body& body, const Scene& scene) const;
    Stride approach(const Hop& hop, double aim, const Body& body, const Scene& scene) const;

    std::optional<Ledge> ledge_;
    std::optional<Steering> steering_;
    double left_to_go_ = 0;

    std::optional<Path> path_;
    std::array<int, 3> planned_for_{};  // from which ledge, to which, on which edition
    Box planned_within_{};
};

}  // namespace game::bot
