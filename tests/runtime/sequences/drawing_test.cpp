#include "runtime/graphics/images/codecs.h"
#include "runtime/particles/system.h"
#include "tests/runtime/sequences/sequence_test.h"
#include "tests/support/graphics_test.h"

namespace skl::test {
namespace {

class Drawing : public SequenceTest {
public:
    Drawing() { open_window(); }

    // At one frame for each of the game's.
    int show(std::vector<Track> tracks, bool speed_per_game_frame = false) {
        const int element = boot_with({.length = 20,
                                       .tracks = std::move(tracks),
                                       .speed = speed_per_game_frame ? 1.0f : 60.0f,
                                       .speed_per_game_frame = speed_per_game_frame});
        step();
        redraw();
        return element;
    }

    static Track box(float left, float top, float width, float height, int sprite = kDot) {
        return showing(Track::kGraphic, sprite, 0, 20,
                       {placed_at(left + width / 2, top + height / 2),
                        parameter(Track::kScale, {{0, {width / 4, height / 4}}})});
    }

    static Track clipped(Track mask, std::vector<Track> subject) {
        return holding(Track::kClipMask, {holding(Track::kMask, {mask}), holding(Track::kSubject, subject)});
    }

    // A sprite of 4 by 4 pixels with a frame for each image.
    int add_dots(const std::vector<TBitmap>& images) {
        pack::Sprite sprite{
            .name = "dots", .width = 4, .height = 4, .origin_x = 2, .origin_y = 2, .frames = {}};
        for (const TBitmap& image : images) {
            const int page = game.textures.add_page({PNG_Encode(image)});
            sprite.frames.push_back(game.textures.add_entry({.page = page, .width = 4, .height = 4}));
        }
        return add_sprite(sprite);
    }

