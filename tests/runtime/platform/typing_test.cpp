// Keys on a real display, whose layout decides what they type.
#include "runtime/base/utf8.h"
#include "runtime/platform/clock.h"
#include "runtime/platform/events.h"
#include "runtime/platform/text_input.h"
#include "tests/support/core_test.h"
#include "tests/support/x_server.h"

namespace skl::test {
namespace {

struct Reader : EventListener {
    Reader() { Events_SetListener(this); }
    ~Reader() override { Events_SetListener(nullptr); }
    void on_character(char32_t character) override { utf8_append(text, character); }
    std::string text;
};

TEST(Typing, IsWholeWithAndWithoutTextInput) {
    const XServer server;
    server.use();
    setenv("LC_ALL", "C.UTF-8", true);  // its table has the dead keys
    Window_Create({.kind = WindowKind::Desktop});
    Reader reader;
    const auto type = [&](const std::string& keys, char last) {
        reader.text.clear();
        std::ignore = std::system(("DISPLAY=" + server.display() + " xdotool " + keys).c_str());
        for (int i = 0; i < 1000 && !reader.text.ends_with(last); ++i) {
            ProcessMessages();
            Timing_Sleep(10000, false);
        }
        return reader.text;
    };
    std::ignore = std::system(("setxkbmap -display " + server.display() + " us intl").c_str());
    type(format("windowfocus %lu key x", reinterpret_cast<unsigned long>(Window_Handle())), 'x');

    constexpr char kKeys[] =
        "key H i exclam 5 percent ISO_Level3_Shift+5 dead_acute e KP_Add Left q BackSpace shift+Tab x";
    EXPECT_EQ(type(kKeys, 'x'), "Hi!5%€é+q\b\tx");
    {
        const TextInput text_input;
        EXPECT_EQ(type(kKeys, 'x'), "Hi!5%€é+q\b\tx");
    }
    EXPECT_EQ(type(kKeys, 'x'), "Hi!5%€é+q\b\tx");
    EXPECT_EQ(type("key ctrl+1 alt+f super+g y", 'y'), "y");
    Window_Destroy();
}

}  // namespace
}  // namespace skl::test
