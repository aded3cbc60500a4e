// What a designer wants to know of a run.
#pragma once

#include <map>

#include "tests/game/bot/senses.h"

namespace game::bot {

inline constexpr int kFramesPerSecond = 60;

struct Tally {
    int frames = 0, hits = 0, deaths = 0, falls = 0, jumps = 0;  // a fall is a death too
};

// Sums up all the runs that it watches.
class Figures {
public:
    // After every frame.
    void watch();

    const Tally& total() const { return total_; }
    // What dealt the last hit, and where.
    const std::string& last_hit() const { return last_hit_; }

    // Each as the mean of so many runs. A boss's seconds are those that it, or that part of it, is in view.
    std::string summary(int runs = 1) const;
    // A line for each screen of each room, in the order in which they were come to, and what hit the players
    // in it.
    std::string by_screen(int runs = 1) const;

private:
    struct Screen {
        std::string room;
        int column, row;
        Tally tally;
        std::map<std::string, int> hits_by{};
    };

    struct Threat {
        Box box;
        int object;
    };

    Screen& count(int Tally::*figure, Spot where);
    void watch_bosses();
    void watch_threats();
    std::string threat_nearest(const Body& body) const;

    Tally total_;
    std::vector<Screen> screens_;
    std::vector<std::pair<std::string, int>> boss_frames_;
    std::vector<Body> before_;
    std::string last_hit_;
    std::vector<Threat> threats_;  // in the frame before, for a shot is gone once it has hit
};

}  // namespace game::bot
