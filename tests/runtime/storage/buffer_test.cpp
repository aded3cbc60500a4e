#include "runtime/base/base64.h"
#include "runtime/base/digest.h"
#include "runtime/base/half.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "runtime/storage/compression.h"
#include "runtime/storage/stream.h"
#include "tests/runtime/storage/storage_test.h"

namespace skl::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using Type = BufferType;

using Buffers = StorageTest;

int buffer_of(std::string_view text, BufferKind kind = BufferKind::Fixed) {
    return Buffer_CreateFromMemory(as_bytes(text), kind);
}
std::string_view text_of(const RValue& index) {
    return as_text(Buffer_Get(RValue_ToInt32(index))->UsedBytes());
}

TEST_F(Buffers, EveryTypeComesBackAsItsKind) {
    const std::tuple<BufferType, RValue, RValue> cases[] = {
        {Type::U8, 257, RValue::int32(1)},
        {Type::S8, 255, RValue::int32(-1)},
        {Type::U16, -1, RValue::int32(65535)},
        {Type::S16, 40000, RValue::int32(-25536)},
        {Type::U32, -1, RValue::int64(4294967295)},
        {Type::S32, -7.9, RValue::int32(-7)},
        {Type::F16, 1.5, 1.5},
        {Type::F32, 0.1, 0.1f},
        {Type::F64, 0.1, 0.1},
        {Type::Bool, 0.7, RValue::int32(1)},
        {Type::String, "text", "text"},
        {Type::U64, RValue::int64(INT64_MIN), RValue::int64(INT64_MIN)},
        {Type::Text, 12, "12"},
    };
    IBuffer buffer(0, BufferKind::Grow, 4);
    for (const auto& [type, written, read] : cases) EXPECT_EQ(buffer.Write(type, written), BufferStatus::Ok);
    buffer.Seek(SeekBase::Start, 0);
    for (const auto& [type, written, read] : cases) {
        RValue value;
        buffer.Read(type, value);
        EXPECT_EQ(value, read) << static_cast<int>(type);
    }
}

TEST_F(Buffers, AGrowBufferDoublesAndKeepsItsBytesAligned) {
    IBuffer buffer(0, BufferKind::Grow, 256);
    buffer.Write(Type::S32, 7);
    EXPECT_EQ(buffer.size(), 4);
    buffer.Write(Type::F64, 1);
    EXPECT_EQ(buffer.size(), 512);
    for (const int size : {100000, 2, 3000}) {
        ASSERT_TRUE(buffer.Resize(size));
        EXPECT_EQ(reinterpret_cast<uintptr_t>(buffer.data()) % 256, 0u);
        EXPECT_EQ(buffer.data()[0], 7);
    }
    EXPECT_EQ(std::ranges::count(buffer.bytes(), 0), 2999);
    EXPECT_EQ(IBuffer(1, BufferKind::Fixed, 512).alignment(), 1);
}

TEST_F(Buffers, ImpossibleSizesChangeNothing) {
    IBuffer buffer(4, BufferKind::Grow, 1);
    EXPECT_FALSE(buffer.Resize(-1));
    buffer.Seek(SeekBase::Start, INT32_MAX);
    EXPECT_EQ(buffer.Seek(SeekBase::Relative, INT32_MAX), INT32_MAX);
    EXPECT_EQ(buffer.Write(Type::S32, 1), BufferStatus::NoRoom);
    EXPECT_EQ(buffer.WriteData(as_bytes("ab")), 0);
    EXPECT_EQ(Buffer_CopyFromMemory(buffer, as_bytes("ab"), 0, 2, INT32_MAX), -1);
    EXPECT_EQ(buffer.size(), 4);
}

TEST_F(Buffers, AWrapBufferAlignsToTheStream) {
    IBuffer buffer(10, BufferKind::Wrap, 4);
    buffer.Seek(SeekBase::Start, 8);
    buffer.Write(Type::U32, 0x04030201);
    buffer.Write(Type::U8, 9);
    EXPECT_THAT(Bytes(buffer.UsedBytes().begin(), buffer.UsedBytes().end()),
                ElementsAre(3, 4, 9, 0, 0, 0, 0, 0, 1, 2));
    EXPECT_EQ(buffer.Peek(18, Type::U32), RValue::int64(0x04030201));
    EXPECT_EQ(buffer.Md5(8, 4), MD5_Text(Bytes{1, 2, 3, 4}));
    EXPECT_EQ(buffer.Seek(SeekBase::Relative, -5), 8);

    IBuffer empty(0, BufferKind::Wrap, 1);
    RValue value;
    EXPECT_EQ(empty.Write(Type::U8, 1), BufferStatus::NoRoom);
    EXPECT_EQ(empty.Read(Type::U8, value), BufferStatus::OutOfBounds);
    EXPECT_EQ(empty.Seek(SeekBase::Relative, -3), 0);
    EXPECT_EQ(empty.Crc32(5, 5), 0xFFFFFFFF);
}

