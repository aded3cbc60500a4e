// One player's gun: what to shoot at, from where, and with what. When a target takes no harm it tries another
// gun and another stance, and at last another target.
#pragma once

#include <bitset>

#include "game/objects/players/player.h"
#include "tests/game/bot/targets.h"

namespace game::bot {

class Gunner {
public:
    // First in every frame.
    void watch(const std::vector<Target>& targets);

    // Of these, the one most worth going after, with a stance no dearer to reach than `furthest`.
    // With 0 it keeps to its ledge.
    std::optional<Stance> choose(const std::vector<Target>& targets, double furthest, const Body& body,
                                 const Walker& walker, const Scene& scene);
    // The posture of the chosen stance, if the player is near it and would hit.
    std::optional<Posture> engage(const Body& body, const Walker& walker, const Scene& scene);

    // Changes to the best gun that has not failed; of the favourite class, if there is one.
    void pick_gun(const Body& body, std::optional<int> favourite, const Hands& hands);

    const std::optional<Target>& target() const { return target_; }

private:
    std::optional<Stance> best_stance(const Target& target, double furthest, const Body& body,
                                      const Walker& walker, const Scene& scene) const;
    bool is_shunned(const Target& target) const;

    struct Failure {
        int ledge;
        Posture posture;
    };

    int frame_ = 0, chosen_at_ = 0;
    std::optional<Target> target_;
    std::optional<Stance> stance_;
    int frames_in_vain_ = 0;
    std::map<int, int> shots_in_vain_;  // by instance, so that a boss's minions do not wipe the slate
    std::vector<Failure> failures_;
    int failures_against_ = noone;
    std::bitset<kGunClasses> failed_guns_;
    bool gun_failed_ = false;
    int guns_failed_against_ = noone;
    std::map<int, int> shunned_until_;  // by instance
};

// Without leaving its way: the aim at which a player would hit something.
std::optional<Heading> passing_aim(const Body& body, int way, const std::vector<Target>& targets,
                                   const Scene& scene);

}  // namespace game::bot
