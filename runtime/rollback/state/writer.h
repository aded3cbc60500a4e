// Writes instances and values so that equal states give equal bytes.
#pragma once

#include <unordered_map>

#include "runtime/rollback/state/format.h"

namespace skl {

// One for each state. The functions give false after raising an error.
class RollbackStateWriter {
public:
    // References to these instances are written as positions in the list, since an instance that is made
    // again after a rollback has another id. Without any, they are written as ids.
    explicit RollbackStateWriter(ByteWriter& out, const InstanceVector& instances = {});

    bool WriteInstance(CInstance& instance);
    bool WriteValue(const RValue& value);

private:
    void WriteInstanceReference(const RValue& value);
    bool WriteArray(const RefDynamicArrayOfRValue& array);
    bool WriteObject(const ZVObjectBase& object);
    bool WriteContents(const ZVObjectBase& object);
    // True when the object was written before, so that nothing more follows.
    bool WriteReference(const ZVObjectBase& object);
    bool WriteVariables(const ZVObjectBase& object);

    ByteWriter& out_;
    std::unordered_map<int, int> positions_;
    std::unordered_map<const ZVObjectBase*, int> numbers_;
    std::vector<const Member*> sorted_;  // of all the objects that are being written, the innermost last
    const CInstance* root_ = nullptr;
    int depth_ = 0;
};

}  // namespace skl
