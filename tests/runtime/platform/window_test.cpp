#include "runtime/platform/window.h"

#include <SDL.h>
#include <gmock/gmock.h>
#include <pwd.h>
#include <unistd.h>

#include <csignal>

#include "runtime/platform/crash_report.h"
#include "runtime/platform/system.h"
#include "tests/support/core_test.h"

namespace skl::test {
namespace {

ScreenSize client_size() { return {Window_GetClientWidth(), Window_GetClientHeight()}; }

class AnyWindow : public testing::TestWithParam<WindowKind> {
protected:
    void SetUp() override { Window_Create({.kind = GetParam(), .caption = "Game", .size = {320, 240}}); }
    void TearDown() override { Window_Destroy(); }
};
INSTANTIATE_TEST_SUITE_P(Kinds, AnyWindow, testing::Values(WindowKind::None, WindowKind::Offscreen));

TEST_P(AnyWindow, ASizeAskedForInFullScreenWaitsForTheReturn) {
    Window_SetFullscreen(true);
    EXPECT_EQ(Window_DisplayChangeCountdown(), 10);
    Window_SetFullscreen(false);
    EXPECT_EQ(client_size(), (ScreenSize{320, 240}));

    Window_SetFullscreen(true);
    Window_SetSize(800, 600);
    EXPECT_EQ(client_size(), (ScreenSize{1920, 1080}));
    Window_SetFullscreen(false);
    EXPECT_EQ(client_size(), (ScreenSize{800, 600}));
}

TEST_P(AnyWindow, AWallpaperKeepsCoveringItsDisplay) {
    Window_Create({.kind = GetParam(), .size = {320, 240}, .wallpaper = true});
    Window_SetRectangle(10, 10, 800, 600);
    EXPECT_EQ(client_size(), (ScreenSize{1920, 1080}));
    EXPECT_FALSE(Window_GetRequestedSize());
}

TEST_P(AnyWindow, StaysWithinItsLimitsAndOnTheDisplay) {
    Window_SetSize(0, 100);
    EXPECT_EQ(Window_DisplayChangeCountdown(), 0);
    Window_SetMaxWidth(500);
    Window_SetMinHeight(300);
    Window_SetRectangle(INT32_MAX, -50, 1000, 100);
    EXPECT_EQ(client_size(), (ScreenSize{500, 300}));
    Window_KeepOnMonitor();
    EXPECT_EQ((ScreenPoint{Window_GetX(), Window_GetY()}), (ScreenPoint{1420, 0}));
    Window_Center();
    EXPECT_EQ((ScreenPoint{Window_GetX(), Window_GetY()}), (ScreenPoint{710, 390}));
    EXPECT_THAT(Window_GetVisibleRects(-5, 10, 20, 2000),
                testing::ElementsAre(0, 10, 20, 1080, 0, 0, 1920, 1080));
}

TEST(Window, OpensWithTextInputOff) {
    Window_Create({.kind = WindowKind::Offscreen});
    EXPECT_FALSE(SDL_IsTextInputActive());
    Window_Destroy();
}

TEST(System, TheSaveAreaIsOneFolderUnderTheDataHome) {
    setenv("XDG_DATA_HOME", "/data", true);
    for (const auto& [name, folder] :
         {std::pair{"Game", "/data/Game/"}, {"../x", "/data/.._x/"}, {"..", "/data/Skelvane/"}}) {
        System_SetSaveName(name);
        EXPECT_EQ(Win32_GetSavePrePend(), folder);
    }
}

TEST(System, TheDataHomeIsInTheAccountsHomeFolderWhenTheEnvironmentNamesNone) {
    unsetenv("XDG_DATA_HOME");
    setenv("HOME", "/home/one", true);
    System_SetSaveName("Game");
    EXPECT_EQ(Win32_GetSavePrePend(), "/home/one/.local/share/Game/");
    unsetenv("HOME");
    EXPECT_EQ(Win32_GetSavePrePend(), getpwuid(geteuid())->pw_dir + std::string("/.local/share/Game/"));
}

TEST(SystemDeathTest, ACrashLeavesAReport) {
    const TempFolder folder;
    const auto crash = [&] {
        Crash_InstallReport(folder / "crash.txt");
        std::raise(SIGSEGV);
    };
    EXPECT_EXIT(crash(), testing::KilledBySignal(SIGSEGV), "");
    EXPECT_THAT(folder.read("crash.txt"), testing::ContainsRegex("signal 11\nBack trace:\n.*test_platform"));
}

}  // namespace
}  // namespace skl::test
