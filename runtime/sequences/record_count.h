// The counts in the records of sequences and curves are signed: 0 or less means none.
#pragma once

#include "runtime/data/reader.h"

namespace skl {

// Throws unless the rest of the file can hold that many items.
inline int Record_ReadCount(DataReader& record, size_t least_item_size = sizeof(uint32_t)) {
    DataReader at_count = record;
    return record.i32() > 0 ? static_cast<int>(at_count.count(least_item_size)) : 0;
}

}  // namespace skl
