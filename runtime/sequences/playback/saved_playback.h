// How far the sequences of the running room have played, for a saved game. No event runs in either direction.
#pragma once

namespace skl {

class CRoom;
class IBuffer;

void Sequence_SerialisePlayback(IBuffer& out, CRoom& room);
// The room has its elements and instances again. Each sequence takes over the instances that it had made or
// borrowed. Throws ReadError for a damaged record.
void Sequence_DeserialisePlayback(IBuffer& in, CRoom& room);

}  // namespace skl
