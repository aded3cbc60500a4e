// The grid: a two-dimensional array of values, with operations on rectangles and disks of cells.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "runtime/storage/ds/registry.h"

namespace skl {

enum class GridOperation { Set, Add, Multiply };

struct GridPoint {
    int x;
    int y;
};

// A rectangle or a disk of cells. It may reach outside the grid that it is used on.
struct GridArea {
    struct Circle {
        double x;
        double y;
        double radius;
    };

    static GridArea Rectangle(int x1, int y1, int x2, int y2);
    static GridArea Disk(double x, double y, double radius);

    int left, top, right, bottom;  // inclusive
    std::optional<Circle> disk;
};

// Areas are walked column by column.
class CDS_Grid {
public:
    CDS_Grid(int width, int height) { SetSize(width, height); }

    // As given, even when not positive.
    int width() const { return width_; }
    int height() const { return height_; }
    bool Contains(int x, int y) const { return x >= 0 && x < width_ && y >= 0 && y < height_; }

    // Null, and no effect, outside the grid.
    const RValue* At(int x, int y) const { return Contains(x, y) ? &cells_[CellIndex(x, y)] : nullptr; }
    void Set(int x, int y, const RValue& value) { Apply(GridOperation::Set, x, y, value); }
    void Apply(GridOperation operation, int x, int y, const RValue& value);

    void Apply(GridOperation operation, const GridArea& area, const RValue& value);
    // The source may be this grid: each of its cells is read before it is overwritten.
    void ApplyGridRegion(GridOperation operation, const CDS_Grid& source, const GridArea& area, int x, int y);
    void Clear(const RValue& value);

    // SetSize zeroes every cell; Resize keeps those that remain. Both raise for a size that cannot be had.
    bool SetSize(int width, int height);
    void Resize(int width, int height);
    void Assign(const CDS_Grid& source) { *this = source; }

    // A rectangle's sum converts every cell; a disk's, and every mean, takes only the reals.
    double GetSum(const GridArea& area) const;
    double GetMean(const GridArea& area) const;
    RValue GetMax(const GridArea& area) const;
    RValue GetMin(const GridArea& area) const;
    std::optional<GridPoint> FindValue(const GridArea& area, const RValue& value) const;

    void Shuffle();
    void Sort(int column, bool ascending);

    std::string WriteToText() const;
    // False, with the grid untouched, for a text that is no grid's.
    bool ReadFromText(std::string_view text, bool legacy);

    void Trace(Tracer& tracer) const;

private:
    size_t CellIndex(int x, int y) const { return x + static_cast<size_t>(y) * width_; }
    GridArea Clipped(GridArea area) const;
    template <typename Visit>
    void Walk(const GridArea& area, Visit visit) const;
    RValue Extreme(const GridArea& area, int direction, const char* function) const;

    std::vector<RValue> cells_;
    int width_ = 0;
    int height_ = 0;
    bool held_collectable_ = false;  // a large grid of numbers costs the collector nothing
};

int DS_Grid_CreateIndex(int width, int height);

}  // namespace skl
