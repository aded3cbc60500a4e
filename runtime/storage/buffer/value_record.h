// Script values and variables as saved games store them.
//
// Variables and functions are stored by name, since their ids differ from process to process. Arrays, structs
// and methods keep their sharing and their cycles, at any depth. Objects of native classes cannot be rebuilt
// and come back as undefined. The readers throw ReadError on damaged data.
#pragma once

#include <memory>

#include "runtime/core/values/object.h"
#include "runtime/storage/buffer/buffer.h"

namespace skl {

// Thrown for sound data that names a function which this build of the game does not have.
struct SaveFormatChanged : ReadError {
    SaveFormatChanged() : ReadError("Save game format has changed") {}
};

void RValue_WriteToBuffer(IBuffer& buffer, const RValue& value);
RValue RValue_ReadFromBuffer(IBuffer& buffer);

// All variables of an instance, with their count. Reading replaces those it has, and makes this object the
// one that saved methods and values mean when they refer to the instance that was written.
void Variable_WriteMembersToBuffer(IBuffer& buffer, const ZVObjectBase& object);
void Variable_ReadMembersFromBuffer(IBuffer& buffer, ZVObjectBase& object);

void Variable_Global_WriteToBuffer(IBuffer& buffer);
void Variable_Global_ReadFromBuffer(IBuffer& buffer);

// Joins all records written or read during its life, so that they can refer to each other's objects and
// instances. Without one, each call above stands alone. Scopes nest; the outermost counts.
class ValueRecordScope {
public:
    ValueRecordScope();
    ~ValueRecordScope();
    ValueRecordScope(const ValueRecordScope&) = delete;
    ValueRecordScope& operator=(const ValueRecordScope&) = delete;

    struct Links;

private:
    std::unique_ptr<Links> links_;  // null in an inner scope
};

}  // namespace skl
