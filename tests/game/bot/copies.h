// Copies of the running game, in which something is tried that must leave no trace.
#pragma once

#include <functional>
#include <type_traits>
#include <vector>

namespace game::bot {

// Memory that a copy shares with the original; it begins as zeroes.
class SharedMemory {
public:
    explicit SharedMemory(size_t size);
    ~SharedMemory();
    SharedMemory(const SharedMemory&) = delete;

    void* data() const { return data_; }

private:
    void* data_;
    size_t size_;
};

// Calls body(0) to body(count - 1), each in a copy of its own, several at a time. Throws if one of them did.
void run_in_copies(int count, const std::function<void(int)>& body);

// The same, with what each of them returns: plain data.
template <typename Body>
auto in_copies(int count, const Body& body) {
    using Result = std::invoke_result_t<Body, int>;
    static_assert(std::is_trivially_copyable_v<Result>);
    if (count == 0) return std::vector<Result>();
    const SharedMemory memory(count * sizeof(Result));
    Result* results = static_cast<Result*>(memory.data());
    run_in_copies(count, [&](int i) { results[i] = body(i); });
    return std::vector<Result>(results, results + count);
}

}  // namespace game::bot
