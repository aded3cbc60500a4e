// The lists that instances are kept in. None of them owns or roots its instances.
#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <vector>

namespace skl {

class CInstance;
class InstanceList;

using InstanceVector = std::vector<CInstance*>;

// An instance's place in one InstanceList. Link and list may be destroyed in either order.
class InstanceLink {
public:
    explicit InstanceLink(CInstance* owner = nullptr) : instance(owner) {}
    ~InstanceLink() { unlink(); }
    InstanceLink(const InstanceLink&) = delete;
    InstanceLink& operator=(const InstanceLink&) = delete;

    const InstanceList* list() const { return list_; }
    InstanceLink* next() const { return next_; }
    CInstance* next_instance() const { return next_ ? next_->instance : nullptr; }
    // Does nothing when the link is in no list.
    inline void unlink();

    CInstance* instance;

private:
    friend class InstanceList;
    InstanceLink* next_ = nullptr;
    InstanceLink* previous_ = nullptr;
    InstanceList* list_ = nullptr;
};

// A doubly linked list; a room appends with `active.push_back(instance->m_roomLink)`.
//
// A range-for reaches instances that are appended while it runs. Its body must not unlink the current
// instance: walk a snapshot() for that.
class InstanceList {
public:
    class Iterator {
    public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = CInstance*;
        using difference_type = std::ptrdiff_t;
        using pointer = void;
        using reference = CInstance*;

        explicit Iterator(const InstanceLink* link = nullptr) : link_(link) {}
        CInstance* operator*() const { return link_->instance; }
        Iterator& operator++() {
            link_ = link_->next();
            return *this;
        }
        bool operator==(const Iterator&) const = default;

    private:
        const InstanceLink* link_;
    };

    InstanceList() = default;
    ~InstanceList() { clear(); }
    InstanceList(const InstanceList&) = delete;
    InstanceList& operator=(const InstanceList&) = delete;

    // Both first take the link out of the list it is in.
    void push_back(InstanceLink& link) {
        link.unlink();
        insert(link, last_, nullptr);
    }
    void push_front(InstanceLink& link) {
        link.unlink();
        insert(link, nullptr, first_);
    }
    // Null when the list is empty.
    CInstance* pop_front() {
        CInstance* instance = front();
        if (instance) first_->unlink();
        return instance;
    }
    void clear() {
        while (first_) first_->unlink();
    }

    int size() const { return size_; }
    bool empty() const { return size_ == 0; }
    CInstance* front() const { return first_ ? first_->instance : nullptr; }
    Iterator begin() const { return Iterator(first_); }
    Iterator end() const { return Iterator(); }
    InstanceVector snapshot() const { return {begin(), end()}; }

private:
    friend class InstanceLink;

    void insert(InstanceLink& link, InstanceLink* previous, InstanceLink* next) {
        link.list_ = this;
        link.previous_ = previous;
        link.next_ = next;
        (previous ? previous->next_ : first_) = &link;
        (next ? next->previous_ : last_) = &link;
        ++size_;
    }

    InstanceLink* first_ = nullptr;
    InstanceLink* last_ = nullptr;
    int size_ = 0;
};

void InstanceLink::unlink() {
    if (!list_) return;
    (previous_ ? previous_->next_ : list_->first_) = next_;
    (next_ ? next_->previous_ : list_->last_) = previous_;
    --list_->size_;
    list_ = nullptr;
    next_ = previous_ = nullptr;
}

// Instances that wait for the flush after the running stage, each at most once, in the order of entry.
// Entries may be added during a walk, so walk by index.
class PendingList {
public:
    // `mark` is this list's bit in CInstance::m_pendingMarks.
    explicit PendingList(uint8_t mark) : mark_(mark) {}

    void add(CInstance& instance);
    void remove(CInstance& instance);
    void clear();

    bool empty() const { return items_.empty(); }
    size_t size() const { return items_.size(); }
    CInstance* operator[](size_t index) const { return items_[index]; }
    const InstanceVector& items() const { return items_; }

private:
    InstanceVector items_;
    uint8_t mark_;
};

}  // namespace skl
