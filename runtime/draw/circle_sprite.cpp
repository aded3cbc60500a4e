#include "runtime/draw/circle_sprite.h"

#include "runtime/base/scope.h"
#include "runtime/draw/shapes.h"
#include "runtime/graphics/surface_draw.h"
#include "runtime/sprites/sprite_table.h"

namespace skl {

int Sprite_CreateCircle(int index) {
    constexpr int kRadius = 32;
    constexpr int kSide = 2 * kRadius;
    CSprite* sprite = Sprite_Get(index);
    if (!sprite) return -1;

    const int surface = GR_Surface_Create(kSide, kSide);
    const ScopeExit free_surface([&] { GR_Surface_Free(surface); });
    if (!GR_Surface_SetTarget(0, surface)) return -1;
    Draw_Circle(kRadius, kRadius, kRadius, /*outline=*/false);
    std::optional<TBitmap> image = GR_Surface_Screenshot_Part(surface, {0, 0, kSide, kSide});
    GR_Surface_ResetTarget();

    if (image) {
        sprite->CreateFromBitmap(std::move(*image),
                                 {.precise = true, .remove_background = true, .smooth = true},
                                 /*preload_texture=*/false);
    }
    return index;
}

}  // namespace skl
