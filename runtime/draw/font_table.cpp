#include "runtime/draw/font_table.h"

#include <numeric>

#include "runtime/base/text.h"
#include "runtime/base/utf8.h"
#include "runtime/core/calls/deletable.h"
#include "runtime/draw/fonts/font.h"
#include "runtime/sprites/sprite_table.h"

namespace skl {
namespace {

struct FontSlot {
    Deletable<CFontSK> font;
    std::optional<std::string> name;
};

struct FontTable {
    std::vector<FontSlot> slots;
    FontSettings settings;
};

// Never destroyed: at exit the textures that fonts own may be gone already.
FontTable& table() {
    static auto* const instance = new FontTable;
    return *instance;
}

FontSlot* slot_of(int font) { return font >= 0 && font < Font_Count() ? &table().slots[font] : nullptr; }

int add(std::unique_ptr<CFontSK> font) {
    if (!font) return -1;
    const int index = Font_Count();
    table().slots.push_back({std::move(font), format("__newfont%d", index)});
    return index;
}

bool replace(int index, std::unique_ptr<CFontSK> font) {
    FontSlot* slot = slot_of(index);
    if (!slot || !font) return false;
    slot->font = std::move(font);
    return true;
}

// One for each frame of the sprite, as far as there are codes: a skeleton's frames never end.
std::u32string characters_from(int first, int sprite_index) {
    constexpr int kCodes = 0x10000;
    const CSprite* sprite = Sprite_Get(sprite_index);
    std::u32string characters(sprite ? std::min(sprite->num_subimages, kCodes) : 0, 0);
    std::iota(characters.begin(), characters.end(), static_cast<char32_t>(first));
    return characters;
}

}  // namespace

FontSettings& Font_Settings() { return table().settings; }

void Font_LoadChunk(Chunk chunk) {
    std::vector<FontSlot> slots;
    for (std::optional<DataReader>& record : chunk.body.sparse_list()) {
        FontSlot& slot = slots.emplace_back();
        if (!record) continue;
        slot.name = record->text();
        slot.font = CFontSK::FromChunk(*record);
    }
    table().slots = std::move(slots);
}

void Font_Shutdown() {
    table() = {};
    Font_ResetSdfSpread();
}

int Font_AddTrueType(const std::string& file, float size, bool bold, bool italic, int first, int last) {
    std::unique_ptr<CFontSK> font = CFontSK::FromTrueType(file, size, first, last);
    if (font) {
        font->bold = bold;
        font->italic = italic;
    }
    return add(std::move(font));
}

int Font_AddSprite(int sprite, int first, bool proportional, int separation) {
    return add(CFontSK::FromSprite(sprite, characters_from(first, sprite), proportional, separation));
}

int Font_AddSpriteExt(int sprite, std::string_view characters, bool proportional, int separation) {
    return add(CFontSK::FromSprite(sprite, utf8_decode(characters), proportional, separation));
}

bool Font_ReplaceSprite(int font, int sprite, int first, bool proportional, int separation) {
    return replace(font,
                   CFontSK::FromSprite(sprite, characters_from(first, sprite), proportional, separation));
}

bool Font_ReplaceSpriteExt(int font, int sprite, std::string_view characters, bool proportional,
                           int separation) {
    return replace(font, CFontSK::FromSprite(sprite, utf8_decode(characters), proportional, separation));
}

bool Font_Delete(int font) {
    if (!Font_Exists(font)) return false;
    *slot_of(font) = {};
    return true;
}

CFontSK* Font_Get(int font) {
    const FontSlot* slot = slot_of(font);
    return slot ? slot->font.get() : nullptr;
}

std::string Font_GetName(int font) {
    const FontSlot* slot = slot_of(font);
    return slot && slot->name ? *slot->name : "<undefined>";
}

int Font_FindByName(std::string_view name) {
    for (int font = 0; font < Font_Count(); ++font) {
        if (table().slots[font].name == name) return font;
    }
    return -1;
}

int Font_Count() { return static_cast<int>(table().slots.size()); }

int Font_CountLoaded() {
    const std::vector<FontSlot>& slots = table().slots;
    return static_cast<int>(
        std::count_if(slots.begin(), slots.end(), [](const FontSlot& slot) { return slot.font != nullptr; }));
}

}  // namespace skl
