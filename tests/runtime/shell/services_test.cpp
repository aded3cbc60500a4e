// Dialogs, extensions and the other built-ins of the shell, in a running game.
#include "runtime/base/base64.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/platform/system.h"
#include "runtime/storage/async.h"
#include "runtime/storage/files/areas.h"
#include "tests/runtime/shell/shell_test.h"
#include "tests/support/builtin_cases.h"

namespace skl::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class Services : public ShellTest {
protected:
    Services() { std::filesystem::copy_file(SAMPLE_EXTENSION, game_folder / "sample.so"); }

    void log_async(int event, std::vector<const char*> keys) {
        on(kEventOther, event, [=, this] {
            std::string line;
            for (const char* key : keys) {
                if (const DS_MapEntry* entry = DS_Map_Get(Async_LoadMap())->FindText(key))
                    line += RValue_ToText(entry->value) + ";";
            }
            log.push_back(line);
        });
    }
};

TEST_F(Services, ModalDialogsGiveTheAnswerAndSwallowTheKeys) {
    boot();
    press(vk::enter);
    call("show_message", 3.5);
    step();
    EXPECT_EQ(dialogs.shown.at(0).text, "3.50");
    EXPECT_FALSE(IO_KeyDown(vk::enter));

    dialogs.answers = {"12abc", std::nullopt, "", "/elsewhere/out.txt"};
    EXPECT_EQ(call("get_integer", "How many?", 4), RValue(12));
    EXPECT_EQ(call("get_integer", "How many?", 4), RValue::undefined());
    EXPECT_EQ(call("show_question", "Sure?"), RValue(1));
    EXPECT_EQ(call("get_save_filename", "Text|*.txt", "a.txt"), RValue("/elsewhere/out.txt"));
    EXPECT_TRUE(LoadSave_IsAllowedPath(AllowList::Write, "/elsewhere/out.txt"));
    EXPECT_FALSE(LoadSave_IsAllowedPath(AllowList::Read, "/elsewhere/out.txt"));
    EXPECT_EQ(call("get_string", "Name?", "x"), RValue(""));
}

TEST_F(Services, DialogsShowTheTextsTheyAreGiven) {
    boot();
    game.header.display_name = "Game";
    using enum DialogRequest::Kind;
    const struct {
        const char* name;
        std::vector<RValue> arguments;
        DialogRequest::Kind kind;
        std::string text, initial;
    } cases[] = {
        {"show_question", {"Sure?"}, Question, "Sure?", ""},
        {"get_string", {"Name?", 4}, Text, "Name?", "4"},
        {"get_integer", {"Count?", 5}, Text, "Count?", "5"},
        {"get_open_filename", {"All|*", "a.txt"}, OpenFile, "All|*", "a.txt"},
        {"get_save_filename", {"All|*", "b.txt"}, SaveFile, "All|*", "b.txt"},
        {"show_message_async", {"Done"}, Message, "Done", ""},
        {"show_question_async", {"Again?"}, Question, "Again?", ""},
        {"get_string_async", {"Name?", 6}, Text, "Name?", "6"},
        {"get_integer_async", {"Count?", 7}, Text, "Count?", "7"},
    };
    for (const auto& [name, arguments, kind, text, initial] : cases) {
        SCOPED_TRACE(name);
        dialogs.shown.clear();
        call_on(&GlobalObject(), name, arguments);
        step(2);
        ASSERT_EQ(dialogs.shown.size(), 1u);
        EXPECT_EQ(dialogs.shown[0].kind, kind);
        EXPECT_EQ(dialogs.shown[0].text, text);
        EXPECT_THAT(dialogs.shown[0].initial, testing::EndsWith(initial));
    }

    dialogs.answers = {"/elsewhere/in.txt", "/elsewhere/out.txt"};
    EXPECT_EQ(call("get_open_filename_ext", "All|*", "in.txt", "/elsewhere", "Open"), "/elsewhere/in.txt");
    EXPECT_EQ(call("get_save_filename_ext", "All|*", "out.txt", "/elsewhere", "Save"), "/elsewhere/out.txt");
    EXPECT_TRUE(LoadSave_IsAllowedPath(AllowList::Read, "/elsewhere/in.txt"));
    EXPECT_TRUE(LoadSave_IsAllowedPath(AllowList::Write, "/elsewhere/out.txt"));
    for (const DialogRequest& request : std::span(dialogs.shown).last(2))
        EXPECT_EQ(request.caption, request.kind == OpenFile ? "Open" : "Save");
}

TEST_F(Services, TheInformationPageOfOldIsOnlyReported) {
    boot();
    take_console();
    expect_results({{"show_info", {}, kUndefined}, {"load_info", {"help.txt"}, 0}});
    EXPECT_EQ(take_console(), "show_info(str) not supported\nload_info(str) not supported\n");
}

TEST_F(Services, AsynchronousDialogsAnswerInTheirOrder) {
    log_async(kAsyncDialog, {"status", "result", "value", "username", "password"});
    boot();
    dialogs.answers = {"7up", "me", "secret", std::nullopt};
    call("get_string_async", "Drink?", "");
    call("get_login_async", "", "");
    call("show_question_async", "Again?");
    EXPECT_THAT(dialogs.shown, testing::IsEmpty());
    step(5);
    EXPECT_THAT(log, ElementsAre("1;7up;7;", "1;me;secret;", "0;"));
}

