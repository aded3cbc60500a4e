// The built-ins of grids.
#include "runtime/builtins/storage/data_structures.h"
#include "runtime/storage/ds/grid.h"

namespace skl {
namespace {

// The two ways in which arguments give an area, and the index of the argument that follows it.
struct Rectangle {
    static constexpr int kNext = 5;
    static GridArea read(const Args& args, int first = 1) {
        return GridArea::Rectangle(args.int32(first), args.int32(first + 1), args.int32(first + 2),
                                   args.int32(first + 3));
    }
};

struct Disk {
    static constexpr int kNext = 4;
    static GridArea read(const Args& args) {
        return GridArea::Disk(args.real(1), args.real(2), args.real(3));
    }
};

// Each argument is read once: a struct may answer differently the next time.
GridPoint point_of(const Args& args) {
    const int x = args.int32(1);
    return {x, args.int32(2)};
}

// Null, with a console line, outside the grid.
const RValue* cell_at(const CDS_Grid& grid, GridPoint at, const Args& args, bool report = true) {
    const RValue* cell = grid.At(at.x, at.y);
    if (!cell && report) {
        g_DebugConsole.Output("Grid %d, index out of bounds writing [%d,%d] - size is [%d,%d]\n",
                              args.int32(0), at.x, at.y, grid.width(), grid.height());
    }
    return cell;
}

// ds_grid_get and ds_grid_set fail silently in release mode.
CDS_Grid* find_grid(const Args& args) {
    return DS_IsValidating() ? DS_Require<CDS_Grid>(args.int32(0)) : DS_Table<CDS_Grid>().Find(args.int32(0));
}

template <GridOperation Operation>
void apply_to_cell(CDS_Grid& grid, RValue&, const Args& args) {
    const GridPoint at = point_of(args);
    if (cell_at(grid, at, args)) grid.Apply(Operation, at.x, at.y, args[3]);
}

template <GridOperation Operation, typename Shape>
void apply_to_area(CDS_Grid& grid, RValue&, const Args& args) {
    grid.Apply(Operation, Shape::read(args), args[Shape::kNext]);
}

template <GridOperation Operation>
void apply_grid(CDS_Grid& grid, RValue&, const Args& args) {
    if (const CDS_Grid* source = DS_Require<CDS_Grid>(args.int32(1))) {
        grid.ApplyGridRegion(Operation, *source, Rectangle::read(args, 2), args.int32(6), args.int32(7));
    }
}

template <typename Shape, auto Query>
void aggregate(CDS_Grid& grid, RValue& result, const Args& args) {
    result = (grid.*Query)(Shape::read(args));
}

template <typename Shape>
void value_exists(CDS_Grid& grid, RValue& result, const Args& args) {
    result = grid.FindValue(Shape::read(args), args[Shape::kNext]).has_value();
}

template <typename Shape, int GridPoint::*Coordinate>
void value_position(CDS_Grid& grid, RValue& result, const Args& args) {
    result = grid.FindValue(Shape::read(args), args[Shape::kNext]).value_or(GridPoint{-1, -1}).*Coordinate;
}

template <auto Body>
void add(const std::string& name, int argument_count) {
    Code_Function_Register("ds_grid_" + name, with_structure<CDS_Grid, Body>, argument_count);
}

template <GridOperation Operation>
void add_area_operations(const std::string& verb) {
    add<apply_to_area<Operation, Rectangle>>(verb + "_region", 6);
    add<apply_to_area<Operation, Disk>>(verb + "_disk", 5);
    add<apply_grid<Operation>>(verb + "_grid_region", 8);
}

template <typename Shape>
void add_queries(const std::string& infix) {
    add<aggregate<Shape, &CDS_Grid::GetSum>>("get_" + infix + "sum", Shape::kNext);
    add<aggregate<Shape, &CDS_Grid::GetMean>>("get_" + infix + "mean", Shape::kNext);
    add<aggregate<Shape, &CDS_Grid::GetMax>>("get_" + infix + "max", Shape::kNext);
    add<aggregate<Shape, &CDS_Grid::GetMin>>("get_" + infix + "min", Shape::kNext);
    add<value_exists<Shape>>("value_" + infix + "exists", Shape::kNext + 1);
    add<value_position<Shape, &GridPoint::x>>("value_" + infix + "x", Shape::kNext + 1);
    add<value_position<Shape, &GridPoint::y>>("value_" + infix + "y", Shape::kNext + 1);
}

}  // namespace

SKL_BUILTIN_GROUP(Grids) {
    add<destroy_structure<CDS_Grid>>("destroy", 1);
    add<copy_structure<CDS_Grid>>("copy", 2);
    add<write_structure<CDS_Grid>>("write", 1);
    add<read_structure<CDS_Grid>>("read", 2);
    add<apply_to_cell<GridOperation::Add>>("add", 4);
    add<apply_to_cell<GridOperation::Multiply>>("multiply", 4);
    add_area_operations<GridOperation::Set>("set");
    add_area_operations<GridOperation::Add>("add");
    add_area_operations<GridOperation::Multiply>("multiply");
    add_queries<Rectangle>("");
    add_queries<Disk>("disk_");
}

SKL_BUILTIN(ds_grid_create, 2) { result = DS_Grid_CreateIndex(args.int32(0), args.int32(1)); }
SKL_DS_BUILTIN(ds_grid_resize, 3, CDS_Grid, grid) { grid.Resize(args.int32(1), args.int32(2)); }
SKL_DS_BUILTIN(ds_grid_width, 1, CDS_Grid, grid) { result = grid.width(); }
SKL_DS_BUILTIN(ds_grid_height, 1, CDS_Grid, grid) { result = grid.height(); }
SKL_DS_BUILTIN(ds_grid_clear, 2, CDS_Grid, grid) { grid.Clear(args[1]); }
SKL_DS_BUILTIN(ds_grid_shuffle, 1, CDS_Grid, grid) { grid.Shuffle(); }
SKL_DS_BUILTIN(ds_grid_sort, 3, CDS_Grid, grid) { grid.Sort(args.int32(1), args.boolean(2)); }

SKL_BUILTIN(ds_grid_get, 3) {
    const CDS_Grid* grid = find_grid(args);
    const RValue* cell = grid ? cell_at(*grid, point_of(args), args, DS_IsValidating()) : nullptr;
    if (cell) result = *cell;
}
SKL_BUILTIN(ds_grid_set, 4) {
    CDS_Grid* grid = find_grid(args);
    if (!grid) return;
    const GridPoint at = point_of(args);
    if (cell_at(*grid, at, args, DS_IsValidating())) grid->Set(at.x, at.y, args[3]);
}
SKL_DS_BUILTIN(ds_grid_set_pre, 4, CDS_Grid, grid) {
    apply_to_cell<GridOperation::Set>(grid, result, args);
    result = args[3];
}
SKL_DS_BUILTIN(ds_grid_set_post, 4, CDS_Grid, grid) {
    const GridPoint at = point_of(args);
    result = DS_ValueOf(cell_at(grid, at, args));
    grid.Set(at.x, at.y, args[3]);
}

}  // namespace skl
