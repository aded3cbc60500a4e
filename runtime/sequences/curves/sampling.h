// Turns the points of a channel into samples, between which it is evaluated linearly.
#pragma once

#include "runtime/sequences/curves/curve.h"

namespace skl {

// The curved types need two points: with fewer they complain, and give none.
std::vector<Point> AnimCurveChannel_BuildSamples(const CAnimCurveChannel& channel);

}  // namespace skl
