// The R-tree over the bounding boxes of instances: Guttman's, with the quadratic split.
//
// Each instance knows its leaf (m_treeLeaf) and each node its parent, so removal needs no search and works
// whatever has become of the instance's box.
#pragma once

#include <bit>
#include <deque>

#include "runtime/world/instances/instance.h"

namespace skl {

struct RTreeNode {
    static constexpr int kMostBranches = 6;
    static constexpr int kFewestBranches = 2;

    struct Branch {
        RectF box;
        union {
            RTreeNode* child;
            CInstance* instance;  // in a leaf
        };
    };

    RectF Cover() const;

    int count = 0;
    int level = 0;  // 0 for a leaf
    RTreeNode* parent = nullptr;
    Branch branches[kMostBranches];
};

class RTree {
public:
    RTree() { root_ = NewNode(0); }
    RTree(const RTree&) = delete;
    RTree& operator=(const RTree&) = delete;

    // The box is normalised, and the instance not yet in the tree.
    void Insert(const RectF& box, CInstance& instance);
    // False when the instance is not in the tree.
    bool Remove(CInstance& instance);
    void Clear();

    const RTreeNode& root() const { return *root_; }

    // Calls visit(CInstance&) for the entries whose boxes pass meets(box), until it gives false. The visitor
    // must not change the tree. False when it was stopped.
    template <typename Meets, typename Visit>
    bool SearchWhere(Meets meets, Visit visit) const {
        return Descend(*root_, meets, visit);
    }

    // Boxes that only touch the area count.
    template <typename Visit>
    bool Search(const RectF& area, Visit visit) const {
        return SearchWhere([area](const RectF& box) { return Rect_Meets(area, box); }, visit);
    }

    template <typename Visit>
    bool SearchSegment(const Segment& segment, Visit visit) const {
        const auto crosses = [&](const RectF& box) {
            return Segment_Clip(segment, {box.left, box.top, box.right + 1, box.bottom + 1}).has_value();
        };
        return SearchWhere(crosses, visit);
    }

private:
    using Branch = RTreeNode::Branch;

    template <typename Meets, typename Visit>
    static bool Descend(const RTreeNode& node, Meets& meets, Visit& visit) {
        // Testing all boxes first leaves the processor one jump to guess instead of one for each box.
        unsigned met = 0;
        for (int i = 0; i < node.count; ++i) met |= unsigned{meets(node.branches[i].box)} << i;
        for (; met != 0; met &= met - 1) {
            const Branch& branch = node.branches[std::countr_zero(met)];
            if (!(node.level == 0 ? visit(*branch.instance) : Descend(*branch.child, meets, visit)))
                return false;
        }
        return true;
    }

    RTreeNode* NewNode(int level);
    void InsertAtLevel(Branch branch, int level);
    RTreeNode* Split(RTreeNode& node, const Branch& extra);
    void Condense(RTreeNode& node);

    std::deque<RTreeNode> nodes_;
    std::vector<RTreeNode*> free_nodes_;
    RTreeNode* root_;
};

}  // namespace skl
