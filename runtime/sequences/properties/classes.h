// What scripts see of each class. The files of this folder define them.
#pragma once

#include "runtime/core/object.h"

namespace skl {

extern const NativeClass kCurveClass, kCurveChannelClass, kCurvePointClass;

}  // namespace skl
