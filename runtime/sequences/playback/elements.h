// Sequences on the layers of a room: the life of their elements, and their stage of the step.
#pragma once

#include "runtime/base/matrix.h"
#include "runtime/data/reader.h"
#include "runtime/sequences/model/sequence.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/rooms/room.h"

namespace skl {

// The visit may run scripts. It does not reach the elements that these add.
template <typename Visit>
void Room_ForEachSequenceElement(CRoom& room, Visit visit) {
    for (const int id : std::vector(room.sequence_elements)) {
        LayerElement* element = Layer_FindElementById(room, id);
        if (auto* sequence = element ? element->As<SequenceElement>() : nullptr) visit(*sequence);
    }
}

// From the list of sequences in a room's record.
void Room_CreateSequenceLayer(CRoom& room, DataReader& list);

// When an element is activated and deactivated.
void SequenceElement_CreateInstance(SequenceElement& element);
void SequenceElement_PerformCreateEvent(int instance_id);
void SequenceElement_FreeInstance(int instance_id, bool events);

// With the Destroy event, if it is a sequence element.
void SequenceElement_Destroy(CRoom& room, int element_id);

// From the sequence's coordinates to those of the room.
Matrix SequenceElement_GetPlacement(const SequenceElement& element, const CSequence& sequence);

// Moves the head and evaluates the tracks. With `only_if_changed` the head stays, and nothing happens unless
// a script has changed the element. The first update runs scripts, which may destroy the element.
void SequenceInstance_Update(SequenceElement& element, bool only_if_changed);

// Updates all, and then dispatches their messages and moments.
void SequenceManager_Step(CRoom& room);

// For the shutdown, before the rooms are freed. Runs no scripts.
void Sequence_FreeAllAssets();

}  // namespace skl
