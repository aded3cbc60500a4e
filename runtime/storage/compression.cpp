#include "runtime/storage/compression.h"

#define ZLIB_CONST
#include <zlib.h>

#include <array>

#include "runtime/base/scope.h"
#include "runtime/base/text.h"

namespace skl {
namespace {

constexpr size_t kWindowSize = 16384;
constexpr size_t kLargestOutput = INT32_MAX;

}  // namespace

std::optional<Bytes> Zlib_Deflate(ByteView bytes) {
    uLongf size = compressBound(bytes.size());
    Bytes compressed(size);
    if (compress(compressed.data(), &size, bytes.data(), bytes.size()) != Z_OK) return std::nullopt;
    compressed.resize(size);
    return compressed;
}

Inflated Zlib_Inflate(ByteView compressed) {
    z_stream stream{};
    int status = inflateInit(&stream);
    if (status != Z_OK) return {std::nullopt, format("inflateInit failed with error:%d\n", status)};
    const ScopeExit end([&] { inflateEnd(&stream); });
    stream.next_in = compressed.data();
    stream.avail_in = static_cast<uInt>(compressed.size());

    Bytes output;
    std::array<uint8_t, kWindowSize> window;
    while (status == Z_OK) {
        stream.next_out = window.data();
        stream.avail_out = window.size();
        status = inflate(&stream, Z_NO_FLUSH);
        if (stream.total_out > kLargestOutput) {
            status = Z_MEM_ERROR;
        } else {
            output.insert(output.end(), window.data(), stream.next_out);
        }
    }
    if (status == Z_STREAM_END) return {std::move(output), {}};
    return {std::nullopt, format("inflate failed with error:%d %s\n", status, stream.msg ? stream.msg : "")};
}

}  // namespace skl
