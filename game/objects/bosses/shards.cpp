#include "game/objects/bosses/shards.h"

#include "runtime/script/pictures.h"

namespace game {
namespace {

constexpr double kSmallest = 11, kLargest = 40;
constexpr double kSlant = 0.55, kTear = 0.3;  // of a cell: how far corners stray, and the lines between them
constexpr int kTears = 2;                     // of a line

Point turned(Point point, Num angle) {
    return {point.x * dcos(angle) + point.y * dsin(angle), point.y * dcos(angle) - point.x * dsin(angle)};
}

}  // namespace

double scatter(int number) {
    uint32_t bits = static_cast<uint32_t>(number) * 0x9E3779B9u;
    bits = (bits ^ bits >> 15) * 0x85EBCA6Bu;
    bits = (bits ^ bits >> 13) * 0xC2B2AE35u;
    return (bits >> 8) / double(1 << 24);
}

Shards::Shards(const Picture& picture, int pieces)
    : picture_(picture), origin_{sprite_get_xoffset(picture.sprite), sprite_get_yoffset(picture.sprite)} {
    const Num width = sprite_get_width(picture.sprite), height = sprite_get_height(picture.sprite);
    const Num size = clamp(std::sqrt((width * height / pieces).value()), kSmallest, kLargest);
    columns_ = max(round(width / size), 1).to_int();
    rows_ = max(round(height / size), 1).to_int();
    cell_ = {width / columns_, height / rows_};

    const Val stored = sprite_get_uvs(picture.sprite, picture.frame);
    used_from_ = {stored[4], stored[5]};
    used_size_ = {stored[6] * width, stored[7] * height};
}

Point Shards::centre(int piece) const {
    return {cell_.x * (piece % columns_ + 0.5), cell_.y * (piece / columns_ + 0.5)};
}

Point Shards::place(int piece) const {
    const Point middle = centre(piece);
    return {picture_.at.x + (middle.x - origin_.x) * picture_.xscale, picture_.at.y + middle.y - origin_.y};
}

Point Shards::corner(int column, int row) const {
    const int number = 2 * (row * 97 + column);
    const bool inner_x = column > 0 && column<columns_, inner_y = row> 0 && row < rows_;
    return {cell_.x * (column + inner_x * kSlant * (scatter(number) - 0.5)),
            cell_.y * (row + inner_y * kSlant * (scatter(number + 1) - 0.5))};
}

// Clockwise from the upper left corner.
std::vector<Point> Shards::outline(int piece) const {
    std::vector<Point> points;
    const int column = piece % columns_, row = piece / columns_;
    const auto add_line = [&](Point from, Point to, int number, bool backwards, bool is_edge) {
        points.push_back(from);
        for (int i = 1; i <= kTears && !is_edge; ++i) {
            const int tear = backwards ? kTears + 1 - i : i;
            const Num stray = (scatter(number * 8 + tear + 4000) - 0.5) * kTear * (backwards ? -1 : 1);
            const Num done = i / (kTears + 1.0);
            points.push_back({lerp(from.x, to.x, done) - (to.y - from.y) * stray,
                              lerp(from.y, to.y, done) + (to.x - from.x) * stray});
        }
    };
    const Point upper_left = corner(column, row), upper_right = corner(column + 1, row);
    const Point lower_left = corner(column, row + 1), lower_right = corner(column + 1, row + 1);
    const int above = 2 * (row * 97 + column), left = above + 1;
    add_line(upper_left, upper_right, above, false, row == 0);
    add_line(upper_right, lower_right, left + 2, false, column + 1 == columns_);
    add_line(lower_right, lower_left, above + 2 * 97, true, row + 1 == rows_);
    add_line(lower_left, upper_left, left, true, column == 0);
    return points;
}

void Shards::draw(int piece, Point middle, Num angle, Num opacity) const {
    constexpr int kTriangles = 4;
    const Point hub = centre(piece);
    const std::vector<Point> points = outline(piece);

    // Whole pixels stay whole while it lies.
    const Point shift = turned({hub.x * picture_.xscale, hub.y}, angle);
    const Point from{round(middle.x - shift.x), round(middle.y - shift.y)};
    const auto add_point = [&](Point point, Num growth, Num colour) {
        const Point end{used_from_.x + used_size_.x, used_from_.y + used_size_.y};
        const Point kept{clamp(point.x, used_from_.x, end.x), clamp(point.y, used_from_.y, end.y)};
        const bool torn = kept.x > used_from_.x && kept.x < end.x && kept.y > used_from_.y && kept.y < end.y;
        const Num scale = 1 + torn * growth / max(point_distance(kept.x, kept.y, hub.x, hub.y), 1);
        const Point at = turned(
            {(hub.x + (kept.x - hub.x) * scale) * picture_.xscale, hub.y + (kept.y - hub.y) * scale}, angle);
        draw_vertex_texture_colour(from.x + at.x, from.y + at.y, (kept.x - used_from_.x) / used_size_.x,
                                   (kept.y - used_from_.y) / used_size_.y, colour, opacity);
    };
    // Where it is torn, its outline is the same piece in black, a pixel larger.
    draw_primitive_begin_texture(kTriangles, sprite_get_texture(picture_.sprite, picture_.frame));
    for (const int growth : {1, 0}) {
        const int colour = growth ? c_black : c_white;
        for (size_t i = 0; i < points.size(); ++i) {
            add_point(hub, 0, colour);
            add_point(points[i], growth, colour);
            add_point(points[(i + 1) % points.size()], growth, colour);
        }
    }
    draw_primitive_end();
}

}  // namespace game
