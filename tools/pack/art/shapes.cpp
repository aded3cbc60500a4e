#include "tools/pack/art/shapes.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <stdexcept>

#include "runtime/base/numeric.h"
#include "runtime/base/scope.h"
#include "runtime/base/utf8.h"

namespace pack {
namespace {

constexpr char kSolid = '#';

Box box_around(const std::vector<Vector>& points, double margin) {
    Box box;
    for (const Vector& point : points)
        box = box.united({skl::floor_to_int(point.x), skl::floor_to_int(point.y), 1, 1});
    return box.grown(skl::ceil_to_int(margin));
}

template <typename Inside>
Canvas silhouette(const Box& box, Inside inside) {
    Canvas shape;
    shape.reserve(box);
    box.each([&](int x, int y) {
        if (inside(x + 0.5, y + 0.5)) shape.set(x, y, kSolid);
    });
    return shape.cropped(shape.bounds());
}

// For each pixel, the distance to the nearest one outside the shape.
class DistanceField {
public:
    explicit DistanceField(const Canvas& shape)
        : box_(shape.area().grown(1)), distances_(static_cast<size_t>(box_.w) * box_.h) {
        const Box& area = shape.area();
        area.each([&](int x, int y) {
            if (shape.has(x, y)) at(x, y) = from_neighbours(x, y, -1);
        });
        for (int y = area.bottom() - 1; y >= area.y; --y) {
            for (int x = area.right() - 1; x >= area.x; --x)
                at(x, y) = std::min(at(x, y), from_neighbours(x, y, 1));
        }
    }

    double& at(int x, int y) { return distances_[static_cast<size_t>(y - box_.y) * box_.w + (x - box_.x)]; }
    double largest() const { return *std::ranges::max_element(distances_); }

private:
    double from_neighbours(int x, int y, int side) {
        constexpr double kDiagonal = 1.4;
        return std::min({at(x + side, y) + 1, at(x, y + side) + 1, at(x - 1, y + side) + kDiagonal,
                         at(x + 1, y + side) + kDiagonal});
    }

