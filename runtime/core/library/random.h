// The one random generator of the process, WELL512a, and the draws made from it. Main thread only.
//
// Recordings and rollback replay a game by restoring its state, so how many outputs each draw takes is fixed.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <utility>

namespace skl {

struct RandomState {
    std::array<uint32_t, 16> words{};
    uint32_t index = 0;
    uint32_t seed = 0;

    bool operator==(const RandomState&) const = default;
};

// Gives the seed.
uint32_t Random_Seed(uint32_t seed);
uint32_t Random_GetSeed();
RandomState Random_SaveState();
void Random_RestoreState(const RandomState& state);

// Seeding as scripts do it: both raise while the seed is locked. Randomize gives the seed it chose.
void Random_SetSeed(uint32_t seed);
uint32_t Random_Randomize();
void Random_LockSeed(bool locked);

// Makes a run repeatable: seeds now, and Random_Randomize takes this seed in place of the clock's.
void Random_OverrideSeed(std::optional<uint32_t> seed);

// As at the start of the process. For tests: neither a restart nor a loaded game resets the generator.
void Random_Reset();

// One output each.
uint32_t Random_Next();
uint32_t Random_Int(int32_t n);  // below |n|; 0 for 0
double Random_Real(double x);    // from 0 up to, but without, x
inline double Math_Random(double x) { return Random_Real(x); }
double Math_RandomRange(double a, double b);

// Two outputs each. Both ends are included.
double Math_IRandom(int64_t n);
double Math_IRandomRange(int64_t a, int64_t b);

// Sixteen outputs for each item.
template <typename T>
void Random_Shuffle(std::span<T> items) {
    constexpr size_t kSwapsPerItem = 8;
    const auto count = static_cast<int32_t>(items.size());
    for (size_t i = 0; i < kSwapsPerItem * items.size(); ++i) {
        const uint32_t first = Random_Int(count);
        const uint32_t second = Random_Int(count);
        if (first != second) std::swap(items[first], items[second]);
    }
}

}  // namespace skl
