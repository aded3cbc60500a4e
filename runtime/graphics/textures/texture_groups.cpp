#include "runtime/graphics/textures/texture_groups.h"

#include <algorithm>

#include "runtime/graphics/textures/texture_slots.h"

namespace skl {
namespace {

constexpr int kNewestVersion = 1;

std::vector<TextureGroup> g_groups;

std::vector<int> read_indices(DataReader list) {
    std::vector<int> indices(list.count(sizeof(int32_t)));
    for (int& index : indices) index = list.i32();
    return indices;
}

TextureGroup read_group(DataReader record) {
    TextureGroup group;
    for (std::string* text : {&group.name, &group.directory, &group.extension}) *text = record.text();
    group.load_type = static_cast<GroupLoadType>(record.i32());
    for (std::vector<int>* list : {&group.pages, &group.sprites, &group.fonts, &group.tilesets}) {
        *list = read_indices(record.record());
    }
    group.loaded = group.load_type == GroupLoadType::InDataFile;
    return group;
}

template <typename Matches>
int find_group(Matches matches) {
    const auto found = std::find_if(g_groups.begin(), g_groups.end(), matches);
    return found == g_groups.end() ? -1 : static_cast<int>(found - g_groups.begin());
}

}  // namespace

bool TextureGroup_LoadChunk(Chunk chunk) {
    g_groups.clear();
    if (chunk.body.i32() > kNewestVersion) return false;
    for (int left = chunk.body.i32(); left > 0; --left) g_groups.push_back(read_group(chunk.body.record()));
    return true;
}

void TextureGroup_MapPagesToSlots(std::span<const int> slots) {
    for (TextureGroup& group : g_groups) {
        for (int& page : group.pages) {
            if (page >= 0 && page < std::ssize(slots)) page = slots[page];
        }
    }
}

void TextureGroup_AssignSlots() {
    for (int index = 0; index < TextureGroup_Count(); ++index) {
        for (const int page : g_groups[index].pages) {
            if (TextureSlot* slot = GR_Texture_GetSlot(page)) {
                slot->group = index;
                slot->internal_group = g_groups[index].is_internal();
            }
        }
    }
}

void TextureGroup_Reset() { g_groups.clear(); }

int TextureGroup_Count() { return static_cast<int>(g_groups.size()); }

const TextureGroup* TextureGroup_Get(int group) {
    return static_cast<size_t>(group) < g_groups.size() ? &g_groups[group] : nullptr;
}

int TextureGroup_FindByName(std::string_view name) {
    return find_group([&](const TextureGroup& group) { return group.name == name; });
}

int TextureGroup_FindByTexture(int slot) {
    return find_group([&](const TextureGroup& group) { return std::ranges::count(group.pages, slot) > 0; });
}

void TextureGroup_RefreshStatus(int index) {
    if (!TextureGroup_Get(index)) return;
    TextureGroup& group = g_groups[index];
    group.loaded = group.fetched = true;
    group.failed = false;
    for (const int page : group.pages) {
        const TextureSlot* slot = GR_Texture_GetSlot(page);
        const bool resident = slot && slot->resident();
        group.loaded &= resident;
        group.fetched &= resident && slot->texture->on_device();
        group.failed |= slot && slot->load_failed;
    }
}

}  // namespace skl