    Box box_;
    std::vector<double> distances_;
};

}  // namespace

Canvas rounded_rectangle(const Box& box, double radius) {
    return silhouette(box, [&](double x, double y) {
        const double dx = std::max({box.x + radius - x, x - (box.right() - radius), 0.0});
        const double dy = std::max({box.y + radius - y, y - (box.bottom() - radius), 0.0});
        return std::hypot(dx, dy) <= std::max(radius - 0.3, 0.0);
    });
}

Canvas ellipse(Vector centre, Vector radii) {
    return silhouette(box_around({centre}, std::max(radii.x, radii.y)), [&](double x, double y) {
        return std::hypot((x - centre.x) / radii.x, (y - centre.y) / radii.y) <= 1;
    });
}

// Row by row, between each pair of the points at which the outline crosses it.
Canvas polygon(const std::vector<Vector>& corners) {
    const Box box = box_around(corners, 0);
    Canvas shape;
    shape.reserve(box);
    std::vector<double> crossings;
    for (int row = box.y; row < box.bottom(); ++row) {
        const double y = row + 0.5;
        crossings.clear();
        Vector a = corners.back();
        for (const Vector& b : corners) {
            if ((a.y > y) != (b.y > y)) crossings.push_back(a.x + (y - a.y) * (b.x - a.x) / (b.y - a.y));
            a = b;
        }
        std::ranges::sort(crossings);
        for (size_t i = 0; i + 1 < crossings.size(); i += 2) {
            for (int x = skl::ceil_to_int(crossings[i] - 0.5); x + 0.5 < crossings[i + 1]; ++x)
                shape.set(x, row, kSolid);
        }
    }
    return shape.cropped(shape.bounds());
}

Canvas stroke(const std::vector<Vector>& points, double first_width, double last_width) {
    const double segments = static_cast<double>(points.size() - 1);
    return silhouette(box_around(points, std::max(first_width, last_width)), [&](double x, double y) {
        for (size_t i = 0; i + 1 < points.size(); ++i) {
            // A hair off the centre, so that an even width covers an even number of pixels.
            const Vector from_start{x - 0.51 - points[i].x, y - 0.51 - points[i].y};
            const Vector along{points[i + 1].x - points[i].x, points[i + 1].y - points[i].y};
            const double length_squared = std::max(along.x * along.x + along.y * along.y, 1e-9);
            const double t =
                std::clamp((from_start.x * along.x + from_start.y * along.y) / length_squared, 0.0, 1.0);
            const double width = std::lerp(first_width, last_width, (i + t) / segments);
            if (std::hypot(from_start.x - t * along.x, from_start.y - t * along.y) <= width / 2) return true;
        }
        return false;
    });
}

Canvas lettering(const std::string& text, const std::string& font_file, int size, Point pen) {
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    const skl::ScopeExit close([&] { FT_Done_FreeType(library); });
    if (FT_Init_FreeType(&library) || FT_New_Face(library, font_file.c_str(), 0, &face) ||
        FT_Set_Pixel_Sizes(face, 0, size)) {
        throw std::invalid_argument("cannot load the font " + font_file);
    }
    Canvas shape;
    for (const char32_t character : skl::utf8_decode(text)) {
        if (FT_Load_Char(face, character, FT_LOAD_RENDER | FT_LOAD_TARGET_MONO)) continue;
        const FT_GlyphSlotRec& glyph = *face->glyph;
        const Box box{pen.x + glyph.bitmap_left, pen.y - glyph.bitmap_top,
                      static_cast<int>(glyph.bitmap.width), static_cast<int>(glyph.bitmap.rows)};
        shape.reserve(box);
        Box{0, 0, box.w, box.h}.each([&](int x, int y) {
            const bool set = glyph.bitmap.buffer[y * glyph.bitmap.pitch + x / 8] & (0x80 >> x % 8);
            if (set) shape.set(box.x + x, box.y + y, kSolid);
        });
        pen.x += static_cast<int>(glyph.advance.x / 64);
    }
    return shape;
}

Canvas rim(const Canvas& picture, Colour colour) {
    Canvas result;
    result.reserve(picture.area().grown(1));
    result.area().each([&](int x, int y) {
        const bool touches =
            picture.has(x - 1, y) || picture.has(x + 1, y) || picture.has(x, y - 1) || picture.has(x, y + 1);
        if (touches && !picture.has(x, y)) result.set(x, y, colour);
    });
    return result.cropped(result.bounds());
}

Canvas lit(const Canvas& shape, const Colours& ramp, const Lighting& lighting) {
    constexpr double kLight[] = {-0.38, -0.72, 0.58};
    Canvas result;
    if (shape.area().empty()) return result;
    result.reserve(shape.area());
    if (ramp.size() == 1) {
        shape.area().each([&](int x, int y) { result.set(x, y, shape.has(x, y) ? ramp[0] : kClear); });
        return result;
    }

    DistanceField distance(shape);
    const double bevel = std::min(lighting.bevel, distance.largest());
    const auto height = [&](int x, int y) {
        const double from_flat = std::max(bevel - distance.at(x, y), 0.0);
        return std::sqrt(bevel * bevel - from_flat * from_flat);
    };
    const int last = static_cast<int>(ramp.size()) - 1;
    shape.area().each([&](int x, int y) {
        if (!shape.has(x, y)) return;
        const double dx = (height(x - 1, y) - height(x + 1, y)) / 2;
        const double dy = (height(x, y - 1) - height(x, y + 1)) / 2;
        const double change =
            (dx * kLight[0] + dy * kLight[1] + kLight[2]) / std::hypot(dx, dy, 1.0) - kLight[2];
        const double step = last * (0.5 + change * (change > 0 ? 1.0 : 0.45)) + lighting.shade;
        const double threshold = lighting.dither ? dither_threshold(x, y) : 0.5;
        result.set(x, y, ramp[std::clamp(skl::floor_to_int(step + threshold), 0, last)]);
    });
    return result;
}

double dither_threshold(int x, int y) {
    constexpr int kBayer[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
    return (kBayer[y & 3][x & 3] + 0.5) / 16;
}

}  // namespace pack
