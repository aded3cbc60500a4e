#include "runtime/core/values/members.h"

#include <bit>

namespace skl {
namespace {

constexpr size_t kMostWithoutIndex = 6;

}  // namespace

RValue& MemberMap::add(int slot) {
    if (members_.empty()) members_.reserve(4);
    members_.push_back({RValue::unset(), slot});
    if (index_ && members_.size() * 2 <= mask_) {
        enter(members_.size() - 1);
    } else {
        rebuild_index();
    }
    return members_.back().value;
}

bool MemberMap::remove(int slot) {
    if (std::erase_if(members_, [slot](const Member& member) { return member.slot == slot; }) == 0)
        return false;
    rebuild_index();
    return true;
}

void MemberMap::clear() { *this = {}; }

void MemberMap::assign(const MemberMap& other) {
    members_ = other.members_;
    rebuild_index();
}

void MemberMap::enter(size_t position) {
    uint32_t bucket = home(members_[position].slot);
    while (index_[bucket] != 0) bucket = (bucket + 1) & mask_;
    index_[bucket] = static_cast<uint32_t>(position + 1);
}

void MemberMap::rebuild_index() {
    if (members_.size() <= kMostWithoutIndex) {
        index_.reset();
        return;
    }
    const size_t buckets = std::bit_ceil(members_.size() * 4);
    index_ = std::make_unique<uint32_t[]>(buckets);
    mask_ = static_cast<uint32_t>(buckets - 1);
    for (size_t position = 0; position < members_.size(); ++position) enter(position);
}

}  // namespace skl
