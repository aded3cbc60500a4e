#include "runtime/graphics/textures/load_manager.h"

#include <algorithm>
#include <atomic>

#include "runtime/core/reports/console.h"
#include "runtime/graphics/textures/texture_groups.h"
#include "runtime/graphics/textures/texture_slots.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

// A worker owns the results until it sets `arrived`; the main thread owns them afterwards.
struct TexturePageLoad {
    TexturePageLoad(int page_slot, bool prefetching) : slot(page_slot), prefetch(prefetching) {}

    const int slot;
    const bool prefetch;
    std::string file_name;
    bool cancelled = false;
    std::atomic<bool> arrived = false;

    std::shared_ptr<const Bytes> data;  // null when the file could not be read or decoded
    std::optional<TBitmap> pixels;
};
using SharedPageLoad = std::shared_ptr<TexturePageLoad>;

// Its pages have loads of their own; this only waits for them.
struct TextureGroupLoad {
    int group;
    bool prefetch;
};

struct Loads {
    TextureLoadMode mode;
    std::vector<SharedPageLoad> pages;
    std::vector<TextureGroupLoad> groups;
};
Loads g_loads;

std::string page_file_name(const TextureSlot& slot) {
    const TextureGroup* group = TextureGroup_Get(slot.group);
    if (!group) return format("texture_%d.zvtex", slot.page_index);
    const std::string name =
        format("%s_%d%s", group->name.c_str(), slot.index_in_group, group->extension.c_str());
    return group->directory.empty() ? name : group->directory + "/" + name;
}

// On any thread.
void on_file_read(const SharedPageLoad& load, std::optional<Bytes> file, bool decode) {
    if (file && !file->empty()) load->data = std::make_shared<const Bytes>(std::move(*file));
    const auto on_decoded = [load](std::optional<TBitmap> pixels) {
        if (!pixels) load->data = nullptr;
        load->pixels = std::move(pixels);
        load->arrived = true;
    };
    if (load->data && decode && Image_DecodeAsync(load->data, /*scale_down=*/true, on_decoded)) return;
    load->arrived = true;
}

// False when the page's file was missing or no image.
bool give_slot_its_texture(const TexturePageLoad& load) {
    if (!load.data) return false;
    PlatformTexture* texture =
        GR_D3D_CreateTextureFromImage(TextureSource::Share(load.data), /*scalable=*/false);
    if (!texture) return false;
    const auto size = static_cast<int>(load.data->size());
    g_DebugConsole.Output("Loaded texture - %s - %d(%08x)\n", load.file_name.c_str(), size, size);
    GR_Texture_Attach(load.slot, texture);
    if (load.pixels) GR_D3D_UploadTexture(texture, *load.pixels);
    return true;
}

void finish_page_load(const TexturePageLoad& load) {
    TextureSlot* slot = GR_Texture_GetSlot(load.slot);
    if (!slot || load.cancelled) return;
    if (!slot->resident()) slot->load_failed = !give_slot_its_texture(load);
    if (slot->resident() && load.prefetch) GR_D3D_PrepareTexture(slot->texture);
    TextureGroup_RefreshStatus(slot->group);
}

void start_page_load(int id, bool prefetch, bool asynchronous) {
    TextureSlot* slot = GR_Texture_GetSlot(id);
    if (!slot) return;
    slot->load_failed = false;
    TextureGroup_RefreshStatus(slot->group);

    const auto load = std::make_shared<TexturePageLoad>(id, prefetch);
    load->file_name = page_file_name(*slot);
    const bool decode = asynchronous && prefetch;
    if (slot->resident()) {
        load->arrived = true;
    } else if (!asynchronous || LoadSave_SaveFileExists(load->file_name)) {
        on_file_read(load, LoadSave_ReadEitherArea(load->file_name), decode);
    } else {
        LoadSave_ReadBundleFileAsync(load->file_name, [load, decode](std::optional<Bytes> file) {
            on_file_read(load, std::move(file), decode);
        });
    }
    asynchronous ? g_loads.pages.push_back(load) : finish_page_load(*load);
}

template <typename Matches>
bool is_loading_page(Matches matches) {
    return std::any_of(g_loads.pages.begin(), g_loads.pages.end(),
                       [&](const SharedPageLoad& load) { return !load->cancelled && matches(*load); });
}

bool holds_page(const TextureGroup& group, int slot) { return std::ranges::count(group.pages, slot) > 0; }

bool is_complete(const TextureGroup& group, bool prefetch) { return prefetch ? group.fetched : group.loaded; }

// Also when the group is neither complete nor failed, but none of its pages is on its way any more.
bool has_ended(const TextureGroupLoad& load) {
    const TextureGroup& group = *TextureGroup_Get(load.group);
    if (is_complete(group, load.prefetch)) return true;
    return !is_loading_page([&](const TexturePageLoad& page) { return holds_page(group, page.slot); });
}

// True when there were any.
bool drop_group_loads(int group) {
    return std::erase_if(g_loads.groups, [&](const TextureGroupLoad& load) { return load.group == group; }) >
           0;
}

