#include "runtime/script/instances.h"

#include "runtime/core/calls/call_stack.h"
#include "runtime/core/values/variables.h"
#include "runtime/world/collision/queries.h"
#include "runtime/world/instances/commands.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/rooms/game_control.h"

namespace game {
namespace {

using skl::CInstance;

Val found(const CInstance* instance) { return instance ? Val(instance->Reference()) : Val(noone); }

Num read_global(int variable) { return Val(skl::BuiltinVar_Read(nullptr, variable)); }

}  // namespace

Val instance_create_depth(Num x, Num y, Num depth, Num object, const Val& variables, Here here) {
    skl::CallStackFrame::Reach(here);
    if (!skl::Object_Exists(object.to_int())) {
        skl::Error_Raise("Creating instance for non-existing object: %d", object.to_int());
    }
    return found(skl::Command_InstanceCreateDepth(object.to_int(), x.to_float(), y.to_float(), depth.to_int(),
                                                  nullptr, variables.raw().object()));
}

void instance_destroy(const Val& target, Here here) {
    skl::CallStackFrame::Reach(here);
    skl::Instance_DestroyTargets(target.to_int());
}
bool instance_exists(const Val& target) { return skl::Instance_Exists(target.to_int()); }
int instance_number(const Val& target) { return skl::Instance_Count(target.to_int()); }
Val instance_find(const Val& target, int position) {
    return found(skl::Instance_Find(target.to_int(), position));
}

Val instance_nearest(Num x, Num y, const Val& target) {
    return found(skl::Command_InstanceNearest(x.to_float(), y.to_float(), target.to_int()));
}

void instance_deactivate_object(int object) { skl::Instance_DeactivateObject(object); }
void instance_activate_all() { skl::Instance_ActivateObject(skl::kAll); }

Val collision_rectangle(Self self, Num x1, Num y1, Num x2, Num y2, const Val& target, bool precise) {
    return found(skl::Command_CollisionRectangle(x1.to_float(), y1.to_float(), x2.to_float(), y2.to_float(),
                                                 target.to_int(), precise, CInstance::From(self.object())));
}

std::vector<Val> collision_rectangle_list(Self self, Num x1, Num y1, Num x2, Num y2, const Val& target) {
    skl::InstanceVector instances;
    skl::Command_CollisionRectangle(x1.to_float(), y1.to_float(), x2.to_float(), y2.to_float(),
                                    target.to_int(), true, CInstance::From(self.object()), &instances);
    std::vector<Val> ids;
    for (const CInstance* instance : instances) ids.push_back(found(instance));
    return ids;
}

Val instance_place(Self self, Num x, Num y, const Val& target) {
    CInstance* instance = skl::Instance_RequireSelf(self.object());
    return found(instance ? skl::Command_InstancePlace(*instance, x.to_float(), y.to_float(), target.to_int())
                          : nullptr);
}

bool place_meeting(Self self, Num x, Num y, const Val& target) {
    return bool(instance_place(self, x, y, target));
}

Val instance_position(Num x, Num y, const Val& target) {
    return found(skl::Command_InstancePosition(x.to_float(), y.to_float(), target.to_int()));
}

bool position_meeting(Num x, Num y, const Val& target) {
    return skl::Position_Meeting(x.to_float(), y.to_float(), target.to_int());
}

With::With(Self opener, const Val& target)
    : opener_(opener.object()),
      iterator_(std::make_unique<skl::WithIterator>(target.raw(), opener.object(), opener.other_object())) {}

With::~With() = default;

skl::ZVObjectBase* With::next() { return iterator_->Next(); }

void room_goto(Num room) { skl::Command_RoomGoto(room.to_int()); }
int current_room() { return skl::g_World.room_index; }
Num room_width() { return read_global(skl::builtin_variable_id("room_width")); }
Num room_height() { return read_global(skl::builtin_variable_id("room_height")); }

}  // namespace game
