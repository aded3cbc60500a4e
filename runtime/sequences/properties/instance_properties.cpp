// The properties of a playing sequence.
#include "runtime/core/reports/console.h"
#include "runtime/sequences/playback/sequence_instance.h"
#include "runtime/sequences/properties/accessors.h"
#include "runtime/sequences/properties/classes.h"
#include "runtime/storage/async.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

using namespace accessors;
using Instance = CSequenceInstance;

RValue get_sequence(Instance& instance) {
    CSequence* sequence = Sequence_Get(instance.sequence);
    return sequence ? RValue(sequence) : RValue(instance.sequence);
}

void set_sequence(Instance& instance, const RValue& value) {
    const CSequence* sequence =
        value.is_object() ? value.as<CSequence>() : Sequence_Get(RValue_ToInt32(value));
    if (!sequence) {
        return g_DebugConsole.Output("sequence property - specified %s\n", value.is_object()
                                                                               ? "object is not a sequence"
                                                                               : "sequence does not exist");
    }
    instance.sequence = sequence->index;
    g_DebugConsole.Output("setting sequence ID %d!!!\n", instance.sequence);
}

void set_head_position(Instance& instance, const RValue& value) {
    instance.JumpTo(Sequence_ClampHead(Sequence_Get(instance.sequence), from_value<float>(value)));
}

void set_head_direction(Instance& instance, const RValue& value) {
    instance.SetHeadDirection(from_value<float>(value));
}

int get_element_id(Instance& instance) {
    const bool in_room =
        instance.Exists() && g_World.room && Layer_FindElementById(*g_World.room, instance.elementID);
    return in_room ? instance.elementID : kNone;
}

int get_async_load(Instance&) { return Async_LoadMap(); }
int get_event_data(Instance&) { return g_World.event_data; }

constexpr PropertyRow kProperties[] = {
    {"sequence", reads<get_sequence>, writes<set_sequence>},
    {"headPosition", reads<&Instance::headPosition>, writes<set_head_position>},
    {"headDirection", reads<&Instance::headDirection>, writes<set_head_direction>},
    field<&Instance::speedScale>("speedScale"),
    field_from_zero<&Instance::volume>("volume"),
    {"paused", reads<&Instance::paused>},
    {"finished", reads<&Instance::finished>},
    {"activeTracks", reads_list<&Instance::activeTracks>},
    {"elementID", reads<get_element_id>},
    {"async_load", reads<get_async_load>},
    {"event_data", reads<get_event_data>},
};

}  // namespace

const NativeClass kSequenceInstanceClass = {"SequenceInstance", "SequenceInstancePrototype", kProperties};

}  // namespace skl
