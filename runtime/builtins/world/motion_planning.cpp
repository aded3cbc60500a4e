// Motion planning: grids, and linear and potential steps.
#include "runtime/builtins/builtins.h"
#include "runtime/world/motion/motion_grid.h"
#include "runtime/world/motion/motion_steps.h"

namespace skl {
namespace {

// What the last argument of a step names.
enum class Obstacles { CheckAll, Object };

CGrid* grid_of(const Args& args) { return MotionGrid_Get(args.int32(0)); }

CPath* require_path(int index) {
    CPath* path = Path_Get(index);
    if (!path) Error_Raise("Trying to assign to a non-existing path.");
    return path;
}

template <int Value>
void set_cell(SKL_NATIVE_PARAMETERS) {
    if (CGrid* grid = grid_of(args)) grid->SetCell(args.int32(1), args.int32(2), Value);
}

template <int Value>
void set_rectangle(SKL_NATIVE_PARAMETERS) {
    if (CGrid* grid = grid_of(args))
        grid->SetRectangle(args.int32(1), args.int32(2), args.int32(3), args.int32(4), Value);
}

MotionGoal read_goal(const Args& args, int first, int last, Obstacles kind, ZVObjectBase* self,
                     ZVObjectBase* other) {
    MotionGoal goal{args.float32(first), args.float32(first + 1), args.float32(first + 2)};
    if (kind == Obstacles::Object)
        goal.obstacles = Instance_ResolveTarget(args.int32(last), self, other);
    else
        goal.check_all = args.boolean(last);
    return goal;
}

template <bool (*Step)(CInstance&, const MotionGoal&), Obstacles Kind>
void step(SKL_NATIVE_PARAMETERS) {
    if (CInstance* instance = Instance_RequireSelf(self))
        result = Step(*instance, read_goal(args, 0, 3, Kind, self, other));
}

template <Obstacles Kind>
void linear_path(SKL_NATIVE_PARAMETERS) {
    CPath* path = require_path(args.int32(0));
    if (CInstance* instance = path ? Instance_RequireSelf(self) : nullptr)
        result = Motion_LinearPath(*instance, *path, read_goal(args, 1, 4, Kind, self, other));
}

template <Obstacles Kind>
void potential_path(SKL_NATIVE_PARAMETERS) {
    CPath* path = require_path(args.int32(0));
    if (CInstance* instance = path ? Instance_RequireSelf(self) : nullptr)
        result =
            Motion_PotentialPath(*instance, *path, read_goal(args, 1, 5, Kind, self, other), args.float32(4));
}

}  // namespace

SKL_BUILTIN_GROUP(MotionPlanning) {
    Code_Function_Register("mp_grid_add_cell", set_cell<CGrid::kBlocked>, 3);
    Code_Function_Register("mp_grid_clear_cell", set_cell<CGrid::kFree>, 3);
    Code_Function_Register("mp_grid_add_rectangle", set_rectangle<CGrid::kBlocked>, 5);
    Code_Function_Register("mp_grid_clear_rectangle", set_rectangle<CGrid::kFree>, 5);
    Code_Function_Register("mp_linear_step", step<Motion_LinearStep, Obstacles::CheckAll>, 4);
    Code_Function_Register("mp_linear_step_object", step<Motion_LinearStep, Obstacles::Object>, 4);
    Code_Function_Register("mp_potential_step", step<Motion_PotentialStep, Obstacles::CheckAll>, 4);
    Code_Function_Register("mp_potential_step_object", step<Motion_PotentialStep, Obstacles::Object>, 4);
    Code_Function_Register("mp_linear_path", linear_path<Obstacles::CheckAll>, 5);
    Code_Function_Register("mp_linear_path_object", linear_path<Obstacles::Object>, 5);
    Code_Function_Register("mp_potential_path", potential_path<Obstacles::CheckAll>, 6);
    Code_Function_Register("mp_potential_path_object", potential_path<Obstacles::Object>, 6);
}

SKL_BUILTIN(mp_potential_settings, 4) {
    Motion_PotentialSettings(args.float32(0), args.float32(1), args.float32(2), args.boolean(3));
}

SKL_BUILTIN(mp_grid_create, 6) {
    result = MotionGrid_Create(
        {args.int32(0), args.int32(1), args.int32(2), args.int32(3), args.int32(4), args.int32(5)});
}

SKL_BUILTIN(mp_grid_destroy, 1) { MotionGrid_Destroy(args.int32(0)); }
SKL_BUILTIN(mp_grid_to_ds_grid, 1) { MotionGrid_ToDsGrid(args.int32(0), args.int32(1)); }

SKL_BUILTIN(mp_grid_clear_all, 1) {
    if (CGrid* grid = grid_of(args)) grid->ClearAll();
}

SKL_BUILTIN(mp_grid_draw, 1) {
    if (const CGrid* grid = grid_of(args)) grid->Draw();
}

SKL_BUILTIN(mp_grid_get_cell, 3) {
    const CGrid* grid = grid_of(args);
    result = grid ? grid->GetCell(args.int32(1), args.int32(2)) : CGrid::kBlocked;
}

SKL_BUILTIN(mp_grid_add_instances, 3) {
    CGrid* grid = grid_of(args);
    if (!grid) return;
    InstanceIterator instances(Instance_ResolveTarget(args.int32(1), self, other));
    while (CInstance* instance = instances.NextAlive()) grid->AddInstance(*instance, args.boolean(2));
}

SKL_BUILTIN(mp_grid_path, 7) {
    CPath* path = require_path(args.int32(1));
    if (!path) return;
    const CGrid* grid = grid_of(args);
    result = grid && grid->FindPath(*path, args.int32(2), args.int32(3), args.int32(4), args.int32(5),
                                    args.boolean(6));
}

}  // namespace skl
