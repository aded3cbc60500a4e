// The text form of data structures: a version, the structure's shape and one record per value, in
// hexadecimal. Three generations of it are read; the newest is written.
#pragma once

#include <functional>
#include <span>

#include "runtime/storage/stream.h"

namespace skl {

// A version is one of these plus the generation.
enum class DsTextKind { Stack = 100, Queue = 200, List = 300, Map = 400, Priority = 500, Grid = 600 };

enum class DsRecordMode { Current, Legacy, Generation1, Generation2 };

// A stream that holds the version and the shape.
CStream DS_BeginText(DsTextKind kind, std::initializer_list<int> shape);

// An array that contains itself, or lies too deep to be read again, is written as undefined.
void DS_WriteValue(CStream& stream, const RValue& value);
void DS_WriteValues(CStream& stream, std::span<const RValue> values);

// Runs `read` on the stream behind the version. False for another kind's text and when `read` throws
// ReadError, so `read` changes its structure only once it has all it needs.
bool DS_ReadText(std::string_view text, DsTextKind kind, bool legacy,
                 const std::function<void(CStream&, DsRecordMode)>& read);

// These throw ReadError for a count that the stream cannot hold and for excessive nesting.
RValue DS_ReadValue(CStream& stream, DsRecordMode mode);
std::vector<RValue> DS_ReadValues(CStream& stream, DsRecordMode mode, int64_t count);

// Keys and values in turn, of the oldest form of maps: "flag:key:value,...".
std::vector<RValue> DS_ReadLegacyMap(std::string_view text);

}  // namespace skl
