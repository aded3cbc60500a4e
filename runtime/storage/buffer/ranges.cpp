// Operations on whole ranges of a buffer: copies, files, base64, digests and compression.
#include <algorithm>

#include "runtime/base/base64.h"
#include "runtime/base/digest.h"
#include "runtime/base/hash.h"
#include "runtime/core/reports/console.h"
#include "runtime/storage/buffer/buffer.h"
#include "runtime/storage/compression.h"
#include "runtime/storage/files/areas.h"
#include "runtime/storage/http.h"

namespace skl {
namespace {

constexpr int64_t kDigestPiece = 65536;

struct Range {
    int64_t offset;
    int64_t count;
};

int64_t wrapped(int64_t offset, int64_t size) { return (offset % size + size) % size; }

// What a request for `count` bytes at `offset` takes from a block that is not empty.
Range source_range(int64_t size, int offset, int count, bool wraps) {
    const int64_t wanted = count < 0 ? size : count;
    if (wraps) return {wrapped(offset, size), wanted};
    const int64_t start = std::clamp<int64_t>(offset, 0, size - 1);
    return {start, std::min(wanted, size - start)};
}

ByteView clipped(ByteView bytes, int offset, int count) {
    if (bytes.empty()) return bytes;
    const Range range = source_range(std::ssize(bytes), offset, count, false);
    return bytes.subspan(range.offset, range.count);
}

}  // namespace

int Buffer_CopyMemory(std::span<uint8_t> destination, ByteView source, int source_offset, int count,
                      int destination_offset, bool destination_wraps, bool source_wraps) {
    if (source.empty() || destination.empty()) return -1;
    const int64_t size = std::ssize(destination);
    Range from = source_range(std::ssize(source), source_offset, count, source_wraps);
    int64_t to = destination_wraps ? wrapped(destination_offset, size) : std::max(destination_offset, 0);
    if (to >= size) return -1;
    if (!destination_wraps) from.count = std::min(from.count, size - to);

    while (from.count > 0) {
        const int64_t chunk = std::min({from.count, std::ssize(source) - from.offset, size - to});
        std::memmove(&destination[to], &source[from.offset], chunk);
        from = {(from.offset + chunk) % std::ssize(source), from.count - chunk};
        to = destination_wraps ? (to + chunk) % size : to + chunk;
    }
    return static_cast<int>(to);
}

int Buffer_CopyFromMemory(IBuffer& destination, ByteView source, int source_offset, int count,
                          int destination_offset, bool source_wraps) {
    if (source.empty()) return -1;
    const bool wraps = destination.kind() == BufferKind::Wrap && destination.size() > 0;
    const int64_t start =
        wraps ? wrapped(destination_offset, destination.size()) : std::max(destination_offset, 0);
    const int64_t end = start + source_range(std::ssize(source), source_offset, count, source_wraps).count;
    if (destination.kind() == BufferKind::Grow && end > destination.size() && !destination.Resize(end))
        return -1;

    const int result = Buffer_CopyMemory({destination.data(), destination.bytes().size()}, source,
                                         source_offset, count, destination_offset, wraps, source_wraps);
    if (result >= 0) destination.MarkUsed(end);
    return result;
}

void IBuffer::CopyTo(int offset, int count, IBuffer& destination, int destination_offset) const {
    if (count == 0 || (count > 0 && offset >= used_)) return;
    Buffer_CopyFromMemory(destination, bytes(), offset, count, destination_offset, Wraps());
}

ByteView IBuffer::UsedRange(int offset, int count) const { return clipped(UsedBytes(), offset, count); }

bool IBuffer::SaveToFile(std::string_view name, int offset, int count) const {
    return LoadSave_WriteOrReport(name, UsedRange(offset, count));
}

bool IBuffer::LoadFromFile(std::string_view name, int source_offset, int count, int offset) {
    const std::optional<Bytes> file = Http_IsUrl(name) ? std::nullopt : LoadSave_ReadEitherArea(name);
    if (file) Buffer_CopyFromMemory(*this, *file, source_offset, count, offset);
    return file.has_value();
}

std::string IBuffer::Base64Encode(int offset, int count) const {
    return Base64_Encode(UsedRange(offset, count));
}

bool IBuffer::Base64Decode(std::string_view text, int offset, int count) {
    const Bytes decoded = Base64_Decode(text);
    Buffer_CopyFromMemory(*this, decoded, 0, count, offset);
    return !decoded.empty();
}

void IBuffer::DigestInPieces(int offset, int count, auto add) const {
    if (!Wraps()) return add(clipped(bytes(), offset, count));
    Range rest = source_range(size_, offset, count, true);
    // Whole laps, so that every piece is the same.
    Bytes laps(std::min(rest.count, (kDigestPiece / size_ + 1) * size_));
    Load(rest.offset, laps);
    for (; rest.count > 0; rest.count -= std::ssize(laps))
        add(ByteView(laps).first(std::min(rest.count, std::ssize(laps))));
}

std::string IBuffer::Md5(int offset, int count) const {
    Md5Context context;
    MD5_Begin(context);
    DigestInPieces(offset, count, [&](ByteView piece) { MD5_AddBytes(context, piece); });
    return MD5_Finish(context);
}

std::string IBuffer::Sha1(int offset, int count) const {
    Sha1Context context;
    SHA1_Begin(context);
    DigestInPieces(offset, count, [&](ByteView piece) { SHA1_AddBytes(context, piece); });
    SHA1_Finish(context);
    return SHA1_Text(context);
}

uint32_t IBuffer::Crc32(int offset, int count) const {
    uint32_t crc = kCrcOfNothing;
    DigestInPieces(offset, count,
                   [&](ByteView piece) { crc = CRC32_Compute(piece.data(), piece.size(), crc); });
    return crc;
}

std::optional<Bytes> IBuffer::Compress(int offset, int count) const {
    const ByteView range = UsedRange(offset, count);
    return range.empty() ? std::nullopt : Zlib_Deflate(range);
}

std::optional<Bytes> IBuffer::Decompress() const {
    if (used_ == 0) return std::nullopt;
    Inflated inflated = Zlib_Inflate(UsedBytes());
    if (!inflated.bytes) g_DebugConsole.Output("%s", inflated.error.c_str());
    return std::move(inflated.bytes);
}

}  // namespace skl
