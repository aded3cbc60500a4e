#include "runtime/particles/effects.h"

#include "runtime/loop/frame.h"
#include "tests/runtime/particles/particle_test.h"

namespace skl::test {
namespace {

using testing::AllOf;
using testing::Each;
using testing::Field;
using testing::Ge;
using testing::Le;

class Effects : public ParticleTest {
public:
    // The systems of the effects are the first.
    static constexpr int kBelow = 0, kAbove = 1;
    Effects() { system = kAbove; }
};

TEST_F(Effects, EachKindMakesItsParticlesAndEnds) {
    using enum ParticleShape;
    const struct {
        int counts[3];  // by size
        int longest_life;
        ParticleShape shape = Pixel;
    } kinds[] = {{{21, 21, 21}, 20, Explosion},
                 {{1, 1, 1}, 20, Ring},
                 {{1, 1, 1}, 20, Ring},
                 {{75, 150, 250}, 40, Flare},
                 {{6, 11, 16}, 50, Explosion},
                 {{6, 11, 16}, 50, Explosion},
                 {{1, 1, 1}, 30, Star},
                 {{1, 1, 1}, 30, Spark},
                 {{1, 1, 1}, 30, Flare},
                 {{1, 1, 1}, 100, Cloud},
                 {{2, 5, 9}, 96, Line},
                 {{1, 3, 7}, 240, Snow},
                 {{0, 0, 0}, 0}};
    game.header.frame_rate = 30;
    boot();
    for (int kind = 0; kind < std::ssize(kinds); ++kind) {
        SCOPED_TRACE(kind);
        for (const int size : {0, 5, 2}) {
            call("effect_clear");
            call("effect_create_above", kind, 100, 100, size, 0x0000FF);
            EXPECT_EQ(count(), kinds[kind].counts[size == 5 ? 1 : size]);
            for (const Particle& particle : particles())
                EXPECT_EQ(ParticleType_Get(particle.type)->shape, kinds[kind].shape);
        }
        step(kinds[kind].longest_life / 2);
        EXPECT_EQ(count(), kinds[kind].counts[2]);
        step(kinds[kind].longest_life / 2);
        EXPECT_EQ(count(), 0);
    }
    EXPECT_EQ(ParticleType_CountExisting().count, 35);
    for (const auto& [id, depth] : {std::pair{kBelow, 50}, {kAbove, -15000}})
        EXPECT_EQ(call("layer_get_depth", call("part_system_get_layer", id)), RValue(depth));
}

TEST_F(Effects, TakeTheSameTimeAtAnyGameSpeed) {
    boot();
    for (const auto& [fps, scale] : {std::pair{60, 0.5}, {51, 0.5}, {50, 0.6}, {30, 1}})
        EXPECT_DOUBLE_EQ(ParticleEffect_SpeedScale(fps), scale);

    ASSERT_TRUE(step_until([] { return g_Frame.fps > 0; }, 100));
    call("effect_create_above", 3, 0, 0, 1, 0x00FF00);
    EXPECT_THAT(particles(), Each(AllOf(Field(&Particle::speed, AllOf(Ge(0.25), Le(3))),
                                        Field(&Particle::life, AllOf(Ge(40), Le(60))),
                                        Field(&Particle::colour, 0x00FF00))));
    EXPECT_EQ(ParticleType_Get(particles()[0].type)->grav_amount, 0.075f);
}

TEST_F(Effects, SmokeDrawsItsHeightFirstAndRainItsWidth) {
    boot();
    for (const int kind : {4, 10}) {
        call("effect_clear");
        Random_Seed(4);
        call("effect_create_above", kind, 100, 200, 2, 0);
        Random_Seed(4);
        if (kind == 4) {
            EXPECT_EQ(particles()[0].y, 170 + Random_Int(60));
            EXPECT_EQ(particles()[0].x, 70 + Random_Int(60));
        } else {
            EXPECT_FLOAT_EQ(particles()[0].x, 640 * Random_Real(1) * 1.2);
            EXPECT_FLOAT_EQ(particles()[0].y, Random_Real(20) - 30);
        }
    }
}

TEST_F(Effects, EndWithTheRoomAndKeepOutOfAScriptsSystems) {
    boot();
    call("effect_create_below", 9, 0, 0, 0, 0);
    EXPECT_EQ(call("part_particles_count", kBelow), RValue(1));
    go_to(0);
    EXPECT_EQ(call("part_particles_count", kBelow), RValue(0));

    call("game_restart");
    step();
    system = id_from("part_system_create");
    create(type_of_life(100));
    call("effect_create_below", 9, 0, 0, 0, 0);
    EXPECT_EQ(count(), 1);
    call("effect_clear");
    EXPECT_EQ(count(), 1);
    EXPECT_EQ(ParticleType_CountExisting().count, 36);
}

}  // namespace
}  // namespace skl::test
