#include "runtime/sequences/playback/events.h"

#include "runtime/core/calls/call.h"
#include "runtime/core/values/variables.h"
#include "runtime/sequences/playback/elements.h"
#include "runtime/storage/async.h"
#include "runtime/storage/ds/map.h"
#include "runtime/world/objects/object_lists.h"
#include "runtime/world/objects/perform.h"

namespace skl {
namespace {

constexpr int kOtherBroadcastMessage = 76;

struct Message {
    Rooted keyframe;
    int element_id;
};

struct Moment {
    Rooted keyframe;
    Rooted instance;
};

struct EventQueues {
    std::vector<Message> messages;
    std::vector<Moment> moments;
    std::vector<Message> sprite_messages;
} g_queues;

int slot_of(SequenceEvent event) {
    return Code_Variable_MemberSlot(kSequenceEventMembers[static_cast<int>(event)]);
}

std::optional<SequenceEvent> event_for(int type, int subtype) {
    switch (Event_Key(type, subtype)) {
        case Event_Key(kEventStep, kStepNormal): return SequenceEvent::Step;
        case Event_Key(kEventStep, kStepBegin): return SequenceEvent::StepBegin;
        case Event_Key(kEventStep, kStepEnd): return SequenceEvent::StepEnd;
        case Event_Key(kEventOther, kAsyncSystem): return SequenceEvent::AsyncSystem;
        case Event_Key(kEventOther, kOtherBroadcastMessage): return SequenceEvent::BroadcastMessage;
        default: return std::nullopt;
    }
}

// The method loses its own self for good.
void call_member(const ZVObjectBase* holder, int slot, ZVObjectBase& self) {
    const RValue* member = holder ? holder->members.find(slot) : nullptr;
    CScriptRef* method = member ? CScriptRef::From(*member) : nullptr;
    if (!method) return;
    method->bound_self = nullptr;
    RValue result;
    Method_TryCallOnSelf(&self, result, method);
}

void broadcast(const char* event_type, int element_id, const std::string& message) {
    const int map = DS_Map_CreateWithPairs(
        {{"event_type", event_type}, {"element_id", element_id}, {"message", message}});
    const ScopedValue data(g_World.event_data, map);
    if (g_World.room) Sequence_PerformEventForRoom(*g_World.room, kEventOther, kOtherBroadcastMessage);
    PerformEventPass(kEventOther, kOtherBroadcastMessage);
    DS_Map_Destroy(map);
}

void dispatch(std::vector<Message>& queue, const char* event_type) {
    for (const auto& [keyframe, element_id] : std::exchange(queue, {})) {
        const auto* key = keyframe->as<Keyframe>()->FirstKey<CMessageEventKey>();
        if (!key) continue;
        // A copy, because a handler may assign others.
        for (const std::string& message : std::vector(key->events))
            broadcast(event_type, element_id, message);
    }
}

}  // namespace

void Sequence_PerformEvent(CSequenceInstance& instance, SequenceEvent event) {
    call_member(Sequence_Get(instance.sequence), slot_of(event), instance);
}

void Sequence_PerformEventForRoom(CRoom& room, int type, int subtype) {
    const std::optional<SequenceEvent> event = event_for(type, subtype);
    if (!event || room.sequence_elements.empty()) return;
    const int slot = slot_of(*event);
    Room_ForEachSequenceElement(room, [slot](const SequenceElement& element) {
        CSequenceInstance* instance = SequenceInstance_OfElement(element);
        if (instance && instance->IsPlaying()) call_member(Sequence_Get(instance->sequence), slot, *instance);
    });
}

void SequenceInstance_QueueEvents(CSequenceInstance& instance, const CSequence& sequence, double fps) {
    const float step = sequence.GetStep(fps) * instance.speedScale;
    const HeadMove head{instance.headPosition, instance.lastHeadPosition,
                        step < 0 ? -instance.headDirection : instance.headDirection};
    const auto crossed = [&](const CKeyFrameStore* store) {
        return KeyframeStore_FindCrossed(*store, sequence, head, step, instance.wrapped);
    };
    for (Keyframe* keyframe : crossed(sequence.messageEventKeyframes))
        g_queues.messages.push_back({RValue(keyframe), instance.elementID});
    for (Keyframe* keyframe : crossed(sequence.momentKeyframes))
        g_queues.moments.push_back({RValue(keyframe), RValue(&instance)});
}

void Sequence_DispatchEvents() {
    const std::vector<Moment> moments = std::exchange(g_queues.moments, {});
    dispatch(g_queues.messages, "sequence event");
    for (const auto& [keyframe, instance] : moments) {
        call_member(keyframe->as<Keyframe>()->FirstKey<CMomentEventKey>(),
                    Code_Variable_MemberSlot(CMomentEventKey::kFunctionMember), *instance->object());
    }
}

void Sequence_QueueMessageEvents(const CSequence& frames, int element_id, const HeadMove& head, float step) {
    for (Keyframe* keyframe :
         KeyframeStore_FindCrossed(*frames.messageEventKeyframes, frames, head, step, false))
        g_queues.sprite_messages.push_back({RValue(keyframe), element_id});
}

void Sprite_DispatchMessageEvents() { dispatch(g_queues.sprite_messages, "sprite event"); }

void Sequence_ClearEventQueues() { g_queues = {}; }

}  // namespace skl
