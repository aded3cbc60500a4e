// The window among others on a desktop, whose manager has the last word.
#include "runtime/platform/clock.h"
#include "runtime/platform/events.h"
#include "runtime/platform/window.h"
#include "tests/runtime/platform/tiling_manager.h"
#include "tests/runtime/platform/window_frame.h"
#include "tests/support/x_server.h"

namespace skl::test {
namespace {

TEST(ManagedWindow, TakesTheSizeThatItReallyHas) {
    const XServer server;
    server.use();
    const TilingManager manager(server.display());
    Window_Create({.kind = WindowKind::Desktop, .size = {640, 480}, .resizable = true});
    const auto settles = [] {
        for (int frame = 0; frame < 500; ++frame) {
            ProcessMessages();
            if (Window_DisplayChangeCountdown() > 0) --Window_DisplayChangeCountdown();
            if (Window_GetClientWidth() == TilingManager::kWidth && !Window_GetRequestedSize())
                return Window_GetClientHeight() == TilingManager::kHeight;
            Timing_Sleep(10000, false);
        }
        return false;
    };
    EXPECT_TRUE(settles());
    Window_SetSize(800, 600);
    EXPECT_TRUE(settles()) << "the refused size stays";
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
