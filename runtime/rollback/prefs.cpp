#include "runtime/rollback/prefs.h"

#include "runtime/rollback/session/backend.h"
#include "runtime/rollback/state/reader.h"
#include "runtime/rollback/state/writer.h"

namespace skl {

RollbackPrefsRecord RollbackPrefs_Serialise(const RValue& value) {
    ByteWriter out;
    if (!RollbackStateWriter(out).WriteValue(value)) return std::nullopt;
    if (out.size() <= kMostMessageBytes) return out.take();
    Error_Raise("Player preferences take %zu bytes, but at most %zu are allowed.", out.size(),
                kMostMessageBytes);
    return std::nullopt;
}

RValue RollbackPrefs_Deserialise(const RollbackPrefsRecord& record) {
    if (!record) return RValue::undefined();
    ByteReader in(*record);
    return RollbackStateReader(in).ReadValue().value_or(RValue::undefined());
}

}  // namespace skl
