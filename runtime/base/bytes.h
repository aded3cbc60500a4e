// Little-endian reading and writing of binary data. The reader trusts nothing: it throws ReadError instead
// of leaving its bytes.
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <stdexcept>
#include <string_view>
#include <type_traits>
#include <vector>

namespace skl {

static_assert(std::endian::native == std::endian::little);

using Bytes = std::vector<uint8_t>;
using ByteView = std::span<const uint8_t>;

inline ByteView as_bytes(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}
inline std::string_view as_text(ByteView bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// Malformed binary data. The message says what is wrong; whoever catches it adds the file's name.
struct ReadError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class ByteReader {
public:
    explicit ByteReader(ByteView bytes, size_t position = 0) : bytes_(bytes) { seek(position); }

    template <typename T>
    requires std::is_trivially_copyable_v<T> T read() {
        T value;
        std::memcpy(&value, bytes(sizeof value).data(), sizeof value);
        return value;
    }
    uint8_t u8() { return read<uint8_t>(); }
    uint16_t u16() { return read<uint16_t>(); }
    int16_t i16() { return read<int16_t>(); }
    uint32_t u32() { return read<uint32_t>(); }
    int32_t i32() { return read<int32_t>(); }
    uint64_t u64() { return read<uint64_t>(); }
    int64_t i64() { return read<int64_t>(); }
    float f32() { return read<float>(); }
    double f64() { return read<double>(); }
    bool bool32() { return u32() != 0; }

    ByteView bytes(size_t count) {
        if (count > remaining()) fail_past_end(count);
        position_ += count;
        return bytes_.subspan(position_ - count, count);
    }

    // Text up to a NUL, which is consumed too: the view's data() is therefore a C string.
    std::string_view c_string();

    // A 32-bit count of records of at least `record_size` bytes each, which the remaining bytes must be able
    // to hold. The result is safe to allocate for.
    uint32_t count(size_t record_size);

    void skip(size_t count) { bytes(count); }
    void seek(size_t position);
    void align(size_t multiple) { skip((multiple - position_ % multiple) % multiple); }

    size_t position() const { return position_; }
    size_t remaining() const { return bytes_.size() - position_; }
    ByteView all() const { return bytes_; }

private:
    [[noreturn]] void fail_past_end(size_t count) const;

    ByteView bytes_;
    size_t position_ = 0;
};

class ByteWriter {
public:
    template <typename T>
    requires std::is_trivially_copyable_v<T>
    void write(const T& value) { bytes({reinterpret_cast<const uint8_t*>(&value), sizeof value}); }
    void u8(uint8_t value) { write(value); }
    void u16(uint16_t value) { write(value); }
    void i16(int16_t value) { write(value); }
    void u32(uint32_t value) { write(value); }
    void i32(int32_t value) { write(value); }
    void u64(uint64_t value) { write(value); }
    void i64(int64_t value) { write(value); }
    void f32(float value) { write(value); }
    void f64(double value) { write(value); }
    void bool32(bool value) { u32(value); }

    void bytes(ByteView bytes);
    void c_string(std::string_view text);
    void zeros(size_t count) { data_.resize(data_.size() + count); }
    void align(size_t multiple) { zeros((multiple - size() % multiple) % multiple); }

    // Overwrites four bytes written earlier.
    void patch_u32(size_t position, uint32_t value) { std::memcpy(&data_.at(position + 3) - 3, &value, 4); }

    size_t size() const { return data_.size(); }
    const Bytes& data() const { return data_; }
    Bytes take() { return std::move(data_); }

private:
    Bytes data_;
};

}  // namespace skl
