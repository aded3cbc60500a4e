// The debug views and the liquid, as drawn by a Draw event.
#include "runtime/graphics/images/codecs.h"
#include "runtime/graphics/surface.h"
#include "runtime/physics/debug_draw.h"
#include "runtime/physics/liquid/liquid.h"
#include "tests/runtime/physics/physics_test.h"
#include "tests/support/graphics_test.h"

namespace skl::test {
namespace {

// Lines have no texture, and triangles do.
using Vertex = ColourVertex;

class PhysicsDrawing : public PhysicsTest {
protected:
    PhysicsDrawing() {
        draws_kept = 1000;
        const int page = game.textures.add_page({PNG_Encode(TBitmap(4, 4, kOpaqueWhite))});
        const int picture = game.textures.add_entry({.page = page, .width = 4, .height = 4});
        dot = add_sprite(
            {.name = "dot", .width = 4, .height = 4, .origin_x = 1, .origin_y = 2, .frames = {picture}});
        const int painter = add_object({.name = "painter"});
        on(painter, kEventDraw, kDrawNormal, [this](CInstance&) {
            VertexBuilder_Flush();
            gpu().take_draws();
            paint_();
            VertexBuilder_Flush();
            draws_ = gpu().take_draws();
        });
        boot_weightless();
        create(painter);
    }

    std::vector<Vertex> drawn_by(std::function<void()> paint) {
        paint_ = std::move(paint);
        step();
        std::vector<Vertex> all;
        for (const RecordedDraw& draw : draws_) {
            const auto take = [&](const auto& vertices) {
                for (const auto& vertex : vertices) {
                    Vertex& plain = all.emplace_back();
                    std::tie(plain.x, plain.y, plain.colour) = std::tie(vertex.x, vertex.y, vertex.colour);
                }
            };
            draw.stride == Vertex::kFormat ? take(draw.vertices<Vertex>())
                                           : take(draw.vertices<TexturedVertex>());
        }
        return all;
    }

    std::vector<Vertex> debug_view(uint32_t flags) {
        return drawn_by([flags] { call("physics_world_draw_debug", flags); });
    }

    int dot;

private:
    std::function<void()> paint_;
    std::vector<RecordedDraw> draws_;
};

MATCHER_P2(IsAt, x, y, "") { return std::abs(arg.x - x) < 0.01 && std::abs(arg.y - y) < 0.01; }

// Shapes lie one pixel right of and below their coordinates.
TEST_F(PhysicsDrawing, EachFlagShowsItsOwnThing) {
    CInstance& box = crate(100, 50);
    const std::vector<Vertex> shapes = debug_view(kDebugShapes);
    ASSERT_EQ(shapes.size(), 6u);
    EXPECT_THAT(shapes[0], IsAt(96, 46));
    EXPECT_THAT(shapes[2], IsAt(106, 56));
    EXPECT_EQ(debug_view(kDebugBoundingBoxes).size(), 8u);
    EXPECT_EQ(debug_view(0x30 | kDebugJoints | kDebugPairs).size(), 0u);

    const std::vector<Vertex> axes = debug_view(kDebugCentresOfMass);
    ASSERT_EQ(axes.size(), 4u);
    EXPECT_THAT(axes[1], IsAt(105, 51));
    EXPECT_EQ(axes[1].colour, kOpaqueRed);
    EXPECT_EQ(axes[3].colour, kOpaqueBlue);

    CInstance& hook = post(100, 0);
    call("physics_joint_distance_create", hook.i_id, box.i_id, 100, 0, 100, 50, false);
    call("physics_joint_rope_create", hook.i_id, box.i_id, 100, 0, 100, 50, 60, false);
    floor_at(55);
    EXPECT_EQ(debug_view(kDebugJoints).size(), 4u);
    EXPECT_EQ(debug_view(kDebugPairs).size(), 2u);
    const auto own = drawn_by([&] { run(box, "physics_draw_debug"); });
    ASSERT_EQ(own.size(), 10u);  // the outline and the rod, but no rope
    EXPECT_THAT(own[8], IsAt(101, 1));
}

TEST_F(PhysicsDrawing, ParticlesAreChosenByFlagsAndCategory) {
    call("physics_particle_create", 0, 100, 50, 0, 0, 0x332211, 0.5, 1);
    call("physics_particle_create", uint32_t{kParticleViscous}, 200, 50, 0, 0, 0, 1, 2);
    const auto plain = [&](uint32_t mask, int category) {
        return drawn_by([=, this] { call("physics_particle_draw", mask, category, dot, -1); });
    };
    EXPECT_EQ(plain(kParticleViscous, 0).size(), 12u);
    EXPECT_EQ(plain(kParticleWall, 2).size(), 0u);
    const std::vector<Vertex> water = plain(0, 0);
    ASSERT_EQ(water.size(), 6u);
    EXPECT_THAT(water[0], IsAt(99, 48));
    EXPECT_THAT(water[2], IsAt(103, 52));
    EXPECT_EQ(water[0].colour, 0x7F332211u);
}

TEST_F(PhysicsDrawing, AnyNumberOfParticlesCanBeScaledAndTurned) {
    call("physics_particle_group_box", 457, 457);
    call("physics_particle_group_end");
    const auto all = drawn_by([&] { call("physics_particle_draw_ext", 0, 0, dot, 0, 2, 3, 90, 0xFF, 7); });
    ASSERT_EQ(all.size(), 61u * 61 * 6);
    EXPECT_THAT(all[0], IsAt(-450 - 6, -450 + 2));
    EXPECT_EQ(all.back().colour, kOpaqueRed);
}

}  // namespace
}  // namespace skl::test
