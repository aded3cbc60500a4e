// A growable byte stream in memory, with a hexadecimal text form. Unlike ByteReader it forgives: what is read
// past its end is zero or empty.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "runtime/base/bytes.h"
#include "runtime/storage/buffer/buffer.h"

namespace skl {

class CStream {
public:
    CStream() = default;
    explicit CStream(Bytes bytes) : data_(std::move(bytes)) {}

    ByteView bytes() const { return data_; }
    size_t position() const { return position_; }
    size_t Remaining() const { return data_.size() - position_; }
    // Stays within the stream.
    size_t Seek(int64_t offset, SeekBase base);

    void Write(ByteView bytes);
    void WriteInteger(int32_t value) { WriteNumber(value); }
    void WriteLong(int64_t value) { WriteNumber(value); }
    void WriteReal(double value) { WriteNumber(value); }
    void WriteString(std::string_view text);

    // As many of the bytes as remain.
    ByteView Read(size_t count);
    int32_t ReadInteger() { return ReadNumber<int32_t>(); }
    int64_t ReadLong() { return ReadNumber<int64_t>(); }
    double ReadReal() { return ReadNumber<double>(); }
    std::string ReadString();

    // The bytes before the position, in upper case.
    std::string ConvertToString() const;
    // Takes the leading pairs of hexadecimal digits.
    void ConvertFromString(std::string_view text);

private:
    template <typename T>
    void WriteNumber(T value) {
        Write({reinterpret_cast<const uint8_t*>(&value), sizeof value});
    }
    template <typename T>
    T ReadNumber() {
        return Remaining() < sizeof(T) ? T{} : ByteReader(Read(sizeof(T))).read<T>();
    }

    Bytes data_;
    size_t position_ = 0;
};

// Inflates a block of zlib data behind its 32-bit length; a length of 0 means the whole stream.
std::optional<CStream> ZDecompressStream(CStream& source);

}  // namespace skl
