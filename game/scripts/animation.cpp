#include "game/game.h"

namespace game {
namespace {

const Var anim_map{"anim_map"};        // name to record
const Var anim_endmap{"anim_endmap"};  // name to exit handler

// The members of a record, with `time` and `start`.
const Var event{"event"}, image{"image"}, update{"update"};

// A record is a struct, so it outlives the maps when a callback destroys the instance.
Self current_record(Self self) {
    const Val record = ds_map_find_value(self[anim_map], self[anim]);
    if (is_undefined(record)) script_error("there is no state named \"" + string(self[anim]) + "\"");
    return {record.raw().object(), self.other_object()};
}

Self change_state(Self self, State state) {
    self[anim_prev] = self[anim];
    self[anim_next] = state.name();
    const Val handler = ds_map_find_value(self[anim_endmap], self[anim]);
    if (!is_undefined(handler)) invoke(self, handler);

    self[anim] = state.name();
    const Self record = current_record(self);
    self[anim_event] = record[event];
    return record;
}

void show_frame(Self self, Self record) { self[image_index] = record[image][self[anim_index]]; }

void begin_loop(Self self, Self record) {
    self[anim_index] = 0;
    self[anim_time] = 0;
    show_frame(self, record);
    if (record.has(start)) record[start]();
}

}  // namespace

std::vector<Num> evenly(int frames, int steps_each) {
    std::vector<Num> ends;
    for (int frame = 1; frame <= frames; ++frame) ends.push_back(frame * steps_each);
    return ends;
}

std::vector<Num> frame_range(int first, int last) {
    std::vector<Num> frames;
    for (int frame = first; frame <= last; ++frame) frames.push_back(frame);
    return frames;
}

void anim_init(Self self) {
    SKL_FRAME(anim_init);
    self[image_speed] = 0;
    self[anim] = "";
    self[anim_prev] = "";
    self[anim_index] = 0;
    self[anim_time] = 0;
    self[anim_event] = 0;
    self[anim_endmap] = ds_map_create();
    self[anim_map] = ds_map_create();
}

void anim_destroy(Self self) {
    SKL_FRAME(anim_destroy);
    self[anim_event] = 0;
    if (ds_map_alive(self[anim_map])) ds_map_destroy(self[anim_map]);
    if (ds_map_alive(self[anim_endmap])) ds_map_destroy(self[anim_endmap]);
}

void anim_add(Self self, State state, const Animation& animation) {
    const Val record = make_struct();
    record[event] = animation.event;
    record[image] = array_from(animation.image);
    if (!animation.time.empty()) record[time] = array_from(animation.time);
    if (!is_undefined(animation.start)) record[start] = animation.start;
    if (!is_undefined(animation.update)) record[update] = animation.update;
    anim_add(self, state, record);
}

void anim_add(Self self, State state, const Val& record) {
    SKL_FRAME(anim_add);
    ds_map_add(self[anim_map], state.name(), record);
}

void anim_end(Self self, State state, const Val& handler) {
    SKL_FRAME(anim_end);
    ds_map_add(self[anim_endmap], state.name(), handler);
}

void anim_switch(Self self, State state) {
    SKL_FRAME(anim_switch);
    if (!in_state(self, state)) begin_loop(self, change_state(self, state));
}

void anim_switch_force(Self self, State state) {
    SKL_FRAME(anim_switch_force);
    if (in_state(self, state)) {
        anim_restart(self);
    } else {
        anim_switch(self, state);
    }
}

void anim_switch_keep(Self self, State state, bool call_start) {
    SKL_FRAME(anim_switch_keep);
    if (in_state(self, state)) return;
    const Self record = change_state(self, state);
    show_frame(self, record);
    if (call_start && record.has(start)) record[start]();
}

void anim_restart(Self self) {
    SKL_FRAME(anim_restart);
    begin_loop(self, current_record(self));
}

void anim_update(Self self) {
    SKL_FRAME(anim_update);
    if (self[anim_event] == 0) return;
    event_user(self, self[anim_event]);
    if (self[anim_event] == 0) return;

    const Self record = current_record(self);
    if (!record.has(time)) return;
    const Val ends = record[time];
    self[anim_time] += 1;
    if (!(self[anim_time] >= ends[self[anim_index]])) return;

    self[anim_index] += 1;
    if (self[anim_index] >= array_length(ends)) {
        self[anim_index] = 0;
        self[anim_time] = 0;
    }
    show_frame(self, record);
    if (record.has(update)) record[update](self[anim_index]);
}

}  // namespace game
