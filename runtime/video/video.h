// The one video that can play at a time. Its start and its end reach scripts as the asynchronous social
// event; resuming, seeking and looping count as starts. Times are in milliseconds. Main thread only.
#pragma once

#include <string>

namespace skl {

enum class VideoStatus { Closed = 0, Preparing = 1, Playing = 2, Paused = 3 };

// A name in one of the file areas. Refused until the last video has ended.
void Video_Open(const std::string& name);
void Video_Close();
// Once per frame.
void Video_Tick();

void Video_Pause();
void Video_Resume();
// Also resumes.
void Video_SeekTo(double milliseconds);
// Holds for later files too, but is ignored before the first.
void Video_SetLoop(bool loop);
bool Video_IsLooping();
// From 0 to 1; each file starts at 1.
void Video_SetVolume(double volume);
double Video_GetVolume();

VideoStatus Video_GetStatus();
// No file is open or being closed.
bool Video_IsClosed();
double Video_GetDuration();
double Video_GetPosition();
// For H.264 a multiple of 16; the columns that this adds are transparent.
int Video_GetWidth();
int Video_GetHeight();

// Copies the current picture into a surface that lasts until the video ends. Gives that, or kNoSurface.
int Video_CopyFrame();

// In place of the decoder's module beside the executable.
void Video_SetDecoderModule(const std::string& path);
// Before audio and graphics stop.
void Video_Shutdown();

}  // namespace skl
