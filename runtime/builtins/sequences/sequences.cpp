// Sequences and their parts. Scripts read and change them through their properties.
#include "runtime/builtins/sequences/sequence_arguments.h"
#include "runtime/core/calls/builtin.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"
#include "runtime/sequences/playback/track_instances.h"

namespace skl {
namespace {

RValue made_for_type(ZVObjectBase* object) {
    if (!object) Error_Raise("Unsupported track type");
    return object;
}

}  // namespace

SKL_BUILTIN(sequence_create, 0) { result = Sequence_Create(); }

SKL_BUILTIN(sequence_get, 1) {
    CSequence* sequence = Sequence_FromArgument(args, 0);
    result = sequence ? RValue(sequence) : RValue(-1);
}

SKL_BUILTIN(sequence_exists, 1) { result = !args[0].is_undefined() && Sequence_FromArgument(args, 0); }

SKL_BUILTIN(sequence_destroy, 1) {
    CSequence* sequence = Sequence_FromArgument(args, 0);
    if (!sequence) return;
    if (sequence->fromDataFile)
        return Error_Raise("sequence_destroy() - can't delete a sequence created in the IDE");
    Sequence_Destroy(*sequence);
}

SKL_BUILTIN(sequence_get_objects, 1) {
    const CSequence* sequence = Sequence_FromArgument(args, 0);
    if (!sequence) return Error_Raise("sequence_get_objects() - specified sequence is not valid");
    const std::vector<int> objects = Sequence_GetObjects(*sequence);
    result = RValue_MakeArray({objects.begin(), objects.end()});
}

SKL_BUILTIN(sequence_track_new, 1) { result = made_for_type(SequenceTrack_Create(TrackType{args.int32(0)})); }
SKL_BUILTIN(sequence_keyframedata_new, 1) {
    result = made_for_type(TrackKey_Create(TrackType{args.int32(0)}));
}
SKL_BUILTIN(sequence_keyframe_new, 1) {
    result = made_for_type(TrackType_HasKeys(TrackType{args.int32(0)}) ? GC_New<Keyframe>() : nullptr);
}

SKL_BUILTIN(sequence_instance_override_object, 3) {
    result = -1;
    if (!args.expect(3)) return;
    auto* instance = args[0].as<CSequenceInstance>();
    if (!instance || !instance->Exists())
        return Error_Raise("sequence_instance_override_object() - specified sequence instance is not valid");
    const int object = args.int32(1);
    SequenceInstance_OverrideObject(*instance, object, args.int32(2));
}

}  // namespace skl
