#include "tools/pack/assets/terrain.h"

#include <algorithm>

#include "runtime/base/numeric.h"
#include "runtime/base/text.h"

namespace pack {
namespace {

void paint(Canvas& canvas, int x, int y, Colour colour) {
    if (colour != kClear && canvas.area().contains(x, y)) canvas.set(x, y, colour);
}

// One column of a horizontal edge, and one row of a vertical one.
void draw_column(Canvas& canvas, const Canvas& edge, int x, int edge_y) {
    for (int y = edge.area().y; y < edge.area().bottom(); ++y)
        paint(canvas, x, edge_y + y, edge.repeated(x, y));
}

void draw_row(Canvas& canvas, const Canvas& edge, int edge_x, int y) {
    for (int x = edge.area().x; x < edge.area().right(); ++x)
        paint(canvas, edge_x + x, y, edge.repeated(x, y));
}

}  // namespace

Box Terrain::Slope::box() const {
    return {from.x, std::min(from.y, to.y), to.x - from.x, std::abs(to.y - from.y)};
}

int Terrain::Slope::surface_at(int x) const {
    return skl::round_to_int(std::lerp(from.y, to.y, (x + 0.5 - from.x) / (to.x - from.x)));
}

Terrain::Terrain(const Node& definition, Painter& painter, Point room_size) {
    cells_.reserve({0, 0, (room_size.x + kCell - 1) / kCell, (room_size.y + kCell - 1) / kCell});
    for_each_statement(definition.children, {}, [&](const Statement& s) {
        if (s.keyword() != "material" || s.word(1).size() != 1)
            s.fail("expected 'material' and one character");
        const auto picture = [&](const char* key) {
            return s.has(key) ? painter.image(s.option(key), s) : Canvas();
        };
        const bool one_way = s.flag("one_way");
        materials_[s.word(1)[0]] = {
            s.option("object"), s.node,         !s.has("object") || one_way, one_way,
            picture("fill"),    picture("top"), picture("bottom"),           picture("left"),
            picture("right")};
    });
}

bool Terrain::read(const Statement& s) {
    if (s.keyword() == "fill") {
        fill(box_at(s, 2), s.word(1)[0], s);
    } else if (s.keyword() == "grid") {
        const Point corner = point_at(s, 1);
        const int cell = skl::to_int(s.number("cell", 2 * kCell));
        const std::vector<std::string> rows = grid_rows(s);
        for (int y = 0; y < std::ssize(rows); ++y) {
            for (int x = 0; x < std::ssize(rows[y]); ++x) {
                if (rows[y][x] != kClear)
                    fill({corner.x + x * cell, corner.y + y * cell, cell, cell}, rows[y][x], s);
            }
        }
    } else if (s.keyword() == "slope") {
        const Slope slope{s.word(1)[0], s.option("object", "o_slope_firm"), point_at(s, 2), point_at(s, 3),
                          s.node};
        if (!materials_.contains(slope.material)) s.fail("unknown material '" + s.word(1) + "'");
        // Probes round halves to even, so a walker's edge can skip a column; it climbs only one pixel at a
        // time.
        if (slope.box().empty() || 2 * slope.box().h > slope.box().w)
            s.fail("a slope runs to the right, and rises or falls by at most 1 in 2");
        slopes_.push_back(slope);
    } else {
        return false;
    }
    return true;
}

void Terrain::fill(const Box& box, char material, const Statement& statement) {
    if (material != kErase && !materials_.contains(material))
        statement.fail(skl::format("unknown material '%c'", material));
    if (box.x % kCell || box.y % kCell || box.w % kCell || box.h % kCell)
        statement.fail("terrain lies on a grid of 8 pixels");
    Box{box.x / kCell, box.y / kCell, box.w / kCell, box.h / kCell}.each([&](int column, int row) {
        if (!cells_.area().contains(column, row)) statement.fail("the terrain reaches outside the room");
        cells_.set(column, row, material == kErase ? kClear : material);
    });
}

// Whether a cell of this material shows its edge towards the given cell.
bool Terrain::is_open(int column, int row, Colour material) const {
    if (!cells_.area().contains(column, row)) return false;
    const Colour neighbour = cells_.at(column, row);
    return neighbour == kClear || (neighbour != material && materials_.at(neighbour).backdrop &&
                                   !materials_.at(material).object.empty());
}

void Terrain::draw_sides(Canvas& canvas, int column, int row) const {
    const Colour key = cells_.at(column, row);
    const Material& material = materials_.at(key);
    const Point corner{column * kCell, row * kCell};
    for (int i = 0; i < kCell; ++i) {
        if (is_open(column - 1, row, key)) draw_row(canvas, material.left, corner.x, corner.y + i);
        if (is_open(column + 1, row, key)) draw_row(canvas, material.right, corner.x + kCell, corner.y + i);
        if (is_open(column, row + 1, key))
            draw_column(canvas, material.bottom, corner.x + i, corner.y + kCell);
    }
}

void Terrain::draw_top(Canvas& canvas, int column, int row) const {
    const Colour key = cells_.at(column, row);
    if (!is_open(column, row - 1, key)) return;
    for (int x = column * kCell; x < (column + 1) * kCell; ++x) {
        const bool under_slope = std::ranges::any_of(
            slopes_, [&](const Slope& s) { return s.box().contains(x, row * kCell - 1); });
        if (!under_slope) draw_column(canvas, materials_.at(key).top, x, row * kCell);
    }
}

void Terrain::draw_slope(Canvas& canvas, const Slope& slope) const {
    const Material& material = materials_.at(slope.material);
    // A little wider at its high end, to cover the side of the ground that it leads up to.
    Box covered = slope.box();
    covered.w += kCell;
    if (slope.from.y < slope.to.y) covered.x -= kCell;
    for (int x = covered.x; x < covered.right(); ++x) {
        const int surface = std::max(slope.surface_at(x), covered.y);
        for (int y = surface; y < covered.bottom(); ++y) paint(canvas, x, y, material.fill.repeated(x, y));
        draw_column(canvas, material.top, x, surface);
    }
}

Canvas Terrain::picture() const {
    const Box& cells = cells_.area();
    Canvas canvas;
    canvas.reserve({0, 0, cells.w * kCell, cells.h * kCell});
    canvas.area().each([&](int x, int y) {
        const Colour key = cells_.at(x / kCell, y / kCell);
        if (key != kClear) canvas.set(x, y, materials_.at(key).fill.repeated(x, y));
    });
    for (const auto draw : {&Terrain::draw_sides, &Terrain::draw_top}) {
        cells.each([&](int column, int row) {
            if (cells_.has(column, row)) (this->*draw)(canvas, column, row);
        });
    }
    for (const Slope& slope : slopes_) draw_slope(canvas, slope);
    return canvas;
}

// Greedy rectangles: as wide as the run goes, then as deep as the whole width allows.
std::vector<Terrain::Piece> Terrain::pieces() const {
    Canvas left_over = cells_;
    cells_.area().each([&](int column, int row) {
        const Colour key = cells_.at(column, row);
        if (key == kClear) return;
        const Material& material = materials_.at(key);
        const bool buried = material.one_way && cells_.at(column, row - 1) == key;
        if (material.object.empty() || buried) left_over.set(column, row, kClear);
    });

    std::vector<Piece> pieces;
    cells_.area().each([&](int column, int row) {
        const Colour key = left_over.at(column, row);
        if (key == kClear) return;
        const auto run_length = [&](int y) {
            int length = 0;
            while (left_over.at(column + length, y) == key) ++length;
            return length;
        };
        Box box{column, row, run_length(row), 1};
        while (run_length(box.bottom()) >= box.w) ++box.h;
        box.each([&](int x, int y) { left_over.set(x, y, kClear); });
        const Material& material = materials_.at(key);
        pieces.push_back({material.object,
                          {box.x * kCell, box.y * kCell, box.w * kCell, box.h * kCell},
                          false,
                          material.node});
    });
    for (const Slope& slope : slopes_)
        pieces.push_back({slope.object, slope.box(), slope.from.y < slope.to.y, slope.node});
    return pieces;
}

}  // namespace pack
