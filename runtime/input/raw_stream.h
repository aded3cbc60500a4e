// The switches -record and -playback: a file that holds each frame's keyboard and mouse state as a fixed
// block.
#pragma once

#include <string>

#include "runtime/base/bytes.h"
#include "runtime/input/keyboard_mouse.h"

namespace skl {

inline constexpr size_t kRawFrameSize = 5146;

// Playback wins when both are named; an empty name is none.
void RawStream_Open(const std::string& record_file, const std::string& playback_file);
void RawStream_Close();

// True while a playback stands in for the devices, also when its file is missing or has ended.
bool RawStream_PlayFrame(InputFrame& frame);
void RawStream_RecordFrame(const InputFrame& frame);

}  // namespace skl
