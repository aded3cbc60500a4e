#include "tools/pack/writer/curves.h"

namespace pack {

void write_embedded_curve(ImageWriter& out, const Curve& curve) {
    out.u32(0);  // reserved
    out.u32(curve.channels.size());
    for (const CurveChannel& channel : curve.channels) {
        out.text(channel.name);
        out.i32(channel.type);
        out.i32(channel.iterations);
        out.u32(channel.points.size());
        for (const CurvePoint& point : channel.points) {
            for (const float field : {point.x, point.value, point.in_x, point.in_y, point.out_x, point.out_y})
                out.f32(field);
        }
    }
}

void write_curves(ImageWriter& out, const std::vector<Curve>& curves) {
    out.chunk("ACRV", [&] {
        out.u32(0);  // reserved
        out.list_of(curves, [&](const Curve& curve) {
            out.text(curve.name);
            write_embedded_curve(out, curve);
        });
    });
}

}  // namespace pack
