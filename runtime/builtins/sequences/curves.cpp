// Animation curves. Scripts read and change them through their properties.
#include "runtime/core/builtin.h"
#include "runtime/core/error.h"
#include "runtime/sequences/curves/curve.h"

namespace skl {
namespace {

// The curve itself, its name or its index. Null for one that is not in the table.
CAnimCurve* curve_argument(const Args& args) {
    if (args[0].is_string()) return AnimCurve_Get(AnimCurve_FindByName(args[0].text()));
    if (!args[0].is_object()) return AnimCurve_Get(args.int32(0));
    CAnimCurve* curve = args[0].as<CAnimCurve>();
    return curve && AnimCurve_TableContains(*curve) ? curve : nullptr;
}

}  // namespace

SKL_BUILTIN(animcurve_create, 0) { result = AnimCurve_Create(); }
SKL_BUILTIN(animcurve_channel_new, 0) { result = GC_New<CAnimCurveChannel>(); }
SKL_BUILTIN(animcurve_point_new, 0) { result = GC_New<CCurvePoint>(); }

SKL_BUILTIN(animcurve_get, 1) {
    CAnimCurve* curve = curve_argument(args);
    result = curve ? RValue(curve) : RValue(-1);
}

SKL_BUILTIN(animcurve_exists, 1) { result = !args[0].is_undefined() && curve_argument(args); }

SKL_BUILTIN(animcurve_destroy, 1) {
    CAnimCurve* curve = curve_argument(args);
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
