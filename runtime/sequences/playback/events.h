// How sequences talk to the game: their event functions, their messages and their moments. A function runs
// with the sequence instance as self.
#pragma once

#include "runtime/sequences/playback/head.h"
#include "runtime/sequences/playback/sequence_instance.h"

namespace skl {

class CRoom;

void Sequence_PerformEvent(CSequenceInstance& instance, SequenceEvent event);

// For those that are playing. Sequences know the three Step events, and two of the Other events.
void Sequence_PerformEventForRoom(CRoom& room, int type, int subtype);

// The messages and the moments that the head has crossed in the last update.
void SequenceInstance_QueueEvents(CSequenceInstance& instance, const CSequence& sequence, double fps);
// The messages first. Each goes to all playing sequences, and then to all instances.
void Sequence_DispatchEvents();

// The same for the messages of a sprite's frames. `step` is how far its head was to move.
void Sequence_QueueMessageEvents(const CSequence& frames, int element_id, const HeadMove& head, float step);
void Sprite_DispatchMessageEvents();

void Sequence_ClearEventQueues();

}  // namespace skl
