// Moves the liquid by one substep, before the bodies move by theirs.
//
// Particles less than a diameter apart form a pair, with a weight that rises from 0 to 1 as they close in. A
// particle's summed weight stands for the density around it, and what exceeds 1 for its pressure. Every force
// is a fraction of the critical speed, a diameter for each substep, which keeps it stable at any scale.
#pragma once

#include "runtime/physics/liquid/grid.h"
#include "runtime/physics/liquid/liquid.h"

class b2Fixture;

namespace skl {

struct CPhysicsWorld;

class LiquidSolver {
public:
    LiquidSolver(CPhysicsWorld& world, Liquid& liquid) : world_(world), liquid_(liquid) {}

    // A frame's last substep may be shorter than the usual one. Its forces are less in proportion.
    void step(float seconds, float usual_seconds);

private:
    struct BodyContact {
        int particle;
        b2Fixture* fixture;
        float weight;
        Point normal;  // towards the fixture
        float mass;    // of particle and body together, along the normal
    };

    // solver.cpp
    void sum_weights();
    void apply_gravity();
    void apply_pressure();
    void apply_damping();
    void limit_speeds();
    void constrain_and_move();
    // Changes the velocity of b by this much, and that of a by the opposite.
    void exchange(int a, int b, Point change) {
        liquid_.velocities[a] = liquid_.velocities[a] - change;
        liquid_.velocities[b] = liquid_.velocities[b] + change;
    }

    // body_contacts.cpp
    void find_body_contacts();
    void add_body_contacts(b2Fixture& fixture);
    void note_body_poses();
    Point approach(const BodyContact& contact) const;  // the particle's velocity, as the body sees it
    void hand_to_body(const BodyContact& contact, Point velocity);
    bool slide_along_bodies();  // true when any particle was about to cross a surface
    void stop_at_bodies();
    template <typename Respond>
    bool cast_at_bodies(Respond respond);

    // materials.cpp
    void apply_materials();
    void apply_viscosity();
    void apply_powder();
    void apply_tension();
    void apply_solidity();
    void mix_colours();
    void renew_bonds(ParticleGroup& group);
    void apply_bonds();
    void hold_walls();
    void make_rigid(ParticleGroup& group, bool move);
    void make_groups_rigid(bool move);

    CPhysicsWorld& world_;
    Liquid& liquid_;

    float seconds_ = 0;
    float share_ = 0;  // of the usual substep
    float critical_speed_ = 0;
    float push_ = 0;      // the change of speed that a force of strength 1 gives
    uint32_t flags_ = 0;  // of all particles together

    // Kept between steps only for their memory.
    ParticleGrid grid_;
    std::vector<ParticlePair> pairs_;
    std::vector<BodyContact> contacts_;
    std::vector<float> weights_, pressures_;
    std::vector<int> nearby_;
};

}  // namespace skl
