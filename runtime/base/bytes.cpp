#include "runtime/base/bytes.h"

#include "runtime/base/text.h"

namespace skl {

std::string_view ByteReader::c_string() {
    const std::string_view rest = as_text(bytes_.subspan(position_));
    const size_t length = rest.find('\0');
    if (length == std::string_view::npos)
        throw ReadError(format("the text at offset %zu has no end", position_));
    position_ += length + 1;
    return rest.substr(0, length);
}

uint32_t ByteReader::count(size_t record_size) {
    const uint32_t records = u32();
    if (record_size > 0 && records > remaining() / record_size) {
        throw ReadError(
            format("the count %u at offset %zu is more than the data holds", records, position_ - 4));
    }
    return records;
}

void ByteReader::seek(size_t position) {
    if (position > bytes_.size()) throw ReadError(format("offset %zu lies outside the data", position));
    position_ = position;
}

void ByteReader::fail_past_end(size_t count) const {
    throw ReadError(format("%zu bytes at offset %zu reach past the end of the data", count, position_));
}

void ByteWriter::bytes(ByteView bytes) { data_.insert(data_.end(), bytes.begin(), bytes.end()); }

void ByteWriter::c_string(std::string_view text) {
    bytes(as_bytes(text));
    u8(0);
}

}  // namespace skl
