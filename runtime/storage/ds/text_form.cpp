#include "runtime/storage/ds/text_form.h"

#include <algorithm>

#include "runtime/base/split.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/values/array.h"

namespace skl {
namespace {

constexpr int kNewestGeneration = 3;
constexpr size_t kDeepestArray = 256;
constexpr size_t kSmallestRecord = 4;

void write_value(CStream& stream, const RValue& value, std::vector<const void*>& open_arrays) {
    const RefDynamicArrayOfRValue* array = value.array();
    if (array && (open_arrays.size() == kDeepestArray || std::ranges::count(open_arrays, array) > 0)) {
        return stream.WriteInteger(static_cast<int>(Kind::Undefined));
    }
    stream.WriteInteger(static_cast<int>(value.kind()));
    switch (value.kind()) {
        case Kind::Real:
        case Kind::Bool: return stream.WriteReal(value.real());
        case Kind::String: return stream.WriteString(value.text());
        case Kind::Pointer:
        case Kind::Int64:
        case Kind::Ref: return stream.WriteLong(static_cast<int64_t>(value.bits()));
        case Kind::Int32: return stream.WriteInteger(static_cast<int32_t>(value.integer()));
        case Kind::Undefined: return;
        case Kind::Array:
            stream.WriteInteger(array->GetLength());
            open_arrays.push_back(array);
            for (const RValue& item : array->items) write_value(stream, item, open_arrays);
            return open_arrays.pop_back();
        default:
            g_DebugConsole.Output("Attempting to WriteValue for unsupported type %d\n",
                                  static_cast<int>(value.kind()));
    }
}

class RecordReader {
public:
    RecordReader(CStream& stream, DsRecordMode mode) : stream_(stream), mode_(mode) {}

    RValue value() {
        const auto kind = static_cast<Kind>(stream_.ReadInteger());
        if (mode_ == DsRecordMode::Legacy) return legacy_value(kind);
        if (mode_ == DsRecordMode::Generation1 && kind > Kind::Array) return RValue::undefined();
        switch (kind) {
            case Kind::Real: return stream_.ReadReal();
            case Kind::Bool: return RValue::boolean(stream_.ReadReal() != 0);
            case Kind::String: return stream_.ReadString();
            case Kind::Array: return array();
            case Kind::Pointer: return RValue::pointer(reinterpret_cast<const void*>(stream_.ReadLong()));
            case Kind::Int64: return RValue::int64(stream_.ReadLong());
            case Kind::Ref: return RValue::ref(static_cast<int32_t>(stream_.ReadLong()));
            case Kind::Int32: return RValue::int32(stream_.ReadInteger());
            case Kind::Undefined: break;
            default:
                g_DebugConsole.Output("Attempting to ReadValue for unsupported type %d\n",
                                      static_cast<int>(kind));
        }
        return RValue::undefined();
    }

    std::vector<RValue> values(int64_t count) {
        return repeat(count, [this] { return value(); });
    }

private:
    template <typename Read>
    std::vector<RValue> repeat(int64_t count, Read read) {
        if (static_cast<uint64_t>(count) > stream_.Remaining() / kSmallestRecord)
            throw ReadError("bad count");
        std::vector<RValue> items;
        while (std::ssize(items) < count) items.push_back(read());
        return items;
    }

    RValue legacy_value(Kind kind) {
        const double real = stream_.ReadReal();
        std::string text = stream_.ReadString();
        return kind == Kind::String ? RValue(std::move(text)) : RValue(real);
    }

    // The older generations knew only arrays of rows; the second one let a single row stand for a flat array.
    RValue array() {
        if (++depth_ > kDeepestArray) throw ReadError("arrays nested too deeply");
        const auto row = [this] { return RValue_MakeArray(values(stream_.ReadInteger())); };
        RValue result;
        if (mode_ == DsRecordMode::Current) {
            result = row();
        } else {
            const int rows = stream_.ReadInteger();
            result =
                rows == 1 && mode_ == DsRecordMode::Generation2 ? row() : RValue_MakeArray(repeat(rows, row));
        }
        --depth_;
        return result;
    }

    CStream& stream_;
    const DsRecordMode mode_;
    size_t depth_ = 0;
};

RValue legacy_map_field(std::string digits, bool is_string) {
    if (!is_string) digits.resize(2 * sizeof(double), '0');
    CStream stream;
    stream.ConvertFromString(digits);
    if (is_string) return as_text(stream.bytes());
    return std::bit_cast<double>(__builtin_bswap64(stream.ReadLong()));
}

}  // namespace

CStream DS_BeginText(DsTextKind kind, std::initializer_list<int> shape) {
    CStream stream;
    stream.WriteInteger(static_cast<int>(kind) + kNewestGeneration);
    for (const int number : shape) stream.WriteInteger(number);
    return stream;
}

void DS_WriteValue(CStream& stream, const RValue& value) {
    std::vector<const void*> open_arrays;
    write_value(stream, value, open_arrays);
}

void DS_WriteValues(CStream& stream, std::span<const RValue> values) {
    for (const RValue& value : values) DS_WriteValue(stream, value);
}

bool DS_ReadText(std::string_view text, DsTextKind kind, bool legacy,
                 const std::function<void(CStream&, DsRecordMode)>& read) {
    static constexpr DsRecordMode kModes[] = {DsRecordMode::Generation1, DsRecordMode::Generation2,
                                              DsRecordMode::Current};
    CStream stream;
    stream.ConvertFromString(text);
    const int64_t generation = int64_t{stream.ReadInteger()} - static_cast<int>(kind);
    if (generation < 1 || generation > kNewestGeneration) return false;
    try {
        read(stream, legacy ? DsRecordMode::Legacy : kModes[generation - 1]);
        return true;
    } catch (const ReadError&) {
        return false;
    }
}

RValue DS_ReadValue(CStream& stream, DsRecordMode mode) { return RecordReader(stream, mode).value(); }

std::vector<RValue> DS_ReadValues(CStream& stream, DsRecordMode mode, int64_t count) {
    return RecordReader(stream, mode).values(count);
}

std::vector<RValue> DS_ReadLegacyMap(std::string_view text) {
    constexpr int kStringKey = 1;
    constexpr int kStringValue = 2;
    std::vector<RValue> fields;
    while (!text.empty()) {
        std::string_view entry = take_field(text, ",");
        const std::string_view flag = take_field(entry, ":");
        if (flag.size() != 1) break;
        fields.push_back(legacy_map_field(std::string(take_field(entry, ":")), (flag[0] - '0') & kStringKey));
        fields.push_back(legacy_map_field(std::string(entry), (flag[0] - '0') & kStringValue));
    }
    return fields;
}

}  // namespace skl
