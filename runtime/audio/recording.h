// Recording from the machine's capture devices. Samples reach scripts as buffers in asynchronous events.
#pragma once

namespace skl {

// Lists the devices afresh and gives their number. The other operations use that list.
int Audio_EnumerateRecorders();
int Audio_GetRecorderInfo(int device);  // a new map, or -1

int Audio_StartRecording(int device);  // the recorder's index, or -1
bool Audio_StopRecording(int recorder);

}  // namespace skl
