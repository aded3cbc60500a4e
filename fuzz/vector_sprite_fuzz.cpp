// Reads the input as a vector sprite, and draws and probes what it accepts.
#include "fuzz/fuzz.h"
#include "runtime/graphics/batcher.h"
#include "runtime/sprites/artwork_settings.h"
#include "runtime/sprites/vector/vector_artwork.h"

namespace {

skl::TexturePageEntry g_image;

}  // namespace

void fuzz::prepare() {
    pack::VectorArt art = skl::test::sample_vector_art();
    for (art.version = 4; art.version <= 8; ++art.version)
        write_seed("version" + std::to_string(art.version), skl::as_text(pack::vector_block(art)));
    engine().boot();
    g_image = skl::TexturePage_WholeTexture(skl::GR_Texture_CreateFromBitmap(skl::TBitmap(4, 4)), 4, 4);
    skl::g_ArtworkSettings.vector_antialias = true;
}

void fuzz::try_input(skl::ByteView input) {
    using namespace skl;
    CSprite sprite;
    sprite.frames = {&g_image, nullptr};
    if (!VectorArtwork::ReadVectorData(sprite, ByteReader(input), VectorArtwork::Source::OwnFile)) return;
    for (int frame = 0; frame < sprite.num_subimages; ++frame) {
        sprite.DrawStretched(frame, {0, 0, 32, 32}, kColourWhite, 1);
        sprite.MaskBitSet(sprite.width - 1, sprite.height - 1, sprite.GetMask(frame));
    }
    VertexBuilder_Flush();
}
