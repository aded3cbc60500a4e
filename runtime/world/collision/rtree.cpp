#include "runtime/world/collision/rtree.h"

namespace skl {
namespace {

using Branch = RTreeNode::Branch;

constexpr int kSplitCount = RTreeNode::kMostBranches + 1;

float area_of(const RectF& r) { return (r.right - r.left) * (r.bottom - r.top); }

inline RectF united(const RectF& a, const RectF& b) {
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}

void append(RTreeNode& node, const Branch& branch) {
    node.branches[node.count++] = branch;
    (node.level == 0 ? branch.instance->m_treeLeaf : branch.child->parent) = &node;
}

void erase(RTreeNode& node, Branch& branch) { branch = node.branches[--node.count]; }

Branch branch_for(RTreeNode& node) { return {node.Cover(), {.child = &node}}; }

Branch& branch_in_parent(const RTreeNode& node) {
    Branch* branch = node.parent->branches;
    while (branch->child != &node) ++branch;
    return *branch;
}

// The branch that has to grow least to take in the box; of equals, the smallest.
Branch& choose_branch(RTreeNode& node, const RectF& box) {
    // Neither number is negative, so their bits order as they do, and one comparison without a jump decides.
    int best = 0;
    uint64_t least = UINT64_MAX;
    for (int i = 0; i < node.count; ++i) {
        const float area = area_of(node.branches[i].box);
        const float growth = area_of(united(node.branches[i].box, box)) - area;
        const uint64_t cost = uint64_t{std::bit_cast<uint32_t>(growth)} << 32 | std::bit_cast<uint32_t>(area);
        best = cost < least ? i : best;
        least = std::min(cost, least);
    }
    return node.branches[best];
}

// Deals the branches of an overfull node into two groups.
class Partition {
public:
    explicit Partition(const std::array<Branch, kSplitCount>& branches) : branches_(branches) {
        group_of_.fill(kUnassigned);
        PickSeeds();
        constexpr int kFullGroup = kSplitCount - RTreeNode::kFewestBranches;
        while (size_[0] + size_[1] < kSplitCount && size_[0] < kFullGroup && size_[1] < kFullGroup)
            PickNext();
        std::replace(group_of_.begin(), group_of_.end(), kUnassigned, size_[0] == kFullGroup ? 1 : 0);
    }

    int group_of(int branch) const { return group_of_[branch]; }

private:
    static constexpr int kUnassigned = -1;

    void Assign(int branch, int group) {
        group_of_[branch] = group;
        cover_[group] =
            size_[group]++ == 0 ? branches_[branch].box : united(cover_[group], branches_[branch].box);
    }

    // The two that would waste the most area together.
    void PickSeeds() {
        std::pair seeds{0, 1};
        float worst = -INFINITY;
        for (int a = 0; a < kSplitCount; ++a) {
            for (int b = a + 1; b < kSplitCount; ++b) {
                const RectF &first = branches_[a].box, &second = branches_[b].box;
                const float waste = area_of(united(first, second)) - area_of(first) - area_of(second);
                if (waste > worst) {
                    worst = waste;
                    seeds = {a, b};
                }
            }
        }
        Assign(seeds.first, 0);
        Assign(seeds.second, 1);
    }

    // The branch with the clearest preference joins the group that it prefers.
    void PickNext() {
        int chosen = -1;
        int chosen_group = 0;
        float clearest = 0;
        for (int i = 0; i < kSplitCount; ++i) {
            if (group_of_[i] != kUnassigned) continue;
            const float difference = Growth(1, i) - Growth(0, i);
            const int group = difference >= 0 ? 0 : 1;
            const float preference = std::abs(difference);
            if (chosen < 0 || preference > clearest ||
                (preference == clearest && size_[group] < size_[chosen_group])) {
                chosen = i;
                chosen_group = group;
                clearest = preference;
            }
        }
        Assign(chosen, chosen_group);
    }

    float Growth(int group, int branch) const {
        return area_of(united(cover_[group], branches_[branch].box)) - area_of(cover_[group]);
    }

    const std::array<Branch, kSplitCount>& branches_;
    std::array<int, kSplitCount> group_of_;
    RectF cover_[2];
    int size_[2] = {0, 0};
};

}  // namespace

RectF RTreeNode::Cover() const {
    RectF cover = branches[0].box;
    for (int i = 1; i < count; ++i) cover = united(cover, branches[i].box);
    return cover;
}

RTreeNode* RTree::NewNode(int level) {
    if (free_nodes_.empty()) free_nodes_.push_back(&nodes_.emplace_back());
    RTreeNode* node = free_nodes_.back();
    free_nodes_.pop_back();
    node->count = 0;
    node->level = level;
    node->parent = nullptr;
    return node;
}

void RTree::Insert(const RectF& box, CInstance& instance) {
    InsertAtLevel({box, {.instance = &instance}}, 0);
    instance.SetFlag(InstanceFlag::kInCollisionTree);
}

void RTree::InsertAtLevel(Branch branch, int level) {
    RTreeNode* node = root_;
    while (node->level > level) {
        Branch& chosen = choose_branch(*node, branch.box);
        chosen.box = united(chosen.box, branch.box);
        node = chosen.child;
    }
    while (node->count == RTreeNode::kMostBranches) {
        branch = branch_for(*Split(*node, branch));
        if (node == root_) {
            root_ = NewNode(node->level + 1);
            append(*root_, branch_for(*node));
        } else {
            branch_in_parent(*node).box = node->Cover();
        }
        node = node->parent;
    }
    append(*node, branch);
}

RTreeNode* RTree::Split(RTreeNode& node, const Branch& extra) {
    std::array<Branch, kSplitCount> branches;
    *std::copy_n(node.branches, RTreeNode::kMostBranches, branches.begin()) = extra;
    const Partition partition(branches);

    RTreeNode* sibling = NewNode(node.level);
    node.count = 0;
    for (int i = 0; i < kSplitCount; ++i) append(partition.group_of(i) == 0 ? node : *sibling, branches[i]);
    return sibling;
}

bool RTree::Remove(CInstance& instance) {
    RTreeNode* leaf = std::exchange(instance.m_treeLeaf, nullptr);
    if (!leaf) return false;
    instance.ClearFlag(InstanceFlag::kInCollisionTree);
    Branch* branch = leaf->branches;
    while (branch->instance != &instance) ++branch;
    erase(*leaf, *branch);
    Condense(*leaf);

    if (root_->level > 0 && root_->count == 1) {
        free_nodes_.push_back(root_);
        root_ = root_->branches[0].child;
        root_->parent = nullptr;
    }
    return true;
}

// After the node has lost a branch. One that is left too small is dissolved, and its branches inserted again.
void RTree::Condense(RTreeNode& node) {
    if (node.parent && node.count < RTreeNode::kFewestBranches) {
        erase(*node.parent, branch_in_parent(node));
        Condense(*node.parent);
        for (int i = 0; i < node.count; ++i) InsertAtLevel(node.branches[i], node.level);
        free_nodes_.push_back(&node);
        return;
    }
    for (const RTreeNode* changed = &node; changed->parent; changed = changed->parent) {
        const RectF cover = changed->Cover();
        if (std::exchange(branch_in_parent(*changed).box, cover) == cover) break;
    }
}

void RTree::Clear() {
    SearchWhere([](const RectF&) { return true; },
                [](CInstance& instance) {
                    instance.m_treeLeaf = nullptr;
                    instance.ClearFlag(InstanceFlag::kInCollisionTree);
                    return true;
                });
    nodes_.clear();
    free_nodes_.clear();
    root_ = NewNode(0);
}

}  // namespace skl
