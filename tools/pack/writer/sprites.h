// Writes the sprites. Their images are written by textures.h.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "tools/pack/writer/image_writer.h"
#include "tools/pack/writer/sequences.h"

namespace pack {

struct NineSlice {
    int left = 0, top = 0, right = 0, bottom = 0;
    bool enabled = true;
    std::array<int, 5> tile_modes{};  // left, top, right and bottom edge, then the centre
};

// The sprite's frames are the pages of the atlas.
struct Skeleton {
    struct Page {
        int width, height;
    };

    std::string json, atlas;
    std::vector<Page> pages;
};

struct Sprite {
    enum Collision { kRectangle = 0, kPrecise = 1, kRotatedRectangle = 2 };
    enum BoxMode { kAutomatic = 0, kFullImage = 1, kManual = 2 };

    // Right and bottom are the last covered column and row.
    struct Box {
        int left, top, right, bottom;
    };

    std::string name{};  // a sprite without a name is a hole in the table
    int width = 16, height = 16;
    int origin_x = 0, origin_y = 0;
    std::optional<Box> box{};  // the whole frame when absent
    BoxMode box_mode = kAutomatic;
    Collision collision = kRectangle;
    std::vector<int> frames = {-1};   // indices into Textures::entries; -1 is a frame without an image
    std::vector<skl::Bytes> masks{};  // none, one for all frames, or one for each
    float speed = 1;
    bool speed_per_game_frame = true;  // else per second
    std::optional<NineSlice> nine_slice{};
    std::optional<Sequence> sequence{};  // its last track times the frames, and its origin is the sprite's
    skl::Bytes vector_art{};             // from vector_block; the frames are then the images that it names
    std::optional<Skeleton> skeleton{};
};

// A collision mask: rows of whole bytes, the leftmost pixel in the highest bit.
skl::Bytes make_mask(int width, int height, const std::function<bool(int x, int y)>& solid);

// The chunk SPRT, for a data file of major version 2 or later.
void write_sprites(ImageWriter& out, const std::vector<Sprite>& sprites);

}  // namespace pack
