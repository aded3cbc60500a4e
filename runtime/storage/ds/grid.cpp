#include "runtime/storage/ds/grid.h"

#include <numeric>

#include "runtime/base/merge_sort.h"
#include "runtime/base/numeric.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/library/random.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/values/convert.h"
#include "runtime/storage/ds/text_form.h"

namespace skl {
namespace {

constexpr size_t kSwapsPerCell = 8;

RValue combined(GridOperation operation, const RValue& cell, const RValue& value) {
    if (operation == GridOperation::Set) return value;
    const bool any_string = cell.is_string() || value.is_string();
    if (operation == GridOperation::Multiply) {
        return any_string ? cell : RValue(RValue_ToReal(cell) * RValue_ToReal(value));
    }
    if (cell.is_string() && value.is_string()) return cell.text() + value.text();
    if (any_string || cell.is_object() || value.is_object()) return value;
    return RValue_ToReal(cell) + RValue_ToReal(value);
}

bool covers(const GridArea::Circle& disk, int x, int y) {
    return (x - disk.x) * (x - disk.x) + (y - disk.y) * (y - disk.y) <= disk.radius * disk.radius;
}

}  // namespace

GridArea GridArea::Rectangle(int x1, int y1, int x2, int y2) {
    return {std::min(x1, x2), std::min(y1, y2), std::max(x1, x2), std::max(y1, y2), std::nullopt};
}

GridArea GridArea::Disk(double x, double y, double radius) {
    return {floor_to_int(x - radius), floor_to_int(y - radius), ceil_to_int(x + radius),
            ceil_to_int(y + radius), Circle{x, y, radius}};
}

GridArea CDS_Grid::Clipped(GridArea area) const {
    if (cells_.empty()) return {0, 0, -1, -1, std::nullopt};
    return {std::max(area.left, 0), std::max(area.top, 0), std::min(area.right, width_ - 1),
            std::min(area.bottom, height_ - 1), area.disk};
}

// `visit(x, y, cell)` gives whether to go on. It may run a script that shrinks the grid.
template <typename Visit>
void CDS_Grid::Walk(const GridArea& area, Visit visit) const {
    const GridArea inside = Clipped(area);
    for (int x = inside.left; x <= inside.right; ++x) {
        for (int y = inside.top; y <= inside.bottom; ++y) {
            if (area.disk && !covers(*area.disk, x, y)) continue;
            if (!Contains(x, y) || !visit(x, y, cells_[CellIndex(x, y)])) return;
        }
    }
}

void CDS_Grid::Apply(GridOperation operation, int x, int y, const RValue& value) {
    if (!Contains(x, y)) return;
    if (value.collected()) held_collectable_ = true;
    // The value's conversion may run a script that resizes the grid.
    RValue made = combined(operation, RValue(cells_[CellIndex(x, y)]), value);
    if (Contains(x, y)) cells_[CellIndex(x, y)] = std::move(made);
}

void CDS_Grid::Apply(GridOperation operation, const GridArea& area, const RValue& value) {
    Walk(area, [&](int x, int y, const RValue&) {
        Apply(operation, x, y, value);
        return true;
    });
}

void CDS_Grid::ApplyGridRegion(GridOperation operation, const CDS_Grid& source, const GridArea& area, int x,
                               int y) {
    const GridArea from = source.Clipped(area);
    std::vector<std::pair<GridPoint, RValue>> writes;
    source.Walk(from, [&](int source_x, int source_y, const RValue& cell) {
        const int64_t to_x = int64_t{x} + source_x - from.left;
        const int64_t to_y = int64_t{y} + source_y - from.top;
        if (to_x < width_ && to_y < height_)
            writes.push_back({{static_cast<int>(to_x), static_cast<int>(to_y)}, cell});
        return true;
    });
    for (const auto& [point, value] : writes) Apply(operation, point.x, point.y, value);
}

void CDS_Grid::Clear(const RValue& value) {
    held_collectable_ = value.collected() != nullptr;
    std::ranges::fill(cells_, RValue(value));
}

bool CDS_Grid::SetSize(int width, int height) {
    std::vector<RValue> cells;
    if (width > 0 && height > 0 && !DS_ResizeValues(cells, int64_t{width} * height)) return false;
    cells_ = std::move(cells);
    width_ = width;
    height_ = height;
    held_collectable_ = false;
    return true;
}

void CDS_Grid::Resize(int width, int height) {
    CDS_Grid resized(0, 0);
    if (!resized.SetSize(width, height)) return;
    Walk(GridArea::Rectangle(0, 0, width, height), [&](int x, int y, const RValue& cell) {
        resized.Set(x, y, cell);
        return true;
    });
    *this = std::move(resized);
}

double CDS_Grid::GetSum(const GridArea& area) const {
    double sum = 0;
    Walk(area, [&](int, int, RValue cell) {
        if (!area.disk || cell.is_real()) sum += Args({&cell, 1}, "ds_grid_get_sum").real(0);
        return true;
    });
    return sum;
}

double CDS_Grid::GetMean(const GridArea& area) const {
    double sum = 0;
    int count = 0;
    Walk(area, [&](int, int, const RValue& cell) {
        if (cell.is_real()) {
            sum += cell.real();
            ++count;
        }
        return true;
    });
    return count > 0 ? sum / count : 0;
}

RValue CDS_Grid::Extreme(const GridArea& area, int direction, const char* function) const {
    const RValue* best = nullptr;
    bool mixed = false;
    Walk(area, [&](int, int, const RValue& cell) {
        if (best && best->is_string() != cell.is_string()) mixed = true;
        if (!best || DS_Compare(*best, cell) * direction < 0) best = &cell;
        return true;
    });
    if (mixed && DS_IsValidating()) {
        g_DebugConsole.Output("Warning:: %s called on grid with mix of strings and numerical values\n",
                              function);
    }
    return best ? *best : RValue::undefined();
}

RValue CDS_Grid::GetMax(const GridArea& area) const { return Extreme(area, 1, "ds_grid_get_max"); }

RValue CDS_Grid::GetMin(const GridArea& area) const {
    return Extreme(area, -1, area.disk ? "ds_grid_get_disk_min" : "ds_grid_get_min");
}

std::optional<GridPoint> CDS_Grid::FindValue(const GridArea& area, const RValue& value) const {
    std::optional<GridPoint> found;
    Walk(area, [&](int x, int y, const RValue& cell) {
        if (DS_Compare(cell, value) == 0) found = {x, y};
        return !found;
    });
    return found;
}

void CDS_Grid::Shuffle() {
    for (size_t attempt = 0; attempt < kSwapsPerCell * cells_.size(); ++attempt) {
        const int x1 = static_cast<int>(Random_Int(width_));
        const int x2 = static_cast<int>(Random_Int(width_));
        const int y1 = static_cast<int>(Random_Int(height_));
        const int y2 = static_cast<int>(Random_Int(height_));
        std::swap(cells_[CellIndex(x1, y1)], cells_[CellIndex(x2, y2)]);
    }
}

void CDS_Grid::Sort(int column, bool ascending) {
    if (!Contains(column, 0)) return;
    std::vector<int> rows(height_);
    std::iota(rows.begin(), rows.end(), 0);
    merge_sort(rows, [&](int a, int b) { return DS_SortsAfter(*At(column, a), *At(column, b), ascending); });

    std::vector<RValue> sorted;
    sorted.reserve(cells_.size());
    for (const int row : rows) {
        for (int x = 0; x < width_; ++x) sorted.push_back(std::move(cells_[CellIndex(x, row)]));
    }
    cells_ = std::move(sorted);
}

std::string CDS_Grid::WriteToText() const {
    CStream stream = DS_BeginText(DsTextKind::Grid, {width_, height_});
    Walk(GridArea::Rectangle(0, 0, width_, height_), [&](int, int, const RValue& cell) {
        DS_WriteValue(stream, cell);
        return true;
    });
    return stream.ConvertToString();
}

bool CDS_Grid::ReadFromText(std::string_view text, bool legacy) {
    return DS_ReadText(text, DsTextKind::Grid, legacy, [this](CStream& stream, DsRecordMode mode) {
        const int width = stream.ReadInteger();
        const int height = stream.ReadInteger();
        if (width < 0 || height < 0) throw ReadError("bad grid size");
        const std::vector<RValue> values = DS_ReadValues(stream, mode, int64_t{width} * height);
        if (!SetSize(width, height)) return;
        for (int i = 0; i < std::ssize(values); ++i) Set(i / height, i % height, values[i]);
    });
}

void CDS_Grid::Trace(Tracer& tracer) const {
    if (held_collectable_) tracer.mark_all(cells_);
}

int DS_Grid_CreateIndex(int width, int height) { return DS_Table<CDS_Grid>().Add({width, height}); }

}  // namespace skl
