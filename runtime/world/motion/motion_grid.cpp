#include "runtime/world/motion/motion_grid.h"

#include <algorithm>
#include <span>

#include "runtime/base/numeric.h"
#include "runtime/base/slots.h"
#include "runtime/core/calls/deletable.h"
#include "runtime/core/reports/error.h"
#include "runtime/data/game_data.h"
#include "runtime/draw/shapes.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/storage/ds/grid.h"
#include "runtime/world/instances/instance.h"
#include "runtime/world/motion/path.h"

namespace skl {
namespace {

constexpr int64_t kMostCells = INT32_MAX / sizeof(int);

DeletableSlots<CGrid> g_grids;

}  // namespace

// Breadth first. It numbers the cells of a copy of the grid with their distance from the start, which is 1.
class CGrid::Search {
public:
    Search(const CGrid& grid, bool allow_diagonals)
        : grid_(grid), steps_(grid.cells_), diagonals_(allow_diagonals) {}

    bool Reach(Cell start, Cell goal) {
        Visit(start, 1);
        for (size_t next = 0; next < queue_.size(); ++next) {
            if (queue_[next] == goal) return true;
            Expand(queue_[next]);
        }
        return false;
    }

    // The neighbour that is one step nearer to the start.
    Cell Back(Cell cell) const {
        constexpr Cell kOrder[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, 1}, {1, 1}, {-1, -1}, {1, -1}};
        const auto nearer = [&](Cell by) {
            return StepsAt(Moved(cell, by)) == StepsAt(cell) - 1 && CutsNoCorner(cell, by);
        };
        return Moved(cell, *std::find_if(std::begin(kOrder), std::end(kOrder), nearer));
    }

private:
    static Cell Moved(Cell cell, Cell by) { return {cell.column + by.column, cell.row + by.row}; }
    int StepsAt(Cell cell) const { return grid_.contains(cell) ? steps_[grid_.IndexOf(cell)] : kBlocked; }

    void Visit(Cell cell, int steps) {
        steps_[grid_.IndexOf(cell)] = steps;
        queue_.push_back(cell);
    }

    // A diagonal step needs both cells beside it free.
    bool CutsNoCorner(Cell cell, Cell by) const {
        const auto is_open = [&](Cell side) { return StepsAt(Moved(cell, side)) != kBlocked; };
        return by.column == 0 || by.row == 0 || (is_open({by.column, 0}) && is_open({0, by.row}));
    }

    void Expand(Cell cell) {
        constexpr Cell kOrder[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, 1}, {-1, -1}, {1, 1}, {1, -1}};
        for (const Cell by : std::span(kOrder).first(diagonals_ ? 8 : 4)) {
            const Cell next = Moved(cell, by);
            if (StepsAt(next) == kFree && CutsNoCorner(cell, by)) Visit(next, StepsAt(cell) + 1);
        }
    }

    const CGrid& grid_;
    std::vector<int> steps_;
    std::vector<Cell> queue_;
    const bool diagonals_;
};

CGrid::CGrid(const Layout& layout) : layout_(layout), cells_(layout.columns * layout.rows, kFree) {}

float CGrid::LeftOf(int column) const {
    return static_cast<float>(layout_.left + int64_t{column} * layout_.cell_width);
}
float CGrid::TopOf(int row) const {
    return static_cast<float>(layout_.top + int64_t{row} * layout_.cell_height);
}

// Truncates towards zero, so that a place just before the grid still counts as its first cell.
CGrid::Cell CGrid::CellAt(double x, double y) const {
    return {to_int((x - layout_.left) / layout_.cell_width), to_int((y - layout_.top) / layout_.cell_height)};
}

template <typename Visit>
void CGrid::ForEachCell(Cell first, Cell last, Visit visit) const {
    for (int column = std::max(first.column, 0); column <= std::min(last.column, layout_.columns - 1);
         ++column)
        for (int row = std::max(first.row, 0); row <= std::min(last.row, layout_.rows - 1); ++row)
            visit(column, row);
}

void CGrid::SetCell(int column, int row, int value) {
    if (contains({column, row})) cells_[IndexOf({column, row})] = value;
}

void CGrid::ClearAll() { std::fill(cells_.begin(), cells_.end(), kFree); }

void CGrid::SetRectangle(int x1, int y1, int x2, int y2, int value) {
    ForEachCell(CellAt(std::min(x1, x2), std::min(y1, y2)), CellAt(std::max(x1, x2), std::max(y1, y2)),
                [&](int column, int row) { SetCell(column, row, value); });
}

