#include "runtime/world/instances/instance_sprites.h"

#include "runtime/core/reports/error.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/instances/instance.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/objects/perform.h"

namespace skl {
namespace {

const CSprite* renderable(int index) {
    const CSprite* sprite = Sprite_Get(index);
    if (!sprite) Error_Raise("Unable to render sprite %d\n", index);
    return sprite;
}

float frame_for(CInstance* self, float subimage) {
    if (!(subimage < 0)) return subimage;
    return self ? std::trunc(self->GetImageIndex()) : 0;
}

}  // namespace

const CSprite* Sprite_RequireForDrawing(int index) {
    const CSprite* sprite = Sprite_Get(index);
    if (!sprite) Error_Raise("Trying to draw non-existing sprite.");
    return sprite;
}

bool Instance_IsShown(const CInstance& instance) {
    return (instance.m_Instflags & (InstanceFlag::kNotAlive | InstanceFlag::kVisible)) ==
           InstanceFlag::kVisible;
}

void Instance_Draw(CInstance& instance) {
    if (!Instance_IsShown(instance) || !instance.m_pObject) return;
    if (Object_HasEvent(instance.m_pObject, kEventDraw, kDrawNormal)) {
        const ScopedValue drawing(g_DrawInstance, &instance);
        PerformEventSafe(&instance, &instance, kEventDraw, kDrawNormal);
        return;
    }
    const CSprite* sprite = Sprite_Get(instance.i_spriteindex);
    if (!sprite) return;
    if (instance.HasFlag(InstanceFlag::kIdentityDraw)) {
        sprite->DrawInstanceSimple(&instance, instance.GetImageIndex(), instance.i_x, instance.i_y);
    } else {
        sprite->DrawInstance(
            &instance,
            {instance.GetImageIndex(), instance.i_x, instance.i_y, instance.i_imagescalex,
             instance.i_imagescaley, instance.i_imageangle, instance.i_imageblend, instance.i_imagealpha});
    }
}

void Draw_Self(CInstance& self) {
    const CSprite* sprite = Sprite_RequireForDrawing(self.i_spriteindex);
    if (!sprite) return;
    Draw_SpriteFor(&self, *sprite,
                   {self.GetImageIndex(), self.i_x, self.i_y, self.i_imagescalex, self.i_imagescaley,
                    self.i_imageangle, self.i_imageblend, self.i_imagealpha});
}

void Draw_Sprite(CInstance* self, int index, float subimage, float x, float y) {
    if (const CSprite* sprite = renderable(index)) sprite->DrawSimple(frame_for(self, subimage), x, y);
}

void Draw_SpriteExt(CInstance* self, int index, float subimage, float x, float y, float xscale, float yscale,
                    float angle, uint32_t colour, float alpha) {
    const CSprite* sprite = renderable(index);
    if (!sprite) return;
    Draw_SpriteFor(self, *sprite,
                   {frame_for(self, subimage), x, y, xscale, yscale, angle, colour & kColourMask, alpha});
}

void Draw_SpriteFor(CInstance* self, const CSprite& sprite, const SpritePose& pose) {
    const ScopedValue drawn(g_DrawInstance,
                            self && Sprite_Get(self->i_spriteindex) == &sprite ? self : nullptr);
    sprite.Draw(pose);
}

}  // namespace skl
