// The room's managed instances as a whole: saving them, and putting them back as they were.
#pragma once

#include "runtime/rollback/session/listener.h"
#include "runtime/world/instances/instance.h"

namespace skl {

// Those that a state holds: managed and not destroyed. The deactivated ones come last.
InstanceVector RollbackState_ManagedInstances();

bool RollbackState_SaveInstances(ByteWriter& out, IdentityList& ids);

// Instances made since are destroyed without their Destroy event. Those destroyed since come back, under
// their ids and without events. Throws ReadError for damaged data, as does the next.
bool RollbackState_LoadInstances(ByteReader& in, const IdentityList& ids);

// Into new instances that belong to no room and no list, and go with the next collection.
bool RollbackState_ReadDetached(ByteReader& in, InstanceVector& instances);

// Warns of what persistent instances refer to that a state cannot hold.
void RollbackState_NoteStrayReferences();

// Forgets the layers on which the saved instances lay.
void RollbackState_Reset();

}  // namespace skl
