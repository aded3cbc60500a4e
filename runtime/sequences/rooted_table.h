// A table of collected objects, which it keeps alive. An object's `index` is its slot, or -1 outside the
// table.
#pragma once

#include <string_view>

#include "runtime/base/slots.h"
#include "runtime/core/collector/gc.h"

namespace skl {

template <typename Object>
class RootedTable {
public:
    Object* create() {
        Object* object = GC_New<Object>();
        object->index = put_in_free_slot(slots_, object);
        GC_AddRoot(object);
        return object;
    }

    // Passes over an object that is not in the table.
    void remove(Object& object) {
        if (get(object.index) != &object) return;
        slots_[std::exchange(object.index, -1)] = nullptr;
        GC_RemoveRoot(&object);
    }

    void clear() {
        for (Object* object : slots_) {
            if (object) remove(*object);
        }
        slots_.clear();
    }

    Object* get(int index) const {
        return static_cast<size_t>(index) < slots_.size() ? slots_[index] : nullptr;
    }

    // The empty name is no name: null, and -1.
    const char* name_of(int index) const {
        return get(index) && !get(index)->name.empty() ? get(index)->name.c_str() : nullptr;
    }
    int find(std::string_view name) const {
        for (const Object* object : slots_) {
            if (object && !name.empty() && object->name == name) return object->index;
        }
        return -1;
    }

private:
    std::vector<Object*> slots_;
};

}  // namespace skl
