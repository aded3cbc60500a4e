#include "tools/pack/writer/textures.h"

#include <stdexcept>

namespace pack {
namespace {

constexpr uint32_t kChunkVersion = 1;

std::string entry_label(size_t entry) { return "texture page entry " + std::to_string(entry); }
std::string page_label(size_t page) { return "texture page " + std::to_string(page); }

void write_entry(ImageWriter& out, const PageEntry& entry) {
    const auto either = [](int given, int fallback) { return given != 0 ? given : fallback; };
    for (const int field :
         {entry.x, entry.y, entry.width, entry.height, entry.offset_x, entry.offset_y,
          either(entry.target_width, entry.width), either(entry.target_height, entry.height),
          either(entry.frame_width, entry.width), either(entry.frame_height, entry.height), entry.page}) {
        if (field < INT16_MIN || field > INT16_MAX) {
            throw std::range_error("a texture page entry cannot hold " + std::to_string(field));
        }
        out.i16(field);
    }
}

void write_named_images(ImageWriter& out, const std::vector<NamedImage>& images) {
    out.u32(kChunkVersion);
    out.u32(images.size());
    for (const NamedImage& image : images) {
        out.text(image.name);
        write_entry_offset(out, image.entry);
    }
}

void write_group(ImageWriter& out, const TextureGroup& group) {
    out.text(group.name);
    out.text(group.directory);
    out.text(group.extension);
    out.i32(group.load);
    const std::pair<size_t, const std::vector<int>&> lists[] = {{out.placeholder(), group.pages},
                                                                {out.placeholder(), group.sprites},
                                                                {out.placeholder(), group.fonts},
                                                                {out.placeholder(), group.tilesets}};
    for (const auto& [offset, indices] : lists) {
        out.fill(offset);
        out.u32(indices.size());
        for (const int index : indices) out.i32(index);
    }
}

void write_pages(ImageWriter& out, const std::vector<TexturePage>& pages) {
    out.list(pages.size(), [&](size_t index) {
        const TexturePage& page = pages[index];
        out.bool32(page.scalable);
        out.i32(page.extra_mip_levels);
        out.u32(page.data.size());
        out.i32(page.width);
        out.i32(page.height);
        out.i32(page.index_in_group);
        page.data.empty() ? out.u32(0) : out.offset_of(page_label(index));
    });
    for (size_t index = 0; index < pages.size(); ++index) {
        out.align(4);
        out.mark(page_label(index));
        out.bytes(pages[index].data);
    }
}

}  // namespace

int Textures::add_page(TexturePage page) {
    pages.push_back(std::move(page));
    return static_cast<int>(pages.size()) - 1;
}

int Textures::add_entry(const PageEntry& entry) {
    entries.push_back(entry);
    return static_cast<int>(entries.size()) - 1;
}

void write_textures(ImageWriter& out, const Textures& textures) {
    out.chunk("TPAG", [&] {
        out.list(textures.entries.size(), [&](size_t index) {
            out.mark(entry_label(index));
            write_entry(out, textures.entries[index]);
        });
    });
    out.chunk("EMBI", [&] { write_named_images(out, textures.named_images); });
    out.chunk("TGIN", [&] {
        out.u32(kChunkVersion);
        out.list_of(textures.groups, [&](const TextureGroup& group) { write_group(out, group); });
    });
    out.chunk("TXTR", [&] { write_pages(out, textures.pages); });
}

void write_entry_offset(ImageWriter& out, int entry) {
    entry < 0 ? out.u32(0) : out.offset_of(entry_label(entry));
}

}  // namespace pack
