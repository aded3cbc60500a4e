#include "runtime/base/digest.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

#include "runtime/base/numeric.h"
#include "runtime/base/text.h"

namespace skl {
namespace {

constexpr size_t kBlockSize = 64;
constexpr size_t kLengthSize = 8;

void process_block(Md5Context& context) {
    static constexpr int kShifts[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};
    static const auto kSines = [] {
        std::array<uint32_t, 64> sines{};
        for (int i = 0; i < 64; ++i) sines[i] = to_int<uint32_t>(std::ldexp(std::fabs(std::sin(i + 1)), 32));
        return sines;
    }();
    const auto words = ByteReader(context.input.block).read<std::array<uint32_t, 16>>();
    auto [a, b, c, d] = context.state;
    for (int i = 0; i < 64; ++i) {
        const int round = i / 16;
        const uint32_t mixes[] = {(b & c) | (~b & d), (d & b) | (~d & c), b ^ c ^ d, c ^ (b | ~d)};
        const int picks[] = {i, 5 * i + 1, 3 * i + 5, 7 * i};
        const uint32_t sum = a + mixes[round] + kSines[i] + words[picks[round] % 16];
        a = std::exchange(d, std::exchange(c, b));
        b += std::rotl(sum, kShifts[round][i % 4]);
    }
    context.state = {context.state[0] + a, context.state[1] + b, context.state[2] + c, context.state[3] + d};
}

void process_block(Sha1Context& context) {
    static constexpr uint32_t kRoundConstants[] = {0x5A827999, 0x6ED9EBA1, 0x8F1BBCDC, 0xCA62C1D6};
    ByteReader block(context.input.block);
    std::array<uint32_t, 80> w{};
    std::array<uint32_t, 5> registers = context.state;
    for (int i = 0; i < 80; ++i) {
        w[i] = i < 16 ? __builtin_bswap32(block.u32())
                      : std::rotl(w[i - 3] ^ w[i - 8] ^ w[i - 14] ^ w[i - 16], 1);
        const auto [a, b, c, d, e] = registers;
        const uint32_t mixes[] = {(b & c) | (~b & d), b ^ c ^ d, (b & c) | (b & d) | (c & d), b ^ c ^ d};
        registers = {std::rotl(a, 5) + mixes[i / 20] + e + kRoundConstants[i / 20] + w[i], a,
                     std::rotl(b, 30), c, d};
    }
    for (size_t i = 0; i < registers.size(); ++i) context.state[i] += registers[i];
}

template <typename Context>
void add_bytes(Context& context, ByteView bytes) {
    DigestInput& input = context.input;
    while (!bytes.empty()) {
        const size_t filled = input.length % kBlockSize;
        const size_t count = std::min(bytes.size(), kBlockSize - filled);
        std::copy_n(bytes.begin(), count, input.block.begin() + filled);
        input.length += count;
        bytes = bytes.subspan(count);
        if (filled + count == kBlockSize) process_block(context);
    }
}

// The two digests end a message alike, but for the byte order of its length.
template <typename Context>
void add_padding(Context& context, std::endian order) {
    const uint64_t bits = context.input.length * 8;
    ByteWriter padding;
    padding.u8(0x80);
    padding.zeros((2 * kBlockSize - kLengthSize - 1 - context.input.length % kBlockSize) % kBlockSize);
    padding.u64(order == std::endian::big ? __builtin_bswap64(bits) : bits);
    add_bytes(context, padding.data());
}

}  // namespace

void MD5_Begin(Md5Context& context) { context = {{0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476}, {}}; }

void MD5_AddBytes(Md5Context& context, ByteView bytes) { add_bytes(context, bytes); }

std::string MD5_Finish(Md5Context& context) {
    add_padding(context, std::endian::little);
    std::string text;
    for (const uint32_t word : context.state) text += format("%08x", __builtin_bswap32(word));
    return text;
}

std::string MD5_Text(ByteView message) {
    Md5Context context;
    MD5_Begin(context);
    MD5_AddBytes(context, message);
    return MD5_Finish(context);
}

void SHA1_Begin(Sha1Context& context) {
    context = {{0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476, 0xC3D2E1F0}, {}};
}

void SHA1_AddBytes(Sha1Context& context, ByteView bytes) {
    if (context.computed && !bytes.empty()) context.corrupted = true;
    if (!context.corrupted) add_bytes(context, bytes);
}

bool SHA1_Finish(Sha1Context& context) {
    if (!std::exchange(context.computed, true)) add_padding(context, std::endian::big);
    return !context.corrupted;
}

std::string SHA1_Text(const Sha1Context& finished) {
    std::string text;
    for (const uint32_t word : finished.state) text += format("%08x", word);
    return text;
}

std::string SHA1_Text(ByteView message) {
    Sha1Context context;
    SHA1_Begin(context);
    SHA1_AddBytes(context, message);
    SHA1_Finish(context);
    return SHA1_Text(context);
}

}  // namespace skl
