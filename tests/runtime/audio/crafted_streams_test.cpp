// Ogg files that would make the decoder crash, hang or take all memory.
#include <ogg/ogg.h>

#include "runtime/audio/ogg/decoder.h"
#include "tests/runtime/audio/audio_test.h"
#include "tests/support/ogg_pages.h"

namespace skl::test {
namespace {

constexpr int kBadHeader = -133;

// As Vorbis packs them, from the lowest bit of a byte on.
uint32_t bits_at(const Bytes& data, size_t from, int count) {
    uint32_t bits = 0;
    for (int i = 0; i < count; ++i) bits |= (data[(from + i) / 8] >> (from + i) % 8 & 1) << i;
    return bits;
}

TEST(CraftedStreams, UnsafeCodebooksAreRefused) {
    constexpr uint32_t kMark = 0x564342;
    struct Field {
        int offset;  // in bits, from the codebook's mark
        int width;
        uint32_t value;
    };
    const Field kNoDimension{24, 16, 0}, kTooManyDimensions{24, 16, 63}, kLongFirstWord{66, 5, 31};
    const Bytes good = test_stream("mono");
    int books = 0;
    for (size_t at = 0; at + 71 < good.size() * 8; ++at) {
        if (bits_at(good, at, 24) != kMark) continue;
        ++books;
        for (const Field& field : {kNoDimension, kTooManyDimensions, kLongFirstWord}) {
            const bool lists_all_words = bits_at(good, at + 64, 2) == 0;
            if (field.offset == kLongFirstWord.offset && !lists_all_words) continue;
            Bytes bad = good;
            for (int i = 0; i < field.width; ++i) {
                const size_t bit = at + field.offset + i;
                bad[bit / 8] = (bad[bit / 8] & ~(1 << bit % 8)) | (field.value >> i & 1) << bit % 8;
            }
            mend_checksums(bad);
            OggDecoder decoder;
            EXPECT_EQ(decoder.Open({"bad", "", bad, nullptr}), kBadHeader)
                << "book " << books << ", bit " << field.offset;
        }
    }
    EXPECT_GT(books, 20);
}

TEST(CraftedStreams, ADecoderIsNotUsedAfterAnError) {
    Bytes image = test_stream("stereo");
    image[image.size() * 3 / 4] ^= 1;  // in the second page of three
    OggDecoder decoder;
    ASSERT_EQ(decoder.Open({"damaged", "", image, nullptr}), 0);
    Bytes samples(4096);
    int result = 1;
    while (result > 0) result = decoder.Read(samples);
    EXPECT_LT(result, 0);
    EXPECT_EQ(decoder.Read(samples), result);
    EXPECT_EQ(decoder.Seek(0), result);
}

// The fields of a header, from the lowest bit on.
class HeaderWriter {
public:
    explicit HeaderWriter(int kind) {
        oggpack_writeinit(&bits_);
        write(kind, 8);
        for (const char letter : std::string("vorbis")) write(letter, 8);
    }
    ~HeaderWriter() { oggpack_writeclear(&bits_); }
    HeaderWriter(const HeaderWriter&) = delete;
    HeaderWriter& operator=(const HeaderWriter&) = delete;

    void write(uint32_t value, int width, int times = 1) {
        for (; times > 0; --times) oggpack_write(&bits_, value, width);
    }
    ogg_packet packet(int number) {
        return {.packet = oggpack_get_buffer(&bits_),
                .bytes = oggpack_bytes(&bits_),
                .b_o_s = number == 0,
                .e_o_s = 0,
                .granulepos = 0,
                .packetno = number};
    }

private:
    oggpack_buffer bits_;
};

// Silence, with the shortest headers. A residue's table has a row for each of 2 to the power of `dimensions`.
Bytes smallest_stream(int floor_type, int dimensions, int submaps, int modes) {
    HeaderWriter identification(1), comments(3), setup(5);
    identification.write(0, 32);
    identification.write(1, 8);  // channels
    identification.write(kRate, 32);
    identification.write(0, 32, 3);
    identification.write(8, 4, 2);  // block sizes
    identification.write(1, 1);
    comments.write(0, 32, 2);
    comments.write(1, 1);

    setup.write(0, 8);  // one codebook, all of whose words are as long
    setup.write(0x564342, 24);
    setup.write(dimensions, 16);
    setup.write(1 << dimensions, 24);
    setup.write(1, 1);
    setup.write(dimensions - 1, 5);
    setup.write(1 << dimensions, dimensions + 1);
    setup.write(1, 4);
    setup.write(0, 1, 32 + 32 + 4 + 1 + 2);  // two values of a bit
    setup.write(0, 6 + 16);
    setup.write(0, 6);
    setup.write(floor_type, 16);
    if (floor_type == 0) {
        setup.write(1, 8);   // order
        setup.write(1, 16);  // rate
        setup.write(1, 16);
        setup.write(0, 6 + 8 + 4 + 8);
    } else {
        setup.write(0, 5 + 2);
        setup.write(7, 4);
    }
    setup.write(0, 6 + 16);  // one residue
    setup.write(0, 24, 3);
    setup.write(1, 6);
    setup.write(0, 8 + 2 * 4);
    setup.write(0, 6 + 16);  // one mapping
    setup.write(1, 1);
    setup.write(submaps - 1, 4);
    setup.write(0, 1 + 2 + (submaps > 1 ? 4 : 0));
    setup.write(0, 24, submaps);
    setup.write(modes - 1, 6);
    setup.write(0, 1, (1 + 16 + 16 + 8) * modes);
    setup.write(1, 1);

    ogg_stream_state stream;
    ogg_stream_init(&stream, 1);
    Bytes file;
    const auto add = [&](ogg_packet packet) {
        ogg_stream_packetin(&stream, &packet);
        for (ogg_page page; ogg_stream_flush(&stream, &page) != 0;) {
            file.insert(file.end(), page.header, page.header + page.header_len);
            file.insert(file.end(), page.body, page.body + page.body_len);
        }
    };
    add(identification.packet(0));
    add(comments.packet(1));
    add(setup.packet(2));
    uint8_t silence[4] = {};
    for (int number = 3; number < 9; ++number)
        add({silence, sizeof silence, 0, number == 8, (number - 3) * 128, number});
    ogg_stream_clear(&stream);
    return file;
}

TEST(CraftedStreams, FloorsAndTablesThatAreUnsafeAreRefused) {
    const struct {
        int floor_type, dimensions, submaps, modes, result;
    } cases[] = {
        {1, 4, 1, 1, 0},
        {1, 4, 16, 64, 0},
        {0, 4, 1, 1, kBadHeader},
        {1, 13, 16, 64, kBadHeader},  // would fill 600 MB from a file of 1 KB
    };
    for (const auto& test : cases) {
        const Bytes image = smallest_stream(test.floor_type, test.dimensions, test.submaps, test.modes);
        OggDecoder decoder;
        EXPECT_EQ(decoder.Open({"crafted", "", image, nullptr}), test.result)
            << test.floor_type << " " << test.dimensions;
    }
}

}  // namespace
}  // namespace skl::test
