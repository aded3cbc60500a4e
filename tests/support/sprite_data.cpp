#include "tests/support/sprite_data.h"

#include "runtime/data/container.h"
#include "runtime/graphics/textures/load_manager.h"
#include "runtime/graphics/textures/texture_groups.h"
#include "runtime/sprites/image_loads.h"
#include "runtime/storage/storage.h"
#include "tests/support/graphics_test.h"

namespace skl::test {

TBitmap picture(const std::vector<std::string>& rows) {
    std::map<char, uint32_t> colours = {
        {'r', kOpaqueRed}, {'g', kOpaqueGreen}, {'b', kOpaqueBlue}, {'w', kOpaqueWhite}};
    TBitmap image(static_cast<int>(rows[0].size()), static_cast<int>(rows.size()));
    for (int y = 0; y < image.height; ++y) {
        for (int x = 0; x < image.width; ++x) image.at(x, y) = colours[rows[y].at(x)];
    }
    return image;
}

SpriteData::SpriteData() {
    Storage_Init(bundle.path().string(), saves.path().string());
    Sprite_Init();
    g_TextureLoadHooks = {.first_frame_slot = Sprite_FirstFramePage, .step_image_loads = ImageLoad_StepAll};
}

SpriteData::~SpriteData() {
    Sprite_FreeAll();
    GR_Texture_FreeAll();
    Storage_Shutdown();
}

pack::Sprite& SpriteData::add_strip(const TBitmap& image, int frames) {
    const int page = textures.add_page({.data = PNG_Encode(image)});
    pack::Sprite sprite = {.name = "sprite" + std::to_string(sprites.size()),
                           .width = image.width / frames,
                           .height = image.height,
                           .frames = {}};
    for (int frame = 0; frame < frames; ++frame) {
        sprite.frames.push_back(
            textures.add_entry({page, frame * sprite.width, 0, sprite.width, sprite.height}));
    }
    return sprites.emplace_back(std::move(sprite));
}

Bytes SpriteData::write() const {
    pack::ImageWriter out;
    pack::write_sprites(out, sprites);
    pack::write_textures(out, textures);
    return out.finish();
}

void SpriteData::load(Bytes file) {
    const Container chunks(files_.emplace_back(std::move(file)));
    chunks.read("SPRT", Sprite_LoadChunk);
    chunks.read("TPAG", TexturePage_LoadChunk);
    chunks.read("TGIN", TextureGroup_LoadChunk);
    chunks.read("TXTR", Texture_LoadChunk);
    chunks.read("EMBI", DataImage_LoadChunk);
}

}  // namespace skl::test
