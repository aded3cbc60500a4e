// An intrusive list that may be changed, or even destroyed, while it is being walked. Layers and their
// elements live in such lists because the scripts that run during a walk are free to move and delete them.
#pragma once

namespace skl {

// A node has the members `Node* next` and `Node* prev`. The list does not own its nodes.
template <typename Node>
class WalkableList {
public:
    // Visits nodes that are linked in ahead of it, and never a node that was unlinked.
    class Walk {
    public:
        enum Direction { kForward, kBackward };

        explicit Walk(WalkableList& list, Direction direction = kForward)
            : list_(&list),
              outer_(list.walks_),
              link_(direction == kForward ? &Node::next : &Node::prev),
              node_(direction == kForward ? list.head_ : list.tail_) {
// The destructor takes the address back, unless the list died first; g++ 12 sees only that branch.
#pragma GCC diagnostic push
#ifndef __clang__
#pragma GCC diagnostic ignored "-Wdangling-pointer"
#endif
            list.walks_ = this;
#pragma GCC diagnostic pop
        }
        ~Walk() {
            if (list_) list_->walks_ = outer_;
        }
        Walk(const Walk&) = delete;
        Walk& operator=(const Walk&) = delete;

        // Null at the end.
        Node* next() {
            if (visited_ && node_) node_ = node_->*link_;
            visited_ = true;
            return node_;
        }

    private:
        friend class WalkableList;
        WalkableList* list_;
        Walk* const outer_;
        Node* Node::*const link_;
        Node* node_;
        bool visited_ = false;
    };

    // For loops that neither change the list nor run scripts.
    struct Iterator {
        Node* node;
        Node& operator*() const { return *node; }
        void operator++() { node = node->next; }
        bool operator==(const Iterator&) const = default;
    };

    WalkableList() = default;
    WalkableList(const WalkableList&) = delete;
    WalkableList& operator=(const WalkableList&) = delete;
    ~WalkableList() {
        for (Walk* walk = walks_; walk; walk = walk->outer_) {
            walk->list_ = nullptr;
            walk->node_ = nullptr;
        }
    }

    Iterator begin() const { return {head_}; }
    Iterator end() const { return {nullptr}; }
    Node* head() const { return head_; }
    Node* tail() const { return tail_; }
    int size() const { return size_; }
    bool empty() const { return size_ == 0; }

    // A null position stands for the end.
    void insert_before(Node* position, Node& node) {
        node.next = position;
        node.prev = position ? position->prev : tail_;
        (node.prev ? node.prev->next : head_) = &node;
        (position ? position->prev : tail_) = &node;
        ++size_;
    }
    void push_front(Node& node) { insert_before(head_, node); }
    void push_back(Node& node) { insert_before(nullptr, node); }

    void unlink(Node& node) {
        for (Walk* walk = walks_; walk; walk = walk->outer_) {
            if (walk->node_ != &node) continue;
            walk->node_ = node.*walk->link_;
            walk->visited_ = false;
        }
        (node.prev ? node.prev->next : head_) = node.next;
        (node.next ? node.next->prev : tail_) = node.prev;
        node.next = node.prev = nullptr;
        --size_;
    }

private:
    Node* head_ = nullptr;
    Node* tail_ = nullptr;
    int size_ = 0;
    Walk* walks_ = nullptr;  // the innermost
};

}  // namespace skl
