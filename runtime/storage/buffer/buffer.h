// The byte buffer: a block with a position, a used size, an alignment, and a kind that decides what happens
// at its end. Values are little-endian. Main thread only.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "runtime/base/bytes.h"
#include "runtime/core/calls/args.h"

namespace skl {

enum class BufferKind { Fixed, Grow, Wrap, Fast, VertexBuffer };

// Scripts may pass any number as a type or a seek base.
enum class BufferType { U8 = 1, S8, U16, S16, U32, S32, F16, F32, F64, Bool, String, U64, Text };
enum class SeekBase { Start, Relative, End };

enum class BufferStatus { Ok = 0, BadType = -1, NoRoom = -2, OutOfBounds = -3, NotBytes = -4 };

// 0 for strings, texts and unknown types.
int Buffer_TypeSize(BufferType type);

// Where a count is an int, a negative one means "all".
class IBuffer {
public:
    static constexpr int kAll = -1;

    IBuffer() : IBuffer(0, BufferKind::Grow, 1) {}
    IBuffer(int size, BufferKind kind, int alignment);
    // A copy of the bytes, all of them used.
    explicit IBuffer(ByteView bytes, BufferKind kind = BufferKind::Grow, int alignment = 1);
    IBuffer(IBuffer&&) = default;
    IBuffer& operator=(IBuffer&&) = default;

    BufferKind kind() const { return kind_; }
    int alignment() const { return alignment_; }
    int size() const { return size_; }
    int GetUsedSize() const { return used_; }
    int position() const { return position_; }

    // Stale after a resize.
    uint8_t* data() { return data_; }
    ByteView bytes() const { return {data_, static_cast<size_t>(size_)}; }
    ByteView UsedBytes() const { return bytes().first(used_); }
    // Keeps the bytes where they are: a resize then leaves them to the holder and goes on with a copy.
    std::shared_ptr<const void> ShareBlock() const { return block_; }

    // Script values, at the next aligned position.
    BufferStatus Write(BufferType type, const RValue& value);
    BufferStatus Read(BufferType type, RValue& out);
    // At an offset, unaligned, without moving. Outside the buffer Peek gives undefined, or 0 if it is a fast
    // one; a wrapping buffer has no outside.
    RValue Peek(int offset, BufferType type) const;
    void Poke(int offset, BufferType type, const RValue& value);
    // With a stride of 0 or less, elements follow one another at the buffer's alignment.
    void Fill(int offset, int count, BufferType type, const RValue& value, int stride = -1,
              bool zero_fill = true);

    // Fields of records such as saved games, aligned like Write and Read. A write that does not fit sets
    // `write_failed`; a read past the used bytes throws ReadError.
    void WriteInt16(int16_t value) { WriteField(value); }
    void WriteInt32(int32_t value) { WriteField(value); }
    void WriteUInt32(uint32_t value) { WriteField(value); }
    void WriteInt64(int64_t value) { WriteField(value); }
    void WriteFloat(float value) { WriteField(value); }
    void WriteDouble(double value) { WriteField(value); }
    void WriteFlag(bool value) { WriteInt32(value); }
    // No text at all is written as the one character 0x04.
    void WriteString(std::optional<std::string_view> text);
    int16_t ReadInt16() { return ReadField<int16_t>(); }
    int32_t ReadInt32() { return ReadField<int32_t>(); }
    uint32_t ReadUInt32() { return ReadField<uint32_t>(); }
    int64_t ReadInt64() { return ReadField<int64_t>(); }
    float ReadFloat() { return ReadField<float>(); }
    double ReadDouble() { return ReadField<double>(); }
    bool ReadFlag() { return ReadInt32() != 0; }
    std::string ReadString();
    // A 32-bit count of records of at least `record_size` bytes, which the remaining bytes must be able to
    // hold. The result is safe to allocate for.
    int ReadCount(int record_size = 4);

    // Raw bytes at the position, unaligned. WriteBytes writes all or nothing; the others clip or wrap, and
    // give the number of bytes copied.
    BufferStatus WriteBytes(ByteView bytes);
    int WriteData(ByteView bytes);
    int ReadData(std::span<uint8_t> destination);

    // Gives the new position.
    int Seek(SeekBase base, int offset);
    // False, with nothing changed, for a size that is negative or cannot be had.
    bool Resize(int64_t size);
    // Only ever raises the used size.
    void MarkUsed(int64_t end);

    void CopyTo(int offset, int count, IBuffer& destination, int destination_offset) const;

    bool SaveToFile(std::string_view name, int offset = 0, int count = kAll) const;
    bool LoadFromFile(std::string_view name, int source_offset = 0, int count = kAll, int offset = 0);

    std::string Base64Encode(int offset, int count) const;
    bool Base64Decode(std::string_view text, int offset, int count = kAll);

    // Over the whole size, not only the used bytes.
    std::string Md5(int offset, int count) const;
    std::string Sha1(int offset, int count) const;
    uint32_t Crc32(int offset, int count) const;

    // In zlib format. Nothing for an empty range and for damaged data.
    std::optional<Bytes> Compress(int offset = 0, int count = kAll) const;
    std::optional<Bytes> Decompress() const;

    // Sounds and pending loads that use the buffer; scripts cannot delete it meanwhile.
    int references = 0;
    bool write_failed = false;

private:
    struct ByteRun {
        int offset;
        size_t count;
    };

    template <typename T>
    void WriteField(T value) {
        WriteFieldBytes({reinterpret_cast<const uint8_t*>(&value), sizeof value});
    }
    template <typename T>
    T ReadField() {
        return ByteReader(ReadFieldBytes(sizeof(T))).read<T>();
    }
    void WriteFieldBytes(ByteView field);
    ByteView ReadFieldBytes(size_t count);

    bool Wraps() const { return kind_ == BufferKind::Wrap && size_ > 0; }
    bool Fits(int64_t offset, size_t count) const { return offset + static_cast<int64_t>(count) <= size_; }
    void MoveTo(int64_t position);
    void Advance(size_t count);
    ByteRun TakeRun(size_t count);
    void AlignPosition();
    BufferStatus WriteAligned(ByteView encoded);
    void Store(int64_t offset, ByteView source);
    void Load(int64_t offset, std::span<uint8_t> destination) const;
    RValue DecodeAt(int offset, BufferType type) const;
    ByteView UsedRange(int offset, int count) const;
    void DigestInPieces(int offset, int count, auto add) const;

    std::shared_ptr<Bytes> block_ = std::make_shared<Bytes>();
    uint8_t* data_ = nullptr;  // the first aligned byte of the block
    BufferKind kind_;
    int alignment_;
    int size_ = 0;
    int used_ = 0;
    int position_ = 0;
    // Where the block starts in the stream, modulo the alignment: a wrap buffer aligns to the stream.
    int phase_ = 0;
};

// Copies `count` bytes, clipped at either end unless that side wraps. Gives the offset behind the last byte
// written, or -1 when there was nothing to copy or no place for it.
int Buffer_CopyMemory(std::span<uint8_t> destination, ByteView source, int source_offset, int count,
                      int destination_offset, bool destination_wraps, bool source_wraps);

// The same into a buffer, which grows or wraps as its kind says. The position stays.
int Buffer_CopyFromMemory(IBuffer& destination, ByteView source, int source_offset, int count,
                          int destination_offset, bool source_wraps = false);

}  // namespace skl
