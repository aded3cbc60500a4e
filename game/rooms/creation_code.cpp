#include "game/rooms/creation_code.h"

namespace game {

void define_room(std::string_view room_name, std::initializer_list<CodeRun> runs, Here here) {
    for (const CodeRun& run : runs) {
        for (int n = run.first; n <= run.last; ++n) define_creation_code(room_name, n, run.body, here);
    }
}

namespace code {
namespace {

constexpr int kHeadStart = 32;

EventBody sets(const Var& variable, int value) {
    return [&variable, value](Self self) { self[variable] = value; };
}

}  // namespace

EventBody enters(Entry entry) { return sets(wake_side, entry); }
EventBody first_action(int steps) { return sets(act_time, steps); }
EventBody sinks(int distance) { return sets(ty, distance); }
EventBody shuttles_to(int end_x) { return sets(tx, end_x); }
EventBody lifts_to(int end_y) { return sets(tag_y, end_y); }

EventBody wakes_on_climb(int below) {
    return [=](Self self) {
        self[wake_side] = kAboveView;
        self[wake_at] = self[y] + below;
    };
}

EventBody wakes_ahead(int distance) {
    return [=](Self self) { self[wake_at] = self[x] - distance; };
}

EventBody first_alarm(int steps) {
    return [=](Self self) { self[alarm][0] = steps; };
}

EventBody periods(std::vector<int> steps) {
    return [=](Self self) { self[period] = array_from(steps); };
}

EventBody lobs(int first_shot, double low_speed, double high_speed) {
    return [=](Self self) {
        self[act_time] = first_shot;
        self[bspd] = array(low_speed, high_speed);
    };
}

EventBody sinks_early(int distance) {
    return [=](Self self) {
        self[ty] = distance;
        self[wake_at] += kHeadStart;
    };
}

EventBody hidden() {
    return [](Self self) { self[visible] = false; };
}

EventBody init_with(int a, int b) {
    return [=](Self self) { self[init](a, b); };
}

EventBody init_with(int a, int b, int c) {
    return [=](Self self) { self[init](a, b, c); };
}

}  // namespace code
}  // namespace game
