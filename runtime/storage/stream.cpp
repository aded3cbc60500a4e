#include "runtime/storage/stream.h"

#include <algorithm>

#include "runtime/core/reports/console.h"
#include "runtime/storage/compression.h"

namespace skl {
namespace {

// -1 for any other character.
int hex_value(char digit) {
    const char lower = ascii_lower(digit);
    if (is_digit(lower)) return lower - '0';
    return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
}

}  // namespace

size_t CStream::Seek(int64_t offset, SeekBase base) {
    if (base == SeekBase::Relative) offset += static_cast<int64_t>(position_);
    if (base == SeekBase::End) offset += std::ssize(data_);
    return position_ = std::clamp<int64_t>(offset, 0, std::ssize(data_));
}

void CStream::Write(ByteView bytes) {
    if (bytes.size() > Remaining()) data_.resize(position_ + bytes.size());
    std::ranges::copy(bytes, data_.data() + position_);
    position_ += bytes.size();
}

void CStream::WriteString(std::string_view text) {
    WriteInteger(static_cast<int32_t>(text.size()));
    Write(as_bytes(text));
}

ByteView CStream::Read(size_t count) {
    const ByteView read = bytes().subspan(position_, std::min(count, Remaining()));
    position_ += read.size();
    return read;
}

std::string CStream::ReadString() { return std::string(as_text(Read(std::max(ReadInteger(), 0)))); }

std::string CStream::ConvertToString() const {
    constexpr std::string_view kDigits = "0123456789ABCDEF";
    std::string text;
    text.reserve(2 * position_);
    for (const uint8_t byte : bytes().first(position_)) text += {kDigits[byte >> 4], kDigits[byte & 15]};
    return text;
}

void CStream::ConvertFromString(std::string_view text) {
    if (text.empty()) return;
    *this = {};
    for (; text.size() >= 2 && hex_value(text[0]) >= 0 && hex_value(text[1]) >= 0; text.remove_prefix(2)) {
        data_.push_back(static_cast<uint8_t>(hex_value(text[0]) << 4 | hex_value(text[1])));
    }
}

std::optional<CStream> ZDecompressStream(CStream& source) {
    const int length = source.ReadInteger();
    if (static_cast<size_t>(length) > source.Remaining()) return std::nullopt;
    if (length == 0) source.Seek(0, SeekBase::Start);
    g_DebugConsole.Output("ZDecompressStream %d\n", length);
    Inflated inflated = Zlib_Inflate(source.Read(length == 0 ? source.Remaining() : length));
    if (!inflated.bytes) return std::nullopt;
    g_DebugConsole.Output("Done ZDecompressStream\n");
    return CStream(std::move(*inflated.bytes));
}

}  // namespace skl
