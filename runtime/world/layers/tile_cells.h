// The cells of a tilemap, row by row.
#pragma once

#include <vector>

#include "runtime/base/bytes.h"

namespace skl {

// Those from the data file stay there until one is changed. A game's rooms have millions, and few rooms are
// entered.
class TileCells {
public:
    TileCells() = default;
    // Whole words, anywhere in memory. They must outlive this and its copies.
    explicit TileCells(ByteView stored) : stored_(stored) {}

    size_t size() const { return own_.empty() ? stored_.size() / sizeof(uint32_t) : own_.size(); }
    bool empty() const { return size() == 0; }

    uint32_t operator[](size_t index) const {
        if (!own_.empty()) return own_[index];
        uint32_t cell;
        std::memcpy(&cell, &stored_[index * sizeof cell], sizeof cell);
        return cell;
    }

    // For changing them.
    std::vector<uint32_t>& Own() {
        if (own_.empty() && !stored_.empty()) {
            own_.resize(size());
            std::memcpy(own_.data(), stored_.data(), own_.size() * sizeof(uint32_t));
        }
        stored_ = {};
        return own_;
    }

private:
    ByteView stored_;
    std::vector<uint32_t> own_;
};

}  // namespace skl
