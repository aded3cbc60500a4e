// The built-ins that draw a skeleton sprite with a given animation. Any other sprite draws nothing.
#include "runtime/builtins/skeletons/rig_builtin.h"
#include "runtime/skeletons/drawing.h"
#include "runtime/skeletons/skeleton_sprite.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

const CSprite* skeleton_sprite(int index) {
    const CSprite* sprite = Sprite_Get(index);
    return SkeletonSprite::Of(sprite) ? sprite : nullptr;
}

// Frame, x, y, x scale, y scale and angle.
SpritePose read_placement(const Args& args, int first) {
    return {args.float32(first),     args.float32(first + 1), args.float32(first + 2),
            args.float32(first + 3), args.float32(first + 4), args.float32(first + 5)};
}

// All arguments but the first.
std::pair<SkeletonLook, SpritePose> read_look_and_pose(const Args& args) {
    const SkeletonLook look{args.string(1), args.string(2)};
    SpritePose pose = read_placement(args, 3);
    pose.colour = args.uint32(9);
    pose.alpha = args.float32(10);
    return {look, pose};
}

}  // namespace

SKL_BUILTIN(draw_skeleton, 11) {
    result = -1;
    const int index = args.int32(0);
    const auto [look, pose] = read_look_and_pose(args);
    CInstance* instance = CInstance::From(self);
    if (instance && instance->i_spriteindex != index) instance = nullptr;
    if (const CSprite* sprite = skeleton_sprite(index))
        SkeletonSprite_DrawAnimation(*sprite, look, pose, instance);
}

SKL_BUILTIN(draw_skeleton_time, 11) {
    result = -1;
    const int index = args.int32(0);
    const auto [look, pose] = read_look_and_pose(args);
    if (const CSprite* sprite = skeleton_sprite(index)) SkeletonSprite_DrawAtTime(*sprite, look, pose);
}

SKL_BUILTIN(draw_skeleton_instance, 11) {
    result = -1;
    const int id = args.int32(0);
    const auto [look, pose] = read_look_and_pose(args);
    CInstance* instance = id < 0 ? nullptr : Instance_FindById(id);
    if (!instance)
        return g_DebugConsole.Output("skeleton_draw_instance: could not find specified instance %d\n", id);
    const std::shared_ptr<SkeletonRig> source = SkeletonRig::Of(instance);
    if (!source) {
        return g_DebugConsole.Output(
            "skeleton_draw_instance: specified instance %d does not have skeleton data\n", id);
    }
    if (const CSprite* sprite = skeleton_sprite(instance->i_spriteindex))
        SkeletonSprite_DrawInstanceCopy(*sprite, *source, look, pose);
}

// The outlines take the draw colour, whatever the last argument says.
SKL_BUILTIN(draw_skeleton_collision, 9) {
    result = -1;
    const int index = args.int32(0);
    const std::string animation = args.string(1);
    const SpritePose pose = read_placement(args, 2);
    if (const CSprite* sprite = skeleton_sprite(index))
        SkeletonSprite_DrawCollision(*sprite, animation, pose);
}

}  // namespace skl
