#include "runtime/graphics/readback.h"
#include "tests/runtime/particles/particle_test.h"
#include "tests/support/graphics_test.h"
#include "tests/support/sprite_data.h"

namespace skl::test {
namespace {

// A black room of 64 by 64 pixels. Sprite 0 has a red, a green and a blue frame of one pixel; 1 has none.
class ParticlePixels : public ParticleTest {
public:
    ParticlePixels() {
        use_real_pixels(64);
        game.textures.add_page({PNG_Encode(picture({"rgb"})), 3, 1});
        for (int x = 0; x < 3; ++x) game.textures.add_entry({.x = x});
        game.sprites = {{.name = "lights", .width = 1, .height = 1, .frames = {0, 1, 2}}, {.name = "empty"}};
    }

    // A square of 7 pixels.
    int square(uint32_t colour, int life = 100) {
        const int made = type_of_life(life);
        call("part_type_shape", made, static_cast<int>(ParticleShape::Square));
        call("part_type_size", made, 0.125, 0.125, 0, 0);
        call("part_type_colour1", made, colour);
        return made;
    }

    static uint32_t pixel(int x, int y) { return Graphics_GetPixel(x, y) | kAlphaMask; }
};

TEST_F(ParticlePixels, OrderPositionAndDrawingByHand) {
    const int o = add_object({.name = "o"});
    on(o, kEventDraw, kDrawNormal, [&](CInstance&) { call("part_system_drawit", system); });
    start();
    create(square(kOpaqueRed), 10, 10);
    create(square(kOpaqueGreen), 10, 10);
    step();
    EXPECT_EQ(pixel(10, 10), kOpaqueGreen);
    call("part_system_draw_order", system, false);
    call("part_system_position", system, 20, 30);
    call("part_system_automatic_draw", system, false);
    step();
    EXPECT_EQ(pixel(30, 40), kOpaqueBlack);
    spawn(o);
    step();
    EXPECT_EQ(pixel(30, 40), kOpaqueRed);
}

TEST_F(ParticlePixels, AdditiveParticlesLeaveTheCallersBlending) {
    start();
    const int glow = square(kOpaqueGreen);
    call("part_type_blend", glow, true);
    for (const int of_type : {square(kOpaqueRed), glow}) create(of_type, 10, 10);
    for (const int of_type : {glow, square(kOpaqueBlue), glow}) create(of_type, 30, 10);
    step();
    EXPECT_EQ(pixel(10, 10), 0xFF00FFFF);
    EXPECT_EQ(pixel(30, 10), 0xFFFFFF00);
    Graphics_SetBlendMode(BlendMode::Subtract);
    call("part_system_drawit", system);
    EXPECT_EQ(Graphics_GetBlendMode(), BlendMode::Subtract);
}

TEST_F(ParticlePixels, AParticleThatCannotBeDrawnHidesNoOther) {
    start();
    call("part_system_automatic_update", system, false);
    const int frameless = square(kOpaqueRed), shapeless = square(kOpaqueRed);
    call("part_type_sprite", frameless, 1, true, true, false);
    call("part_type_shape", shapeless, 14);
    for (const int of_type : {square(kOpaqueRed, 0), frameless, shapeless}) create(of_type, 10, 10);
    create(square(kOpaqueGreen), 30, 10);
    step();
    EXPECT_EQ(pixel(10, 10), kOpaqueBlack);
    EXPECT_EQ(pixel(30, 10), kOpaqueGreen);
}

TEST_F(ParticlePixels, SpritesStandStillAnimateOrStretchOverTheLife) {
    start();
    for (const int x : {0, 1, 2}) {
        const int lights = type_of_life(12);
        call("part_type_sprite", lights, 0, x > 0, x == 2, false);
        create(lights, x, 0);
    }
    step(5);
    EXPECT_EQ(std::tuple(pixel(0, 0), pixel(1, 0), pixel(2, 0)),
              std::tuple(kOpaqueRed, kOpaqueBlue, kOpaqueGreen));
}

TEST_F(ParticlePixels, ShapesTurnWithTheirMotionAndTheDataFileCanReplaceThem) {
    game.textures.named_images = {{"my_pt_shape_star.png", 2}};
    start();
    const int bar = square(kOpaqueRed);
    call("part_type_scale", bar, 4, 1);
    call("part_type_direction", bar, 30, 30, 0, 0);
    call("part_type_orientation", bar, 15, 15, 0, 0, true);
    create(bar, 20, 20);
    call("part_type_shape", type, static_cast<int>(ParticleShape::Star));
    create(type, 92, 92);
    step();
    EXPECT_EQ(pixel(28, 11), kOpaqueRed);
    EXPECT_EQ(pixel(28, 28), kOpaqueBlack);
    EXPECT_EQ(pixel(60, 60), kOpaqueBlue);
}

TEST_F(ParticlePixels, APlacedSystemTakesItsElementsPlaceAndTint) {
    game.particle_emitters = {
        {.mode = pack::ParticleEmitter::kBurst, .x = 5, .shape = 2, .size = {0.1f, 0.1f}}};
    game.particle_systems = {{.emitters = {0}}};
    game.rooms[0].layers = {
        {.content = pack::AssetLayer{
             .particle_systems = {{.asset = 0, .x = 20, .y = 40, .xscale = 4, .colour = 0x800080FF}}}}};
    boot();
    step();
    EXPECT_THAT(pixel(48, 40), IsColour(0xFF004080));
    EXPECT_EQ(pixel(25, 40), kOpaqueBlack);
}

}  // namespace
}  // namespace skl::test
