// The mixer, which the output device runs block after block. It allocates nothing.
#pragma once

#include "runtime/audio/al/context.h"

namespace skl::al {

// Mixes the playing sources through their buses into the block, and moves them on.
void ZVOpenAL_Render(ALCcontext_struct& context, std::span<uint8_t> block);

// Distance, cone, doppler shift and panning.
SourceParams ZVOpenAL_CalcSourceParams(const ALsource& source, const ALCcontext_struct& context);

// How far the source moves for each output frame, in units of PlayPosition::fraction.
uint32_t ResampleStep(const ALsource& source, float doppler_ratio, int output_rate);

// Moves through loops and along the queue. Gives the number of buffers finished; the position's buffer is
// null when there was none left.
int MovePosition(const ALsource& source, PlayPosition& position, uint64_t distance);

// Resamples from the source's position into interleaved frames of its own channel count, without moving it.
// Gives the number of frames made, which is short when the data ends.
using SampleReader = int (*)(const ALsource& source, uint32_t step, float* out, int frames);
// Null for a format that cannot be mixed.
SampleReader FindSampleReader(const ALbuffer& buffer);

}  // namespace skl::al
