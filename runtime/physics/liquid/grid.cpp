#include "runtime/physics/liquid/grid.h"

#include <algorithm>
#include <numeric>

#include "runtime/base/numeric.h"

namespace skl {
namespace {

constexpr uint32_t kLeastBuckets = 64;
// Steps of the golden section spread the rows most evenly over the table.
constexpr double kGoldenSection = 0.381966;
// Far more than a liquid has, but particles made on one spot would otherwise all pair with each other.
constexpr int kMostPairsOfOne = 24;

ParticlePair pair_of(int a, int b, Point cells_apart) {
    const float distance = std::sqrt(Point_Dot(cells_apart, cells_apart));
    if (distance > 1e-6f) return {a, b, 1 - distance, cells_apart * (1 / distance)};
    // Any direction parts particles that coincide, as long as it is not the same for all.
    const float angle = static_cast<float>(a + 2 * b);
    return {a, b, 1, {std::cos(angle), std::sin(angle)}};
}

}  // namespace

int64_t ParticleGrid::cell_of(float coordinate) const {
    return to_int<int64_t>(std::floor(coordinate * cells_per_metre_));
}

uint32_t ParticleGrid::bucket_of(int64_t column, int64_t row) const {
    return (static_cast<uint32_t>(row) * row_step_ + static_cast<uint32_t>(column)) & (bucket_count_ - 1);
}

void ParticleGrid::build(std::span<const Point> points, float cell_size) {
    cells_per_metre_ = 1 / cell_size;
    bucket_count_ = std::max(Support_NextPowerOfTwo(4 * points.size()), kLeastBuckets);
    row_step_ = static_cast<uint32_t>(bucket_count_ * kGoldenSection) | 1;
    low_ = {INFINITY, INFINITY};
    high_ = {-INFINITY, -INFINITY};

    // A counting sort.
    starts_.assign(bucket_count_ + 1, 0);
    unsorted_.resize(points.size());
    for (int index = 0; index < std::ssize(points); ++index) {
        const Point point = points[index];
        low_ = {std::min(low_.x, point.x), std::min(low_.y, point.y)};
        high_ = {std::max(high_.x, point.x), std::max(high_.y, point.y)};
        unsorted_[index] = {point, index, bucket_of(cell_of(point.x), cell_of(point.y))};
        ++starts_[unsorted_[index].bucket];
    }
    std::partial_sum(starts_.begin(), starts_.end(), starts_.begin());
    entries_.resize(points.size());
    for (const Entry& entry : unsorted_) entries_[--starts_[entry.bucket]] = entry;
}

template <typename Visit>
void ParticleGrid::scan(uint32_t bucket, uint32_t count, uint32_t from, Visit visit) const {
    const uint32_t end = bucket + count;
    for (uint32_t at = from, last = starts_[std::min(end, bucket_count_)]; at < last; ++at) {
        if (!visit(entries_[at])) return;
    }
    if (end > bucket_count_) scan(0, end - bucket_count_, 0, visit);
}

// Each point looks ahead only: at the rest of its cell, the next cell, and the three cells below.
void ParticleGrid::find_pairs(std::vector<ParticlePair>& pairs) const {
    pairs.clear();
    for (uint32_t at = 0; at < entries_.size(); ++at) {
        const Entry& own = entries_[at];
        int room = kMostPairsOfOne;
        const auto try_pair = [&](const Entry& other) {
            const Point apart = (other.position - own.position) * cells_per_metre_;
            if (!(Point_Dot(apart, apart) < 1)) return true;
            pairs.push_back(pair_of(own.index, other.index, apart));
            return --room > 0;
        };
        const uint32_t below = (own.bucket + row_step_ - 1) & (bucket_count_ - 1);
        scan(own.bucket, 2, at + 1, try_pair);
        scan(below, 3, starts_[below], try_pair);
    }
}

void ParticleGrid::find_in_box(Point low, Point high, std::vector<int>& indices) const {
    indices.clear();
    low = {std::max(low.x, low_.x), std::max(low.y, low_.y)};
    high = {std::min(high.x, high_.x), std::min(high.y, high_.y)};
    if (!(low.x <= high.x && low.y <= high.y)) return;
    const auto take = [&](const Entry& entry) {
        const auto [x, y] = entry.position;
        if (x >= low.x && x <= high.x && y >= low.y && y <= high.y) indices.push_back(entry.index);
    };

    const int64_t left = cell_of(low.x), columns = cell_of(high.x) - left + 1;
    const int64_t top = cell_of(low.y), bottom = cell_of(high.y);
    if (static_cast<double>(columns) * static_cast<double>(bottom - top + 1) > std::ssize(entries_)) {
        std::ranges::for_each(entries_, take);
        return;
    }
    for (int64_t row = top; row <= bottom; ++row) {
        const uint32_t bucket = bucket_of(left, row);
        scan(bucket, static_cast<uint32_t>(columns), starts_[bucket], [&](const Entry& entry) {
            if (cell_of(entry.position.y) == row) take(entry);  // other rows share these buckets
            return true;
        });
    }
}

}  // namespace skl
