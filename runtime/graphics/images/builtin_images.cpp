// Draws the particle shapes, and makes textures of the built-in images.
#include "runtime/graphics/images/builtin_images.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "runtime/graphics/textures/platform_texture.h"

namespace skl {
namespace {

constexpr int kShapeSide = 64;
constexpr float kPixel = 2.0f / kShapeSide;
constexpr float kTurn = 2 * std::numbers::pi_v<float>;

// A place in the image, which runs from -1 to 1 both ways.
struct Place {
    float radius() const { return std::hypot(x, y); }
    // The angle to the nearest of so many evenly spread spokes, one of which points up.
    float off_spoke(int spokes) const { return std::fabs(std::remainder(std::atan2(x, -y), kTurn / spokes)); }

    float x, y;
};

// Opaque where the distance is positive, with an edge one pixel soft.
float inside(float distance) { return distance / kPixel + 0.5f; }

float glow(float radius) { return radius < 1 ? (1 - radius) * (1 - radius) : 0; }

// Irregular, between 0 and 1.
float lumps(Place at, float frequency) {
    const float x = at.x * frequency, y = at.y * frequency;
    return 0.5f +
           (std::sin(x + 2 * std::sin(y * 0.7f)) + std::sin(y * 1.3f + 2 * std::cos(x * 0.6f + 1))) / 4;
}

float rays(Place at, int count, float sharpness) {
    return glow(at.radius()) * 2 * std::exp(-sharpness * at.radius() * at.off_spoke(count));
}

float blank(Place) { return 0; }
float pixel(Place at) { return at.x > 0 && at.x < kPixel && at.y > 0 && at.y < kPixel; }
float disk(Place at) { return inside(0.9f - at.radius()); }
float square(Place at) { return inside(0.875f - std::max(std::fabs(at.x), std::fabs(at.y))); }
float line(Place at) { return inside(std::min(0.875f - std::fabs(at.x), 0.125f - std::fabs(at.y))); }
float star(Place at) { return inside(0.29f - at.radius() * std::sin(at.off_spoke(5) + kTurn / 20)); }
float circle(Place at) { return inside(0.04f - std::fabs(at.radius() - 0.88f)); }
float ring(Place at) { return 1 - std::fabs(at.radius() - 0.72f) / 0.22f; }
float sphere(Place at) { return 1 - at.radius(); }
float flare(Place at) { return glow(at.radius()) + rays(at, 4, 30); }
float spark(Place at) { return glow(at.radius() * 3) + rays(at, 12, 40); }
float explosion(Place at) { return 2 * (1 - at.radius()) * (0.3f + lumps(at, 11)); }
float cloud(Place at) { return (1 - at.radius()) * (0.7f + lumps(at, 5)); }
float smoke(Place at) { return (1 - at.radius()) * (0.25f + 0.7f * lumps(at, 8)); }

float snow(Place at) {
    const float along = at.radius() * std::cos(at.off_spoke(6));
    const float across = at.radius() * std::sin(at.off_spoke(6));
    const float twig = std::min(0.05f - std::fabs(along - across - 0.45f), 0.22f - across);
    return inside(std::max(std::min(0.05f - across, 0.9f - along), twig));
}

// The opacity of each white image, by its index.
constexpr float (*kShapes[kFirstParticleImage + kParticleShapeCount])(Place) = {
    blank,  pixel, disk,  square,    line,  star,  circle, ring,
    sphere, flare, spark, explosion, cloud, smoke, snow};

TBitmap draw_shape(float (*opacity)(Place)) {
    TBitmap image(kShapeSide, kShapeSide);
    for (int y = 0; y < kShapeSide; ++y) {
        for (int x = 0; x < kShapeSide; ++x) {
            image.at(x, y) =
                Colour_WithAlpha(kColourWhite, opacity({(x + 0.5f) * kPixel - 1, (y + 0.5f) * kPixel - 1}));
        }
    }
    return image;
}

}  // namespace

TBitmap EmbeddedImage_Draw(int index) {
    if (index == kDebugFontImage) return DebugFont_Draw();
    if (index == kParticleFallbackImage) return draw_shape(sphere);
    return index >= 0 && index < std::ssize(kShapes) ? draw_shape(kShapes[index]) : TBitmap();
}

PlatformTexture* EmbeddedImage_CreateTexture(int index) {
    return GR_D3D_CreateTextureFromImage(TextureSource::Own(RAW_Encode(EmbeddedImage_Draw(index))), true);
}

}  // namespace skl
