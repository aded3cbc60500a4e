// The matrix_ and light built-ins. Scripts hold a matrix as an array of 16 reals.
#include <algorithm>

#include "runtime/builtins/graphics/gpu_arguments.h"
#include "runtime/builtins/vector_arguments.h"
#include "runtime/graphics/lights.h"
#include "runtime/graphics/transforms.h"

namespace skl {
namespace {

RValue array_of(std::span<const float> numbers) { return RValue_MakeArray({numbers.begin(), numbers.end()}); }

std::optional<Matrix> matrix_of(const RValue& value, const char* not_an_array, const char* wrong_length) {
    Matrix matrix;
    if (!Builtin_Require(value.is_array(), not_an_array) ||
        !Builtin_Require(value.array()->items.size() == matrix.size(), wrong_length))
        return {};
    const std::vector<RValue> items = value.array()->items;  // converting one may change the array
    std::ranges::copy(Builtin_Floats(items), matrix.begin());
    return matrix;
}

std::optional<MatrixType> type_argument(const Args& args) {
    const MatrixType type{args.int32(0)};
    if (!Builtin_Require(type >= MatrixType::View && type <= MatrixType::World, "Illegal matrix type"))
        return {};
    return type;
}

Vector4 four_floats(const Args& args) {
    return {args.float32(0), args.float32(1), args.float32(2), args.float32(3)};
}

bool has_light_index(const Args& args) {
    return Builtin_Require(args.uint32(0) < kLightCount,
                           "Light index out of range - must be between 0 and 7 (inclusive)");
}

}  // namespace

SKL_BUILTIN(matrix_get, 1) {
    if (const auto type = type_argument(args)) result = array_of(Graphics_GetMatrix(*type));
}

SKL_BUILTIN(matrix_set, 2) {
    const auto type = type_argument(args);
    if (!type) return;
    if (const auto matrix = matrix_of(args[1], "Illegal argument type, expecting matrix", "Illegal matrix"))
        Graphics_SetMatrix(*type, *matrix);
}

SKL_BUILTIN(matrix_build_identity, 0) { result = array_of(kIdentityMatrix); }

SKL_BUILTIN(matrix_build, 9) {
    if (Builtin_Require(args.count() == 9, "Illegal argument count or type"))
        result = array_of(Matrix_Build(Arg_Vector3(args, 0), Arg_Vector3(args, 3), Arg_Vector3(args, 6)));
}

SKL_BUILTIN(matrix_build_lookat, 9) {
    result = array_of(Matrix_BuildLookAt(Arg_Vector3(args, 0), Arg_Vector3(args, 3), Arg_Vector3(args, 6)));
}

SKL_BUILTIN(matrix_build_projection_ortho, 4) {
    result = array_of(std::apply(Matrix_BuildOrtho, four_floats(args)));
}

SKL_BUILTIN(matrix_build_projection_perspective, 4) {
    const auto [width, height, znear, zfar] = four_floats(args);
    if (width == 0 || height == 0)
        return Error_Raise("matrix_build_projection_perspective() - can't have width or height of zero");
    result = array_of(Matrix_BuildPerspective(width, height, znear, zfar));
}

SKL_BUILTIN(matrix_build_projection_perspective_fov, 4) {
    const auto [degrees, aspect, znear, zfar] = four_floats(args);
    if (degrees == 0 || aspect == 0)
        return Error_Raise("matrix_build_projection_perspective_fov() - can't have fov or aspect of zero");
    result = array_of(Matrix_BuildPerspectiveFov(degrees * kRadiansPerDegreeF, aspect, znear, zfar));
}

SKL_BUILTIN(matrix_multiply, 2) {
    if (args.count() != 2) return Error_Raise("Illegal argument count expected 2 got %d", args.count());
    const auto factor = [&](int i) {
        return matrix_of(args[i], "Illegal argument type expected array",
                         "Illegal matrix expected array with 16 elements");
    };
    const auto first = factor(0), second = factor(1);
    if (first && second) result = array_of(Matrix_Multiply(*first, *second));
}

SKL_BUILTIN(matrix_transform_vertex, kAnyCount) {
    if (!args.expect(4, 5)) return;
    const auto matrix = matrix_of(args[0], "Illegal argument type", "Illegal matrix");
    if (!matrix) return;
    const Vector3 point = Arg_Vector3(args, 1);
    const Vector4 moved = Matrix_Transform(*matrix, {point.x, point.y, point.z, args.float32_or(4, 1)});
    result = array_of(std::span(moved).first(args.count() - 1));
}

SKL_LAYER_MODE_BUILTIN(matrix_stack_push, kAnyCount) {
    MatrixStack& stack = Graphics_MatrixStack();
    if (stack.full()) return Error_Raise("matrix_stack_push() - stack is full");
    if (!args.has(0)) return stack.push(stack.top());
    const auto matrix = matrix_of(args[0], "matrix_stack_push() - argument must be matrix",
                                  "matrix_stack_push() - matrix not valid");
    if (matrix) stack.push(Matrix_Multiply(*matrix, stack.top()));
}

SKL_LAYER_MODE_BUILTIN(matrix_stack_set, 1) {
    const auto matrix =
        matrix_of(args.count() == 1 ? args[0] : RValue(), "matrix_stack_set() - expects matrix",
                  "matrix_stack_set() - Illegal matrix");
    if (matrix) Graphics_MatrixStack().top() = *matrix;
}

SKL_LAYER_MODE_BUILTIN(matrix_stack_pop, 0) { Graphics_MatrixStack().pop(); }
SKL_LAYER_MODE_BUILTIN(matrix_stack_clear, 0) { Graphics_MatrixStack().clear(); }
SKL_LAYER_MODE_BUILTIN(matrix_stack_top, 0) { result = array_of(Graphics_MatrixStack().top()); }
SKL_LAYER_MODE_BUILTIN(matrix_stack_is_empty, 0) { result = Graphics_MatrixStack().empty(); }

SKL_LAYER_MODE_BUILTIN(draw_light_define_ambient, 1) { Light_SetAmbient(args.uint32(0)); }
SKL_LAYER_MODE_BUILTIN(draw_light_get_ambient, 0) { result = Light_Table().ambient_or_white(); }
SKL_LAYER_MODE_BUILTIN(draw_set_lighting, 1) { Light_SetLighting(args.boolean(0)); }
SKL_LAYER_MODE_BUILTIN(draw_get_lighting, 0) { result = Light_Table().lighting; }

SKL_LAYER_MODE_BUILTIN(draw_light_define_direction, 5) {
    if (has_light_index(args)) Light_DefineDirection(args.int32(0), Arg_Vector3(args, 1), args.uint32(4));
}

SKL_LAYER_MODE_BUILTIN(draw_light_define_point, 6) {
    if (has_light_index(args))
        Light_DefinePoint(args.int32(0), Arg_Vector3(args, 1), args.float32(4), args.uint32(5));
}

SKL_LAYER_MODE_BUILTIN(draw_light_enable, 2) {
    if (has_light_index(args)) Light_Enable(args.int32(0), args.boolean(1));
}

SKL_LAYER_MODE_BUILTIN(draw_light_get, 1) {
    if (args.count() != 1)
        return Error_Raise("draw_light_get() - wrong number of arguments - should take light index");
    if (args.uint32(0) >= kLightCount) return Error_Raise("draw_light_get() - light index out of range");
    const Light& light = Light_Table().lights[args.uint32(0)];
    const Vector4& place = light.type == LightType::Point ? light.position_range : light.towards_light;
    result = RValue_MakeArray(
        {light.enabled, static_cast<int>(light.type), place[0], place[1], place[2], place[3], light.colour});
}

}  // namespace skl
