// The fonts of the game by index: those of the data file, and those added while it runs. An index is never
// given out twice.
#pragma once

#include <string>
#include <string_view>

#include "runtime/data/reader.h"

namespace skl {

class CFontSK;

// For TrueType fonts that are added from now on.
struct FontSettings {
    int texture_page_size = 1024;  // the largest side of a glyph cache
    bool antialias = true;
};
FontSettings& Font_Settings();

// The chunk FONT.
void Font_LoadChunk(Chunk chunk);

// Deletes all fonts; before the textures are shut down.
void Font_Shutdown();

// These give the new index, or -1. `first` and `last` limit only the kerning of a TrueType font.
int Font_AddTrueType(const std::string& file, float size, bool bold, bool italic, int first, int last);
int Font_AddSprite(int sprite, int first, bool proportional, int separation);
int Font_AddSpriteExt(int sprite, std::string_view characters, bool proportional, int separation);

bool Font_ReplaceSprite(int font, int sprite, int first, bool proportional, int separation);
bool Font_ReplaceSpriteExt(int font, int sprite, std::string_view characters, bool proportional,
                           int separation);
bool Font_Delete(int font);

CFontSK* Font_Get(int font);
inline bool Font_Exists(int font) { return Font_Get(font) != nullptr; }
std::string Font_GetName(int font);          // "<undefined>" when it has none
int Font_FindByName(std::string_view name);  // -1 for none
int Font_Count();                            // of slots
int Font_CountLoaded();

}  // namespace skl
