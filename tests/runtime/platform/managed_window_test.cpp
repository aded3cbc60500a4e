// The window among others on a desktop, whose manager has the last word.
#include "runtime/platform/clock.h"
#include "runtime/platform/events.h"
#include "runtime/platform/window.h"
#include "tests/runtime/platform/tiling_manager.h"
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

}  // namespace
}  // namespace skl::test
