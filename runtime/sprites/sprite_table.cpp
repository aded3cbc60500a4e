#include "runtime/sprites/sprite_table.h"

#include <algorithm>
#include <map>

#include "runtime/base/text.h"
#include "runtime/core/calls/deletable.h"
#include "runtime/core/collector/gc.h"
#include "runtime/graphics/effects/effect.h"
#include "runtime/graphics/textures/residency.h"
#include "runtime/graphics/textures/texture_slots.h"
#include "runtime/sprites/image_loads.h"
#include "runtime/sprites/nine_slice.h"

namespace skl {
namespace {

struct SpriteTable {
    void Trace(Tracer& tracer) const {
        for (const auto& sprite : sprites) {
            if (!sprite) continue;
            tracer.mark(sprite->sequence);
            tracer.mark(sprite->nineslice);
        }
    }

    CSprite* Place(int index, std::unique_ptr<CSprite> sprite) {
        sprite->table_index = index;
        by_name[sprite->name] = index;
        sprites[index] = std::move(sprite);
        return sprites[index].get();
    }

    DeletableSlots<CSprite> sprites;
    std::map<std::string, int, std::less<>> by_name;
    RootProvider roots{[this](Tracer& tracer) { Trace(tracer); }};
};

// Never destroyed: sprites free textures, which must not happen after the device is gone.
SpriteTable& g_table = *new SpriteTable;

bool in_table(int index) { return static_cast<size_t>(index) < g_table.sprites.size(); }

CSprite* place_new(int index, std::unique_ptr<CSprite> sprite) {
    sprite->name = format("__newsprite%d", index);
    return g_table.Place(index, std::move(sprite));
}

}  // namespace

CSprite* Sprite_Get(int index) { return in_table(index) ? g_table.sprites[index].get() : nullptr; }

int Sprite_Find(std::string_view name) {
    const auto found = g_table.by_name.find(name);
    return found == g_table.by_name.end() ? -1 : found->second;
}

const char* Sprite_GetName(int index) {
    const CSprite* sprite = Sprite_Get(index);
    return sprite ? sprite->name.c_str() : "<undefined>";
}

int Sprite_Count() {
    return Sprite_TableSize() -
           static_cast<int>(std::count(g_table.sprites.begin(), g_table.sprites.end(), nullptr));
}

int Sprite_TableSize() { return static_cast<int>(g_table.sprites.size()); }

int Sprite_AddBlank() { return Sprite_Append(std::make_unique<CSprite>()); }

int Sprite_Append(std::unique_ptr<CSprite> sprite) {
    g_table.sprites.emplace_back();
    return place_new(Sprite_TableSize() - 1, std::move(sprite))->table_index;
}

CSprite* Sprite_GetOrRefill(int index) {
    if (in_table(index) && !Sprite_Exists(index)) place_new(index, std::make_unique<CSprite>());
    return Sprite_Get(index);
}

bool Sprite_Delete(int index) {
    const CSprite* sprite = Sprite_Get(index);
    if (!sprite) return false;
    ImageLoad_Cancel(index);
    if (Sprite_Find(sprite->name) == index) g_table.by_name.erase(sprite->name);
    g_table.sprites[index].reset();
    return true;
}

int Sprite_FirstFramePage(int index) {
    const CSprite* sprite = Sprite_Get(index);
    const TexturePageEntry* entry = sprite ? sprite->GetFrameTexture(0) : nullptr;
    return entry ? entry->page : kNoTexture;
}

std::optional<EffectSampler> Sprite_EffectSampler(int index) {
    const CSprite* sprite = Sprite_Get(index);
    if (!sprite || sprite->type != SpriteKind::Bitmap) return {};
    const TexturePageEntry* frame = sprite->GetFrameTexture(0);
    return EffectSampler{frame ? GR_Texture_GetPlatformTexture(frame->page) : nullptr, sprite->width,
                         sprite->height};
}

void Sprite_Init() { Sprite_FreeAll(); }

void Sprite_LoadChunk(Chunk chunk) {
    const std::vector<std::optional<DataReader>> records = chunk.body.sparse_list();
    Sprite_Init();
    g_table.sprites.resize(records.size());
    for (int index = 0; index < Sprite_TableSize(); ++index) {
        if (!records[index]) continue;
        auto sprite = std::make_unique<CSprite>();
        sprite->LoadFromChunk(*records[index]);
        g_table.Place(index, std::move(sprite));
    }
}

void Sprite_InitTextures() {
    for (const auto& sprite : g_table.sprites) {
        if (!sprite || sprite->bitmaps.empty()) continue;
        sprite->CreateFrameTextures();
        sprite->CreateFrameEntries();
    }
}

void Sprite_FreeAll() {
    ImageLoad_Reset();
    g_table.sprites.clear();
    g_table.by_name.clear();
}

}  // namespace skl