TEST_F(Buffers, TheEndOfFixedAndFastBuffers) {
    const int fixed = buffer_of("abc");
    call("buffer_seek", fixed, 2, 1);
    EXPECT_EQ(call("buffer_write", fixed, 4, 0), -2);
    EXPECT_EQ(call("buffer_write", fixed, 99, 0), -1);
    EXPECT_EQ(error_in("buffer_read", fixed, 4), "Attempting to read from outside the buffer, returning 0");
    EXPECT_EQ(call("buffer_peek", fixed, 2, 4), kUndefined);
    EXPECT_EQ(call("buffer_read", fixed, 11), "c");

    const int fast = buffer_of("a", BufferKind::Fast);
    EXPECT_EQ(call("buffer_read", fast, 1), 0);
    EXPECT_EQ(call("buffer_write", fast, 2, 0), -4);
    EXPECT_EQ(call("buffer_peek", fast, 0, 1), 97);
}

TEST_F(Buffers, TheTableReportsMisuse) {
    EXPECT_EQ(error_in("buffer_create", -1, 0, 1), "buffer_create: Illegal size -1");
    EXPECT_EQ(error_in("buffer_create", 1, 0, 0), "buffer_create: Illegal alignment size 0");
    EXPECT_THAT(error_in("buffer_create", 1, 7, 1), HasSubstr("Unknown buffer type"));
    EXPECT_EQ(call("buffer_create", 1, 0, 1), 0);
    EXPECT_EQ(error_in("buffer_copy", 0, 0, 1, 0, 0), "Source and Destination buffers can't be the same");
    EXPECT_EQ(call("buffer_exists", kUndefined), kFalse);
    call("buffer_delete", -5);
    call("buffer_delete", 0);
    EXPECT_EQ(error_in("buffer_tell", 0), "Illegal Buffer Index 0");
}

TEST_F(Buffers, ScriptsSizeFillAndDigestThem) {
    constexpr int kU8 = 1, kS16 = 4, kF64 = 9;
    const int buffer = Buffer_Create(10, BufferKind::Fixed, 4);
    const int text = buffer_of("-abc-");
    folder.write("save/tail.bin", "XY");
    expect_results({
        {"buffer_sizeof", {kS16}, 2},
        {"buffer_sizeof", {kF64}, 8},
        {"buffer_get_type", {buffer}, 0},
        {"buffer_get_alignment", {buffer}, 4},
        {"buffer_resize", {buffer, 20}, kUndefined},
        {"buffer_get_size", {buffer}, 20},
        {"buffer_fill", {buffer, 4, kU8, 7, 1}, kUndefined},
        {"buffer_peek", {buffer, 4, kU8}, RValue::int32(7)},
        {"buffer_peek", {buffer, 5, kU8}, RValue::int32(0)},

        {"buffer_md5", {text, 1, 3}, "900150983cd24fb0d6963f7d28e17f72"},
        {"buffer_sha1", {text, 1, 3}, "a9993e364706816aba3e25717850c26c9cd0d89d"},
        {"sha1_string_unicode", {"a"}, "0a04b971b03da607ce6c455184037b660ca89f78"},
        {"buffer_base64_encode", {text, 1, 3}, "YWJj"},
        {"base64_encode", {"abc"}, "YWJj"},
        {"buffer_base64_decode_ext", {text, "YWJj", 2}, kUndefined},
        {"buffer_load_ext", {text, "tail.bin", 3}, kUndefined},
        {"buffer_set_used_size", {text, 4}, kUndefined},
    });
    EXPECT_EQ(call("buffer_get_address", buffer), RValue::pointer(Buffer_Get(buffer)->data()));
    EXPECT_EQ(text_of(text), "-aaXY");
    EXPECT_EQ(text_of(RValue_ToInt32(call("buffer_base64_decode", "YWJj"))), "abc");

    const int empty = Buffer_Create(6, BufferKind::Fixed, 1);
    call("buffer_set_used_size", empty, 4);
    call("buffer_save", empty, "four.bin");
    EXPECT_EQ(folder.read("save/four.bin").size(), 4u);
    EXPECT_EQ(call("md5_file", "four.bin"), call("buffer_md5", empty, 0, 4));
}

