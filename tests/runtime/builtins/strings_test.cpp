#include "tests/support/builtin_cases.h"

namespace skl::test {
namespace {

using Strings = CoreTest;

TEST_F(Strings, PositionsCountCharactersFromOne) {
    expect_results({
        {"string_length", {"héllo"}, 5},
        {"string_byte_length", {"héllo"}, 6},
        {"string_length", {1.5}, 4},
        {"string_char_at", {"héllo", 2}, "é"},
        {"string_char_at", {"ab", 0}, "a"},
        {"string_char_at", {"ab", 3}, ""},
        {"string_ord_at", {"ab", 3}, 0},
        {"string_ord_at", {"ab", 4}, -1},
        {"ord", {"😀"}, 0x1F600},
        {"chr", {0x1F600}, "😀"},
        {"chr", {0}, ""},
        {"ansi_char", {0x141}, "A"},
        {"string_byte_at", {"é", 9}, 0xA9},
        {"string_byte_at", {"", 1}, 0},
        {"string_copy", {"héllo", INT32_MIN, 2}, "hé"},
        {"string_copy", {"ab", 3, 1}, ""},
        {"string_copy", {"a\xF0", 2, 5}, "\xF0"},
        {"string_delete", {"abc", 0, 1}, "abc"},
        {"string_delete", {"héllo", 2, 100}, "h"},
        {"string_delete", {"abc", 2, -1}, "abc"},
        {"string_insert", {"x", "éb", 2}, "éxb"},
        {"string_insert", {"x", "ab", 9}, "abx"},
        {"string_set_byte_at", {"abc", 2, 0}, "a"},
    });
}

TEST_F(Strings, Searches) {
    expect_results({
        {"string_pos", {"l", "héllo"}, 3},
        {"string_pos", {"", ""}, 1},
        {"string_pos", {"abc", "ab"}, 0},
        {"string_pos_ext", {"a", "banana", 3}, 4},
        {"string_pos_ext", {"a", "banana", -1}, 0},
        {"string_last_pos", {"an", "bänana"}, 4},
        {"string_last_pos_ext", {"a", "banana", 5}, 4},
        {"string_last_pos_ext", {"b", "banana", 0}, 0},
        {"string_count", {"aa", "aaa"}, 2},
        {"string_count", {"", "aéc"}, 3},
        {"string_ends_with", {"abc", ""}, kTrue},
        {"string_starts_with", {"abc", "b"}, kFalse},
    });
}

TEST_F(Strings, Edits) {
    expect_results({
        {"string_replace", {"aaaa", "aa", "b"}, "baa"},
        {"string_replace_all", {"aaaa", "aa", "a"}, "aa"},
        {"string_replace_all", {"ab", "", "x"}, "ab"},
        {"string_repeat", {"ab", 2}, "abab"},
        {"string_repeat", {"ab", -1}, ""},
        {"string_lower", {"ÀBЖ"}, "àbж"},
        {"string_upper", {"àb中"}, "ÀB中"},
        {"string_lettersdigits", {"a-é1_Z"}, "a1Z"},
        {"string_letters", {"a-é1_Z"}, "aZ"},
        {"string_digits", {"a-é1_Z"}, "1"},
        {"string_hash_to_newline", {"a#b\\#c\\d"}, "a\r\nb#c\\d"},
        {"string_trim", {"\u3000 a b\t\n"}, "a b"},
        {"string_trim_start", {"xyxa y", array_of("", "x", "y")}, "a y"},
        {"string_trim_end", {"xaxyy", array_of("y", "x")}, "xa"},
    });
}

TEST_F(Strings, BuildsAndSplits) {
    expect_results({
        {"string", {2.0 / 3}, "0.67"},
        {"string", {5, "unused"}, "5"},
        {"string", {"{1} {{0}} {2} {00}", 5, "{0}"}, "{0} {5} {2} {00}"},
        {"string_ext", {"{0}!", array_of(10)}, "10!"},
        {"string_format", {3.14159, 5, 2}, "    3.14"},
        {"string_format", {-1.5, -3, 1}, "-1.5"},
        {"string_format", {7, 300, 0}, std::string(299, ' ') + "7"},
        {"string_join", {"-"}, ""},
        {"string_join", {"-", 1, 2}, "1-2"},
        {"string_concat", {"a", 1}, "a1"},
        {"string_join_ext", {"-", array_of(1, 2, 3), 9, -2}, "3-2"},
        {"string_concat_ext", {array_of(1, 2, 3), -2}, "23"},
        {"string_split", {"a,,b", ","}, array_of("a", "", "b")},
        {"string_split", {",a,,b,", ",", true}, array_of("a", "b")},
        {"string_split", {"a,b,c", ",", false, 1}, array_of("a", "b,c")},
        {"string_split", {"", ","}, array_of("")},
        {"string_split", {12, ""}, array_of(12)},
        {"string_split_ext", {"a--b+c", array_of("", "--", "+")}, array_of("a", "b", "c")},
    });
}

TEST_F(Strings, WalksCharactersEitherWay) {
    std::string seen;
    const RValue note = method([&](const Args& args) { return seen += args.string(0) + args.string(1); });
    call("string_foreach", "aéc", note, 2);
    call("string_foreach", "aéc", note, -1, -2);
    EXPECT_EQ(seen, "é2c3c3é2");
}

TEST_F(Strings, ReportsMisuse) {
    expect_errors({
        {"string_set_byte_at", {"a", 2, 0}, "string_set_byte_at : index beyond end of string"},
        {"string_join_ext", {"-", 1}, "string_build_ext :: argument 1 is not an array"},
        {"string_ext", {1, array_of()}, "string_ext :: argument 0 is not a string"},
        {"string_trim", {"a", array_of(1)}, "string_trim :: argument1 should be an array of strings"},
        {"string_trim_start", {}, "string_trim_start:: function expects either 1 or 2 arguments"},
    });
    EXPECT_NE(error_of([] { call("string_repeat", "abcd", INT32_MAX); }), "");
}

}  // namespace
}  // namespace skl::test
