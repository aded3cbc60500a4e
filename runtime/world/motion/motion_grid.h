// Motion planning on a grid of free and blocked cells.
#pragma once

#include <optional>
#include <vector>

#include "runtime/base/slots.h"

namespace skl {

class CInstance;
class CPath;

class CGrid {
public:
    static constexpr int kFree = 0;
    static constexpr int kBlocked = -1;

    struct Layout {
        int left;
        int top;
        int columns;
        int rows;
        int cell_width;
        int cell_height;
    };

    explicit CGrid(const Layout& layout);

    // Outside the grid a cell reads as blocked and cannot be set.
    int GetCell(int column, int row) const {
        return contains({column, row}) ? cells_[IndexOf({column, row})] : kBlocked;
    }
    void SetCell(int column, int row, int value);
    void ClearAll();
    // In room coordinates.
    void SetRectangle(int x1, int y1, int x2, int y2, int value);
    void AddInstance(CInstance& instance, bool precise);

    // The route through the fewest cells, from the exact start over their centres to the exact goal. The path
    // is left alone when there is none.
    bool FindPath(CPath& path, int xstart, int ystart, int xgoal, int ygoal, bool allow_diagonals) const;

    void Draw() const;
    const Layout& layout() const { return layout_; }

private:
    struct Cell {
        int column;
        int row;
        bool operator==(const Cell&) const = default;
    };
    class Search;

    bool contains(Cell cell) const {
        return cell.column >= 0 && cell.column < layout_.columns && cell.row >= 0 && cell.row < layout_.rows;
    }
    int IndexOf(Cell cell) const { return cell.column * layout_.rows + cell.row; }
    float LeftOf(int column) const;
    float TopOf(int row) const;
    Cell CellAt(double x, double y) const;
    std::optional<Cell> FreeCellAt(int x, int y) const;
    // The part of the range, which is inclusive, that lies inside the grid.
    template <typename Visit>
    void ForEachCell(Cell first, Cell last, Visit visit) const;

    Layout layout_;
    std::vector<int> cells_;  // column after column
};

// The lowest free id. Raises and gives -1 for a layout that cannot be.
int MotionGrid_Create(const CGrid::Layout& layout);
CGrid* MotionGrid_Get(int id);
void MotionGrid_Destroy(int id);
void MotionGrid_FreeAll();

// Raises unless both exist and have the same size.
void MotionGrid_ToDsGrid(int id, int ds_grid);

SlotUsage MotionGrid_Count();

}  // namespace skl
