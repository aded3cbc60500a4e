#include "runtime/graphics/textures/page_entry.h"

#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "runtime/base/numeric.h"
#include "runtime/core/reports/console.h"

namespace skl {
namespace {

constexpr uint32_t kDataImageVersion = 1;

// Never destroyed, because other modules' tables hold entries until the process ends.
std::unordered_set<TexturePageEntry*>& live_entries() {
    static auto& entries = *new std::unordered_set<TexturePageEntry*>;
    return entries;
}

struct FileEntries {
    std::unordered_map<size_t, OwnedPageEntry> by_offset;
    std::optional<std::vector<int>> page_slots;  // once TXTR has been read
    std::vector<DataImageEntry> named_images;
};
FileEntries g_file;

void map_page_to_slot(TexturePageEntry& entry) {
    if (entry.page >= 0 && entry.page < std::ssize(*g_file.page_slots)) {
        entry.page = static_cast<int16_t>((*g_file.page_slots)[entry.page]);
    } else {
        g_DebugConsole.Output("what!!!!\n");
    }
}

}  // namespace

void PageEntryDeleter::operator()(TexturePageEntry* entry) const {
    live_entries().erase(entry);
    delete entry;
}

OwnedPageEntry TexturePage_NewEntry(const TexturePageEntry& values) {
    OwnedPageEntry entry(new TexturePageEntry(values));
    live_entries().insert(entry.get());
    return entry;
}

TexturePageEntry TexturePage_WholeTexture(int slot, int width, int height) {
    TexturePageEntry entry;
    entry.source_width = entry.target_width = entry.frame_width = static_cast<int16_t>(width);
    entry.source_height = entry.target_height = entry.frame_height = static_cast<int16_t>(height);
    entry.page = static_cast<int16_t>(slot);
    return entry;
}

void TexturePage_Crop(TexturePageEntry& entry, const RectF& kept, int scale) {
    const int left = to_int(kept.left);
    const int top = to_int(kept.top);
    entry.source_x += left;
    entry.source_y += top;
    entry.source_width = to_int(kept.right) - left + 1;
    entry.source_height = to_int(kept.bottom) - top + 1;
    entry.target_x = left * scale;
    entry.target_y = top * scale;
    entry.target_width = entry.source_width * scale;
    entry.target_height = entry.source_height * scale;
}

TexturePageEntry* TexturePage_ReadEntry(DataReader& reader) {
    std::optional<DataReader> record = reader.optional_record();
    if (!record) return nullptr;
    OwnedPageEntry& entry = g_file.by_offset[record->position()];
    if (!entry) {
        entry = TexturePage_NewEntry(record->read<TexturePageEntry>());
        if (g_file.page_slots) map_page_to_slot(*entry);
    }
    return entry.get();
}

TexturePageEntry* TexturePage_FindLive(uint64_t address) {
    const auto found = live_entries().find(reinterpret_cast<TexturePageEntry*>(address));
    return found == live_entries().end() ? nullptr : *found;
}

void TexturePage_LoadChunk(Chunk chunk) {
    for (uint32_t left = chunk.body.count(sizeof(uint32_t)); left > 0; --left)
        TexturePage_ReadEntry(chunk.body);
}

void TexturePage_MapPagesToSlots(std::span<const int> slots) {
    g_file.page_slots.emplace(slots.begin(), slots.end());
    for (const auto& [offset, entry] : g_file.by_offset) {
        if (entry) map_page_to_slot(*entry);
    }
}

void TexturePage_Reset() { g_file = {}; }

bool DataImage_LoadChunk(Chunk chunk) {
    g_file.named_images.clear();
    if (chunk.body.u32() != kDataImageVersion) return false;
    for (uint32_t left = chunk.body.count(2 * sizeof(uint32_t)); left > 0; --left) {
        g_file.named_images.push_back({chunk.body.text(), TexturePage_ReadEntry(chunk.body)});
    }
    return true;
}

const DataImageEntry* DataImage_FindByName(std::string_view name, bool substring) {
    for (const DataImageEntry& image : g_file.named_images) {
        if (substring ? image.name.find(name) != std::string_view::npos : image.name == name) return &image;
    }
    return nullptr;
}

const DataImageEntry* DataImage_FindFallback() { return DataImage_FindByName("fallbacktexture", true); }

}  // namespace skl
