#include "tests/support/sprite_data.h"

namespace skl::test {
namespace {

class Collision : public CoreTest {
public:
    Collision() {
        const auto add = [&](const char* name, int side, const std::function<bool(int, int)>& solid) {
            data.sprites.push_back({.name = name,
                                    .width = side,
                                    .height = side,
                                    .collision = pack::Sprite::kPrecise,
                                    .masks = {pack::make_mask(side, side, solid)}});
        };
        add("corner", 10, [](int x, int y) { return x == 9 && y == 0; });
        add("block", 10, [](int, int) { return true; });
        add("dot", 1, [](int, int) { return true; });
        data.load();
        corner = Sprite_Get(0);
        block = Sprite_Get(1);
        dot = Sprite_Get(2);
    }

    // With a box that leaves the decision to the masks.
    static SpritePlacement at(float x, float y, float xscale = 1, float angle = 0) {
        return {0, {-50, -50, 50, 50}, x, y, xscale, 1, angle};
    }

    // The room pixels at which the test holds.
    static std::string hits(const std::function<bool(int, int)>& test) {
        std::string found;
        for (int y = -12; y <= 12; ++y) {
            for (int x = -22; x <= 22; ++x) {
                if (test(x, y)) found += format("%d,%d ", x, y);
            }
        }
        return found;
    }

    static std::vector<std::string> mask_rows(const CSprite& sprite, int frame) {
        std::vector<std::string> rows(sprite.height);
        for (int y = 0; y < sprite.height; ++y) {
            for (int x = 0; x < sprite.width; ++x)
                rows[y] += sprite.MaskBitSet(x, y, sprite.GetMask(frame)) ? '#' : '.';
        }
        return rows;
    }

