// Making, editing and reading paths. For an index that names no path, edits do nothing and readers give 0.
#include "runtime/builtins/builtins.h"
#include "runtime/world/motion/path.h"

namespace skl {
namespace {

CPath* path_of(const Args& args) { return Path_Get(args.int32(0)); }

template <auto Reader>
void read(SKL_NATIVE_PARAMETERS) {
    const CPath* path = path_of(args);
    result = path ? RValue((path->*Reader)()) : 0;
}

template <float PathPoint::*Field>
void read_point(SKL_NATIVE_PARAMETERS) {
    const CPath* path = path_of(args);
    result = path ? path->GetPoint(args.int32(1)).*Field : 0;
}

template <float PathPoint::*Field>
void read_position(SKL_NATIVE_PARAMETERS) {
    const CPath* path = path_of(args);
    result = path ? path->GetPosition(args.float32(1)).*Field : 0;
}

template <void (CPath::*Edit)()>
void edit(SKL_NATIVE_PARAMETERS) {
    if (CPath* path = path_of(args)) (path->*Edit)();
}

template <void (CPath::*Edit)(int)>
void edit_with_int(SKL_NATIVE_PARAMETERS) {
    if (CPath* path = path_of(args)) (path->*Edit)(args.int32(1));
}

template <void (CPath::*Edit)(float, float)>
void edit_with_pair(SKL_NATIVE_PARAMETERS) {
    if (CPath* path = path_of(args)) (path->*Edit)(args.float32(1), args.float32(2));
}

template <void (CPath::*Edit)(int, float, float, float)>
void edit_point(SKL_NATIVE_PARAMETERS) {
    if (CPath* path = path_of(args))
        (path->*Edit)(args.int32(1), args.float32(2), args.float32(3), args.float32(4));
}

}  // namespace

SKL_BUILTIN_GROUP(Path) {
    Code_Function_Register("path_get_kind", read<&CPath::GetKind>, 1);
    Code_Function_Register("path_get_closed", read<&CPath::IsClosed>, 1);
    Code_Function_Register("path_get_precision", read<&CPath::GetPrecision>, 1);
    Code_Function_Register("path_get_number", read<&CPath::GetPointCount>, 1);
    Code_Function_Register("path_get_length", read<&CPath::GetLength>, 1);
    Code_Function_Register("path_get_point_x", read_point<&PathPoint::x>, 2);
    Code_Function_Register("path_get_point_y", read_point<&PathPoint::y>, 2);
    Code_Function_Register("path_get_point_speed", read_point<&PathPoint::speed>, 2);
    Code_Function_Register("path_get_x", read_position<&PathPoint::x>, 2);
    Code_Function_Register("path_get_y", read_position<&PathPoint::y>, 2);
    Code_Function_Register("path_get_speed", read_position<&PathPoint::speed>, 2);

    Code_Function_Register("path_clear_points", edit<&CPath::Clear>, 1);
    Code_Function_Register("path_flip", edit<&CPath::Flip>, 1);
    Code_Function_Register("path_mirror", edit<&CPath::Mirror>, 1);
    Code_Function_Register("path_reverse", edit<&CPath::Reverse>, 1);
    Code_Function_Register("path_set_kind", edit_with_int<&CPath::SetKind>, 2);
    Code_Function_Register("path_set_precision", edit_with_int<&CPath::SetPrecision>, 2);
    Code_Function_Register("path_delete_point", edit_with_int<&CPath::DeletePoint>, 2);
    Code_Function_Register("path_shift", edit_with_pair<&CPath::Shift>, 3);
    Code_Function_Register("path_rescale", edit_with_pair<&CPath::Scale>, 3);
    Code_Function_Register("path_insert_point", edit_point<&CPath::InsertPoint>, 5);
    Code_Function_Register("path_change_point", edit_point<&CPath::ChangePoint>, 5);
}

SKL_BUILTIN(path_add, 0) { result = Path_Add(); }
SKL_BUILTIN(path_duplicate, 1) { result = Path_Duplicate(args.int32(0)); }
SKL_BUILTIN(path_assign, 2) { Path_Assign(args.int32(0), args.int32(1)); }
SKL_BUILTIN(path_delete, 1) { Path_Delete(args.int32(0)); }
SKL_BUILTIN(path_exists, 1) { result = Path_Exists(args.int32(0)); }
SKL_BUILTIN(path_get_name, 1) { result = Path_GetName(args.int32(0)); }

SKL_BUILTIN(path_add_point, 4) {
    if (CPath* path = path_of(args)) path->AddPoint(args.float32(1), args.float32(2), args.float32(3));
}

SKL_BUILTIN(path_append, 2) {
    if (CPath* path = path_of(args)) path->Append(Path_Get(args.int32(1)));
}

SKL_BUILTIN(path_set_closed, 2) {
    if (CPath* path = path_of(args)) path->SetClosed(args.boolean(1));
}

SKL_BUILTIN(path_rotate, 2) {
    if (CPath* path = path_of(args)) path->Rotate(args.float32(1));
}

}  // namespace skl
