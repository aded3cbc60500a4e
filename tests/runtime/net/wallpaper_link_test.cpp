// A scripted companion drives a live wallpaper's settings.
#include "runtime/loop/wallpaper/link.h"
#include "runtime/storage/json.h"
#include "tests/runtime/net/net_test.h"

namespace skl::test {
namespace {

const std::string kDefinition =
    R"([{"type":"section","name":"s","children":[{"name":"speed","value":3}]},{"name":"on","value":true},{}])";

class WallpaperLink : public NetTest {
public:
    WallpaperLink() { log_event(watcher_, kEventOther, 79, "changed"); }

    void SetUp() override {
        NetTest::SetUp();
        create(watcher_);
    }

    void connect() {
        Wallpaper_Start(listener.port());
        companion = accept(listener);
    }

    static std::string message(const std::string& text) { return words({uint32_t(text.size())}) + text; }
    static RValue parsed(const std::string& text) { return Json_ParseToValue(text).value(); }
    static std::string tidied(const std::string& text) { return Json_Stringify(parsed(text)); }
    static std::string config() { return Json_Stringify(get(GlobalObject(), "wallpaper_config")); }

    static std::string published(const char* type, const std::string& value) {
        return message(Json_Stringify(parsed(format(R"({"type":"%s","value":%s})", type, value.c_str()))));
    }

    void expect_to_hear(const std::string& bytes) { EXPECT_EQ(receive(companion, bytes.size()), bytes); }

    void tell(const std::string& text) {
        take_log();
        companion.send(message(text));
        EXPECT_TRUE(until([&] { return !log.empty(); }));
    }

    PlainSocket listener = PlainSocket::listening(), companion;

private:
    const int watcher_ = add_object({.name = "o_watcher"});
};

TEST_F(WallpaperLink, IsOpenedAtStartUpInWallpaperMode) {
    setup.launch.wallpaper = true;
    load();
    EXPECT_THAT(take_console(),
                HasSubstr("Part Create Textures\nDebug Init Remote Interface\nVM Init\nWallpaper Network\n"
                          "Connecting to localhost:38183...\n"));
}

TEST_F(WallpaperLink, TheCompanionSeesChangesAndResetsTheSettings) {
    connect();
    EXPECT_EQ(get(GlobalObject(), "wallpaper_config"), RValue::undefined());
    call("wallpaper_set_config", parsed(kDefinition));
    EXPECT_THAT(take_log(), ElementsAre("changed"));
    const std::string defaults = R"({"s":{"speed":3},"on":1})",
                      definition = published("config_definition", kDefinition);
    expect_to_hear(definition + published("config", defaults));

    tell(R"({"type":"config_update","value":{"s":{"speed":5},"on":false}})");
    EXPECT_EQ(config(), tidied(R"({"s":{"speed":5},"on":false})"));

    tell(R"({"type":"connected","value":{"s":{"speed":6},"on":{"is":"no section"},"skipped":1}})");
    expect_to_hear(definition + published("config", R"({"s":{"speed":6},"on":false})"));

    tell(R"({"type":"config_reset"})");
    expect_to_hear(published("config", defaults));
}

TEST_F(WallpaperLink, MessagesMayBeCutAnywhereButNotBeTooLong) {
    call("wallpaper_set_config", parsed(kDefinition));
    connect();
    take_log();
    for (const char byte : message("{}") + message(R"({"type":"config_update"})") +
                               message(R"({"type":"config_update","value":{"on":"x"}})")) {
        companion.send({&byte, 1});
        step();
    }
    ASSERT_TRUE(until([&] { return !log.empty(); }));
    EXPECT_THAT(log, ElementsAre("changed"));
    EXPECT_THAT(config(), HasSubstr(R"("x")"));

    companion.send(words({65537}));
    EXPECT_EQ(receive_to_end(companion), "");
}

TEST_F(WallpaperLink, ACompanionThatComesLateOrComesBackIsReachedAtTheNextPing) {
    listener = PlainSocket::refusing();
    Wallpaper_Start(listener.port());
    ASSERT_TRUE(until([&] { return take_console().starts_with("Error connecting socket to localhost:"); }));
    listener.handle.listen(1);
    const std::string ping = message(R"({"type": "ping"})");
    for (int visit = 0; visit < 2; ++visit) {
        clock.advance(9'000'000);
        step();
        EXPECT_FALSE(listener.accept().handle);
        clock.advance(1'000'000);
        companion = accept(listener);
        expect_to_hear(ping);
        clock.advance(10'000'000);
        expect_to_hear(ping);
        companion.handle = {};
    }
}

TEST_F(WallpaperLink, BadDefinitionsRaise) {
    const auto define = [](const RValue& definition) {
        return error_of([&] { call("wallpaper_set_config", definition); });
    };
    const std::pair<const char*, const char*> definitions[] = {
        {"{}", "definition. Expected array."},
        {"[1]", "Array members should be objects."},
        {R"([{"type":"section","children":1}])", "Expected array in children property in section."},
        {R"([{"name":"n","value":[]}])", "definition. Unsupported value of property 'n' of kind '2'."},
    };
    for (const auto& [text, error] : definitions) EXPECT_THAT(define(parsed(text)), HasSubstr(error));
    const RValue endless = parsed(R"([{"type":"section"}])");
    endless.array()->items[0].object()->SetMember("children", endless);
    EXPECT_EQ(define(endless), "Error parsing LiveWallpaper initial config.");
}

TEST_F(WallpaperLink, WhatIsWrongInMessagesIsPrintedAndPassedOver) {
    call("wallpaper_set_config", parsed(kDefinition));
    connect();
    const std::pair<const char*, const char*> messages[] = {
        {"{", "JSON parse error of packet.\n"},
        {"[]", "Unsupported structure of packet.\n"},
        {R"({"type":"config_update","value":1})",
         "Error in LiveWallpaper config update. Expected object as argument.\n"},
        {R"({"type":"config_update","value":{"s":{"speed":null},"n":[],"on":"still set"}})",
         "Error in LiveWallpaper config update. Unsupported value of property 'speed' of kind '3'.\n"
         "Error in LiveWallpaper config update. Unsupported value of property 'n' of kind '2'.\n"},
    };
    take_log();
    for (const auto& [text, error] : messages) {
        companion.send(message(text));
        std::string console;
        ASSERT_TRUE(until([&] { return (console += take_console()).ends_with(error); })) << text;
    }
    EXPECT_THAT(log, ElementsAre("changed"));
    EXPECT_EQ(config(), tidied(R"({"s":{"speed":3},"on":"still set"})"));
}

}  // namespace
}  // namespace skl::test
