// An X server without a window manager, for as long as the object lives.
#pragma once

#include <gtest/gtest.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <string>

namespace skl::test {

class XServer {
public:
    XServer() {
        server_ = popen("echo $$; exec Xvfb -displayfd 1 -noreset 2>/dev/null", "r");
        if (std::fscanf(server_, "%d %d", &id_, &display_) != 2) ADD_FAILURE() << "Xvfb did not start";
    }
    ~XServer() {
        stop();
        pclose(server_);
    }
    XServer(const XServer&) = delete;
    XServer& operator=(const XServer&) = delete;

    void stop() const {
        if (id_ > 0) kill(id_, SIGTERM);
    }

    std::string display() const { return ":" + std::to_string(display_); }

    // SDL's windows open there from now on.
    void use() const {
        setenv("DISPLAY", display().c_str(), true);
        setenv("SDL_VIDEODRIVER", "x11", true);
        // When libdbus looks for a bus in vain, it leaks.
        setenv("DBUS_SESSION_BUS_ADDRESS", "disabled:", true);
    }

private:
    std::FILE* server_ = nullptr;
    int id_ = 0;
    int display_ = 0;
};

}  // namespace skl::test
