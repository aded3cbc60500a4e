#include "runtime/world/layers/background.h"

#include <numbers>

#include "runtime/data/game_data.h"
#include "runtime/world/named_table.h"

namespace skl {
namespace {

constexpr uint32_t kFirstTilesetVersion = 2;

NamedTable<CBackground> g_backgrounds;

}  // namespace

void CBackground::LoadFromChunk(DataReader record) {
    record.skip(2 * sizeof(uint32_t));  // flags without a meaning
    preload = record.bool32();
    entry = TexturePage_ReadEntry(record);
    if (entry) {
        width = entry->frame_width;
        height = entry->frame_height;
    }
    if (!Data_LayerMode() || record.u32() < kFirstTilesetVersion) return;

    for (int* field :
         {&tile_width, &tile_height, &border_x, &border_y, &columns, &frames_per_tile, &tile_count}) {
        *field = record.i32();
        if (*field < 0) throw ReadError("a tileset has a size that is out of range");
    }
    record.skip(sizeof(uint32_t));
    frame_time_us = record.u64();
    ByteReader ids(record.bytes(sizeof(uint32_t) * tile_count * frames_per_tile));
    while (ids.remaining() > 0) tile_ids.push_back(ids.u32());
}

void Background_Load(const Chunk& chunk) { g_backgrounds.load(chunk.body); }

void Background_CreateTextures() {
    for (int index = 0; index < Background_Count(); ++index) {
        const CBackground* background = Background_Get(index);
        if (background && background->preload && background->entry)
            GR_Texture_Preload(background->entry->page);
    }
}

void Background_Free() { g_backgrounds.clear(); }
int Background_Count() { return g_backgrounds.count(); }
CBackground* Background_Get(int index) { return g_backgrounds.get(index); }
const char* Background_GetName(int index) { return g_backgrounds.name(index); }
int Background_FindByName(std::string_view name) { return g_backgrounds.find(name); }

bool Background_DrawGeneral(const CBackground& background, const QuadRegion& part, QuadTransform at,
                            const QuadColours& colours, float alpha) {
    at.angle = at.angle * std::numbers::pi_v<float> / 180;
    return background.entry && GR_TPE_DrawGeneral(background.entry, part, at, colours, alpha);
}

}  // namespace skl