    static int lit() { return lit_pixels({0, 0, kSide, kSide}); }
};

TEST_F(Drawing, ClipsNestAndLeaveNoTrace) {
    TBitmap left_half(4, 4);
    for (int i = 0; i < 8; ++i) left_half.at(i % 2, i / 2) = kOpaqueWhite;
    const Track everything = box(0, 0, kSide, kSide);
    const Track crossing = clipped(box(0, 0, 80, 20, add_dots({left_half})),
                                   {clipped(box(30, 10, 50, 50), {everything}), box(0, 0, 4, 100)});
    show({clipped(box(0, 100, 8, 8), {everything}), crossing, clipped(box(100, 100, 8, 8), {everything})});
    EXPECT_EQ(lit_pixels({30, 10, 10, 10}), 100);
    EXPECT_EQ(lit(), 100 + 4 * 20 + 2 * 64);
}

TEST_F(Drawing, TextThatOverflowsItsBoxIsCutOff) {
    const Track text{Track::kText,
                     {{0, 20, {{.text = "WWWWWWWW WWWWWWWW WWWWWWWW", .wrap = true}}}},
                     {placed_at(10, 10), parameter(Track::kFrameSize, {{0, {40, 30}}})}};
    show({text});
    EXPECT_GT(lit(), 50);
    EXPECT_EQ(lit(), lit_pixels({10, 10, 40, 30}));
    const int left_part = lit_pixels({10, 10, 20, 30});
    show({clipped(box(0, 0, 30, 100), {text})});
    EXPECT_EQ(lit(), left_part);
}

TEST_F(Drawing, TheImageFollowsTheTimeOrItsParameters) {
    const uint32_t colours[] = {kOpaqueRed, kOpaqueGreen, kOpaqueBlue};
    const int dots =
        add_dots({TBitmap(4, 4, colours[0]), TBitmap(4, 4, colours[1]), TBitmap(4, 4, colours[2])});
    game.sprites.push_back(game.sprites[dots]);
    game.sprites.back().sequence = {
        .length = 9, .tracks = {showing(Track::kSpriteFrames, 2, 0, 9)}, .origin_x = 2, .origin_y = 2};
    game.sprites[dots].speed = 60;
    game.sprites[dots].speed_per_game_frame = false;
    Track hidden = showing(Track::kGraphic, kDot, 0, 20, {placed_at(50, 50)}), disabled = hidden;
    hidden.visible = disabled.enabled = false;
    const std::vector tracks = {
        showing(Track::kGraphic, dots, 0, 20, {placed_at(10, 10)}),
        hidden,
        showing(Track::kGraphic, dots, 0, 20,
                {placed_at(20, 10), parameter(Track::kImageSpeed, {{0, {0.5}}})}),
        disabled,
        showing(Track::kGraphic, dots, 0, 20, {placed_at(30, 10), parameter(Track::kImageIndex, {{0, {7}}})}),
        showing(Track::kGraphic, dots + 1, 0, 20, {placed_at(40, 10)})};
    for (const bool speed_per_game_frame : {false, true}) {
        show(tracks, speed_per_game_frame);
        for (int head = 1; head < 8; ++head, step(), redraw()) {
            EXPECT_THAT(
                (std::array{pixel(10, 10), pixel(20, 10), pixel(30, 10), pixel(40, 10)}),
                testing::ElementsAre(colours[head % 3], colours[head / 2 % 3], colours[2], colours[2]));
            EXPECT_EQ(lit(), 4 * 16);
        }
    }
}

TEST_F(Drawing, ANineSliceKeepsItsBorder) {
    TBitmap framed(4, 4, kOpaqueRed);
    for (int i = 0; i < 4; ++i) framed.at(1 + i % 2, 1 + i / 2) = kOpaqueGreen;
    const int panel = add_dots({framed});
    game.sprites[panel].nine_slice = pack::NineSlice{1, 1, 1, 1};
    show({box(10, 10, 40, 40, panel)});
    EXPECT_THAT((std::array{pixel(9, 30), pixel(10, 30), pixel(11, 30), pixel(49, 30)}),
                testing::ElementsAre(kOpaqueBlack, kOpaqueRed, kOpaqueGreen, kOpaqueRed));
}

TEST_F(Drawing, TheElementTintsAndTheLayerMovesAllTracksAlike) {
    const Track green{Track::kColour, {{0, 1, {{.colour = 0xFF008000}}}}, {}, Track::kBlendMultiply};
    const Track more_blue{Track::kColour, {{0, 1, {{.colour = 0x00400000}}}}, {}, Track::kBlendAdd};
    game.sequences = {{.length = 9,
                       .tracks = {showing(Track::kGraphic, kDot, 0, 9, {green, more_blue}),
                                  showing(Track::kInstance, kActor, 0, 9, {placed_at(0, 10)})}}};
    const pack::PlacedAssetRecord placed{.asset = 0, .x = 10, .y = 10, .xscale = 2, .colour = 0xFFFF80FF};
    game.rooms[0].layers.push_back({"Placed", 1, pack::AssetLayer{.sequences = {placed}}, 20});
    boot();
    step();
    redraw();
    EXPECT_THAT(pixel(30, 10), IsColour(0xFF404000));
    EXPECT_THAT(pixel(30, 20), IsColour(0xFFFF80FF));
}

TEST_F(Drawing, ParticlesStepWithTheSequenceAndBurstAgainWhenItLoops) {
    game.particle_emitters = {
        {.mode = pack::ParticleEmitter::kBurst, .number = 3, .sprite = kDot, .speed = {4, 4}}};
    game.particle_systems = {{.emitters = {0}}};
    const int element = boot_with({.length = 5,
                                   .tracks = {showing(Track::kParticle, 0, 0, 5, {placed_at(10, 10)})},
                                   .loop_mode = pack::Sequence::kLoop});
    step(4);
    call("layer_sequence_pause", element);
    step(4);
    redraw();
    EXPECT_EQ(pixel(22, 10), kOpaqueWhite);
    EXPECT_EQ(lit(), 16);
    call("layer_sequence_play", element);
    step();
    EXPECT_EQ(ParticleSystem_CountParticles(0), 6);
}

TEST_F(Drawing, ASequenceThatIsShownTwiceHasParticlesInBothPlaces) {
    game.particle_emitters = {
        {.mode = pack::ParticleEmitter::kBurst, .sprite = kDot, .life_min = 30, .life_max = 30}};
    game.particle_systems = {{.emitters = {0}}};
    game.sequences = {{.length = 100, .tracks = {showing(Track::kParticle, 0, 0, 100)}}};
    boot_with({.length = 100,
               .tracks = {showing(Track::kSequence, 0, 0, 100, {placed_at(20, 20)}),
                          showing(Track::kSequence, 0, 0, 100, {placed_at(80, 20)})}});
    step(20);
    redraw();
    EXPECT_EQ(lit_pixels({0, 0, 40, 40}), 16);
    EXPECT_EQ(lit_pixels({60, 0, 40, 40}), 16);
}

}  // namespace
}  // namespace skl::test
