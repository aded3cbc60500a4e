// Finds points that lie near each other. The endless grid of square cells is folded into a table of buckets,
// so its cost depends on the number of points and not on how far they have strayed.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "runtime/base/vector.h"

namespace skl {

struct ParticlePair {
    int a, b;
    float weight;  // 1 - distance / cell size
    Point normal;  // from a towards b
};

class ParticleGrid {
public:
    void build(std::span<const Point> points, float cell_size);

    // Replaces the pairs with all that are less than a cell apart, each once.
    void find_pairs(std::vector<ParticlePair>& pairs) const;

    // Replaces the indices with those of the points in the box.
    void find_in_box(Point low, Point high, std::vector<int>& indices) const;

private:
    struct Entry {
        Point position;
        int index;
        uint32_t bucket;
    };

    int64_t cell_of(float coordinate) const;
    uint32_t bucket_of(int64_t column, int64_t row) const;
    // Calls visit(const Entry&) for the entries of a run of buckets from position `from` on, until it says
    // no.
    template <typename Visit>
    void scan(uint32_t bucket, uint32_t count, uint32_t from, Visit visit) const;

    float cells_per_metre_ = 1;
    uint32_t bucket_count_ = 0;   // a power of two
    uint32_t row_step_ = 0;       // from a cell's bucket to that of the cell below
    Point low_, high_;            // around all points
    std::vector<Entry> entries_;  // by bucket
    std::vector<Entry> unsorted_;
    std::vector<uint32_t> starts_;  // of each bucket in entries_, and then the end
};

}  // namespace skl
