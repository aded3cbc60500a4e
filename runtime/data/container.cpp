#include "runtime/data/container.h"

#include <algorithm>

#include "runtime/base/text.h"

namespace skl {
namespace {

constexpr size_t kTagSize = 4;
constexpr size_t kChunkHeaderSize = 8;

bool is_tag(std::string_view text) {
    return std::ranges::all_of(text, [](char c) { return is_digit(c) || (c >= 'A' && c <= 'Z'); });
}

// The image without whatever follows the container.
ByteView form_of(ByteView image) {
    if (image.empty()) throw ReadError("the file is empty");
    if (image.size() < kChunkHeaderSize || as_text(image.first(kTagSize)) != "FORM") {
        throw ReadError("it is not a game data file");
    }
    const size_t size = kChunkHeaderSize + ByteReader(image, kTagSize).u32();
    if (size > image.size())
        throw ReadError(format("it is cut off after %zu of %zu bytes", image.size(), size));
    return image.first(size);
}

}  // namespace

Container::Container(ByteView image) {
    DataReader reader(form_of(image), kChunkHeaderSize);
    while (reader.remaining() > 0) {
        const size_t start = reader.position();
        const std::string_view tag = as_text(reader.bytes(kTagSize));
        const size_t size = reader.u32();
        if (!is_tag(tag) || size > reader.remaining()) {
            throw ReadError(format("the chunk at offset %zu is damaged", start));
        }
        entries_.push_back({tag, {reader, size}});
        reader.skip(size);
    }
}

std::optional<Chunk> Container::find(std::string_view tag) const {
    const auto found = std::ranges::find(entries_, tag, &Entry::tag);
    return found == entries_.end() ? std::nullopt : std::optional(found->chunk);
}

void Container::read(std::string_view tag, const std::function<void(const Chunk&)>& reader) const {
    try {
        if (const std::optional<Chunk> chunk = find(tag)) reader(*chunk);
    } catch (const ReadError& error) {
        throw ReadError("chunk " + std::string(tag) + ": " + error.what());
    }
}

}  // namespace skl
