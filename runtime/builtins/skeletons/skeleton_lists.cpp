// The built-ins that put the names of a rig's parts into a list.
#include "runtime/builtins/skeletons/rig_builtin.h"
#include "runtime/builtins/vector_arguments.h"
#include "runtime/skeletons/instance_rig.h"
#include "runtime/skeletons/skeleton_sprite.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/storage/ds/list.h"
#include "runtime/storage/ds/map.h"

namespace skl {
namespace {

// Of the sprite in the first argument; null after raising.
const rig::RigData* rig_to_list(const Args& args, const char* function) {
    const CSprite* sprite = Sprite_Get(args.int32(0));
    if (sprite && sprite->type == SpriteKind::Skeleton) return SkeletonSprite::DataOf(*sprite).get();
    Error_Raise("%s: Sprite is not a Skeleton", function);
    return nullptr;
}

template <auto kParts>
void list_names(SKL_NATIVE_PARAMETERS) {
    result = -1;
    const rig::RigData* data = rig_to_list(args, args.function());
    if (CDS_List* list = data ? DS_List_Get(args.int32(1)) : nullptr) {
        for (const auto& part : data->*kParts) list->Add(part.name);
    }
}

int describe_slot(const rig::RigData& data, const rig::SlotData& slot, const std::string& attachment) {
    return DS_Map_CreateWithPairs({{"name", slot.name},
                                   {"bone", data.bones[slot.bone].name},
                                   {"attachment", attachment.empty() ? "(none)" : attachment}});
}

}  // namespace

SKL_BUILTIN_GROUP(SkeletonLists) {
    Code_Function_Register("skeleton_animation_list", list_names<&rig::RigData::animations>, 2);
    Code_Function_Register("skeleton_skin_list", list_names<&rig::RigData::skins>, 2);
    Code_Function_Register("skeleton_bone_list", list_names<&rig::RigData::bones>, 2);
    Code_Function_Register("skeleton_slot_list", list_names<&rig::RigData::slots>, 2);
}

SKL_BUILTIN(skeleton_slot_data, 2) {
    result = -1;
    const rig::RigData* data = rig_to_list(args, "skeleton_slot_map");
    CDS_List* list = data ? DS_List_Get(args.int32(1)) : nullptr;
    if (!list) return;
    for (const rig::SlotData& slot : data->slots) list->Add(describe_slot(*data, slot, slot.attachment));
    result = 1;
}

SKL_RIG_BUILTIN(skeleton_slot_data_instance, 1, -1) {
    CDS_List* list = DS_List_Get(args.int32(0));
    if (!list) return;
    for (size_t slot = 0; slot < own.data().slots.size(); ++slot) {
        const rig::Attachment* shown = own.skeleton().slots[slot].attachment;
        list->Add(describe_slot(own.data(), own.data().slots[slot], shown ? shown->name : ""));
    }
    result = 1;
}

SKL_RIG_BUILTIN(skeleton_find_slot, 3, RValue::undefined()) {
    const Point point = Arg_Point(args, 0);
    if (!DS_List_Get(args.int32(2))) return;
    const std::vector<std::string> names = SkeletonAnimation_FindSlotsAt(*CInstance::From(self), point);
    // The events of that pose may have destroyed it.
    CDS_List* list = DS_List_Get(args.int32(2));
    if (!list) return;
    list->Clear();
    for (const std::string& name : names) list->Add(name);
}

}  // namespace skl
