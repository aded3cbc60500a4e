// A player's preferences: any script value, carried as the bytes of a saved state's values.
#pragma once

#include <optional>

#include "runtime/base/bytes.h"
#include "runtime/core/values/value.h"

namespace skl {

// Nothing while none are set.
using RollbackPrefsRecord = std::optional<Bytes>;

// Raises and gives nothing for a value that does not fit into a message.
RollbackPrefsRecord RollbackPrefs_Serialise(const RValue& value);

// A new copy each time; undefined while none are set.
RValue RollbackPrefs_Deserialise(const RollbackPrefsRecord& record);

}  // namespace skl
