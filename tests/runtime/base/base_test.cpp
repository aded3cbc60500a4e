#include <gtest/gtest.h>

#include "runtime/base/bytes.h"
#include "runtime/base/hash.h"
#include "runtime/base/merge_sort.h"
#include "runtime/base/numeric.h"
#include "runtime/base/utf8.h"

namespace skl {
namespace {

TEST(Hash, MatchesThePublishedVectors) {
    EXPECT_EQ(Hash_CString(""), 0u);
    EXPECT_EQ(Hash_CString("test"), 0xBA6BD213u);
    EXPECT_EQ(Hash_CString("The quick brown fox jumps over the lazy dog"), 0x2E4FF723u);
    EXPECT_EQ(CRC32_ComputeString("123456789"), ~0xCBF43926u);
}

TEST(Numeric, ConversionIsDefinedForEveryInput) {
    EXPECT_EQ(to_int(-2.9), -2);
    EXPECT_EQ(to_int(1e20), INT32_MAX);
    EXPECT_EQ(to_int(-INFINITY), INT32_MIN);
    EXPECT_EQ(to_int(NAN), 0);
    EXPECT_EQ(to_int<int64_t>(9223372036854775808.0), INT64_MAX);
    EXPECT_EQ(low_int32(4294967295.0), -1);
    EXPECT_EQ(round_to_int(2.5), 2);
    EXPECT_EQ(round_to_int(3.5), 4);
}

TEST(Utf8, RoundTripsAndStopsAtACutOffCharacter) {
    EXPECT_EQ(utf8_decode("aé世😀"), U"aé世😀");
    EXPECT_EQ(utf8_encode(U"aé世😀"), "aé世😀");
    const std::string_view cut = "a\xF0\x9F";
    size_t position = 1;
    utf8_next(cut, position);
    EXPECT_EQ(position, cut.size());
    EXPECT_EQ(utf8_length(cut), 2u);
}

TEST(ByteReader, RefusesToLeaveItsBytes) {
    const Bytes bytes = {3, 0, 0, 0, 'a', 'b', 'c', 'd'};
    EXPECT_EQ(ByteReader(bytes).count(1), 3u);
    EXPECT_THROW(ByteReader(bytes).count(2), ReadError);
    EXPECT_THROW(ByteReader(bytes, 5).u32(), ReadError);
    EXPECT_THROW(ByteReader(bytes, 4).c_string(), ReadError);
    EXPECT_THROW(ByteReader(bytes, 9), ReadError);
    EXPECT_THROW(ByteReader(bytes, 4).skip(SIZE_MAX), ReadError);
}

TEST(MergeSort, IsStableAndSurvivesAnInconsistentComparator) {
    const std::vector<int> input = {31, 12, 35, 10, 22, 33, 11};
    std::vector<int> items = input;
    merge_sort(items, [](int a, int b) { return a / 10 > b / 10; });
    EXPECT_EQ(items, (std::vector{12, 10, 11, 22, 31, 35, 33}));
    merge_sort(items, [](int, int) { return true; });
    EXPECT_TRUE(std::ranges::is_permutation(items, input));
}

}  // namespace
}  // namespace skl
