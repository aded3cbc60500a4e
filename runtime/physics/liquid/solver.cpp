// The order of a substep, and the forces of plain water.
#include "runtime/physics/liquid/solver.h"

#include "runtime/physics/library.h"

namespace skl {
namespace {

constexpr float kPressureStrength = 0.15f;
constexpr float kRestWeight = 1;
constexpr float kMostWeight = 5;         // any more pressure would make a crowd explode
constexpr float kTouchingWeight = 0.5f;  // of a particle whose rim touches a body
// Sliding off one surface may send a particle through another, and a rigid group yields a little at a time.
constexpr int kMostSlides = 8;

}  // namespace

void LiquidSolver::step(float seconds, float usual_seconds) {
    liquid_.remove_doomed();
    if (liquid_.size() > 0) {
        seconds_ = seconds;
        share_ = seconds / usual_seconds;
        critical_speed_ = liquid_.diameter() / usual_seconds;
        push_ = critical_speed_ * share_;
        flags_ = 0;
        for (const uint32_t flags : liquid_.flags) flags_ |= flags;

        grid_.build(liquid_.positions, liquid_.diameter());
        grid_.find_pairs(pairs_);
        find_body_contacts();
        sum_weights();
        apply_gravity();
        apply_materials();
        apply_pressure();
        apply_damping();
        limit_speeds();
        constrain_and_move();
    }
    note_body_poses();
}

void LiquidSolver::sum_weights() {
    weights_.assign(liquid_.size(), 0);
    for (const BodyContact& contact : contacts_) weights_[contact.particle] += contact.weight;
    for (const ParticlePair& pair : pairs_) {
        weights_[pair.a] += pair.weight;
        weights_[pair.b] += pair.weight;
    }
}

void LiquidSolver::apply_gravity() {
    const Point gain = to_point(world_.library->GetGravity()) * (liquid_.gravity_scale * seconds_);
    for (Point& velocity : liquid_.velocities) velocity = velocity + gain;
}

void LiquidSolver::apply_pressure() {
    const float strength = kPressureStrength * push_;
    pressures_.resize(liquid_.size());
    for (int index = 0; index < liquid_.size(); ++index) {
        const float excess = std::clamp(weights_[index], kRestWeight, kMostWeight) - kRestWeight;
        pressures_[index] = liquid_.flags[index] & kParticlePowder ? 0 : strength * excess;
    }
    for (const BodyContact& contact : contacts_) {
        const float own = strength * std::max(contact.weight - kTouchingWeight, 0.0f);
        hand_to_body(contact, contact.normal * (contact.weight * (pressures_[contact.particle] + own)));
    }
    for (const ParticlePair& pair : pairs_)
        exchange(pair.a, pair.b, pair.normal * (pair.weight * (pressures_[pair.a] + pressures_[pair.b])));
}

// Takes away some of the speed at which things close in: more the nearer they are, or the faster.
void LiquidSolver::apply_damping() {
    const float per_weight = liquid_.damping * share_, per_speed = share_ / critical_speed_;
    const auto loss = [&](float closing, float weight, float most) {
        closing = std::max(closing, 0.0f);
        return closing * std::min(std::max(per_weight * weight, per_speed * closing), most);
    };
    for (const BodyContact& contact : contacts_) {
        const float closing = Point_Dot(approach(contact), contact.normal);
        hand_to_body(contact, contact.normal * loss(closing, contact.weight, 1));
    }
    for (const ParticlePair& pair : pairs_) {
        const float closing = Point_Dot(liquid_.velocities[pair.a] - liquid_.velocities[pair.b], pair.normal);
        exchange(pair.a, pair.b, pair.normal * loss(closing, pair.weight, 0.5f));
    }
}

// So a particle can reach only what it already has a contact with.
void LiquidSolver::limit_speeds() {
    for (Point& velocity : liquid_.velocities) {
        if (Point_Dot(velocity, velocity) > critical_speed_ * critical_speed_)
            velocity = velocity * (critical_speed_ / std::hypot(velocity.x, velocity.y));
    }
}

void LiquidSolver::constrain_and_move() {
    hold_walls();
    int slides = 0;
    do {
        make_groups_rigid(false);
    } while (slide_along_bodies() && ++slides < kMostSlides);
    if (slides == kMostSlides) stop_at_bodies();
    make_groups_rigid(true);
    hold_walls();
    for (int index = 0; index < liquid_.size(); ++index)
        liquid_.positions[index] = liquid_.positions[index] + liquid_.velocities[index] * seconds_;
}

}  // namespace skl