    SpriteData data;
    CSprite *corner, *block, *dot;
};

TEST_F(Collision, EveryTestFindsTheSolidPixelWhereItIsDrawn) {
    const struct {
        SpritePlacement place;
        const char* pixels;
        const char* integer_pixels;
    } cases[] = {
        {at(1, 2), "10,2 ", "10,2 "},
        {at(0, 0, -1), "-10,0 ", "-10,0 "},
        {at(0, 0, 2), "18,0 19,0 ", "18,0 19,0 "},
        {at(0, 0, 1, 90), "0,-10 ", nullptr},
        {at(0, 0, 1, 180), "-10,-1 ", nullptr},
    };
    for (const auto& each : cases) {
        const SpritePlacement& place = each.place;
        EXPECT_EQ(hits([&](int x, int y) { return corner->CollidePoint(place, x, y); }), each.pixels);
        EXPECT_EQ(hits([&](float x, float y) {
                      return corner->CollideRectangle(place, {x, y, x, y});
                  }),
                  each.pixels);
        EXPECT_EQ(hits([&](int x, int y) { return corner->CollideSprite(place, dot, at(x, y)); }),
                  each.pixels);
        EXPECT_EQ(hits([&](int x, int y) { return dot->CollideSprite(at(x, y), corner, place); }),
                  each.pixels);
        if (!each.integer_pixels) continue;
        EXPECT_EQ(hits([&](int x, int y) { return corner->CollideSpriteInteger(place, dot, at(x, y)); }),
                  each.integer_pixels);
    }
    EXPECT_TRUE(corner->CollideSpriteInteger(at(0, 0, 1, 90), block, at(-5, -12)));
    EXPECT_FALSE(corner->CollideSpriteInteger(at(0, 0, 1, 90), block, at(3, -5)));
}

TEST_F(Collision, PositionsRoundToEvenExceptBetweenInstances) {
    EXPECT_TRUE(dot->CollidePoint(at(2.5f, 3.5f), 2, 4));
    EXPECT_TRUE(dot->CollideSpriteInteger(at(2.5f, 0), dot, at(1.5f, 0)));
    EXPECT_FALSE(dot->CollideSprite(at(2.5f, 0), dot, at(1.5f, 0)));
}

TEST_F(Collision, LinesAndEllipses) {
    EXPECT_TRUE(corner->CollideLine(at(0, 0), 5, 4, 13, -4));
    EXPECT_TRUE(corner->CollideLine(at(0, 0), 8, -8, 10, 8));
    EXPECT_TRUE(corner->CollideLine(at(0, 0), 9, 5, 9, -5));
    EXPECT_FALSE(corner->CollideLine(at(0, 0), 0, 0, 9, 9));
    EXPECT_TRUE(corner->CollideEllipse(at(0, 0), {9, -5, 19, 5}));
    EXPECT_FALSE(corner->CollideEllipse(at(0, 0), {9, 0, 19, 10}));
}

TEST_F(Collision, BoxesThatOnlyTouchDoNotCollide) {
    const SpritePlacement left = {0, {0, 0, 10, 10}, 0, 0};
    EXPECT_FALSE(block->CollideSprite(left, block, {0, {10, 0, 20, 10}, 10, 0}));
    EXPECT_TRUE(block->CollideSprite(left, block, {0, {9.4f, 0, 19.4f, 10}, 9.4f, 0}));
    EXPECT_FALSE(block->CollideSprite(left, block, at(0, 0, 0)));
}

TEST_F(Collision, AMaskIsNeverReadOutsideItsFrame) {
    block->use_mask = false;
    block->bbox = {-40, -40, 40, 40};
    EXPECT_FALSE(block->CollideSprite(at(0, 0), dot, at(30, 30)));
    EXPECT_FALSE(block->CollideSprite(at(0, 0, 1, 45), dot, at(-20, -20)));
}

TEST_F(Collision, WithoutAMaskOnlyThePointTestLooksAtTheFrame) {
    CSprite sprite;
    EXPECT_TRUE(sprite.CollideRectangle(at(0, 0), {30, 30, 31, 31}));
    EXPECT_TRUE(sprite.CollideLine(at(0, 0), 30, 30, 35, 31));
    EXPECT_FALSE(sprite.CollidePoint(at(0, 0), 0, 0));
    sprite.num_subimages = 1;
    EXPECT_EQ(hits([&](int x, int y) { return sprite.CollidePoint(at(3, 4), x, y); }), "3,4 ");
}

TEST_F(Collision, MasksAreBuiltInEveryShape) {
    using Rows = std::vector<std::string>;
    const int index = Sprite_AddBlank();
    CSprite& sprite = *Sprite_Get(index);
    sprite.LoadFromPixels(picture({"..........", ".rr.......", "........g.", "..........", ".........."}),
                          {.frames = 2});
    const auto rebuild = [&](bool separate, int mode, MaskKind kind) {
        call("sprite_collision_mask", index, separate, mode, -3, 0, 99, 4, static_cast<int>(kind), 0);
    };

    rebuild(true, 2, MaskKind::Diamond);
    EXPECT_EQ(mask_rows(sprite, 1), (Rows{"..#..", ".###.", "#####", ".###.", "..#.."}));
    rebuild(true, 1, MaskKind::Ellipse);
    EXPECT_EQ(mask_rows(sprite, 0), (Rows{".###.", "#####", "#####", "#####", ".###."}));
    rebuild(true, 0, MaskKind::Precise);
    EXPECT_EQ(mask_rows(sprite, -1), (Rows{".....", ".....", "...#.", ".....", "....."}));
    rebuild(false, 0, MaskKind::Precise);
    EXPECT_EQ(mask_rows(sprite, 1), (Rows{".....", ".##..", "...#.", ".....", "....."}));

    EXPECT_EQ(sprite.bbox, (RectF{1, 1, 3, 2}));
    EXPECT_EQ(sprite.frames[1]->source_x, 3) << "cropped twice, moved once";
    EXPECT_EQ(sprite.GetFrameBounds(0), (RectF{1, 1, 3, 2}));
    rebuild(true, 0, MaskKind::Rectangle);
    EXPECT_TRUE(!sprite.use_mask && !sprite.GetMask(0));
}

}  // namespace
}  // namespace skl::test
