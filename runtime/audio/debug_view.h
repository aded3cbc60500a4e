// What the debug overlay shows of the audio system. The overlay supplies the font and the drawing.
#pragma once

#include <cstdint>
#include <string>

namespace skl {

// Colours are 0xAABBGGRR.
class AudioDebugCanvas {
public:
    virtual ~AudioDebugCanvas() = default;
    virtual int text_width(const std::string& text) = 0;
    virtual int line_height() = 0;
    virtual void text(int x, int y, const std::string& text, uint32_t colour, uint32_t outline) = 0;
    virtual void rectangle(int x, int y, int width, int height, uint32_t colour) = 0;
};

// Every source that has played, with its queue.
void ZVOpenAL_DrawDebug(AudioDebugCanvas& canvas);

// -1 shows none.
void Audio_SetDebugSyncGroup(int group);
void Audio_DrawSyncGroupDebug(AudioDebugCanvas& canvas);

}  // namespace skl
