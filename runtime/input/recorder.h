// The recorder that scripts drive. A recording holds the random generator's state and the input of each
// frame, so a game that draws all its chance from the generator replays exactly. A refusal is a debug-console
// line.
#pragma once

#include <string>

namespace skl {

// What each frame of a recording holds.
enum RecorderFlag : int { kRecordMouse = 1, kRecordAllMice = 2, kRecordKeyboard = 4 };

void InputRecorder_StartRecording(int flags);
// Stops recording and writes the file to the save area.
void InputRecorder_Save(const std::string& name);

// False, with the recorder and the generator unchanged, for a missing or bad file.
bool InputRecorder_Load(const std::string& name);
void InputRecorder_StartPlayback();

// Records the frame's input, or replaces it by the next recorded frame.
void InputRecorder_Step();

void InputRecorder_Reset();

}  // namespace skl
