// A window manager that gives each window a size of its own, whatever that asks for.
#pragma once

#include <atomic>
#include <string>
#include <thread>

namespace skl::test {

class TilingManager {
public:
    static constexpr int kWidth = 400, kHeight = 300;

    explicit TilingManager(const std::string& display);
    ~TilingManager();

private:
    void run(void* connection) const;

    std::atomic<bool> stopping_ = false;
    std::thread thread_;
};

}  // namespace skl::test
