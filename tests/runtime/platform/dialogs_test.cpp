#include "runtime/platform/dialogs.h"

#include <SDL.h>
#include <unistd.h>

#include "runtime/base/text.h"
#include "runtime/platform/display_errors.h"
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

// Under some managers, a game in full screen keeps the keys, and hides what does not belong to it.
TEST(Dialogs, BelongToTheGameAndShareItsKeys) {
    alarm(60);  // a box without an answer would wait for ever
    const XServer server;
    server.use();
    Display_HandleErrors([](const std::string&) {});  // SDL may wake a box that has just gone
    Window_Create({.kind = WindowKind::Desktop});
    const auto handle = reinterpret_cast<uintptr_t>(Window_Handle());
    const std::string game = std::to_string(handle);
    const auto is_accepted_by_key_to = [&](const std::string& window) {
        // The box is visible before it has the keys.
        const std::string user = format(
            "(until box=$(xdotool search --onlyvisible --name Caption); do sleep 0.1; done; sleep 0.5;"
            " xprop -id $box WM_TRANSIENT_FOR | grep -q %#zx && xprop -id $box | grep -q TYPE_DIALOG &&"
            " xdotool windowfocus %s key Return) >/dev/null 2>&1 &",
            handle, window.c_str());
        std::ignore = std::system(user.c_str());
        return Dialogs_Get().ask({DialogRequest::Kind::Question, "Caption", "Text"}).has_value();
    };
    EXPECT_TRUE(is_accepted_by_key_to(game));
    EXPECT_TRUE(is_accepted_by_key_to("$box"));
    EXPECT_EQ(std::system(("test \"$(xdotool getwindowfocus)\" = " + game).c_str()), 0);
    Window_Destroy();
    alarm(0);
}

}  // namespace
}  // namespace skl::test
