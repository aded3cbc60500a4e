// A window manager that gives no window more than a certain size, whatever that asks for.
#pragma once

#include <atomic>
#include <string>
#include <thread>

#include "runtime/platform/window.h"

namespace skl::test {

class StrictManager {
public:
    StrictManager(const std::string& display, ScreenSize largest);
    ~StrictManager();

private:
    void run(void* connection) const;
    void resize(void* connection, unsigned long window, ScreenSize wanted) const;

    const ScreenSize largest_;
    std::atomic<bool> stopping_ = false;
    std::thread thread_;
};

}  // namespace skl::test
