// Animation curves. Scripts read and change them through their properties.
#include "runtime/builtins/sequences/sequence_arguments.h"
#include "runtime/core/calls/builtin.h"
#include "runtime/core/reports/error.h"

namespace skl {

SKL_BUILTIN(animcurve_create, 0) { result = AnimCurve_Create(); }
SKL_BUILTIN(animcurve_channel_new, 0) { result = GC_New<CAnimCurveChannel>(); }
SKL_BUILTIN(animcurve_point_new, 0) { result = GC_New<CCurvePoint>(); }

SKL_BUILTIN(animcurve_get, 1) {
    CAnimCurve* curve = AnimCurve_FromArgument(args, 0);
    result = curve ? RValue(curve) : RValue(-1);
}

SKL_BUILTIN(animcurve_exists, 1) { result = !args[0].is_undefined() && AnimCurve_FromArgument(args, 0); }

SKL_BUILTIN(animcurve_destroy, 1) {
    CAnimCurve* curve = AnimCurve_FromArgument(args, 0);
    if (!curve) return;
    if (curve->fromDataFile)
        return Error_Raise("animcurve_destroy() - can't delete a curve created in the IDE");
    AnimCurve_Destroy(*curve);
}

SKL_BUILTIN(animcurve_channel_evaluate, 2) {
    auto* channel = args[0].as<CAnimCurveChannel>();
    if (!channel) return Error_Raise("animcurve_channel_evaluate() - specified channel is not valid");
    result = AnimCurveChannel_Evaluate(*channel, args.float32(1));
}

}  // namespace skl
