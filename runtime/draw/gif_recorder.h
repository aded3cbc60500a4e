// The animated GIFs that scripts are recording from surfaces, by id. Saving one frees its id.
#pragma once

#include <cstdint>
#include <string>

namespace skl {

// -1 for a size that no GIF can have.
int Gif_Open(int width, int height, uint32_t background = 0);

// See GifAnimation::AddFrame. False when no frame was added.
bool Gif_AddSurface(int gif, int surface, int delay, int x, int y, bool quantise);

// A GIF that could not be saved stays open.
bool Gif_Save(int gif, const std::string& file);
int Gif_SaveBuffer(int gif);  // the new buffer, or -1

void Gif_FreeAll();

}  // namespace skl
