// This test program has little memory, so that a hostile size costs neither time nor gigabytes.
#include <cstdlib>
#include <new>

namespace {
constexpr size_t kLargestBlock = 32 << 20;
}

[[gnu::noinline]] void* operator new(size_t size, const std::nothrow_t&) noexcept {
    return size > kLargestBlock ? nullptr : std::malloc(size);
}
[[gnu::noinline]] void* operator new(size_t size) {
    if (void* block = operator new(size, std::nothrow)) return block;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* block) noexcept { std::free(block); }
[[gnu::noinline]] void operator delete(void* block, size_t) noexcept { std::free(block); }
