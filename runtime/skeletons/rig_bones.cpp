// A rig's bones as scripts read and write them, through maps. A bone's data is its setup, which every
// instance of the sprite shares; its state is this rig's pose.
#include "runtime/core/values/convert.h"
#include "runtime/skeletons/skeleton_rig.h"
#include "runtime/storage/ds/map.h"

namespace skl {
namespace {

// A world position that differs by less was only read and handed back.
constexpr float kUnmoved = 0.01f;

void read_float(const CDS_Map& map, std::string_view key, float& value) {
    if (const DS_MapEntry* entry = map.FindText(key)) value = static_cast<float>(RValue_ToReal(entry->value));
}

void read_turn_and_scale(const CDS_Map& map, rig::Transform& transform) {
    read_float(map, "angle", transform.rotation);
    read_float(map, "xscale", transform.scale_x);
    read_float(map, "yscale", transform.scale_y);
}

void read_position(const CDS_Map& map, rig::Transform& transform) {
    read_float(map, "x", transform.x);
    read_float(map, "y", transform.y);
}

void write(CDS_Map& map, std::initializer_list<DS_MapPair> pairs) {
    for (const auto& [key, value] : pairs) map.Set(key, value);
}

void write(CDS_Map& map, const rig::Transform& transform) {
    write(map, {{"x", transform.x},
                {"y", transform.y},
                {"angle", transform.rotation},
                {"xscale", transform.scale_x},
                {"yscale", transform.scale_y}});
}

template <typename Action>
bool with_bone(const rig::RigData& data, const std::string& name, int map_index, Action action) {
    const std::scoped_lock lock(g_DsMutex);
    const int bone = rig::index_named(data.bones, name);
    CDS_Map* map = DS_Map_Get(map_index);
    if (bone == rig::kNone || !map) return false;
    action(bone, *map);
    return true;
}

}  // namespace

bool SkeletonRig::GetBoneData(const std::string& name, int map_index) const {
    return with_bone(data(), name, map_index, [&](int index, CDS_Map& map) {
        const rig::BoneData& bone = data().bones[index];
        map.Clear();
        map.Set("length", bone.length);
        write(map, bone.setup);
        map.Set("parent", bone.parent == rig::kNone ? "" : data().bones[bone.parent].name);
    });
}

bool SkeletonRig::SetBoneData(const std::string& name, int map_index) {
    return with_bone(data(), name, map_index, [&](int index, const CDS_Map& map) {
        rig::BoneData& bone = data().bones[index];
        ++data().revision;
        read_float(map, "length", bone.length);
        read_position(map, bone.setup);
        read_turn_and_scale(map, bone.setup);
    });
}

bool SkeletonRig::GetBoneState(const std::string& name, int map_index) const {
    return with_bone(data(), name, map_index, [&](int index, CDS_Map& map) {
        const rig::Bone& bone = skeleton_.bones[index];
        const rig::Affine& world = bone.in_world;
        map.Clear();
        write(map, bone.local);
        write(map, {{"worldX", world.origin.x},
                    {"worldY", world.origin.y},
                    {"worldAngleX", rig::angle_of(world.x_axis)},
                    {"worldAngleY", rig::angle_of(world.y_axis)},
                    {"worldScaleX", rig::length_of(world.x_axis)},
                    {"worldScaleY", rig::length_of(world.y_axis)},
                    {"appliedAngle", bone.applied.rotation}});
        if (const int parent = data().bones[index].parent; parent != rig::kNone)
            map.Set("parent", data().bones[parent].name);
    });
}

bool SkeletonRig::SetBoneState(const std::string& name, int map_index) {
    return with_bone(data(), name, map_index, [&](int index, const CDS_Map& map) {
        rig::Bone& bone = skeleton_.bones[index];
        read_turn_and_scale(map, bone.local);
        Point wanted = bone.in_world.origin;
        read_float(map, "worldX", wanted.x);
        read_float(map, "worldY", wanted.y);
        const Point step = wanted - bone.in_world.origin;
        if (std::abs(step.x) < kUnmoved && std::abs(step.y) < kUnmoved) return read_position(map, bone.local);

        const int parent = data().bones[index].parent;
        const Point local = skeleton_.bones[parent == rig::kNone ? index : parent].in_world.unmap(wanted);
        bone.local.x = local.x;
        bone.local.y = local.y;
    });
}

}  // namespace skl
