// A table of named assets that scripts can add to and delete from. A deleted entry leaves a hole.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "runtime/core/calls/deletable.h"
#include "runtime/data/reader.h"

namespace skl {

template <typename Asset>
class NamedTable {
public:
    // Replaces the table with a list of records that each start with their name.
    void load(DataReader list) {
        std::vector<Slot> loaded;
        for (std::optional<DataReader>& record : list.sparse_list()) {
            Slot& slot = loaded.emplace_back();
            if (!record) continue;
            slot = {std::make_unique<Asset>(), std::string(record->text())};
            slot.asset->LoadFromChunk(*record);
        }
        slots_ = std::move(loaded);
    }

    // Puts a new asset, named by the prefix and its index, in a hole or at count().
    int create(int index, const char* name_prefix) {
        if (index == count()) slots_.emplace_back();
        slots_[index] = {std::make_unique<Asset>(), name_prefix + std::to_string(index)};
        return index;
    }

    bool remove(int index) {
        if (!get(index)) return false;
        slots_[index] = {};
        return true;
    }

    void clear() { slots_.clear(); }

    int count() const { return static_cast<int>(slots_.size()); }
    bool in_range(int index) const { return index >= 0 && index < count(); }
    Asset* get(int index) const { return in_range(index) ? slots_[index].asset.get() : nullptr; }
    const char* name(int index) const { return get(index) ? slots_[index].name.c_str() : "<undefined>"; }

    int find(std::string_view name) const {
        for (int index = 0; index < count(); ++index)
            if (get(index) && slots_[index].name == name) return index;
        return -1;
    }

private:
    struct Slot {
        Deletable<Asset> asset;
        std::string name;
    };
    std::vector<Slot> slots_;
};

}  // namespace skl
