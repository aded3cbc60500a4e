// Replaces the global allocator of this test program in order to count.
#include <cstdlib>

#include "runtime/script/script.h"
#include "runtime/world/instances/instance.h"
#include "tests/support/core_test.h"

namespace {
thread_local size_t g_allocations = 0;
}

[[gnu::noinline]] void* operator new(size_t size) {
    ++g_allocations;
    return std::malloc(size);
}
void* operator new(size_t size, const std::nothrow_t&) noexcept { return operator new(size); }
[[gnu::noinline]] void operator delete(void* block) noexcept { std::free(block); }
[[gnu::noinline]] void operator delete(void* block, size_t) noexcept { std::free(block); }

namespace game {
namespace {

using Allocation = skl::test::CoreTest;

TEST_F(Allocation, ReadingAndWritingNumbersAllocatesNothing) {
    static const Var counter{"counter"};
    skl::CInstance* instance = skl::GC_New<skl::CInstance>(0.f, 0.f, 100001, -1, false);
    const Self self(instance, instance);
    const size_t at_start = g_allocations;
    self[counter] = 0;
    self[x] = 0;
    const size_t prepared = g_allocations;
    ASSERT_GT(prepared, at_start);

    for (int i = 0; i < 100; ++i) {
        self[counter] += 1;
        if (self[counter] > 50) self[x] = self[x] + self[counter];
    }
    EXPECT_EQ(g_allocations, prepared);
}

}  // namespace
}  // namespace game
