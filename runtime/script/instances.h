// Instances, collisions, rooms and the camera for game code.
//
// A target is an object, which takes in its descendants, or an instance's id. A search gives the id of what
// it found, which is true in a condition, or `noone`, which is false.
#pragma once

#include <memory>

#include "runtime/script/variables.h"

namespace skl {
class WithIterator;
}

namespace game {

inline constexpr int noone = -4;

// The members of the struct `variables` are set before the Create event. While a room change is pending the
// Create event does not run.
Val instance_create_depth(Num x, Num y, Num depth, Num object, const Val& variables = undefined,
                          Here here = Here::current());

// The code of a destroyed instance runs on, and its variables stay readable until the end of the step.
void instance_destroy(const Val& target, Here here = Here::current());

bool instance_exists(const Val& target);
int instance_number(const Val& target);
Val instance_find(const Val& target, int position);
Val instance_nearest(Num x, Num y, const Val& target);
void instance_deactivate_object(int object);
void instance_activate_all();

// These use the precise masks and never find `self`.
Val collision_rectangle(Self self, Num x1, Num y1, Num x2, Num y2, const Val& target, bool precise = true);
std::vector<Val> collision_rectangle_list(Self self, Num x1, Num y1, Num x2, Num y2, const Val& target);
Val instance_place(Self self, Num x, Num y, const Val& target);
bool place_meeting(Self self, Num x, Num y, const Val& target);

Val instance_position(Num x, Num y, const Val& target);
bool position_meeting(Num x, Num y, const Val& target);

// for (Self enemy : with(self, obj::o_enemy)) visits the instances that existed when the loop began and are
// still alive. Their other() is `self`.
class With {
public:
    With(Self opener, const Val& target);
    ~With();

    struct Cursor {
        Self operator*() const { return {visited, loop->opener_}; }
        void operator++() { visited = loop->next(); }
        bool operator==(std::nullptr_t) const { return visited == nullptr; }

        With* loop;
        skl::ZVObjectBase* visited;
    };
    Cursor begin() { return {this, next()}; }
    std::nullptr_t end() const { return nullptr; }

private:
    skl::ZVObjectBase* next();

    skl::ZVObjectBase* opener_;
    std::unique_ptr<skl::WithIterator> iterator_;
};

inline With with(Self self, const Val& target) { return {self, target}; }

// The running event goes on, but no further events run until the room has changed.
void room_goto(Num room);
int current_room();
Num room_width();
Num room_height();

}  // namespace game
