#include "runtime/base/base64.h"

#include <algorithm>

namespace skl {
namespace {

constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string_view leading_digits(std::string_view text) {
    return text.substr(0, text.find_first_not_of(kAlphabet));
}

}  // namespace

std::string Base64_Encode(ByteView bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (size_t start = 0; start < bytes.size(); start += 3) {
        const size_t count = std::min<size_t>(3, bytes.size() - start);
        uint32_t group = 0;
        for (size_t i = 0; i < count; ++i) group |= bytes[start + i] << (16 - 8 * i);
        for (size_t i = 0; i < 4; ++i) text += i <= count ? kAlphabet[group >> (18 - 6 * i) & 63] : '=';
    }
    return text;
}

Bytes Base64_Decode(std::string_view text) {
    Bytes bytes;
    uint32_t bits = 0;
    int pending = 0;
    for (const char digit : leading_digits(text)) {
        bits = bits << 6 | static_cast<uint32_t>(kAlphabet.find(digit));
        pending += 6;
        if (pending < 8) continue;
        pending -= 8;
        bytes.push_back(static_cast<uint8_t>(bits >> pending));
    }
    return bytes;
}

size_t Base64_DecodedLength(std::string_view text) { return leading_digits(text).size() * 3 / 4; }

}  // namespace skl
