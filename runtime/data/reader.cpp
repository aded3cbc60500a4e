#include "runtime/data/reader.h"

#include "runtime/base/text.h"

namespace skl {

std::string_view DataReader::text() {
    std::optional<DataReader> characters = optional_record();
    return characters ? characters->c_string() : "";
}

std::optional<DataReader> DataReader::optional_record() {
    const uint32_t offset = u32();
    return offset == 0 ? std::nullopt : std::optional(at(offset));
}

DataReader DataReader::record() {
    if (std::optional<DataReader> found = optional_record()) return *found;
    throw ReadError(format("the record that offset %zu should point to is missing", position() - 4));
}

std::vector<std::optional<DataReader>> DataReader::sparse_list() {
    std::vector<std::optional<DataReader>> records(count(4));
    for (std::optional<DataReader>& entry : records) entry = optional_record();
    return records;
}

std::vector<DataReader> DataReader::list() {
    std::vector<DataReader> records;
    uint32_t left = count(4);
    records.reserve(left);
    for (; left > 0; --left) records.push_back(record());
    return records;
}

}  // namespace skl
