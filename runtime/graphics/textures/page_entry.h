// Texture page entries, which place an image on a texture page, and the data file's named images.
//
// Scripts get to hold entries as pointer values, so every entry is registered for as long as it lives.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

#include "runtime/base/rect.h"
#include "runtime/data/reader.h"

namespace skl {

struct TexturePageEntry {
    int16_t source_x = 0, source_y = 0, source_width = 0, source_height = 0;  // on the page
    int16_t target_x = 0, target_y = 0;           // of the cropped image inside its frame
    int16_t target_width = 0, target_height = 0;  // the size it is drawn at
    int16_t frame_width = 0, frame_height = 0;
    int16_t page = -1;  // the texture slot
};
static_assert(sizeof(TexturePageEntry) == 22);

struct PageEntryDeleter {
    void operator()(TexturePageEntry* entry) const;
};
using OwnedPageEntry = std::unique_ptr<TexturePageEntry, PageEntryDeleter>;

// For an image made at run time.
OwnedPageEntry TexturePage_NewEntry(const TexturePageEntry& values);
// The values of an entry that covers a whole texture.
TexturePageEntry TexturePage_WholeTexture(int slot, int width, int height);
// Shrinks an uncropped entry to these columns and rows of its source, which is drawn `scale` times as large.
void TexturePage_Crop(TexturePageEntry& entry, const RectF& kept, int scale = 1);

// Reads the offset of one of the data file's entries and gives that entry, or null for offset 0. It lives
// until TexturePage_Reset, and names its slot as soon as TXTR has been read, whichever chunk comes first.
TexturePageEntry* TexturePage_ReadEntry(DataReader& reader);

// The live entry at this address, or null.
TexturePageEntry* TexturePage_FindLive(uint64_t address);

// The chunk TPAG.
void TexturePage_LoadChunk(Chunk chunk);
// Tells the slot of each entry of TXTR.
void TexturePage_MapPagesToSlots(std::span<const int> slots);
// Forgets the data file's entries and named images.
void TexturePage_Reset();

struct DataImageEntry {
    std::string_view name;
    TexturePageEntry* entry;
};

// The chunk EMBI. False for a version that is not known.
bool DataImage_LoadChunk(Chunk chunk);
const DataImageEntry* DataImage_FindByName(std::string_view name, bool substring);
// What is drawn in place of a page that is not resident, when the game names no sprite for that.
const DataImageEntry* DataImage_FindFallback();

}  // namespace skl
