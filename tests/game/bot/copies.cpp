#include "tests/game/bot/copies.h"

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <stdexcept>
#include <system_error>

namespace game::bot {
namespace {

constexpr int kMostAtATime = 4;

[[noreturn]] void run_and_exit(const std::function<void(int)>& body, int i) {
    int status = 0;
    try {
        body(i);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "in a copy of the game: %s\n", error.what());
        status = 1;
    }
    _exit(status);  // nothing that the copy holds is its own to tidy up
}

[[noreturn]] void fail(const char* call) { throw std::system_error(errno, std::generic_category(), call); }

}  // namespace

SharedMemory::SharedMemory(size_t size)
    : data_(mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)), size_(size) {
    if (data_ == MAP_FAILED) fail("mmap");
}

SharedMemory::~SharedMemory() { munmap(data_, size_); }

void run_in_copies(int count, const std::function<void(int)>& body) {
    std::fflush(nullptr);  // or each copy might print it again
    int running = 0;
    bool failed = false;
    const auto await_one = [&] {
        int status = 0;
        if (wait(&status) < 0) fail("wait");
        failed |= status != 0;
        --running;
    };
    for (int i = 0; i < count; ++i) {
        if (running == kMostAtATime) await_one();
        const pid_t copy = fork();
        if (copy < 0) fail("fork");
        if (copy == 0) run_and_exit(body, i);
        ++running;
    }
    while (running > 0) await_one();
    if (failed) throw std::runtime_error("a copy of the game failed");
}

}  // namespace game::bot
