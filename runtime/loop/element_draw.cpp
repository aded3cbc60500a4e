#include "runtime/loop/element_draw.h"

#include <algorithm>

#include "runtime/base/colour.h"
#include "runtime/draw/primitive.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/shader.h"
#include "runtime/graphics/transforms.h"
#include "runtime/particles/system.h"
#include "runtime/sequences/draw/sequence_draw.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

// Covers the viewport whatever the view, as far back as can be.
void fill_target(uint32_t colour) {
    constexpr Point kCorners[] = {{0, 0}, {0, 1}, {1, 0}, {1, 1}};
    const SavedMatrices matrices;
    const SavedRenderStates states;
    Graphics_SetIdentityMatrices();
    g_RenderStates.SetRenderState(RenderState::CullMode, 0);
    g_RenderStates.SetRenderState(RenderState::FogEnable, 0);
    // A game's shader may want texture coordinates.
    if (PlatformTexture* texture = Shader_Requested() ? Draw_PrimitiveTexture() : nullptr) {
        auto* vertex = VertexBuilder_Alloc<TexturedVertex>(Primitive::TriangleStrip, texture, 4);
        for (const auto [u, v] : kCorners) *vertex++ = {u, v, colour, 2 * u - 1, 2 * v - 1, 1};
    } else {
        auto* vertex = VertexBuilder_Alloc<ColourVertex>(Primitive::TriangleStrip, nullptr, 4);
        for (const auto [u, v] : kCorners) *vertex++ = {2 * u - 1, 2 * v - 1, 1, colour};
    }
    VertexBuilder_Flush();
}

void Layer_DrawBackground(const RectF& area, const BackgroundElement& background) {
    if (!background.visible) return;
    CSprite* sprite = Sprite_Get(background.sprite);
    if (!sprite) return fill_target(Colour_WithAlpha(background.blend, background.alpha));
    if (sprite->HasNineSlice()) {
        Error_Raise("Background can't draw sprites that have nine-slice drawing enabled\n");
        return;
    }
    float xscale = background.xscale, yscale = background.yscale;
    if (const CRoom* room = g_World.room; room && background.stretch) {
        xscale = static_cast<float>(room->width) / static_cast<float>(sprite->width);
        yscale = static_cast<float>(room->height) / static_cast<float>(sprite->height);
    }
    const ScopedValue no_xoffset(sprite->xoffset, 0);
    const ScopedValue no_yoffset(sprite->yoffset, 0);
    const QuadRegion covered{area.left, area.top, area.right - area.left, area.bottom - area.top};
    sprite->DrawTiled(to_int(background.imageIndex), background.layer->x, background.layer->y, xscale, yscale,
                      {background.htiled, background.vtiled, covered}, background.blend, background.alpha);
}

void draw_sprite(const SpriteElement& element) {
    const CSprite* sprite = Sprite_Get(element.sprite);
    if (!sprite) return;
    sprite->Draw({element.imageIndex, element.layer->x + element.x, element.layer->y + element.y,
                  element.xscale, element.yscale, element.angle, element.blend, element.alpha});
}

bool overlaps(float start, float length, float low, float high) {
    return high >= std::min(start, start + length) && std::max(start, start + length) >= low;
}

void draw_tile(const RectF& area, const TileElement& tile) {
    const CSprite* sprite = tile.visible ? Sprite_Get(tile.sprite) : nullptr;
    const float x = tile.layer->x + tile.x;
    const float y = tile.layer->y + tile.y;
    const QuadRegion part{static_cast<float>(tile.left), static_cast<float>(tile.top),
                          static_cast<float>(tile.width), static_cast<float>(tile.height)};
    if (sprite && overlaps(x, part.width * tile.xscale, area.left, area.right) &&
        overlaps(y, part.height * tile.yscale, area.top, area.bottom)) {
        sprite->DrawPart(0, part, x, y, tile.xscale, tile.yscale, tile.blend, tile.alpha);
    }
}

void draw_particles(const ParticleSystemElement& element) {
    if (!ParticleSystem_DrawsAutomatically(element.system_id)) return;
    const Matrix scale = Matrix_Build({}, {}, {element.xscale, element.yscale, 1});
    const Matrix placement = Matrix_Build({element.x, element.y, 0}, {0, 0, element.angle}, {1, 1, 1});
    const SavedMatrices matrices;
    Graphics_SetMatrix(MatrixType::World, Matrix_Multiply(scale, placement));
    ParticleSystem_Draw(element.system_id, element.blend, element.alpha);
}

}  // namespace

void Layer_DrawElement(const RectF& area, LayerElement& element) {
    if (const auto* tile = element.As<TileElement>()) return draw_tile(area, *tile);
    if (const auto* sprite = element.As<SpriteElement>()) return draw_sprite(*sprite);
    if (const auto* background = element.As<BackgroundElement>())
        return Layer_DrawBackground(area, *background);
    if (const auto* particles = element.As<ParticleSystemElement>()) return draw_particles(*particles);
    if (auto* sequence = element.As<SequenceElement>()) return Layer_DrawSequence(*sequence);
    if (const auto* tilemap = element.As<TilemapElement>()) {
        Layer_DrawTilemap(area, *tilemap, tilemap->x + element.layer->x, tilemap->y + element.layer->y,
                          g_View.depth);
    }
}

}  // namespace skl
