// Writes the texture pages, the places of images on them, their groups, and the named images.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "tools/pack/writer/image_writer.h"

namespace pack {

struct TexturePage {
    skl::Bytes data;  // an encoded image; empty when the page lives in a file of its own
    int width = 0, height = 0;
    int index_in_group = 0;
    int extra_mip_levels = 0;
    bool scalable = false;  // may shrink by the global texture scale
};

// An image on a page.
struct PageEntry {
    int page = 0;
    int x = 0, y = 0, width = 1, height = 1;
    int offset_x = 0, offset_y = 0;           // of the cropped image inside its frame
    int frame_width = 0, frame_height = 0;    // 0: the same as the size on the page
    int target_width = 0, target_height = 0;  // the size it is drawn at; likewise
};

struct TextureGroup {
    enum Load { kInDataFile = 0, kFilesAsGroup = 1, kFilesByPage = 2 };

    std::string name;
    std::string directory{};
    std::string extension = ".zvtex";
    Load load = kInDataFile;
    std::vector<int> pages{}, sprites{}, fonts{}, tilesets{};
};

struct NamedImage {
    std::string name;
    int entry = 0;
};

// Sprites, fonts and tilesets name their images by an index into `entries`.
struct Textures {
    int add_page(TexturePage page);
    int add_entry(const PageEntry& entry);

    std::vector<TexturePage> pages;
    std::vector<PageEntry> entries;
    std::vector<TextureGroup> groups;
    std::vector<NamedImage> named_images;
};

// The chunks TPAG, EMBI, TGIN and TXTR.
void write_textures(ImageWriter& out, const Textures& textures);

// The offset of one of the entries, before or after write_textures; absent for -1.
void write_entry_offset(ImageWriter& out, int entry);

}  // namespace pack
