// The data file's container: "FORM", a size, and chunks that each start with a tag and a size.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "runtime/data/reader.h"

namespace skl {

// Views the image, which must outlive it.
class Container {
public:
    struct Entry {
        std::string_view tag;
        Chunk chunk;
    };

    // Throws ReadError for anything but a whole container.
    explicit Container(ByteView image);

    // In file order.
    const std::vector<Entry>& entries() const { return entries_; }
    std::optional<Chunk> find(std::string_view tag) const;

    // Hands the chunk to the reader when the file has it. A ReadError gains the chunk's tag.
    void read(std::string_view tag, const std::function<void(const Chunk&)>& reader) const;

private:
    std::vector<Entry> entries_;
};

}  // namespace skl
