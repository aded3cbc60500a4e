// The frame of a window manager that tells nobody how wide it is.
#pragma once

#include <string>

namespace skl::test {

class WindowFrame {
public:
    static constexpr int kBorder = 2, kTitle = 24;

    // Around the window with that handle, until the end of the scope.
    WindowFrame(const std::string& display, void* window);
    ~WindowFrame();
    WindowFrame(const WindowFrame&) = delete;
    WindowFrame& operator=(const WindowFrame&) = delete;

private:
    void* connection_;
};

}  // namespace skl::test
