#include "tests/game/drawn.h"

#include "runtime/graphics/device.h"
#include "runtime/graphics/vertex_format.h"
#include "runtime/platform/gpu/recording_device.h"
#include "tests/support/core_test.h"

namespace game {

std::vector<std::string> drawn(const std::function<void()>& draw) {
    auto& device = dynamic_cast<skl::RecordingDevice&>(*skl::Graphics_Device());
    skl::test::call("draw_flush");
    device.take_draws();
    draw();
    skl::test::call("draw_flush");
    std::vector<std::string> vertices;
    for (const skl::RecordedDraw& batch : device.take_draws()) {
        if (batch.stride != skl::TexturedVertex::kFormat) {
            for (const auto& [x, y, z, colour] : batch.vertices<skl::ColourVertex>())
                vertices.push_back(skl::format("%g,%g in %08x", x, y, colour));
            continue;
        }
        for (const auto& [u, v, colour, x, y, z] : batch.vertices<skl::TexturedVertex>())
            vertices.push_back(skl::format("%g,%g in %08x shows %g,%g", x, y, colour, u, v));
    }
    return vertices;
}

std::vector<std::string> drawn_by(Self instance, int draw_event) {
    constexpr int kDraw = 8;
    return drawn([&] { skl::test::call_on(instance.object(), "event_perform", {kDraw, draw_event}); });
}

}  // namespace game
