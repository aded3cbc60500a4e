// What the profiler has measured: one node for each mark under each chain of enclosing marks.
#pragma once

#include <cstdint>
#include <vector>

#include "runtime/core/reports/profile.h"

namespace skl {

struct ProfileKey {
    ProfileKind kind = ProfileKind::Builtin;
    int id = 0;

    // Both in one, as the debugger knows a node.
    int number() const { return id + static_cast<int>(kind) * 100000; }
    auto operator<=>(const ProfileKey&) const = default;
};

struct ProfileNode {
    static constexpr int kNone = -1;

    ProfileKey key;
    uint64_t calls = 0;
    int64_t total = 0;       // microseconds, like all times here
    int64_t frame_time = 0;  // since the history last took it
    int first_child = kNone;
    int next_sibling = kNone;  // in order of first appearance
};

struct CallTree {
    static constexpr int kRoot = 0;

    int find_or_add_child(int parent, ProfileKey key) {
        int* link = &nodes[parent].first_child;
        while (*link != ProfileNode::kNone && nodes[*link].key != key) link = &nodes[*link].next_sibling;
        if (*link != ProfileNode::kNone) return *link;
        const int added = *link = static_cast<int>(nodes.size());
        nodes.push_back({key});
        return added;
    }

    std::vector<ProfileNode> nodes{ProfileNode{}};
    int frames = 0;
    int64_t frame_time = 0;
    int64_t step_time = 0;
    int64_t time_between_frames = 0;  // from start to start
};

}  // namespace skl
