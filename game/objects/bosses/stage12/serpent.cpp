// A serpent that comes down, laps a rectangle and leaves upwards. Its segments follow the trail of its head,
// which alone can be hurt. `kind` 0 runs counter-clockwise, 1 clockwise.
#include "game/objects/bosses/stage12/cathedral.h"

namespace game {
namespace {

const Var xs{"xs"}, ys{"ys"}, ds{"ds"};  // lists: the head's places and headings, the oldest first
const Var body{"body"};                  // [segment]
const Var pos{"pos"};                    // of a segment: how many entries of the trail it lags

enum Heading { kRight = 0, kUpwards = 90, kLeft = 180, kDownwards = 270 };

struct Trace {
    const Var& list;
    const Var& value;
};
const Trace kTrail[] = {{xs, x}, {ys, y}, {ds, image_angle}};

constexpr int kSegments = 6, kSegmentLag = 15;
constexpr int kTrailLength = 100;
constexpr int kLaps = 4;  // counted by its upward turns
constexpr int kGoneAboveView = 120;

void set_up(Self self, Unhit shots) {
    event_inherited(self);
    self[boss] = 1;
    self[visible] = true;
    self[unhit] = shots;
    self[undmg] = 0;
}

void add_states(Self self) {
    anim_add(self, kMove, {.event = kAirLogic, .image = {0}});
    anim_switch(self, kMove);
}

bool is_leaving(Self self) { return self[step] >= kLaps; }

void turn_at(Self self, const Var& axis, const Var& edge) {
    self[axis] = self[edge];
    self[image_angle] = (self[image_angle] + (self[kind] == 0 ? 90 : 270)) % 360;
    if (self[image_angle] != kUpwards) return;
    self[step] += 1;
    if (is_leaving(self)) self[unhit] = kShotsAbsorbed;
}

void turn_at_corners(Self self) {
    const Num heading = self[image_angle];
    if (heading == kRight && self[x] >= self[max_x]) turn_at(self, x, max_x);
    if (heading == kLeft && self[x] <= self[min_x]) turn_at(self, x, min_x);
    if (heading == kDownwards && self[y] >= self[max_y]) turn_at(self, y, max_y);
    if (heading == kUpwards && self[y] <= self[min_y] && !is_leaving(self)) turn_at(self, y, min_y);
}

void pull_body_along(Self self) {
    for (const Trace& trace : kTrail) {
        const Val list = self[trace.list];
        ds_list_add(list, self[trace.value]);
        const Num length = ds_list_size(list);
        for (int i = 0; i < kSegments; ++i) {
            for (Self segment : with(self, self[body][i])) {
                if (segment[pos] <= length)
                    segment[trace.value] = ds_list_find_value(list, length - segment[pos]);
            }
        }
        if (length >= kTrailLength) ds_list_delete(list, 0);
    }
}

}  // namespace

SKL_EVENT(o_enemy87, Create_0) {
    set_up(self, kShotsHurt);
    self[hp] = per_player(700);
    self[image_angle] = kDownwards;
    for (const Trace& trace : kTrail) self[trace.list] = ds_list_create();
    self[spd] = 1.6;
    self[step] = 0;
    for (int i = 0; i < kSegments; ++i) {
        const Val segment = create(offset(self, 0, -16 * i), obj::serpent_segment);
        segment[pos] = (i + 1) * kSegmentLag;
        self[body][i] = segment;
    }
}

SKL_IMPLEMENT(o_enemy87, Create_0, init) {
    int argument = 0;
    for (const Var* variable : {&kind, &min_x, &max_x, &min_y, &max_y}) self[*variable] = args[argument++];
}

SKL_METHOD(o_enemy87, Create_0, gone) {
    instance_destroy(self);
    for (int i = 0; i < kSegments; ++i) {
        for (Self segment : with(self, self[body][i])) instance_destroy(segment);
    }
}

SKL_SHARED_STATES(o_enemy87, add_states);

SKL_AIR_LOGIC(o_enemy87) {
    self[x] += lengthdir_x(self[spd], self[image_angle]);
    self[y] += lengthdir_y(self[spd], self[image_angle]);
    turn_at_corners(self);
    if (is_leaving(self) && self[y] < cam_y() - kGoneAboveView) {
        self[gone]();
    } else {
        pull_body_along(self);
    }
}

SKL_DEATH(o_enemy87) {
    blow_up(self, self[x], self[y]);
    for (int i = 0; i < kSegments; ++i) {
        for (Self segment : with(self, self[body][i])) {
            explode_at(offset(segment));
            instance_destroy(segment);
        }
    }
    fire_dblt(self, self[x], self[y]);
}

SKL_EVENT(o_enemy87, CleanUp_0) {
    event_inherited(self);
    for (const Trace& trace : kTrail) ds_list_destroy(self[trace.list]);
}

SKL_EVENT(o_enemy87a, Create_0) { set_up(self, kShotsAbsorbed); }

SKL_SHARED_STATES(o_enemy87a, add_states);

}  // namespace game
