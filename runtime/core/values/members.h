// The variables of one object: values by slot id, kept in the order in which they were first written.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "runtime/core/values/value.h"

namespace skl {

struct Member {
    RValue value;
    int slot;
};

// Adding or removing a member invalidates pointers to the others.
class MemberMap {
public:
    RValue* find(int slot) {
        if (!index_) {
            for (Member& member : members_) {
                if (member.slot == slot) return &member.value;
            }
            return nullptr;
        }
        for (uint32_t bucket = home(slot); index_[bucket] != 0; bucket = (bucket + 1) & mask_) {
            Member& member = members_[index_[bucket] - 1];
            if (member.slot == slot) return &member.value;
        }
        return nullptr;
    }
    const RValue* find(int slot) const { return const_cast<MemberMap*>(this)->find(slot); }

    // A new member starts unset.
    RValue& find_or_add(int slot) {
        RValue* found = find(slot);
        return found ? *found : add(slot);
    }

    bool remove(int slot);
    void clear();
    void assign(const MemberMap& other);

    size_t size() const { return members_.size(); }
    const Member& operator[](size_t position) const { return members_[position]; }
    auto begin() const { return members_.begin(); }
    auto end() const { return members_.end(); }

private:
    uint32_t home(int slot) const { return (static_cast<uint32_t>(slot) * 0x9E3779B1u >> 12) & mask_; }
    RValue& add(int slot);
    void enter(size_t position);
    void rebuild_index();

    std::vector<Member> members_;
    // Open addressing over positions + 1. A few members are found faster by a plain walk, and have no index.
    std::unique_ptr<uint32_t[]> index_;
    uint32_t mask_ = 0;
};

}  // namespace skl
