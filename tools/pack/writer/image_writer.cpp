#include "tools/pack/writer/image_writer.h"

namespace pack {

ImageWriter::ImageWriter() {
    bytes(skl::as_bytes("FORM"));
    u32(0);
}

void ImageWriter::chunk(std::string_view tag, const Body& body) {
    bytes(skl::as_bytes(tag));
    const size_t size_field = placeholder();
    body();
    align(4);
    patch_u32(size_field, size() - size_field - 4);
}

void ImageWriter::text(std::string_view characters) {
    texts_[std::string(characters)].push_back(placeholder());
}

void ImageWriter::offset_of(const std::string& label) { references_.emplace_back(placeholder(), label); }

void ImageWriter::mark(const std::string& label) { labels_[label] = size(); }

size_t ImageWriter::placeholder() {
    u32(0);
    return size() - 4;
}

void ImageWriter::fill(size_t placeholder) { patch_u32(placeholder, size()); }

void ImageWriter::list(size_t count, const std::function<void(size_t)>& record) {
    u32(count);
    const size_t offsets = size();
    zeros(4 * count);
    for (size_t index = 0; index < count; ++index) {
        align(4);
        const size_t start = size();
        record(index);
        if (size() > start) patch_u32(offsets + 4 * index, start);
    }
}

int ImageWriter::code_index(const std::string& function) {
    if (function.empty()) return -1;
    const auto [entry, added] = code_indices_.emplace(function, code_names_.size());
    if (added) code_names_.push_back(function);
    return entry->second;
}

skl::Bytes ImageWriter::finish() {
    chunk("CODE", [&] { list_of(code_names_, [&](const std::string& name) { text(name); }); });
    chunk("STRG", [&] {
        for (const auto& [characters, uses] : texts_) {
            for (const size_t use : uses) fill(use);
            c_string(characters);
        }
    });
    for (const auto& [position, label] : references_) {
        const auto marked = labels_.find(label);
        if (marked == labels_.end()) throw std::logic_error("nothing was written for " + label);
        patch_u32(position, marked->second);
    }
    patch_u32(4, size() - 8);
    return take();
}

}  // namespace pack
