// The contacts of a frame. They are gathered while the library steps and become collision events afterwards,
// so that no script ever runs while the library is locked.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "runtime/base/vector.h"

namespace skl {

struct BoundFixture;

// Where two fixtures touched in one substep, in metres. A sensor's has no points.
struct ContactManifold {
    int point_count = 0;
    Point normal;
    std::array<Point, 2> points;
};

// A pair of fixtures that touched.
struct PhysicsContact {
    static constexpr int kMostManifolds = 8;

    std::span<const ContactManifold> manifolds() const { return std::span(storage).first(manifold_count); }

    BoundFixture* a = nullptr;  // each is null once it has been destroyed
    BoundFixture* b = nullptr;
    int earlier = -1;  // the entry before this one that is filed under the same fixture
    int manifold_count = 0;
    std::array<ContactManifold, kMostManifolds> storage;
};

class CPhysicsContactStack {
public:
    // Merges into the pair's entry if there is one.
    void Record(BoundFixture& a, BoundFixture& b, const ContactManifold& manifold);

    // The last recorded becomes the current contact. Null, and no current contact, when none is left.
    const PhysicsContact* Pop();
    const PhysicsContact* current() const { return current_; }

    void ForgetFixture(const BoundFixture& fixture);

private:
    PhysicsContact& EntryFor(BoundFixture& a, BoundFixture& b);

    std::vector<PhysicsContact> entries_;  // never shrinks
    int count_ = 0;
    int frame_ = 0;  // counts the times that the stack was emptied
    PhysicsContact* current_ = nullptr;
};

}  // namespace skl
