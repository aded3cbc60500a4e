// The reader that every chunk of the data file is parsed with. It can reach the whole file, because records
// are located by offsets from the file's start, and throws ReadError rather than leave it.
//
// The image stays in memory until shutdown, so views into it may be kept.
#pragma once

#include <optional>

#include "runtime/base/bytes.h"

namespace skl {

class DataReader : public ByteReader {
public:
    using ByteReader::ByteReader;

    // Another reader, at an offset from the start of the file.
    DataReader at(size_t offset) const { return DataReader(all(), offset); }

    // These read an offset and follow it. Offset 0 means absent: the empty text, no reader, or an error.
    std::string_view text();
    std::optional<DataReader> optional_record();
    DataReader record();

    // A count and that many offsets, with and without absent entries.
    std::vector<std::optional<DataReader>> sparse_list();
    std::vector<DataReader> list();
};

// A chunk's body: a reader at its first byte.
struct Chunk {
    DataReader body;
    size_t size;
};

}  // namespace skl
