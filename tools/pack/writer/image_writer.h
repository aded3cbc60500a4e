// Builds a data file in memory: the container, its texts, and offsets that are resolved at the end. The other
// files of this folder each write the chunks of one kind of asset with it.
#pragma once

#include <functional>
#include <map>
#include <string>

#include "runtime/base/bytes.h"

namespace pack {

class ImageWriter : public skl::ByteWriter {
public:
    using Body = std::function<void()>;

    ImageWriter();

    void chunk(std::string_view tag, const Body& body);

    // The offset of a text, which is stored once, in the chunk STRG.
    void text(std::string_view characters);

    // The offset of the place that is marked with this label, earlier or later.
    void offset_of(const std::string& label);
    void mark(const std::string& label);
    // Gives the label the next number of a series, from 0, in place of an offset.
    void number(const std::string& series, const std::string& label) { labels_[label] = series_[series]++; }

    // An offset to a record that is written later in the same function, by fill().
    [[nodiscard]] size_t placeholder();
    void fill(size_t placeholder);

    // A count, that many offsets, and the records. An entry for which `record` writes nothing is absent.
    void list(size_t count, const std::function<void(size_t index)>& record);
    template <typename Items, typename Record>
    void list_of(const Items& items, Record record) {
        list(std::size(items), [&](size_t index) { record(items[index]); });
    }

    // The index of the code record of the function with this name, added when new; -1 for the empty name.
    int code_index(const std::string& function);

    // Appends CODE and STRG and resolves all offsets. Throws for a label that was never marked.
    skl::Bytes finish();

private:
    std::map<std::string, size_t> labels_;
    std::map<std::string, size_t> series_;
    std::vector<std::pair<size_t, std::string>> references_;
    std::map<std::string, std::vector<size_t>, std::less<>> texts_;
    std::map<std::string, int> code_indices_;
    std::vector<std::string> code_names_;
};

}  // namespace pack
