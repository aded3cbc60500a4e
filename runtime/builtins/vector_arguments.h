// Points and vectors that are passed as a run of numbers.
#pragma once

#include "runtime/base/vector.h"
#include "runtime/core/calls/args.h"

namespace skl {

inline Point Arg_Point(const Args& args, int first) { return {args.float32(first), args.float32(first + 1)}; }

inline Vector3 Arg_Vector3(const Args& args, int first) {
    return {args.float32(first), args.float32(first + 1), args.float32(first + 2)};
}

}  // namespace skl
