// Setting self's motion, moving it by a rule, and putting it on a path.
#include "runtime/builtins/world/instance_arguments.h"
#include "runtime/world/motion/moves.h"

namespace skl {
namespace {

// The options come in pairs, and undefined stands for the default.
SlideOptions read_slide_options(const Args& args) {
    const auto read_pair = [&](int first, Point& pair) {
        if (!args.has(first + 1)) return;
        if (!args[first].is_undefined()) pair.x = args.float32(first);
        if (!args[first + 1].is_undefined()) pair.y = args.float32(first + 1);
    };
    SlideOptions options;
    if (!args.or_undefined(3).is_undefined()) options.iterations = args.int32(3);
    read_pair(4, options.offset);
    read_pair(6, options.max_move);
    return options;
}

}  // namespace

SKL_INSTANCE_BUILTIN(motion_set, 2) {
    instance.SetDirection(args.float32(0));
    instance.SetSpeed(args.float32(1));
}
SKL_INSTANCE_BUILTIN(motion_add, 2) { instance.AddMotion(args.float32(0), args.float32(1)); }
SKL_INSTANCE_BUILTIN(move_towards_point, 3) {
    Command_MoveTowardsPoint(instance, args.float32(0), args.float32(1), args.float32(2));
}

SKL_INSTANCE_BUILTIN(move_snap, 2) { Command_MoveSnap(instance, args.float32(0), args.float32(1)); }
SKL_INSTANCE_BUILTIN(place_snapped, 2) {
    result = Command_PlaceSnapped(instance, args.real(0), args.real(1));
}
SKL_INSTANCE_BUILTIN(move_random, 2) { Command_MoveRandom(instance, args.int32(0), args.int32(1)); }
SKL_INSTANCE_BUILTIN(move_wrap, 3) {
    Command_MoveWrap(instance, args.boolean(0), args.boolean(1), args.float32(2));
}

SKL_INSTANCE_BUILTIN(move_contact_solid, 2) {
    Command_MoveContact(instance, args.float32(0), args.float32(1), false);
}
SKL_INSTANCE_BUILTIN(move_contact_all, 2) {
    Command_MoveContact(instance, args.float32(0), args.float32(1), true);
}
SKL_INSTANCE_BUILTIN(move_outside_solid, 2) {
    Command_MoveOutside(instance, args.float32(0), args.float32(1), false);
}
SKL_INSTANCE_BUILTIN(move_outside_all, 2) {
    Command_MoveOutside(instance, args.float32(0), args.float32(1), true);
}
SKL_INSTANCE_BUILTIN(move_bounce_solid, 1) { Command_MoveBounce(instance, args.boolean(0), false); }
SKL_INSTANCE_BUILTIN(move_bounce_all, 1) { Command_MoveBounce(instance, args.boolean(0), true); }

SKL_BUILTIN(move_and_collide, 5) {
    CInstance* instance = CInstance::From(self);
    if (!instance) return Error_Raise("Error:: move_and_collide::current self is not an instance");
    const Point move = Arg_Point(args, 0);
    const int target = Arg_Target(args, 2, self, other);
    std::vector<RValue> met;
    for (const CInstance* obstacle :
         Command_MoveAndCollide(*instance, move.x, move.y, target, read_slide_options(args)))
        met.push_back(obstacle->Reference());
    result = RValue_MakeArray(std::move(met));
}

SKL_INSTANCE_BUILTIN(path_start, 4) {
    instance.StartPath(args.int32(0), args.float32(1), 1, 0, !args.boolean(3), args.int32(2));
}
SKL_INSTANCE_BUILTIN(path_end, 0) { instance.StartPath(-1, 0, 1, 0, false, kPathStop); }

}  // namespace skl
