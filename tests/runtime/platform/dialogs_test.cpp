#include "runtime/platform/dialogs.h"

#include <SDL.h>

#include "runtime/platform/window.h"
#include "tests/support/x_server.h"

namespace skl::test {
namespace {

TEST(Dialogs, ShowTheCursorThatTheGameHides) {
    const XServer server;
    server.use();
    Window_Create({.kind = WindowKind::Desktop});
    Window_SetCursor(kCursorNone);
    EXPECT_EQ(SDL_ShowCursor(SDL_QUERY), SDL_DISABLE);
    Dialogs_Get().open({DialogRequest::Kind::Message, "Caption", "Text"}, [](const DialogAnswer&) {});
    EXPECT_EQ(SDL_ShowCursor(SDL_QUERY), SDL_ENABLE);
    Dialogs_Get().close();
    EXPECT_EQ(SDL_ShowCursor(SDL_QUERY), SDL_DISABLE);
    Window_Destroy();
}

}  // namespace
}  // namespace skl::test