TEST_F(Buffers, FillsAndCopiesClipOrWrap) {
    IBuffer aligned(as_bytes("##########"), BufferKind::Fixed, 4);
    aligned.Fill(1, 8, Type::Text, "ab");
    aligned.Fill(0, -1, Type::Text, "");
    EXPECT_EQ(as_text(aligned.bytes()), std::string("#\0\0\0ab\0\0##", 10));

    const int source = buffer_of("12345");
    const std::pair<BufferKind, const char*> cases[] = {
        {BufferKind::Fixed, "..23"}, {BufferKind::Grow, "..2345"}, {BufferKind::Wrap, "4523"}};
    for (const auto& [kind, expected] : cases) {
        const int destination = buffer_of("....", kind);
        call("buffer_copy", source, 1, 99, destination, 2);
        EXPECT_EQ(text_of(destination), expected);
    }
}

TEST_F(Buffers, ManyLapsOfAWrapBufferAreQuickAndExact) {
    // Both counts leave the same remainder in every period that occurs here.
    constexpr int kFew = 421, kMany = kFew + 420 * 5'000'000;
    for (const int stride : {-1, 3, 5, 14}) {
        for (const bool zeros : {false, true}) {
            std::string expected = "#######";
            const int period = stride > 0 ? stride : 2;
            for (int start = 0; start + 2 <= kFew; start += period) {
                for (int i = 0; i < (zeros ? period : 2) && start + i < kFew; ++i)
                    expected[(1 + start + i) % 7] = i < 2 ? "ab"[i] : '\0';
            }
            IBuffer ring(as_bytes("#######"), BufferKind::Wrap, 1);
            ring.Fill(1, kMany, Type::Text, "ab", stride, zeros);
            EXPECT_EQ(as_text(ring.bytes()), expected) << stride << " " << zeros;
        }
    }

    std::string laps;
    for (int i = 0; i < 200'000; ++i) laps += "abc"[(i + 1) % 3];
    const IBuffer ring(as_bytes("abc"), BufferKind::Wrap, 1), flat(as_bytes(laps));
    EXPECT_EQ(ring.Md5(1, 200'000), flat.Md5(0, -1));
    EXPECT_EQ(ring.Sha1(1, 200'000), flat.Sha1(0, -1));
    EXPECT_EQ(ring.Crc32(1, 200'000), flat.Crc32(0, -1));
}

TEST_F(Buffers, FilesTakeTheUsedBytes) {
    const RValue empty = call("buffer_create", 8, 0, 1);
    EXPECT_EQ(call("buffer_save", empty, "empty.bin"), 0);
    EXPECT_EQ(call("buffer_get_size", call("buffer_load", "empty.bin")), 0);
    EXPECT_EQ(call("buffer_base64_encode", empty, 0, -1), "");
    EXPECT_EQ(call("buffer_compress", empty, 0, -1), -1);
    EXPECT_EQ(call("buffer_save", empty, "/elsewhere.bin"), -1);
    EXPECT_EQ(call("buffer_load", "missing.bin"), -1);

    call("buffer_save_ext", buffer_of("12345"), "part.bin", 1, 3);
    const int target = buffer_of("....");
    call("buffer_load_partial", target, "part.bin", 1, -1, 1);
    EXPECT_EQ(text_of(target), ".34.");
    take_console();
    call("buffer_save_ext", target, "/elsewhere.bin", 0, -1);
    EXPECT_THAT(take_console(), testing::HasSubstr("WARNING: Unable to write /elsewhere.bin\n"));
}

TEST_F(Buffers, CompressionRoundTripsAndRefusesDamage) {
    const std::string text(100000, 'z');
    const RValue packed = call("buffer_compress", buffer_of(text), 0, -1);
    EXPECT_EQ(text_of(call("buffer_decompress", packed)), text);
    EXPECT_EQ(call("buffer_decompress", buffer_of(text_of(packed).substr(0, 30))), -1);
    EXPECT_EQ(call("buffer_decompress", buffer_of("plain")), -1);
    EXPECT_THAT(take_console(), HasSubstr("inflate failed with error:-3"));
}

TEST_F(Buffers, CompressedStreamsCheckTheirLength) {
    const Bytes packed = *Zlib_Deflate(as_bytes("alpha"));
    for (const int length : {static_cast<int>(packed.size()), -1, 1000, 3}) {
        CStream stream;
        stream.WriteInteger(length);
        stream.Write(packed);
        stream.Seek(0, SeekBase::Start);
        const std::optional<CStream> inflated = ZDecompressStream(stream);
        EXPECT_EQ(inflated ? as_text(inflated->bytes()) : "none",
                  length == std::ssize(packed) ? "alpha" : "none");
    }
}

TEST_F(Buffers, AsyncSavesAndLoadsReportAtTheNextDrain) {
    const int buffer = buffer_of("abc");
    const RValue id = call("buffer_save_async", buffer, "slot", 1, -1);
    call("buffer_poke", buffer, 1, 1, '!');
    Async_ProcessRequests();
    EXPECT_EQ(folder.read("save/default/slot"), "bc");
    EXPECT_EQ(events.at(0).number, kAsyncSaveLoad);
    EXPECT_EQ(events[0].fields["id"], id);
    EXPECT_EQ(events[0].fields["status"], 1);

    call("buffer_async_group_begin", "default");
    call("buffer_load_async", buffer, "slot", 1, -1);
    call("buffer_load_async", buffer, "missing", 0, -1);
    const int other = buffer_of("xyz");
    call("buffer_load_async", other, "slot", 0, 1);
    EXPECT_EQ(error_in("buffer_save_async", buffer, "x", 0, 1),
              "mixing async save and loads in the same group");
    call("buffer_async_group_end");
    EXPECT_EQ(error_in("buffer_delete", buffer), "Cannot delete buffer, it's in use by 2 others");
    on_event = [&] { EXPECT_EQ(Buffer_Get(buffer)->references, 0); };
    Async_ProcessRequests();
    EXPECT_EQ(events.at(1).fields["status"], 0);
    EXPECT_EQ(text_of(buffer), "abc");
    EXPECT_EQ(text_of(other), "byz");
}

TEST_F(Buffers, AsyncSavesOutliveTheGameAndTheLastOneStands) {
    const auto save_twice = [&] {
        for (const char* text : {"old", "new"}) call("buffer_save_async", buffer_of(text), "slot", 0, -1);
    };
    save_twice();
    call("buffer_async_group_begin", "group");
    save_twice();
    call("buffer_async_group_end");
    restart();
    EXPECT_EQ(events.size(), 0u);
    EXPECT_EQ(folder.read("save/default/slot"), "new");
    EXPECT_EQ(folder.read("save/group/slot"), "new");
}

TEST_F(Buffers, AsyncGroupsKnowTheirOptions) {
    EXPECT_EQ(call("buffer_async_group_option", "showdialog", 0), 1);
    EXPECT_EQ(take_console(), "");
    EXPECT_EQ(call("buffer_async_group_option", "colour", 0), 0);
    EXPECT_EQ(take_console(), "unknown option colour passed to F_BUFFER_Async_Group_Option\n");
}

TEST_F(Buffers, ARefusedLoadGroupLetsItsBuffersGo) {
    folder.write("game/shipped", "x");
    const int buffer = buffer_of("abc");
    call("buffer_async_group_begin", "group");
    for (const char* file : {"shipped", "saved"}) call("buffer_load_async", buffer, file, 0, -1);
    EXPECT_THAT(error_in("buffer_async_group_end"), HasSubstr("Do not mix buffer loads"));
    EXPECT_EQ(error_in("buffer_delete", buffer), "");
}

TEST_F(Buffers, DigestsMatchKnownValues) {
    const char* two_blocks = "abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq";
    EXPECT_EQ(call("md5_string_utf8", ""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(call("md5_string_utf8", two_blocks), "8215ef0796a20bcaaae116d3876c664a");
    EXPECT_EQ(call("sha1_string_utf8", two_blocks), "84983e441c3bd26ebaae4aa1f95129e5e54670f1");
    EXPECT_EQ(call("buffer_crc32", buffer_of("abc"), 0, -1), 3403398717);
    EXPECT_EQ(call("md5_string_unicode", "a\U0001F600"), MD5_Text(Bytes{'a', 0, 0x3D, 0xD8, 0x00, 0xDE}));
    folder.write("game/million", std::string(1000000, 'a'));
    EXPECT_EQ(call("sha1_file", "million"), "34aa973cd4c4daa4f61eeb2bdbad27316534016f");
}

TEST(Base64, RoundTripsAndStopsAtForeignCharacters) {
    const std::pair<const char*, const char*> cases[] = {
        {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo\xFF", "Zm9v/w=="}};
    for (const auto& [plain, encoded] : cases) {
        EXPECT_EQ(Base64_Encode(as_bytes(plain)), encoded);
        EXPECT_EQ(as_text(Base64_Decode(encoded)), plain);
        EXPECT_EQ(Base64_DecodedLength(encoded), std::strlen(plain));
    }
    EXPECT_EQ(as_text(Base64_Decode("Zm9vY mFy")), "foo");
}

TEST(Half, EveryNumberSurvivesAndTheRestRounds) {
    for (int bits = 0; bits <= 0xFFFF; ++bits) {
        const float value = Half_ToFloat(bits);
        ASSERT_EQ(Half_FromReal(value), std::isnan(value) ? (bits & 0x8000) | 0x7E00 : bits);
    }
    EXPECT_EQ(Half_ToFloat(0x3C00), 1);
    EXPECT_EQ(Half_FromReal(2049), 0x6801);
    EXPECT_EQ(Half_FromReal(70000), 0x7C00);
    EXPECT_EQ(Half_FromReal(-1e-30), 0x8000);
}

}  // namespace
}  // namespace skl::test
