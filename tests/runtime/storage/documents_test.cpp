#include "runtime/storage/files/ini.h"
#include "runtime/storage/json.h"
#include "tests/runtime/storage/storage_test.h"

namespace skl::test {
namespace {

using testing::HasSubstr;

using Ini = StorageTest;
using Json = StorageTest;
using HighScores = StorageTest;

TEST_F(Ini, ParsingRules) {
    const std::pair<const char*, const char*> cases[] = {
        {"\xEF\xBB\xBF[a]\nx = two words \t;note", "two words"},
        {"[a]\r\nx=\"q;r\" tail", "q;r"},
        {"[a]\nx='open\ny=1", "open"},
        {"[a]\nx=", ""},
        {"[a]\nx=\ny=1", "absent"},
        {"x=1\n[a]", "absent"},
        {"[a]\n#x=1", "absent"},
        {"[a]\nstray line\nx=1", "1"},
        {"[b]\nstray line\n[a]\nx=1", "1"},
        {"[a]\nx=1\n[unfinished", "1"},
        {"[a]\nx=1\nx=2", "2"},
        {"[A]\nx=1", "absent"},
    };
    for (const auto& [text, expected] : cases) {
        call("ini_open_from_string", text);
        EXPECT_EQ(call("ini_read_string", "a", "x", "absent"), expected) << text;
    }
}

TEST_F(Ini, SectionsAreFoundAndDeleted) {
    call("ini_open_from_string", "[a]\nx=1\n[b]\ny=2");
    call("ini_section_delete", "a");
    EXPECT_EQ(array_of(call("ini_section_exists", "a"), call("ini_section_exists", "b")),
              array_of(kFalse, kTrue));
    EXPECT_EQ(call("ini_read_real", "a", "x", 7), 7);
}

TEST_F(Ini, IsWrittenOnlyWhenChangedAndInReverseOrder) {
    folder.write("game/s.ini", "[a]\nx=1\ny=2 m\n[b]\n");
    call("ini_open", "s.ini");
    EXPECT_EQ(call("ini_read_real", "a", "y", 0), 2);
    EXPECT_EQ(call("ini_read_string", "a", "z", 1.5), "1.50");
    call("ini_close");
    EXPECT_FALSE(exists("save/s.ini"));

    call("ini_open", "s.ini");
    call("ini_write_real", "a", "z", 0.5);
    call("ini_key_delete", "a", "y");
    call("ini_open", "s.ini");
    EXPECT_EQ(folder.read("save/s.ini"), "[b]\r\n[a]\r\nz=\"0.500000\"\r\nx=\"1\"\r\n");
    EXPECT_EQ(call("ini_key_exists", "a", "y"), kFalse);
    call("ini_close");
    EXPECT_EQ(call("ini_close"), "");
    EXPECT_EQ(error_in("ini_read_real", "a", "x", 0), "Trying to read from undefined INI file");
    EXPECT_EQ(error_in("ini_write_real", "a", "x", 0), "Trying to write to undefined INI file");
}

TEST_F(Ini, AnUnreadableFileIsKeptAndALinkIsWrittenThrough) {
    namespace fs = std::filesystem;
    const auto change = [&](const char* name) {
        call("ini_open", name);
        call("ini_write_string", "a", "x", "new");
        call("ini_close");
    };
    // Too large to read, which stops root as well.
    constexpr uintmax_t kHuge = 3ull << 30;
    folder.write("save/huge.ini", "");
    fs::resize_file(folder / "save/huge.ini", kHuge);
    change("huge.ini");
    EXPECT_EQ(fs::file_size(folder / "save/huge.ini"), kHuge);
    EXPECT_THAT(take_console(), testing::HasSubstr("Unable to read"));
    folder.write("game/shipped.ini", "");
    fs::resize_file(folder / "game/shipped.ini", kHuge);
    change("shipped.ini");
    EXPECT_EQ(folder.read("save/shipped.ini"), "[a]\r\nx=\"new\"\r\n");

    folder.write("elsewhere/real.ini", "[a]\nx=old");
    fs::create_symlink("../elsewhere/real.ini", folder / "save/link.ini");
    change("link.ini");
    EXPECT_TRUE(fs::is_symlink(folder / "save/link.ini"));
    EXPECT_EQ(folder.read("elsewhere/real.ini"), "[a]\r\nx=\"new\"\r\n");
}

TEST_F(Ini, KeepsAnyTextButWritesOnlyWhatALineCanHold) {
    struct Case {
        const char *value, *written, *section = "s", *key = "k";
    };
    const Case cases[] = {{"say \"hi\"", "say \"hi\""},
                          {"it's", "it's"},
                          {"it's \"both\"", "it's \"both\""},
                          {" ;padded# ", " ;padded# "},
                          {"", ""},
                          {"a\n[admin]", "a"},
                          {"5'10\" #1", "5'10"},
                          {"\"it's\"", "\"it"},
                          {"v", "lost", "s]"},
                          {"v", "lost", "s\n[admin"},
                          {"v", "lost", "s", "a=b"},
                          {"v", "lost", "s", ";k"}};
    for (const auto& [value, written, section, key] : cases) {
        Ini_OpenFromString("[s]\nk=old");
        Ini_WriteString(section, key, value);
        EXPECT_EQ(take_console().empty(), std::string_view(value) == written) << value;
        EXPECT_EQ(Ini_ReadString(section, key, "lost"), value);
        Ini_OpenFromString(Ini_Close());
        EXPECT_EQ(Ini_ReadString(section, key, "lost"), written);
        EXPECT_FALSE(Ini_SectionExists("admin"));
    }
    // A damaged file loses nothing.
    Ini_OpenFromString("[s\nk=1\n[t]\nk=2");
    EXPECT_EQ(Ini_Close(), "[s\nk=1\n[t]\r\nk=\"2\"\r\n");
}

TEST_F(Json, ValuesRoundTrip) {
    const double infinity = std::numeric_limits<double>::infinity();
    const std::pair<RValue, const char*> cases[] = {
        {array_of(1, "a/b"), R"([1.0,"a\/b"])"},
        {infinity, R"("@@infinity$$")"},
        {-infinity, R"("@@-infinity$$")"},
        {RValue::int64((int64_t{1} << 53) + 1), R"("@i64@20000000000001$i64$")"},
        {RValue::int64(INT64_MAX), R"("@i64@7fffffffffffffff$i64$")"},
        {RValue::pointer(nullptr), "null"},
    };
    for (const auto& [value, text] : cases) {
        EXPECT_EQ(call("json_stringify", value), text);
        EXPECT_EQ(call("json_parse", text), value);
    }
    EXPECT_EQ(call("json_parse", "[5, 5000000000, true]"), array_of(5, RValue::int64(5000000000), 1));
}

TEST_F(Json, StructsLeaveOutMethodsAndCutCycles) {
    ZVObjectBase* object = call("json_parse", R"({"b": 1, "a": {}})").object();
    object->prototype = call("json_parse", R"({"b": "hidden", "c": "inherited"})").object();
    object->SetMember("self", object);
    object->SetMember("run", method([](const Args&) { return 0; }));
    EXPECT_EQ(Json_Stringify(object), R"({"b":1.0,"a":{},"self":null,"c":"inherited"})");
}

TEST_F(Json, MalformedAndVeryDeepInputIsSurvived) {
    for (const std::string& text :
         {std::string(), std::string("{\"a\":"), std::string("[1 2]"), std::string(100000, '[')}) {
        EXPECT_EQ(error_in("json_parse", text), "JSON parse error");
    }
    RValue deep = 1;
    for (int i = 0; i < 5000; ++i) deep = array_of(deep);
    EXPECT_TRUE(Json_ParseToValue(Json_Stringify(deep)));
    EXPECT_EQ(Json_DecodeToMap("[1]"), -1);
    EXPECT_EQ(Json_DecodeToMap("null"), -1);
}

TEST_F(Json, DecodingWrapsWhatIsNoObject) {
    const std::pair<RValue, const char*> cases[] = {
        {3, R"({"default":"3.00"})"},
        {"word", R"({"default":"word"})"},
        {"{broken}", R"({"default":"{broken}"})"},
        {" [null, {\"n\": 5000000000}] ", R"({"default":[null,{"n":5000000000.0}]})"},
        {"{\"broken}", ""},
    };
    for (const auto& [input, encoded] : cases) {
        const RValue map = call("json_decode", input);
        EXPECT_EQ(call("json_encode", map), encoded);
        if (map.real() >= 0) call("ds_map_destroy", map);
    }
    EXPECT_EQ(DS_GetUsage(DsKind::Map).count + DS_GetUsage(DsKind::List).count, 0);
}

TEST_F(HighScores, KeepTheirOrderAcrossARestart) {
    call("highscore_add", "zero", 0);
    restart();
    EXPECT_FALSE(exists("save/hiscore.dat"));

    call("highscore_add", "first", 50);
    call("highscore_add", "", 50);
    call("highscore_add", std::string(255, 'n') + "é", 100);
    restart();
    EXPECT_EQ(call("highscore_name", 1), std::string(255, 'n'));
    EXPECT_EQ(call("highscore_name", 2), "first");
    EXPECT_EQ(call("highscore_value", 3), 50);
    EXPECT_EQ(call("highscore_name", 10), "<nobody>");
    EXPECT_EQ(call("highscore_name", 11), "");
    EXPECT_EQ(call("highscore_value", 0), 0);
    const std::string file = folder.read("save/hiscore.dat");
    EXPECT_THAT(file, HasSubstr("first\xF0\xF0\xF0\x32"));

    call("highscore_clear");
    restart();
    EXPECT_EQ(call("highscore_value", 1), 0);
    folder.write("save/hiscore.dat", file.substr(0, file.size() - 1));
    restart();
    EXPECT_EQ(call("highscore_value", 1), 0);
}

}  // namespace
}  // namespace skl::test
