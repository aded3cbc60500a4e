// Particles on their way out: into a buffer, or onto the screen.
#include "runtime/graphics/textures/quad_writer.h"
#include "runtime/physics/liquid/particles.h"
#include "runtime/sprites/sprite.h"
#include "runtime/storage/buffer/buffer.h"

namespace skl {
namespace {

uint32_t with_red_and_blue_swapped(uint32_t packed) {
    return (packed & kAlphaMask) |
           Colour_FromRGB(Colour_GetBlue(packed), Colour_GetGreen(packed), Colour_GetRed(packed));
}

void write_point(IBuffer& buffer, Point point) {
    buffer.Write(BufferType::F32, point.x);
    buffer.Write(BufferType::F32, point.y);
}

// The quad is placed once, and only moved to each particle. The batcher splits a long run by itself.
void draw(const CPhysicsWorld& world, ParticleSelection selection, const CSprite& sprite, int frame,
          QuadTransform transform, std::optional<uint32_t> colour) {
    TexturePageEntry* entry = sprite.GetFrameTexture(frame);
    const TextureSlot* page = entry ? GR_Texture_Resolve(entry->page) : nullptr;
    if (!page) return;
    transform.x = transform.y = 0;
    const Quad model =
        Quad_OfEntry(*page, *entry, {1.0f * sprite.xoffset, 1.0f * sprite.yoffset}, transform, {});

    const Liquid& liquid = *world.liquid;
    for (int index = 0; index < liquid.size(); ++index) {
        const uint32_t flags = liquid.flags[index];
        if ((flags && !(flags & selection.type_mask)) || !liquid.is_of_category(index, selection.category))
            continue;
        const Point position = world.to_pixels(liquid.positions[index]);
        Quad quad = model;
        for (Point& corner : quad.corners) corner = corner + position;
        quad.colours.fill(colour.value_or(liquid.colours[index]));
        quad.WriteTriangles(page->texture);
    }
}

}  // namespace

void PhysicsWorld_WriteParticleData(const CPhysicsWorld& world, IBuffer& buffer, uint32_t wanted, int first,
                                    int count) {
    const Liquid& liquid = *world.liquid;
    if (first < 0 || count > liquid.size() - first) return;
    const int start = buffer.position();
    for (int index = first; index < first + count; ++index) {
        if (wanted & kDataFlags) buffer.Write(BufferType::U32, liquid.flags[index]);
        if (wanted & kDataPosition) write_point(buffer, world.to_pixels(liquid.positions[index]));
        if (wanted & kDataVelocity) write_point(buffer, world.to_pixels(liquid.velocities[index]));
        if (wanted & kDataColour)
            buffer.Write(BufferType::U32, with_red_and_blue_swapped(liquid.colours[index]));
        if (wanted & kDataCategory) buffer.Write(BufferType::S32, liquid.categories[index]);
    }
    buffer.Seek(SeekBase::Start, start);
}

void PhysicsWorld_DrawParticles(const CPhysicsWorld& world, ParticleSelection selection,
                                const CSprite& sprite, int frame) {
    draw(world, selection, sprite, frame, {}, std::nullopt);
}

void PhysicsWorld_DrawParticlesExt(const CPhysicsWorld& world, ParticleSelection selection,
                                   const CSprite& sprite, int frame, const QuadTransform& transform,
                                   uint32_t colour, float alpha) {
    draw(world, selection, sprite, frame, transform, Colour_WithAlpha(colour, alpha));
}

}  // namespace skl
