// The built-ins for numbers, geometry and chance.
#include "runtime/core/library/maths.h"

#include <array>

#include "runtime/base/merge_sort.h"
#include "runtime/builtins/builtins.h"
#include "runtime/core/library/random.h"
#include "runtime/core/values/operators.h"

namespace skl {
namespace {

template <typename Number, size_t kSize>
using Vector = std::array<Number, kSize>;

// The first or the second of the two vectors that the arguments list.
template <typename Number, size_t kSize>
Vector<Number, kSize> read_vector(const Args& args, int which) {
    Vector<Number, kSize> vector;
    for (size_t i = 0; i < kSize; ++i)
        vector[i] = static_cast<Number>(args.real(static_cast<int>(which * kSize + i)));
    return vector;
}

template <typename Number, size_t kSize>
Number dot(const Vector<Number, kSize>& a, const Vector<Number, kSize>& b) {
    Number sum = a[0] * b[0];
    for (size_t i = 1; i < kSize; ++i) sum += a[i] * b[i];
    return sum;
}

template <size_t kSize>
double dot_product(const Args& args) {
    return dot(read_vector<double, kSize>(args, 0), read_vector<double, kSize>(args, 1));
}

template <size_t kSize>
float normalised_dot_product(const Args& args) {
    const auto a = read_vector<float, kSize>(args, 0);
    const auto b = read_vector<float, kSize>(args, 1);
    return dot(a, b) / (std::sqrt(dot(b, b)) * std::sqrt(dot(a, a)));
}

}  // namespace

SKL_BUILTIN(abs, 1) { result = Math_Abs(args.real(0)); }
SKL_BUILTIN(sign, 1) { result = Math_Sign(args.real(0)); }
SKL_BUILTIN(round, 1) { result = Math_Round(args.real(0)); }
SKL_BUILTIN(floor, 1) { result = std::floor(args.real(0)); }
SKL_BUILTIN(ceil, 1) { result = std::ceil(args.real(0)); }
SKL_BUILTIN(frac, 1) { result = Math_Frac(args.real(0)); }
SKL_BUILTIN(sqr, 1) { result = args.real(0) * args.real(0); }
SKL_BUILTIN(sqrt, 1) { result = Math_Sqrt(args.real(0)); }
SKL_BUILTIN(power, 2) { result = std::pow(args.real(0), args.real(1)); }
SKL_BUILTIN(exp, 1) { result = std::exp(args.real(0)); }
SKL_BUILTIN(ln, 1) { result = std::log(args.real(0)); }
SKL_BUILTIN(log2, 1) { result = std::log(args.real(0)) / std::numbers::ln2; }
SKL_BUILTIN(log10, 1) { result = std::log10(args.real(0)); }
SKL_BUILTIN(logn, 2) { result = std::log(args.real(1)) / std::log(args.real(0)); }

SKL_BUILTIN(sin, 1) { result = std::sin(args.real(0)); }
SKL_BUILTIN(cos, 1) { result = std::cos(args.real(0)); }
SKL_BUILTIN(tan, 1) { result = std::tan(args.real(0)); }
SKL_BUILTIN(arcsin, 1) { result = Math_ArcSin(args.float32(0)); }
SKL_BUILTIN(arccos, 1) { result = Math_ArcCos(args.real(0)); }
SKL_BUILTIN(arctan, 1) { result = std::atan(args.real(0)); }
SKL_BUILTIN(arctan2, 2) { result = std::atan2(args.real(0), args.real(1)); }
SKL_BUILTIN(dsin, 1) { result = Math_DSin(args.real(0)); }
SKL_BUILTIN(dcos, 1) { result = Math_DCos(args.real(0)); }
SKL_BUILTIN(dtan, 1) { result = Math_DTan(args.real(0)); }
SKL_BUILTIN(darcsin, 1) { result = Math_RadToDeg(Math_ArcSin(args.real(0))); }
SKL_BUILTIN(darccos, 1) { result = Math_RadToDeg(Math_ArcCos(args.real(0))); }
SKL_BUILTIN(darctan, 1) { result = Math_RadToDeg(std::atan(args.real(0))); }
SKL_BUILTIN(darctan2, 2) { result = Math_RadToDeg(std::atan2(args.real(0), args.real(1))); }
SKL_BUILTIN(degtorad, 1) { result = Math_DegToRad(args.real(0)); }
SKL_BUILTIN(radtodeg, 1) { result = Math_RadToDeg(args.real(0)); }

SKL_BUILTIN(min, kAnyCount) { result = Math_Min(args.all()); }
SKL_BUILTIN(max, kAnyCount) { result = Math_Max(args.all()); }
SKL_BUILTIN(clamp, 3) { result = Math_Clamp(args.real(0), args.real(1), args.real(2)); }
SKL_BUILTIN(lerp, 3) { result = Math_Lerp(args.real(0), args.real(1), args.real(2)); }

SKL_BUILTIN(mean, kAnyCount) {
    double sum = 0;
    for (int i = 0; i < args.count(); ++i) sum += args.real(i);
    result = sum / std::max(args.count(), 1);
}

// Of an even count, the upper of the two middle values.
SKL_BUILTIN(median, kAnyCount) {
    std::vector<double> numbers;
    for (int i = 0; i < args.count(); ++i) numbers.push_back(args.real(i));
    merge_sort(numbers, [](double a, double b) { return !(a <= b); });
    result = numbers.empty() ? 0 : numbers[numbers.size() / 2];
}

SKL_BUILTIN(point_distance, 4) {
    result = Math_PointDistance(args.float32(0), args.float32(1), args.float32(2), args.float32(3));
}

SKL_BUILTIN(point_distance_3d, 6) {
    Vector<float, 3> way;
    for (int axis = 0; axis < 3; ++axis) way[axis] = args.float32(3 + axis) - args.float32(axis);
    result = std::sqrt(dot(way, way));
}

SKL_BUILTIN(point_direction, 4) {
    result = Math_PointDirection(args.float32(0), args.float32(1), args.float32(2), args.float32(3));
}

SKL_BUILTIN(lengthdir_x, 2) { result = Math_LengthdirX(args.float32(0), args.float32(1)); }
SKL_BUILTIN(lengthdir_y, 2) { result = Math_LengthdirY(args.float32(0), args.float32(1)); }
SKL_BUILTIN(angle_difference, 2) { result = Math_AngleDifference(args.float32(0), args.float32(1)); }
SKL_BUILTIN(dot_product, 4) { result = dot_product<2>(args); }
SKL_BUILTIN(dot_product_3d, 6) { result = dot_product<3>(args); }
SKL_BUILTIN(dot_product_normalised, 4) { result = normalised_dot_product<2>(args); }
SKL_BUILTIN(dot_product_3d_normalised, 6) { result = normalised_dot_product<3>(args); }
SKL_BUILTIN_ALIAS(dot_product_normalized, dot_product_normalised, 4);
SKL_BUILTIN_ALIAS(dot_product_3d_normalized, dot_product_3d_normalised, 6);

SKL_BUILTIN(random, 1) { result = Math_Random(args.real(0)); }
SKL_BUILTIN(random_range, 2) { result = Math_RandomRange(args.real(0), args.real(1)); }
SKL_BUILTIN(irandom, 1) { result = Math_IRandom(args.int64(0)); }
SKL_BUILTIN(irandom_range, 2) { result = Math_IRandomRange(args.int64(0), args.int64(1)); }
SKL_BUILTIN(choose, kAnyCount) { result = Math_Choose(args.all()); }
SKL_BUILTIN(random_get_seed, 0) { result = Random_GetSeed(); }
SKL_BUILTIN(randomize, 0) { result = Random_Randomize(); }
SKL_BUILTIN_ALIAS(randomise, randomize, 0);

SKL_BUILTIN(random_set_seed, 1) {
    Random_SetSeed(args.uint32(0));
    result = 0;
}

SKL_BUILTIN(math_set_epsilon, 1) { Math_SetEpsilon(args.real(0)); }
SKL_BUILTIN(math_get_epsilon, 0) { result = g_MathEpsilon; }

SKL_BUILTIN(real, 1) { result = RValue_ToReal(args[0]); }
SKL_BUILTIN(bool, 1) { result = RValue::boolean(RValue_ToBool(args[0])); }
SKL_BUILTIN(int64, 1) { result = RValue::int64(RValue_ToInt64(args[0])); }
SKL_BUILTIN(ptr, 1) { result = RValue::pointer(RValue_ToPtr(args[0])); }

}  // namespace skl
