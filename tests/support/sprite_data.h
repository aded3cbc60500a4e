// Texture pages and sprites for tests that do not run the whole engine, with file areas of their own.
#pragma once

#include "runtime/graphics/images/codecs.h"
#include "runtime/sprites/sprite_table.h"
#include "tests/support/core_test.h"
#include "tools/pack/writer/sprites.h"
#include "tools/pack/writer/textures.h"

namespace skl::test {

// An image from rows of letters: r, g, b and w are opaque colours, anything else is transparent.
TBitmap picture(const std::vector<std::string>& rows);

inline std::string png_file(const TBitmap& image) { return std::string(as_text(PNG_Encode(image))); }

// A member of a fixture. Fill in `textures` and `sprites`, then load().
class SpriteData {
public:
    SpriteData();
    ~SpriteData();

    // A page that holds the image, and a sprite of that many frames side by side on it.
    pack::Sprite& add_strip(const TBitmap& image, int frames = 1);

    Bytes write() const;
    void load() { load(write()); }
    void load(Bytes file);

    pack::Textures textures;
    std::vector<pack::Sprite> sprites;
    TempFolder bundle;
    TempFolder saves;

private:
    std::vector<Bytes> files_;
};

}  // namespace skl::test
