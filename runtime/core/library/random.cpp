#include "runtime/core/library/random.h"

#include <algorithm>
#include <cmath>

#include "runtime/core/reports/error.h"
#include "runtime/platform/clock.h"

namespace skl {
namespace {

constexpr uint32_t kIndexMask = 15;
constexpr uint32_t kTemperingMask = 0xDA442D24;

constexpr RandomState seeded(uint32_t seed) {
    RandomState state{.seed = seed};
    for (uint32_t& word : state.words) word = seed = (seed * 214013 + 2531011) >> 16;
    return state;
}

struct Generator {
    RandomState state = seeded(0);
    bool locked = false;
    std::optional<uint32_t> override_seed;
};
constinit Generator g_generator;

uint32_t seed_from_clock() {
    const auto time = static_cast<uint64_t>(Timing_GetMicroseconds() + Timing_BaseCount());
    const auto low = static_cast<uint32_t>(time);
    return (static_cast<uint32_t>(time >> 32) + low) ^ (low >> 16) ^ (low << 16);
}

// From 0 to `largest`. Unsigned, so that the widest ranges cannot overflow.
uint64_t draw_up_to(uint64_t largest) {
    const uint64_t low = Random_Next();
    const uint64_t high = Random_Next();
    const uint64_t bits = (high << 32 | low) & INT64_MAX;
    return bits <= largest ? bits : bits % (largest + 1);
}

}  // namespace

uint32_t Random_Seed(uint32_t seed) {
    g_generator.state = seeded(seed);
    return seed;
}

uint32_t Random_GetSeed() { return g_generator.state.seed; }
RandomState Random_SaveState() { return g_generator.state; }

void Random_RestoreState(const RandomState& state) {
    g_generator.state = state;
    g_generator.state.index &= kIndexMask;  // the state may come from a file
}

void Random_SetSeed(uint32_t seed) {
    if (g_generator.locked) Error_Raise("The random number seed is set to be read-only");
    Random_Seed(seed);
}

uint32_t Random_Randomize() {
    Random_SetSeed(g_generator.override_seed.value_or(seed_from_clock()));
    return Random_GetSeed();
}

void Random_LockSeed(bool locked) { g_generator.locked = locked; }

void Random_OverrideSeed(std::optional<uint32_t> seed) {
    g_generator.override_seed = seed;
    if (seed) Random_Seed(*seed);
}

void Random_Reset() { g_generator = {}; }

uint32_t Random_Next() {
    auto& words = g_generator.state.words;
    uint32_t& index = g_generator.state.index;

    uint32_t a = words[index];
    uint32_t c = words[(index + 13) & kIndexMask];
    const uint32_t b = a ^ c ^ (a << 16) ^ (c << 15);
    c = words[(index + 9) & kIndexMask];
    c ^= c >> 11;
    a = words[index] = b ^ c;
    const uint32_t d = a ^ ((a << 5) & kTemperingMask);
    index = (index + 15) & kIndexMask;
    a = words[index];
    return words[index] = a ^ b ^ d ^ (a << 2) ^ (b << 18) ^ (c << 28);
}

uint32_t Random_Int(int32_t n) {
    const uint32_t output = Random_Next();
    return n == 0 ? 0 : output % static_cast<uint32_t>(std::abs(int64_t{n}));
}

double Random_Real(double x) { return Random_Next() * 0x1p-32 * x; }

double Math_RandomRange(double a, double b) { return Random_Real(1) * std::fabs(b - a) + std::min(a, b); }

double Math_IRandom(int64_t n) {
    const auto bits = static_cast<uint64_t>(n);
    const auto draw = static_cast<int64_t>(draw_up_to(n < 0 ? -bits : bits));
    return static_cast<double>(n < 0 ? -draw : draw);
}

double Math_IRandomRange(int64_t a, int64_t b) {
    const auto low = static_cast<uint64_t>(std::min(a, b));
    const auto high = static_cast<uint64_t>(std::max(a, b));
    return static_cast<double>(static_cast<int64_t>(low + draw_up_to(high - low)));
}

}  // namespace skl
