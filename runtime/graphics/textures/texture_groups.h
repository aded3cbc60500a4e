// The data file's groups of texture pages, and how far each is loaded. load_manager.h loads them.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "runtime/data/reader.h"

namespace skl {

// Any other number: the pages are in files, and are loaded one at a time.
enum class GroupLoadType { InDataFile = 0, FilesAsGroup = 1 };

struct TextureGroup {
    // The runtime's own pages, which load on demand in every mode.
    bool is_internal() const { return name.starts_with("__ZV__"); }

    std::string name, directory, extension;
    GroupLoadType load_type = GroupLoadType::InDataFile;
    std::vector<int> pages;  // slot ids, once TXTR has been read
    std::vector<int> sprites, fonts, tilesets;

    bool loaded = false;   // every page has its own texture
    bool fetched = false;  // and all of them are on the device
    bool failed = false;   // some page could not be loaded
};

// The chunk TGIN. False for a version that is not known.
bool TextureGroup_LoadChunk(Chunk chunk);
// At the end of TXTR, with the slot of each of its entries.
void TextureGroup_MapPagesToSlots(std::span<const int> slots);
void TextureGroup_AssignSlots();
void TextureGroup_Reset();

int TextureGroup_Count();
// Null for an index that names no group.
const TextureGroup* TextureGroup_Get(int group);
// The index, or -1.
int TextureGroup_FindByName(std::string_view name);
int TextureGroup_FindByTexture(int slot);

// After a page has gained or lost its texture or its device objects.
void TextureGroup_RefreshStatus(int group);

}  // namespace skl