TEST_F(Services, TheMachineIsDescribedInAMap) {
    boot();
    const RValue info = call("os_get_info");
    EXPECT_EQ(call("ds_map_find_value", info, "is64bit"), RValue(1));
    EXPECT_EQ(call("ds_map_find_value", info, "udid"), RValue(OS_GetMachineIdentity()));
    EXPECT_NE(OS_GetMachineIdentity(), "");
}

TEST_F(Services, UrlOpenRefusesWhatIsNoAddress) {
    boot();
    const auto open = [](RValue address) { return error_of([&] { call("url_open", address); }); };
    EXPECT_EQ(open(5), "Illegal argument type");
    for (const char* address : {"file:///etc/passwd", "JavaScript:/x"}) {
        EXPECT_EQ(open(address), "Requested URI protocol is not supported.");
    }
    for (const char* address : {"example.org", "/etc/passwd", "--help", ""})
        EXPECT_THAT(open(address), HasSubstr("Protocol missing"));
    for (const char* address : {"https://example.org", "sample.so"}) EXPECT_EQ(open(address), "");
}

TEST_F(Services, AssetsAreFoundByName) {
    const int script = define("skl_Script_jump", {}).script_id();
    boot();
    EXPECT_EQ(call("asset_get_index", "jump"), RValue(script));
    EXPECT_EQ(call("script_get_name", script), RValue("jump"));
    EXPECT_EQ(array_of(call("script_exists", script), call("script_exists", script + 1000)), array_of(1, 0));
    EXPECT_EQ(call("asset_get_type", "r_only"), RValue(3));
    EXPECT_EQ(call("asset_get_index", "nothing"), RValue(-1));
}

TEST_F(Services, ExternalFunctionsAreCalledWithTheirOwnTypes) {
    boot();
    const RValue join = call("external_define", "sample.so", "sample_join", 0, 1, 3, 1, 0, 1);
    const RValue digits =
        call("external_define", "sample.so", "sample_digits", 0, 0, 9, 0, 0, 0, 0, 0, 0, 0, 0, 0);
    EXPECT_EQ(call("external_call", join, "<", 42, ">"), RValue("<42>"));
    EXPECT_EQ(call("external_call", digits, 1, 2, 3, 4, 5, 6, 7, 8, 9), RValue(123456789));
    EXPECT_THAT(error_of([&] { call("external_call", join, "<"); }), HasSubstr("wrong number"));
    call("external_free", "sample.so");
    EXPECT_THAT(error_of([&] { call("external_call", join, "<", 42, ">"); }), HasSubstr("not defined"));

    for (const int type : {1, 2}) {
        EXPECT_EQ(error_of([&] { call("external_define", "sample.so", "f", 0, 0, 5, 0, 0, 0, 0, type); }),
                  "DLL functions with more than 4 arguments cannot have string arguments");
    }
    std::filesystem::copy_file(SAMPLE_EXTENSION, save_folder / "downloaded.so");
    for (const std::string& library : {std::string("downloaded.so"), save_folder / "downloaded.so"}) {
        EXPECT_EQ(error_of([&] { call("external_define", library, "sample_start", 0, 0, 0); }),
                  "Error defining an external function.");
    }
}

TEST_F(Services, AnExtensionStartsReadsItsOptionsAndPostsEvents) {
    using OptionKind = pack::ExtensionOption::Kind;
    const auto encoded = [](const char* text) { return Base64_Encode(as_bytes(text)); };
    pack::Extension& sample = game.extensions.emplace_back(pack::Extension{"Sample"});
    sample.files = {{"sample.so",
                     "sample_start",
                     "",
                     {{"sample_start"}, {"post", "sample_post", {}, {pack::ExtensionType::Real}}}}};
    sample.options = {{"greeting", encoded("Hello!")},
                      {"on", encoded("True"), OptionKind::Bool},
                      {"n", encoded("2.5"), OptionKind::Number}};
    log_async(kAsyncSocial, {"result"});
    boot();
    EXPECT_THAT(take_console(), HasSubstr("Hello!"));
    EXPECT_EQ(call("extension_get_option_names", "Sample"), array_of("greeting", "on", "n"));
    EXPECT_EQ(call("extension_get_option_value", "Sample", "on"), RValue::boolean(true));
    EXPECT_EQ(call("extension_get_options", "Sample").object()->GetMember("n"), RValue(2.5));
    EXPECT_EQ(call("extension_get_version", "sample"), RValue::undefined());
    EXPECT_EQ(call("extension_get_option_count", "Sample"), RValue(3));
    EXPECT_EQ(array_of(call("extension_exists", "Sample"), call("extension_exists", "sample")),
              array_of(1, 0));

    const RValue arguments[] = {int{kAsyncSocial}};
    EXPECT_EQ(VM_CallFunction(&GlobalObject(), &GlobalObject(), Code_Function_IdOfName("post"), arguments),
              RValue(1));
    step();
    EXPECT_THAT(log, ElementsAre("posted;"));

    sample.files[0].init_function = "absent";
    EXPECT_THAT([&] { boot(); }, testing::ThrowsMessage<GameCrashed>(
                                     HasSubstr("Could not locate initialization function absent")));
}

}  // namespace
}  // namespace skl::test
