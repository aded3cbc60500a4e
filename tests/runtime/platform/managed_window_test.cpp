// The window among others on a desktop, whose manager has the last word.
#include "runtime/base/text.h"
#include "runtime/platform/clock.h"
#include "runtime/platform/events.h"
#include "runtime/platform/window.h"
#include "tests/runtime/platform/strict_manager.h"
#include "tests/runtime/platform/window_frame.h"
#include "tests/support/x_server.h"

namespace skl::test {
namespace {

TEST(ManagedWindow, TakesTheSizeThatItReallyHas) {
    // The second manager grants the first request whole and the other one in part.
    for (const ScreenSize largest : {ScreenSize{400, 300}, {700, 500}}) {
        const XServer server;
        server.use();
        const StrictManager manager(server.display(), largest);
        Window_Create({.kind = WindowKind::Desktop, .size = {640, 480}, .resizable = true});
        const auto settles_at = [](ScreenSize size) {
            for (int frame = 0; frame < 500; ++frame) {
                ProcessMessages();
                if (Window_DisplayChangeCountdown() > 0) --Window_DisplayChangeCountdown();
                const ScreenSize shown = Window_GetRequestedSize().value_or(
                    ScreenSize{Window_GetClientWidth(), Window_GetClientHeight()});
                if (shown == size && Window_DisplayChangeCountdown() == 0) return true;
                Timing_Sleep(10000, false);
            }
            return false;
        };
        EXPECT_TRUE(settles_at({std::min(640, largest.width), std::min(480, largest.height)}));
        Window_SetSize(800, 600);
        EXPECT_TRUE(settles_at(largest)) << "the refused size stays";
        Window_Destroy();
    }
}

TEST(ManagedWindow, StartsInFullScreenWithoutAChangeOfMode) {
    const XServer server;
    server.use();
    Window_Create({.kind = WindowKind::Desktop, .size = {640, 480}, .fullscreen = true});
    // As a manager does that first places the window as any other.
    const std::string resize = format("xdotool windowsize --sync %zu 600 400", uintptr_t(Window_Handle()));
    ASSERT_EQ(std::system(resize.c_str()), 0);
    ProcessMessages();
    EXPECT_EQ(Window_DisplayChangeCountdown(), 0);
    Window_Destroy();
}

TEST(ManagedWindow, CoversTheDesktopsPanelsWithoutABorder) {
    const XServer server;
    server.use();
    const std::string panels = "xprop -root -f _NET_WORKAREA 32c -set _NET_WORKAREA '70, 27, 1210, 997'";
    std::ignore = std::system(("DISPLAY=" + server.display() + " " + panels).c_str());
    Window_Create({.kind = WindowKind::Desktop, .size = {640, 480}});
    const auto place = [] { return ScreenPoint{Window_GetX(), Window_GetY()}; };
    Window_SetPosition(0, 0);
    Window_KeepOnMonitor();
    EXPECT_EQ(place(), (ScreenPoint{70, 27}));
    Window_SetShowBorder(false);
    Window_SetPosition(0, 0);
    Window_KeepOnMonitor();
    EXPECT_EQ(place(), (ScreenPoint{0, 0}));
    Window_Destroy();
}

TEST(ManagedWindow, KeepsItsTitleBarOnTheDisplay) {
    const XServer server;
    server.use();
    for (const ScreenSize size : {ScreenSize{640, 480}, {5000, 5000}}) {
        Window_Create({.kind = WindowKind::Desktop, .size = size});
        Window_SetPosition(-50, 0);
        const WindowFrame frame(server.display(), Window_Handle());
        Window_KeepOnMonitor();
        EXPECT_EQ((ScreenPoint{Window_GetX(), Window_GetY()}),
                  (ScreenPoint{WindowFrame::kBorder, WindowFrame::kTitle}));
        Window_Destroy();
    }
}

}  // namespace
}  // namespace skl::test
