// The buffer's block and position, and typed and raw access to it. Operations on whole ranges are in
// ranges.cpp.
#include "runtime/storage/buffer/buffer.h"

#include <algorithm>
#include <array>

#include "runtime/base/half.h"
#include "runtime/base/numeric.h"
#include "runtime/core/reports/memory.h"
#include "runtime/core/values/convert.h"

namespace skl {
namespace {

constexpr int kAlignmentModulus = 512;
constexpr int64_t kLargestSize = INT32_MAX;
constexpr int64_t kFirstGrownSize = 4;

bool is_known(BufferType type) { return type >= BufferType::U8 && type <= BufferType::Text; }
bool is_text(BufferType type) { return type == BufferType::String || type == BufferType::Text; }

int64_t round_up(int64_t value, int multiple) { return (value + multiple - 1) / multiple * multiple; }

template <typename T>
std::string bytes_of(T value) {
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

// As a string, which holds the bytes of a number without allocating. Empty for an unknown type.
std::string encode(BufferType type, const RValue& value) {
    const Args args({&value, 1}, "buffer_write");
    switch (type) {
        case BufferType::U8:
        case BufferType::S8: return bytes_of(static_cast<uint8_t>(args.int32(0)));
        case BufferType::U16: return bytes_of(static_cast<uint16_t>(args.uint32(0)));
        case BufferType::S16: return bytes_of(static_cast<int16_t>(args.int32(0)));
        case BufferType::U32: return bytes_of(args.uint32(0));
        case BufferType::S32: return bytes_of(args.int32(0));
        case BufferType::F16: return bytes_of(Half_FromReal(args.real(0)));
        case BufferType::F32: return bytes_of(args.float32(0));
        case BufferType::F64: return bytes_of(args.real(0));
        case BufferType::Bool: return bytes_of(args.boolean(0));
        case BufferType::U64: return bytes_of(RValue_ToInt64(value));
        case BufferType::String: return args.string(0) + '\0';
        case BufferType::Text: return args.string(0);
    }
    return {};
}

RValue decode_number(BufferType type, ByteReader reader) {
    switch (type) {
        case BufferType::U8:
        case BufferType::Bool: return RValue::int32(reader.u8());
        case BufferType::S8: return RValue::int32(reader.read<int8_t>());
        case BufferType::U16: return RValue::int32(reader.u16());
        case BufferType::S16: return RValue::int32(reader.i16());
        case BufferType::U32: return RValue::int64(reader.u32());
        case BufferType::S32: return RValue::int32(reader.i32());
        case BufferType::F16: return Half_ToFloat(reader.u16());
        case BufferType::F32: return reader.f32();
        case BufferType::F64: return reader.f64();
        case BufferType::U64: return RValue::int64(reader.i64());
        default: return 0;
    }
}

}  // namespace

int Buffer_TypeSize(BufferType type) {
    static constexpr int kSizes[] = {0, 1, 1, 2, 2, 4, 4, 2, 4, 8, 1, 0, 8, 0};
    return is_known(type) ? kSizes[static_cast<int>(type)] : 0;
}

IBuffer::IBuffer(int size, BufferKind kind, int alignment)
    : kind_(kind),
      alignment_(
          static_cast<int>(Support_NextPowerOfTwo(static_cast<uint32_t>(alignment) % kAlignmentModulus))) {
    Resize(0);
    if (size > 0 && !Resize(size)) MemoryManager_ReportFailure(size);
}

IBuffer::IBuffer(ByteView bytes, BufferKind kind, int alignment) : IBuffer(0, kind, alignment) {
    if (Resize(std::ssize(bytes))) {
        Store(0, bytes);
    } else {
        MemoryManager_ReportFailure(bytes.size());
    }
}

bool IBuffer::Resize(int64_t size) {
    if (size < 0 || size > kLargestSize) return false;
    const ptrdiff_t old_start = data_ - block_->data();
    const size_t old_end = block_->size();
    try {
        if (block_.use_count() > 1) block_ = std::make_shared<Bytes>(*block_);
        block_->resize(size + alignment_);
    } catch (const std::bad_alloc&) {
        return false;
    }
    if (block_->size() < block_->capacity() / 4) block_->shrink_to_fit();

    data_ = block_->data() + (-reinterpret_cast<uintptr_t>(block_->data()) & (alignment_ - 1));
    const int64_t kept = std::min<int64_t>(size_, size);
    if (data_ != block_->data() + old_start) std::memmove(data_, block_->data() + old_start, kept);
    // What lies past the old block is zero already.
    std::fill(data_ + kept, std::max(data_ + kept, block_->data() + std::min(old_end, block_->size())), 0);

    size_ = static_cast<int>(size);
    if (position_ >= size_) position_ = phase_ = 0;
    used_ = std::min(std::max(used_, position_), size_);
    return true;
}

void IBuffer::MarkUsed(int64_t end) { used_ = static_cast<int>(std::clamp<int64_t>(end, used_, size_)); }

void IBuffer::MoveTo(int64_t position) {
    if (!Wraps()) {
        position_ = static_cast<int>(std::clamp<int64_t>(position, 0, kLargestSize));
        return;
    }
    position_ = static_cast<int>((position % size_ + size_) % size_);
    phase_ = static_cast<int>((phase_ + position - position_) & (alignment_ - 1));
}

// Ending exactly at the end is no wrap yet.
void IBuffer::Advance(size_t count) {
    if (Fits(position_, count)) {
        position_ += static_cast<int>(count);
    } else {
        MoveTo(position_ + static_cast<int64_t>(count));
    }
}

void IBuffer::AlignPosition() { MoveTo(round_up(int64_t{position_} + phase_, alignment_) - phase_); }

// These two continue at the start when they reach the end; only callers on a wrap buffer let that happen.
void IBuffer::Store(int64_t offset, ByteView source) {
    while (!source.empty()) {
        offset %= size_;
        const size_t count = std::min<size_t>(source.size(), size_ - offset);
        std::memmove(data_ + offset, source.data(), count);
        source = source.subspan(count);
        offset += static_cast<int64_t>(count);
        MarkUsed(offset);
    }
}

void IBuffer::Load(int64_t offset, std::span<uint8_t> destination) const {
    Buffer_CopyMemory(destination, bytes(), static_cast<int>(offset), static_cast<int>(destination.size()), 0,
                      false, true);
}

BufferStatus IBuffer::WriteAligned(ByteView encoded) {
    if (!Wraps() && !Fits(position_, encoded.size())) {
        const int64_t needed = position_ + std::ssize(encoded);
        int64_t grown = size_ > 0 ? size_ : kFirstGrownSize;
        while (grown <= position_ || grown < needed) grown *= 2;
        if (kind_ != BufferKind::Grow || !Resize(grown)) return BufferStatus::NoRoom;
    }
    Store(position_, encoded);
    Advance(encoded.size());
    return BufferStatus::Ok;
}

BufferStatus IBuffer::Write(BufferType type, const RValue& value) {
    if (kind_ != BufferKind::Fast) {
        AlignPosition();
    } else if (type != BufferType::U8) {
        return BufferStatus::NotBytes;
    }
    if (position_ >= size_ && kind_ != BufferKind::Grow) return BufferStatus::NoRoom;
    if (!is_known(type)) return BufferStatus::BadType;
    return WriteAligned(as_bytes(encode(type, value)));
}

RValue IBuffer::DecodeAt(int offset, BufferType type) const {
    if (is_text(type)) {
        const std::string_view rest = as_text(bytes().subspan(offset));
        return rest.substr(0, rest.find('\0'));
    }
    std::array<uint8_t, sizeof(double)> field{};
    Load(offset, std::span(field).first(Buffer_TypeSize(type)));
    return decode_number(type, ByteReader(field));
}

BufferStatus IBuffer::Read(BufferType type, RValue& out) {
    out = 0;
    if (kind_ == BufferKind::Fast) {
        if (type != BufferType::U8) return BufferStatus::NotBytes;
        if (position_ >= size_) return BufferStatus::NoRoom;
        out = data_[position_++];
        return BufferStatus::Ok;
    }
    AlignPosition();
    const int width = Buffer_TypeSize(type);
    if (!Wraps() && !Fits(position_, std::max(width, 1))) return BufferStatus::OutOfBounds;
    if (!is_known(type)) return BufferStatus::BadType;
    out = DecodeAt(position_, type);
    Advance(is_text(type) ? out.text().size() + 1 : width);
    return BufferStatus::Ok;
}

RValue IBuffer::Peek(int offset, BufferType type) const {
    if (kind_ == BufferKind::Fast)
        return type == BufferType::U8 && offset >= 0 && offset < size_ ? data_[offset] : 0;
    if (offset < 0 || (!Wraps() && !Fits(offset, Buffer_TypeSize(type)))) return RValue::undefined();
    return DecodeAt(Wraps() ? offset % size_ : offset, type);
}

void IBuffer::Poke(int offset, BufferType type, const RValue& value) {
    if (offset < 0 || (kind_ == BufferKind::Fast && type != BufferType::U8)) return;
    const std::string encoded = encode(type, value);
    if (Wraps() || Fits(offset, encoded.size())) Store(offset, as_bytes(encoded));
}

void IBuffer::Fill(int offset, int count, BufferType type, const RValue& value, int stride, bool zero_fill) {
    std::string element = encode(type, value);  // may run a script that resizes the buffer
    if (size_ == 0 || (!Wraps() && (offset < 0 || offset >= size_))) return;
    if (stride > 0 && stride < std::ssize(element)) element.resize(stride);
    if (element.empty()) return;

    int64_t at = (int64_t{offset} % size_ + size_) % size_;
    int64_t end = at + (count < 0 ? size_ : count);
    if (!Wraps()) end = std::min<int64_t>(end, size_);
    const int64_t length = std::ssize(element);
    const int64_t period = stride > 0 ? stride : round_up(length, alignment_);
    // In a wrap buffer later laps cover earlier ones, so only the last zeros and elements can show.
    const auto skip_to = [&](int64_t next) {
        static constexpr uint8_t kZero[1] = {};
        for (at = std::max(at, end - size_ - length); zero_fill && at < std::min(next, end); ++at)
            Store(at, kZero);
        at = next;
    };
    if (stride <= 0) skip_to(round_up(at, alignment_));
    at += std::max<int64_t>((end - at) / period - size_ - 1, 0) * period;
    while (at + length <= end) {
        Store(at, as_bytes(element));
        const int64_t start = std::exchange(at, at + length);
        skip_to(start + period);
    }
}

// A record never wraps: its end would overwrite its start.
void IBuffer::WriteFieldBytes(ByteView field) {
    const int64_t start = round_up(position_, alignment_);
    if (kind_ == BufferKind::Grow || Fits(start, field.size())) {
        MoveTo(start);
        if (WriteAligned(field) == BufferStatus::Ok) return;
    }
    write_failed = true;
}

ByteView IBuffer::ReadFieldBytes(size_t count) {
    ByteReader reader(UsedBytes(), round_up(position_, alignment_));
    const ByteView field = reader.bytes(count);
    position_ = static_cast<int>(reader.position());
    return field;
}

void IBuffer::WriteString(std::optional<std::string_view> text) {
    const std::string terminated(text.value_or("\x04"));
    WriteFieldBytes(as_bytes({terminated.c_str(), std::strlen(terminated.c_str()) + 1}));
}

std::string IBuffer::ReadString() {
    const std::string_view text = ByteReader(UsedBytes(), round_up(position_, alignment_)).c_string();
    ReadFieldBytes(text.size() + 1);
    return std::string(text);
}

int IBuffer::ReadCount(int record_size) {
    const int count = ReadInt32();
    if (count < 0 || int64_t{count} * record_size > used_ - position_)
        throw ReadError("a count is out of range");
    return count;
}

BufferStatus IBuffer::WriteBytes(ByteView bytes) {
    if (!Fits(position_, bytes.size())) {
        const int64_t grown =
            std::max(std::min(int64_t{2} * size_, kLargestSize), position_ + std::ssize(bytes));
        if (kind_ != BufferKind::Grow || !Resize(grown)) return BufferStatus::NoRoom;
    }
    Store(position_, bytes);
    Advance(bytes.size());
    return BufferStatus::Ok;
}

// Of the bytes at the position, how many of `count` can be reached; moves past them.
IBuffer::ByteRun IBuffer::TakeRun(size_t count) {
    if (!Wraps()) count = std::min<size_t>(count, std::max(size_ - position_, 0));
    const ByteRun run{position_, count};
    const int phase = phase_;
    if (count > 0) Advance(count);
    phase_ = phase;
    return run;
}

int IBuffer::WriteData(ByteView bytes) {
    if (kind_ == BufferKind::Grow && !bytes.empty() && !Fits(position_, bytes.size()) &&
        !Resize(position_ + std::ssize(bytes))) {
        return 0;
    }
    const ByteRun run = TakeRun(bytes.size());
    Store(run.offset, bytes.first(run.count));
    return static_cast<int>(run.count);
}

int IBuffer::ReadData(std::span<uint8_t> destination) {
    const ByteRun run = TakeRun(destination.size());
    Load(run.offset, destination.first(run.count));
    return static_cast<int>(run.count);
}

int IBuffer::Seek(SeekBase base, int offset) {
    if (base == SeekBase::Relative) {
        MoveTo(int64_t{position_} + offset);
    } else if (base == SeekBase::Start || base == SeekBase::End) {
        position_ = base == SeekBase::Start ? std::max(offset, 0) : size_ - std::clamp(offset, 0, size_);
        phase_ = 0;
    }
    return position_;
}

}  // namespace skl
