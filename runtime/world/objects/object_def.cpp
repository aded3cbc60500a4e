#include "runtime/world/objects/object_def.h"

namespace skl {

const CEvent* CObjectDef::GetOwnEvent(int type, int subtype) const {
    const CEvent* event = GetEvent(type, subtype);
    return event && event->owner == index ? event : nullptr;
}

void CObjectDef::InsertEvent(uint64_t key, const CCode* code) {
    events[key] = own_events[key] = &event_records.emplace_front(CEvent{code, index});
}

void CObjectDef::RemoveInheritedEvents() { events = own_events; }

void CObjectDef::MarkTracked() {
    if (HasFlag(ObjectFlag::kInCollisionTree)) return;
    flags |= ObjectFlag::kTracked;
    for (CObjectDef* child : children) child->MarkTracked();
}

}  // namespace skl
