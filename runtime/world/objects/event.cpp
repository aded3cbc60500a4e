#include "runtime/world/objects/event.h"

#include "runtime/core/calls/call.h"
#include "runtime/data/game_data.h"
#include "runtime/data/reader.h"

namespace skl {

void CEvent::Read(DataReader action_list) {
    constexpr size_t kActionCodeOffset = 32;
    std::vector<DataReader> actions = action_list.list();
    if (actions.empty()) return;
    actions[0].skip(kActionCodeOffset);
    code = Data_CodeAt(actions[0].i32());
}

void CEvent::Execute(ZVObjectBase* self, ZVObjectBase* other) const {
    if (code) Code_Execute(*code, self, other);
}

}  // namespace skl