void CGrid::AddInstance(CInstance& instance, bool precise) {
    // Where boxes exclude their right and bottom edge, touching a cell does not block it.
    const float inset = g_GameData.options.integer_bounding_boxes ? 0 : 0.0001f;
    const CSprite* sprite = instance.i_maskindex < 0 ? Sprite_Get(instance.i_spriteindex) : nullptr;
    const bool by_shape = precise || (sprite && sprite->rotated_bounds);
    const BoundingBox box = instance.Box();
    ForEachCell(
        CellAt(box.left + inset, box.top + inset), CellAt(box.right - inset, box.bottom - inset),
        [&](int column, int row) {
            if (GetCell(column, row) == kBlocked) return;
            if (!by_shape || instance.CollisionRectangle(LeftOf(column), TopOf(row), LeftOf(column + 1) - 1,
                                                         TopOf(row + 1) - 1, true))
                SetCell(column, row, kBlocked);
        });
}

std::optional<CGrid::Cell> CGrid::FreeCellAt(int x, int y) const {
    const Cell cell = CellAt(x, y);
    if (x < layout_.left || y < layout_.top || GetCell(cell.column, cell.row) == kBlocked)
        return std::nullopt;
    return cell;
}

bool CGrid::FindPath(CPath& path, int xstart, int ystart, int xgoal, int ygoal, bool allow_diagonals) const {
    const std::optional<Cell> start = FreeCellAt(xstart, ystart);
    const std::optional<Cell> goal = FreeCellAt(xgoal, ygoal);
    if (!start || !goal) return false;
    Search search(*this, allow_diagonals);
    if (!search.Reach(*start, *goal)) return false;

    const auto point = [](int x, int y) { return PathPoint{static_cast<float>(x), static_cast<float>(y)}; };
    const PathPoint centre = point(layout_.cell_width / 2, layout_.cell_height / 2);
    std::vector<PathPoint> route{point(xgoal, ygoal)};
    for (Cell cell = *goal; cell != *start;) {
        cell = search.Back(cell);
        if (cell != *start) route.push_back({LeftOf(cell.column) + centre.x, TopOf(cell.row) + centre.y});
    }
    route.push_back(point(xstart, ystart));
    path.SetRoute({route.rbegin(), route.rend()});
    return true;
}

void CGrid::Draw() const {
    constexpr uint32_t kRed = 0x0000FF;
    constexpr uint32_t kDarkGreen = 0x008000;
    ForEachCell({0, 0}, {layout_.columns, layout_.rows}, [&](int column, int row) {
        const uint32_t colour = GetCell(column, row) == kBlocked ? kRed : kDarkGreen;
        Draw_RectangleColour(LeftOf(column), TopOf(row), LeftOf(column + 1), TopOf(row + 1), colour, colour,
                             colour, colour, false);
    });
}

int MotionGrid_Create(const CGrid::Layout& layout) {
    if (layout.cell_width < 1 || layout.cell_height < 1 || layout.columns < 0 || layout.rows < 0 ||
        int64_t{layout.columns} * layout.rows > kMostCells) {
        Error_Raise("mp_grid_create: cannot make a grid of %d x %d cells of size %d x %d", layout.columns,
                    layout.rows, layout.cell_width, layout.cell_height);
        return -1;
    }
    return put_in_free_slot(g_grids, std::make_unique<CGrid>(layout));
}

CGrid* MotionGrid_Get(int id) { return slot_at(g_grids, id); }

void MotionGrid_Destroy(int id) {
    if (MotionGrid_Get(id)) g_grids[id].reset();
}

void MotionGrid_FreeAll() { g_grids.clear(); }

void MotionGrid_ToDsGrid(int id, int ds_grid) {
    const CGrid* grid = MotionGrid_Get(id);
    CDS_Grid* target = DS_Table<CDS_Grid>().Find(ds_grid);
    if (!grid || !target) return Error_Raise("Invalid source or destination grid");
    if (target->width() != grid->layout().columns || target->height() != grid->layout().rows)
        return Error_Raise("Error, grid sizes do not match (mp_grid_to_ds_grid) ");
    for (int row = 0; row < target->height(); ++row)
        for (int column = 0; column < target->width(); ++column)
            target->Set(column, row, grid->GetCell(column, row));
}

SlotUsage MotionGrid_Count() { return usage_of(g_grids); }

}  // namespace skl
