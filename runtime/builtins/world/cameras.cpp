// Cameras. These built-ins answer -1 unless they have something better to say, and pass over a camera that
// does not exist.
#include "runtime/core/calls/builtin.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/convert.h"
#include "runtime/world/cameras/camera.h"

namespace skl {
namespace {

CCamera* camera_argument(RValue& result, const Args& args, int count) {
    result = -1;
    return args.expect(count) ? Camera_Get(args.int32(0)) : nullptr;
}

template <auto Field>
void get_field(SKL_NATIVE_PARAMETERS) {
    if (const CCamera* camera = camera_argument(result, args, 1)) result = camera->*Field;
}

template <auto X, auto Y>
void set_pair(SKL_NATIVE_PARAMETERS) {
    CCamera* camera = camera_argument(result, args, 3);
    if (!camera) return;
    camera->*X = args.float32(1);
    camera->*Y = args.float32(2);
}

template <void (*Set)(CCamera&, const RValue&)>
void set_script(SKL_NATIVE_PARAMETERS) {
    if (CCamera* camera = camera_argument(result, args, 2)) Set(*camera, args[1]);
}

template <bool (*Set)(CCamera&, const Matrix&)>
void set_matrix(SKL_NATIVE_PARAMETERS) {
    CCamera* camera = camera_argument(result, args, 2);
    if (!camera) return;
    Matrix matrix;
    const RefDynamicArrayOfRValue* array = args[1].array();
    if (!array) return Error_Raise("%s() - array invalid (has it been created properly?)", args.function());
    const std::vector<RValue> items = array->items;  // converting one may change the array
    if (items.size() != matrix.size())
        return Error_Raise("%s() - must be 16 entries in array", args.function());
    for (size_t i = 0; i < matrix.size(); ++i) matrix[i] = static_cast<float>(RValue_ToReal(items[i]));
    // A rebuild that is still due would overwrite the new matrix.
    Camera_RebuildIfDirty(*camera);
    Set(*camera, matrix);
}

Matrix view_matrix(const CCamera& camera) { return camera.view; }

template <Matrix (*Get)(const CCamera&)>
void get_matrix(SKL_NATIVE_PARAMETERS) {
    CCamera* camera = camera_argument(result, args, 1);
    if (!camera) return;
    Camera_RebuildIfDirty(*camera);
    const Matrix matrix = Get(*camera);
    result = RValue_MakeArray(std::vector<RValue>(matrix.begin(), matrix.end()));
}

int id_of(const CCamera* camera) { return camera ? camera->id : -1; }

}  // namespace

SKL_BUILTIN_GROUP(Camera) {
    Code_Function_Register("camera_get_view_x", get_field<&CCamera::x>, 1);
    Code_Function_Register("camera_get_view_y", get_field<&CCamera::y>, 1);
    Code_Function_Register("camera_get_view_width", get_field<&CCamera::width>, 1);
    Code_Function_Register("camera_get_view_height", get_field<&CCamera::height>, 1);
    Code_Function_Register("camera_get_view_speed_x", get_field<&CCamera::speed_x>, 1);
    Code_Function_Register("camera_get_view_speed_y", get_field<&CCamera::speed_y>, 1);
    Code_Function_Register("camera_get_view_border_x", get_field<&CCamera::border_x>, 1);
    Code_Function_Register("camera_get_view_border_y", get_field<&CCamera::border_y>, 1);
    Code_Function_Register("camera_get_view_angle", get_field<&CCamera::angle>, 1);
    Code_Function_Register("camera_get_begin_script", get_field<&CCamera::begin_script>, 1);
    Code_Function_Register("camera_get_end_script", get_field<&CCamera::end_script>, 1);
    Code_Function_Register("camera_get_update_script", get_field<&CCamera::update_script>, 1);
    Code_Function_Register("camera_get_view_mat", get_matrix<view_matrix>, 1);
    Code_Function_Register("camera_get_proj_mat", get_matrix<Camera_DeviceProjection>, 1);
    Code_Function_Register("camera_set_view_speed", set_pair<&CCamera::speed_x, &CCamera::speed_y>, 3);
    Code_Function_Register("camera_set_view_border", set_pair<&CCamera::border_x, &CCamera::border_y>, 3);
    Code_Function_Register("camera_set_begin_script", set_script<Camera_SetBeginScript>, 2);
    Code_Function_Register("camera_set_end_script", set_script<Camera_SetEndScript>, 2);
    Code_Function_Register("camera_set_update_script", set_script<Camera_SetUpdateScript>, 2);
    Code_Function_Register("camera_set_view_mat", set_matrix<Camera_SetViewMat>, 2);
    Code_Function_Register("camera_set_proj_mat", set_matrix<Camera_SetProjMat>, 2);
}

SKL_BUILTIN(camera_create, 0) {
    result = -1;
    if (args.count() != 0) return Error_Raise("camera_create() - doesn't take any arguments");
    result = Camera_Create().id;
}

SKL_BUILTIN(camera_create_view, 4) {
    result = -1;
    if (args.count() < 4) return Error_Raise("camera_create_view() - must have at least 4 arguments");
    const ViewArea area{args.float32(0), args.float32(1), args.float32(2), args.float32(3),
                        args.float32_or(4, 0)};
    const FollowRule follow{args.float32_or(6, -1), args.float32_or(7, -1), args.float32_or(8, 0),
                            args.float32_or(9, 0), args.int32_or(5, -1)};
    result = Camera_CreateView(area, follow).id;
}

SKL_BUILTIN(camera_destroy, 1) { Camera_Destroy(id_of(camera_argument(result, args, 1))); }

SKL_BUILTIN(camera_apply, 1) {
    if (CCamera* camera = camera_argument(result, args, 1)) Camera_Apply(*camera);
}

SKL_BUILTIN(camera_copy_transforms, 2) {
    CCamera* destination = camera_argument(result, args, 2);
    if (!destination) return Error_Raise("camera_copy_transforms() - camera to copy to doesn't exist");
    const CCamera* source = Camera_Get(args.int32(1));
    if (!source) return Error_Raise("camera_copy_transforms() - camera to copy from doesn't exist");
    if (source == destination) {
        return Error_Raise("camera_copy_transforms() - source and destination cameras are the same");
    }
    Camera_CopyTransforms(*destination, *source);
}

SKL_BUILTIN(camera_get_active, 0) { result = id_of(Camera_Manager().active); }
SKL_BUILTIN(camera_get_default, 0) { result = id_of(Camera_Get(Camera_Manager().default_id)); }

SKL_BUILTIN(camera_set_default, 1) {
    if (const CCamera* camera = Camera_Get(args.int32(0))) Camera_Manager().default_id = camera->id;
}

SKL_BUILTIN(camera_set_view_pos, 3) {
    if (CCamera* camera = camera_argument(result, args, 3))
        camera->SetViewPos(args.float32(1), args.float32(2));
}

SKL_BUILTIN(camera_set_view_size, 3) {
    if (CCamera* camera = camera_argument(result, args, 3))
        camera->SetViewSize(args.float32(1), args.float32(2));
}

SKL_BUILTIN(camera_set_view_angle, 2) {
    if (CCamera* camera = camera_argument(result, args, 2)) camera->SetViewAngle(args.float32(1));
}

SKL_BUILTIN(camera_set_view_target, 2) {
    if (CCamera* camera = camera_argument(result, args, 2)) camera->target = args.int32(1);
}

SKL_BUILTIN(camera_get_view_target, 1) {
    const CCamera* camera = camera_argument(result, args, 1);
    if (camera) result = camera->target < 0 ? RValue(camera->target) : RValue::ref(camera->target);
}

}  // namespace skl
