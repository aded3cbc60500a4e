// Animation curves: the chunk ACRV, and the curves that tracks and keys embed.
#pragma once

#include <string>
#include <vector>

#include "tools/pack/writer/image_writer.h"

namespace pack {

// The handles of Bezier curves are relative to the point.
struct CurvePoint {
    float x = 0, value = 0;
    float in_x = 0, in_y = 0;
    float out_x = 0, out_y = 0;
};

struct CurveChannel {
    enum Type : int { kLinear, kCatmullRom, kBezier };

    std::vector<CurvePoint> points{};
    Type type = kLinear;
    int iterations = 16;
    std::string name{};
};

struct Curve {
    std::string name{};  // not stored for an embedded curve
    std::vector<CurveChannel> channels{};
};

void write_embedded_curve(ImageWriter& out, const Curve& curve);
void write_curves(ImageWriter& out, const std::vector<Curve>& curves);

}  // namespace pack
