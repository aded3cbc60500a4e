#include "runtime/physics/contacts.h"

#include "runtime/core/reports/console.h"
#include "runtime/physics/library.h"

namespace skl {
namespace {

// The same in either order. A floor touches thousands of things, so the moving one is preferred.
BoundFixture& filed_under(BoundFixture& a, BoundFixture& b) {
    const bool a_moves = is_dynamic(*a.owner->body), b_moves = is_dynamic(*b.owner->body);
    if (a_moves != b_moves) return a_moves ? a : b;
    return std::less<>()(&a, &b) ? a : b;
}

const PhysicsContact* contact_of(const CPhysicsWorld& world, const CInstance& instance) {
    const PhysicsContact* contact = world.contacts.current();
    const auto owns = [&](const BoundFixture* fixture) {
        return fixture && &fixture->owner->instance == &instance;
    };
    return contact && (owns(contact->a) || owns(contact->b)) ? contact : nullptr;
}

// Makes the index count within the manifold.
const ContactManifold* find_manifold(const CPhysicsWorld& world, const CInstance& instance, int& index) {
    const PhysicsContact* contact = contact_of(world, instance);
    if (!contact || index < 0) return nullptr;
    for (const ContactManifold& manifold : contact->manifolds()) {
        if (index < manifold.point_count) return &manifold;
        index -= manifold.point_count;
    }
    return nullptr;
}

}  // namespace

PhysicsContact& CPhysicsContactStack::EntryFor(BoundFixture& a, BoundFixture& b) {
    BoundFixture& key = filed_under(a, b);
    if (std::exchange(key.contact_frame, frame_) != frame_) key.last_contact = -1;
    for (int index = key.last_contact; index >= 0; index = entries_[index].earlier) {
        PhysicsContact& entry = entries_[index];
        if ((entry.a == &a && entry.b == &b) || (entry.a == &b && entry.b == &a)) return entry;
    }
    if (count_ == std::ssize(entries_)) entries_.emplace_back();
    PhysicsContact& entry = entries_[count_];
    entry.a = &a;
    entry.b = &b;
    entry.manifold_count = 0;
    entry.earlier = std::exchange(key.last_contact, count_++);
    return entry;
}

void CPhysicsContactStack::Record(BoundFixture& a, BoundFixture& b, const ContactManifold& manifold) {
    current_ = nullptr;  // left over if an event threw
    PhysicsContact& entry = EntryFor(a, b);
    if (entry.manifold_count == PhysicsContact::kMostManifolds)
        return g_DebugConsole.Output("WARNING: Too many manifolds in collision\n");
    entry.storage[entry.manifold_count++] = manifold;
}

const PhysicsContact* CPhysicsContactStack::Pop() {
    current_ = count_ > 0 ? &entries_[--count_] : nullptr;
    if (!current_) ++frame_;
    return current_;
}

void CPhysicsContactStack::ForgetFixture(const BoundFixture& fixture) {
    const auto forget = [&](PhysicsContact& entry) {
        if (entry.a == &fixture) entry.a = nullptr;
        if (entry.b == &fixture) entry.b = nullptr;
    };
    for (int index = 0; index < count_; ++index) forget(entries_[index]);
    if (current_) forget(*current_);
}

int PhysicsWorld_GetCollisionPointCount(const CPhysicsWorld& world, const CInstance& instance) {
    int count = 0;
    if (const PhysicsContact* contact = contact_of(world, instance)) {
        for (const ContactManifold& manifold : contact->manifolds()) count += manifold.point_count;
    }
    return count;
}

std::optional<Point> PhysicsWorld_GetCollisionPoint(const CPhysicsWorld& world, const CInstance& instance,
                                                    int index) {
    const ContactManifold* manifold = find_manifold(world, instance, index);
    return manifold ? std::optional(world.to_pixels(manifold->points[index])) : std::nullopt;
}

std::optional<Point> PhysicsWorld_GetCollisionNormal(const CPhysicsWorld& world, const CInstance& instance,
                                                     int index) {
    const ContactManifold* manifold = find_manifold(world, instance, index);
    return manifold ? std::optional(manifold->normal) : std::nullopt;
}

}  // namespace skl