const char* status_name(GroupStatus status) {
    switch (status) {
        case GroupStatus::Unloaded: return "Unloaded";
        case GroupStatus::Loading: return "Loading";
        case GroupStatus::Loaded: return "Loaded";
        case GroupStatus::Fetched: return "Fetched";
        default: return "Unknown";
    }
}

}  // namespace

TextureLoadMode& TextureLoadManager::Mode() { return g_loads.mode; }

void TextureLoadManager::Update() {
    std::erase_if(g_loads.pages, [](const SharedPageLoad& load) {
        if (!load->arrived) return false;
        finish_page_load(*load);
        return true;
    });
    g_TextureLoadHooks.step_image_loads();
    std::erase_if(g_loads.groups, has_ended);
}

bool TextureLoadManager::LoadGroup(int index, bool prefetch, bool asynchronous) {
    const TextureGroup* group = TextureGroup_Get(index);
    if (!group) {
        g_DebugConsole.Output("TextureLoadManager::LoadGroup(): Texture group with index %d not found\n",
                              index);
        return false;
    }
    if (is_complete(*group, prefetch) || IsLoadingGroup(index, prefetch)) return false;

    for (const int page : group->pages) start_page_load(page, prefetch, asynchronous);
    if (asynchronous) g_loads.groups.push_back({index, prefetch});
    TextureGroup_RefreshStatus(index);
    return !asynchronous && is_complete(*group, prefetch);
}

bool TextureLoadManager::UnloadGroup(int index) {
    const TextureGroup* group = TextureGroup_Get(index);
    if (!group) {
        g_DebugConsole.Output("TextureLoadManager::UnloadGroup(): Texture group with index %d not found\n",
                              index);
        return false;
    }
    if (group->load_type == GroupLoadType::InDataFile) {
        g_DebugConsole.Output(
            "TextureLoadManager::UnloadGroup(): Texture group %s is in WAD and can't be unloaded\n",
            group->name.c_str());
        return false;
    }
    CancelGroupLoads(index);
    for (const int page : group->pages) {
        const TextureSlot* slot = GR_Texture_GetSlot(page);
        if (slot && slot->page_index >= 0) GR_Texture_Free(page);
    }
    TextureGroup_RefreshStatus(index);
    return true;
}

bool TextureLoadManager::IsLoadingGroup(int group, bool prefetch) {
    return std::any_of(g_loads.groups.begin(), g_loads.groups.end(), [&](const TextureGroupLoad& load) {
        return load.group == group && (load.prefetch || !prefetch);
    });
}

void TextureLoadManager::DemandPage(int slot, bool asynchronous) {
    if (is_loading_page([&](const TexturePageLoad& load) { return load.slot == slot && load.prefetch; }))
        return;
    start_page_load(slot, /*prefetch=*/true, asynchronous);
}

void TextureLoadManager::CancelGroupLoads(int group) {
    if (!drop_group_loads(group)) return;
    for (const SharedPageLoad& load : g_loads.pages) {
        if (holds_page(*TextureGroup_Get(group), load->slot)) load->cancelled = true;
    }
}

void TextureLoadManager::CancelPageLoads(int slot) {
    for (const SharedPageLoad& load : g_loads.pages) {
        if (load->slot != slot) continue;
        load->cancelled = true;
        if (const TextureSlot* page = GR_Texture_GetSlot(slot)) drop_group_loads(page->group);
    }
}

void TextureLoadManager::Reset() { g_loads = {}; }

GroupStatus TextureGroup_GetStatus(int index) {
    const TextureGroup* group = TextureGroup_Get(index);
    if (!group) return GroupStatus::Unknown;
    if (group->fetched) return GroupStatus::Fetched;
    if (group->loaded) return GroupStatus::Loaded;
    return TextureLoadManager::IsLoadingGroup(index, false) ? GroupStatus::Loading : GroupStatus::Unloaded;
}

void TextureGroup_DrawDebugInfo(const DebugTextDrawer& text) {
    constexpr int kLeft = 10, kTop = 100, kLeastNameWidth = 200, kGap = 20;
    int name_width = kLeastNameWidth;
    for (int index = 0; index < TextureGroup_Count(); ++index) {
        name_width = std::max(name_width, text.width(TextureGroup_Get(index)->name) + kGap);
    }

    text.draw_outlined(kLeft, kTop, "Texture Group Info");
    int y = kTop + text.line_height;
    const auto draw_row = [&](const std::string& name, const char* status) {
        y += text.line_height;
        text.draw_outlined(kLeft, y, name);
        text.draw_outlined(kLeft + name_width, y, status);
    };
    draw_row("Name:", "Status:");
    for (int index = 0; index < TextureGroup_Count(); ++index) {
        const TextureGroup& group = *TextureGroup_Get(index);
        if (!group.is_internal()) draw_row(group.name, status_name(TextureGroup_GetStatus(index)));
    }
}

}  // namespace skl
