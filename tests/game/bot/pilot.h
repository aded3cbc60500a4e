// Decides what one player does in a frame of a stage: follow the route, fetch something, or fight.
#pragma once

#include "tests/game/bot/guide.h"
#include "tests/game/bot/gunner.h"

namespace game::bot {

// What both players know.
struct Situation {
    const Scene& scene;
    const Guide& guide;
    std::vector<Target> targets;
    bool held;  // the stage keeps the players here for a fight
};

struct Intent {
    Stride stride;
    std::optional<Posture> posture{};
    bool on_route = false;
    bool fighting = false;
};

class Pilot {
public:
    Intent decide(const Body& body, Walker& walker, const Situation& now);
    void act(const Intent& intent, const Body& body, Walker& walker, const Situation& now,
             std::optional<int> favourite_class, const Hands& hands);

    std::string describe(const Intent& intent) const;

private:
    std::optional<Intent> attack(const std::vector<Target>& targets, double furthest, const Body& body,
                                 Walker& walker, const Scene& scene);
    std::optional<Intent> fetch(const std::vector<Target>& boxes, const Body& body, Walker& walker,
                                const Scene& scene);
    std::optional<Intent> lie_in_wait(const std::vector<Target>& targets, const Body& body, Walker& walker,
                                      const Scene& scene);

    // Where the boss was hit from. Some bosses take cover, and open up again.
    struct Post {
        int boss;
        Footing footing;
        bool takes_cover = false;
    };

    Gunner gunner_;
    std::optional<Post> post_;
    std::map<int, int> frames_fetching_;  // by pickup
};

}  // namespace game::bot
