// Reads the skeleton block of a sprite's record; docs/data-file.md has its layout.
#include "runtime/base/skeleton_block.h"
#include "runtime/core/reports/console.h"
#include "runtime/skeletons/loading.h"
#include "runtime/skeletons/skeleton_sprite.h"

namespace skl {
namespace {

constexpr uint32_t kFirstVersionWithPageList = 2;
constexpr uint32_t kLastVersion = 3;
constexpr size_t kPageRecordSize = 12;

AtlasPageTexture read_page_size(DataReader& block) { return {.width = block.i32(), .height = block.i32()}; }

std::string read_text(DataReader& block, size_t length) {
    return SkeletonBlock_Scramble(as_text(block.bytes(length)), Scrambling::Undo);
}

std::unique_ptr<SkeletonSprite> read_block(const CSprite& sprite, DataReader& block) {
    const uint32_t version = block.u32();
    if (version > kLastVersion) throw ReadError(format("version %u is not known", version));
    block.skip(sizeof(uint32_t));
    const uint32_t json_length = block.u32();
    const uint32_t atlas_length = block.u32();
    uint32_t listed_pages = 0;
    std::vector<AtlasPageTexture> pages;
    if (version >= kFirstVersionWithPageList) {
        listed_pages = block.count(kPageRecordSize);
    } else {
        block.skip(sizeof(uint32_t));
        pages.push_back(read_page_size(block));
    }
    const std::string json = read_text(block, json_length);
    const rig::Atlas atlas = rig::Atlas_Read(read_text(block, atlas_length));
    for (uint32_t page = 0; page < listed_pages; ++page) {
        pages.push_back(read_page_size(block));
        block.skip(sizeof(uint32_t));
    }

    for (size_t page = 0; page < std::min(pages.size(), sprite.frames.size()); ++page)
        pages[page].entry = sprite.frames[page];
    pages.resize(atlas.pages.size(), pages.empty() ? AtlasPageTexture{} : AtlasPageTexture(pages.back()));
    return std::make_unique<SkeletonSprite>(rig::Rig_Read(json, atlas), std::move(pages));
}

}  // namespace

void SkeletonSprite_CreateFromChunk(CSprite& sprite, DataReader block) {
    try {
        sprite.artwork = read_block(sprite, block);
    } catch (const ReadError& error) {
        constexpr size_t kBannerWidth = 77;
        const std::string line = std::string(kBannerWidth, '!') + "\n";
        g_ReleaseConsole.Output("%s%s", line.c_str(), line.c_str());
        g_ReleaseConsole.Output("Skeleton Error Detected: %s - %s\n", sprite.name.c_str(), error.what());
        g_ReleaseConsole.Output("%s%s", line.c_str(), line.c_str());
    }
}

}  // namespace skl
