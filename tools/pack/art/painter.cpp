#include "tools/pack/art/painter.h"

#include <algorithm>
#include <numbers>

#include "runtime/base/numeric.h"
#include "runtime/base/scope.h"
#include "runtime/base/text.h"
#include "tools/pack/source/expression.h"

namespace pack {
namespace {

constexpr double kRadians = std::numbers::pi / 180;
constexpr double kFullyRound = 1000;
constexpr int kDeepestNesting = 32;

Vector vector_of(const std::vector<double>& pair) { return {pair[0], pair[1]}; }
Vector vector_at(const Statement& statement, size_t i) {
    return vector_of(statement.numbers(statement.word(i), 2));
}
Point rounded(Vector v) { return {skl::floor_to_int(v.x + 0.5), skl::floor_to_int(v.y + 0.5)}; }

bool is_point(const Statement& statement, size_t i) {
    return i < statement.size() && statement.peek(i).find(',') != std::string::npos;
}

// "x,y", or "@angle,length" from the point before.
std::vector<Vector> points_from(const Statement& statement, size_t first, size_t least) {
    std::vector<Vector> points;
    for (size_t i = first; is_point(statement, i); ++i) {
        if (statement.word(i).starts_with('@') && !points.empty()) {
            const Vector polar = vector_of(statement.numbers(statement.word(i).substr(1), 2));
            points.push_back({points.back().x + std::cos(polar.x * kRadians) * polar.y,
                              points.back().y - std::sin(polar.x * kRadians) * polar.y});
        } else {
            points.push_back(vector_at(statement, i));
        }
    }
    if (points.size() < least) statement.fail(skl::format("at least %zu points are needed", least));
    return points;
}

// A range of hills that joins up with itself when it is repeated.
Canvas ridge(const Statement& statement) {
    const Box box = box_at(statement, 2);
    const int peaks = std::max(1, skl::round_to_int(statement.number("peaks", 4)));
    const double relief = statement.number("relief", box.h / 2.0);
    const double roughness = statement.number("rough", 0.45);
    const int seed = skl::round_to_int(statement.number("seed", 0));

    std::vector<Vector> outline = {{1.0 * box.right(), 1.0 * box.bottom()},
                                   {1.0 * box.x, 1.0 * box.bottom()}};
    for (int x = 0; x <= box.w; ++x) {
        double sum = 0;
        double total = 0;
        for (int octave = 0; octave < 4; ++octave) {
            const int knots = 2 * peaks << octave;
            const double position = 1.0 * x * knots / std::max(box.w, 1);
            const int knot = skl::floor_to_int(position);
            const double weight = std::pow(roughness, octave);
            total += weight;
            sum += weight * std::lerp(noise(knot % knots, octave, seed),
                                      noise((knot + 1) % knots, octave, seed), position - knot);
        }
        outline.push_back({1.0 * box.x + x, box.y + relief * sum / total});
    }
    return polygon(outline);
}

void recolour(Canvas& canvas, const Recolouring& table) {
    canvas.area().each([&](int x, int y) { canvas.set(x, y, table[canvas.at(x, y)]); });
}

}  // namespace

Point point_at(const Statement& statement, size_t i) { return rounded(vector_at(statement, i)); }

Point point_option(const Statement& statement, const std::string& key, Point fallback) {
    return rounded(vector_of(statement.numbers_of(key, {1.0 * fallback.x, 1.0 * fallback.y})));
}

Box box_at(const Statement& statement, size_t i) {
    const Point corner = point_at(statement, i);
    const Point size = point_at(statement, i + 1);
    return {corner.x, corner.y, size.x, size.y};
}

std::vector<std::string> grid_rows(const Statement& grid) {
    std::vector<std::string> rows;
    for (const Node& row : grid.node->children) {
        if (!row.text.starts_with('|')) row.fail("a row of a grid starts with '|'");
        std::ranges::replace(rows.emplace_back(row.text.substr(1)), ' ', kClear);
    }
    return rows;
}

Canvas transformed(Canvas picture, Vector scale, double degrees) {
    if (scale.x == 1 && scale.y == 1 && degrees == 0) return picture;
    const double sine = std::sin(degrees * kRadians);
    const double cosine = std::cos(degrees * kRadians);
    const Box& from = picture.area();
    Box to;
    for (const int corner : {0, 1, 2, 3}) {
        const double x = (corner & 1 ? from.right() : from.x) * scale.x;
        const double y = (corner & 2 ? from.bottom() : from.y) * scale.y;
        const Point turned = rounded({x * cosine + y * sine, y * cosine - x * sine});
        to = to.united(Box{turned.x, turned.y, 0, 0}.grown(1));
    }
    Canvas result;
    result.reserve(to);
    to.each([&](int x, int y) {
        const Vector centre{x + 0.5, y + 0.5};
        result.set(x, y,
                   picture.at(skl::floor_to_int((centre.x * cosine - centre.y * sine) / scale.x),
                              skl::floor_to_int((centre.x * sine + centre.y * cosine) / scale.y)));
    });
    return result.cropped(result.bounds());
}

void overlay(Canvas& canvas, const Canvas& picture, Point at) {
    const Box& area = picture.area();
    canvas.reserve({area.x + at.x, area.y + at.y, area.w, area.h});
    area.each([&](int x, int y) {
        if (picture.has(x, y)) canvas.set(x + at.x, y + at.y, picture.at(x, y));
    });
}

const Canvas& Painter::image(const std::string& name, const Statement& user) {
    const Statement definition(content_.images.at(name, user));
    Scope parameters;
    for (const auto& [key, fallback] : definition.options()) parameters[key] = user.option(key, fallback);
    if (const Canvas* known = known_image({name, parameters})) return *known;

    thread_local int depth = 0;
    const skl::ScopedValue nested(depth, depth + 1);
    if (depth > kDeepestNesting) user.fail("the image '" + name + "' contains itself");
    Canvas canvas;
    paint_children(canvas, Statement(*definition.node, parameters));
    const std::lock_guard lock(images_mutex_);
    return images_.try_emplace({name, parameters}, std::move(canvas)).first->second;
}

const Canvas* Painter::known_image(const ImageKey& key) {
    const std::lock_guard lock(images_mutex_);
    const auto known = images_.find(key);
    return known == images_.end() ? nullptr : &known->second;
}

void Painter::paint_children(Canvas& canvas, const Statement& block) {
    for_each_child(block, [&](const Statement& statement) {
        try {
            paint(canvas, statement);
        } catch (const std::logic_error& error) {
            statement.fail(error.what());
        }
    });
}

void Painter::put(Canvas& canvas, const Statement& statement) {
    const Point at = is_point(statement, 2) ? point_at(statement, 2) : Point{};
    place(canvas, image(statement.word(1), statement), at, statement);
}

void Painter::paint(Canvas& canvas, const Statement& statement) {
    const std::string& keyword = statement.keyword();
    if (keyword == "put") {
        put(canvas, statement);
    } else if (keyword == "group") {
        Canvas group;
        paint_children(group, statement);
        place(canvas, std::move(group), is_point(statement, 1) ? point_at(statement, 1) : Point{}, statement);
    } else if (!change_whole(canvas, statement)) {
        place(canvas, part(statement), {}, statement);
    }
}

bool Painter::change_whole(Canvas& canvas, const Statement& statement) const {
    const std::string& keyword = statement.keyword();
    if (keyword == "outline") {
        overlay(canvas, rim(canvas, palette_.colour(statement.word(1), statement)));
    } else if (keyword == "mirror") {
        overlay(canvas, transformed(canvas, {-1, 1}, 0));
    } else if (keyword == "clip") {
        canvas = canvas.cropped(box_at(statement, 1));
    } else if (keyword == "wrap") {
        const Box period = box_at(statement, 1);
        if (period.empty()) statement.fail("the size must be positive");
        Canvas folded = canvas.cropped(period);
        canvas.area().each([&](int x, int y) {
            if (!canvas.has(x, y) || period.contains(x, y)) return;
            folded.set(period.x + wrapped(x - period.x, period.w), period.y + wrapped(y - period.y, period.h),
                       canvas.at(x, y));
        });
        canvas = std::move(folded);
    } else {
        return false;
    }
    return true;
}

Canvas Painter::part(const Statement& s) {
    const std::string& keyword = s.keyword();
    if (keyword == "grid") return grid(s);
    if (keyword == "gradient") return gradient(s);
    if (keyword == "speckle") return speckles(s);
    if (keyword == "rect") return solid(rounded_rectangle(box_at(s, 2), s.number("corner", 0)), 1, s);
    if (keyword == "ellipse") return solid(ellipse(vector_at(s, 2), vector_at(s, 3)), kFullyRound, s);
    if (keyword == "poly") return solid(polygon(points_from(s, 2, 3)), 1, s);
    if (keyword == "ridge") return solid(ridge(s), 1, s);
    if (keyword == "line") {
        const double width = s.number(2);
        return solid(stroke(points_from(s, 3, 2), width, s.number("taper", width)), kFullyRound, s);
    }
    if (keyword == "text") {
        const std::string font = Statement(content_.files.at(s.option("font", "display"), s)).word(2);
        Canvas letters = lettering(s.word(3), font, skl::round_to_int(s.number("size", 12)), {});
        const Point at = point_at(s, 2);
        Canvas centred;
        overlay(centred, letters, {at.x - letters.area().x - letters.area().w / 2, at.y});
        return solid(centred, 1, s);
    }
    s.fail("unknown drawing statement '" + keyword + "'");
}

Canvas Painter::grid(const Statement& statement) const {
    const Point corner = point_at(statement, 1);
    const std::vector<std::string> rows = grid_rows(statement);
    Canvas picture;
    for (int y = 0; y < std::ssize(rows); ++y) {
        picture.reserve({corner.x, corner.y + y, static_cast<int>(rows[y].size()), 1});
        for (int x = 0; x < std::ssize(rows[y]); ++x) {
            if (!palette_.is_drawable(rows[y][x])) {
                statement.node->children[y].fail(skl::format("unknown colour '%c'", rows[y][x]));
            }
            picture.set(corner.x + x, corner.y + y, rows[y][x]);
        }
    }
    return picture;
}

Canvas Painter::solid(const Canvas& silhouette, double bevel, const Statement& statement) const {
    const Lighting lighting{statement.number("bevel", bevel), statement.number("shade", 0),
                            statement.flag("dither")};
    return lit(silhouette, palette_.colours(statement.word(1), statement), lighting);
}

Canvas Painter::gradient(const Statement& statement) const {
    const Colours colours = palette_.colours(statement.word(1), statement);
    const Box box = box_at(statement, 2);
    const bool sideways = statement.flag("sideways");
    const double blend = statement.number("blend", 0.5);
    const int last = static_cast<int>(colours.size()) - 1;
    Canvas picture;
    picture.reserve(box);
    box.each([&](int x, int y) {
        const double along = sideways ? (x - box.x + 0.5) / box.w : (y - box.y + 0.5) / box.h;
        const int step = skl::floor_to_int(along * (last + 1) + (dither_threshold(x, y) - 0.5) * blend);
        picture.set(x, y, colours[std::clamp(step, 0, last)]);
    });
    return picture;
}

Canvas Painter::speckles(const Statement& statement) const {
    const Colours colours = palette_.colours(statement.word(1), statement);
    const Box box = box_at(statement, 2);
    const double density = statement.number("density", 0.1);
    const int seed = skl::round_to_int(statement.number("seed", 0));
    Canvas picture;
    picture.reserve(box);
    box.each([&](int x, int y) {
        const double chance = noise(x, y, seed) / density;
        if (chance < 1) picture.set(x, y, colours.at(skl::to_int(chance * colours.size())));
    });
    return picture;
}

void Painter::place(Canvas& canvas, Canvas part, Point at, const Statement& s) const {
    if (s.has("swap")) recolour(part, palette_.recolouring(s.option("swap"), s));
    if (s.has("light")) recolour(part, palette_.lightening(skl::round_to_int(s.number("light", 0))));
    Vector scale = vector_of(s.numbers_of("scale", {1, 1}));
    if (s.flag("flipx")) scale.x = -scale.x;
    if (s.flag("flipy")) scale.y = -scale.y;
    part = transformed(std::move(part), scale, s.number("turn", 0));
    if (s.has("edge")) overlay(part, rim(part, palette_.colour(s.option("edge"), s)));

    const bool under = s.flag("under");
    const bool inside = s.flag("inside");
    const Box& area = part.area();
    const Point copies = point_option(s, "repeat", {1, 1});
    const Point step = point_option(s, "step", {area.w, area.h});
    Box{0, 0, copies.x, copies.y}.each([&](int column, int row) {
        const Point offset{at.x + column * step.x, at.y + row * step.y};
        if (!inside) canvas.reserve({area.x + offset.x, area.y + offset.y, area.w, area.h});
        area.each([&](int x, int y) {
            const bool covered = canvas.has(x + offset.x, y + offset.y);
            if (!part.has(x, y) || (under && covered) || (inside && !covered)) return;
            canvas.set(x + offset.x, y + offset.y, part.at(x, y) == kErase ? kClear : part.at(x, y));
        });
    });
}

}  // namespace pack
