// One step of a particle system. A particle depends on no other, so ageing, moving, fading and closing the
// gaps that the dead leave are all done in one pass over the memory.

#include "runtime/base/scope.h"
#include "runtime/base/vector.h"
#include "runtime/core/library/random.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/reports/profile.h"
#include "runtime/particles/state.h"

namespace skl {
namespace {

// Particles that are born in a pass are aged in it too, and may spawn in their turn. So that this ends, none
// of them spawns a type that one of its ancestors born in the pass has.
class Lineage {
public:
    explicit Lineage(size_t first_newborn) : first_newborn_(first_newborn) {}

    bool may_spawn(size_t index, int type) const {
        while (index >= first_newborn_) {
            const Parent& parent = parents_[index - first_newborn_];
            if (parent.index >= first_newborn_ && parent.type == type) return false;
            index = parent.index;
        }
        return true;
    }

    // All that the list has gained descends from this particle.
    void record(size_t index, int type, size_t list_size) {
        parents_.resize(list_size - first_newborn_, {index, type});
    }

private:
    struct Parent {
        size_t index;
        int type;
    };

    size_t first_newborn_;
    std::vector<Parent> parents_;
};

// The colour and alpha at a point of the life.
struct Fade {
    int type = -1, age = 0, life = 0;
    bool sets_colour = false;
    uint32_t colour = 0;
    float alpha = 0;
};

// Of a particle between its first step and its last.
Fade fade_of(const Particle& particle, const ParticleType& type) {
    const float lived = static_cast<float>(particle.age) / particle.life;
    const float t = 2 * lived;
    Fade fade = {particle.type, particle.age, particle.life};
    fade.alpha =
        t < 1 ? (1 - t) * type.alpha1 + t * type.alpha2 : (t - 1) * type.alpha3 + (2 - t) * type.alpha2;
    const auto& colours = type.colour;
    if (type.colour_mode == ParticleColourMode::Two) {
        fade.sets_colour = true;
        fade.colour = Colour_Merge(colours[0], colours[1], lived);
    } else if (type.colour_mode == ParticleColourMode::Three) {
        fade.sets_colour = true;
        fade.colour =
            t < 1 ? Colour_Merge(colours[0], colours[1], t) : Colour_Merge(colours[1], colours[2], t - 1);
    }
    return fade;
}

void fall(Particle& particle, float amount, const Heading& pull) {
    const Heading& heading = particle.heading.towards(particle.direction);
    const float vx = particle.speed * heading.cosine + amount * pull.cosine;
    const float vy = -particle.speed * heading.sine - amount * pull.sine;
    float direction = vx != 0 || vy != 0 ? Point_Direction({vx, vy}) : particle.direction;
    if (direction < 0 || direction >= 360) direction -= std::floor(direction / 360) * 360;
    particle.direction = direction;
    particle.speed = std::sqrt(vx * vx + vy * vy);
}

class EmitterStep {
public:
    EmitterStep(int system, std::vector<Particle>& particles)
        : system_(system), particles_(particles), lineage_(particles.size()) {}

    void run() {
        size_t kept = 0, next = 0;
        const ScopeExit close_gap(
            [&] { particles_.erase(particles_.begin() + kept, particles_.begin() + next); });
        for (; next < particles_.size(); ++next) {
            const ParticleType* type = slot_at(g_Particles.types, particles_[next].type);
            const bool dies = particles_[next].age + 1 >= particles_[next].life;
            if (type && (dies ? type->death : type->step).number != 0) spawn(next, *type, dies);
            if (dies) continue;
            Particle& particle = particles_[kept++] = particles_[next];
            ++particle.age;
            if (!type) continue;
            move(particle, *type);
            change_looks(particle, *type);
        }
    }

private:
    // May move the list in memory.
    void spawn(size_t index, const ParticleType& type, bool dies) {
        const Particle parent = particles_[index];
        const ParticleSpawn& offspring = dies ? type.death : type.step;
        int number = offspring.number;
        if (number < 0) number = Random_Real(-static_cast<double>(number)) < 1 ? 1 : 0;
        if (!dies && offspring.type == parent.type) {
            Error_Raise("Error: a particle cannot spawn another of the same type");
            return;
        }
        if (!lineage_.may_spawn(index, offspring.type)) return;
        ParticleSystem_CreateParticles(system_, parent.x, parent.y, offspring.type, number);
        lineage_.record(index, parent.type, particles_.size());
    }

    void move(Particle& particle, const ParticleType& type) {
        particle.speed = std::max(particle.speed + type.speed.incr, 0.0f);
        particle.direction += type.dir.incr;
        particle.angle += type.ang.incr;
        if (type.grav_amount != 0) fall(particle, type.grav_amount, gravity_.towards(type.grav_dir));

        float direction = particle.direction, speed = particle.speed;
        if (type.dir.wiggle != 0) direction += particle.wiggle(3, 24) * type.dir.wiggle;
        if (type.speed.wiggle != 0) speed += particle.wiggle(4, 20) * type.speed.wiggle;
        const Heading& heading = particle.heading.towards(direction);
        particle.x += heading.cosine * speed;
        particle.y -= heading.sine * speed;
    }

    void change_looks(Particle& particle, const ParticleType& type) {
        particle.size = std::max(particle.size + type.size.incr, 0.0f);
        // Neighbours were mostly born together, and then fade alike.
        if (particle.age != fade_.age || particle.life != fade_.life || particle.type != fade_.type)
            fade_ = fade_of(particle, type);
        if (fade_.sets_colour) particle.colour = fade_.colour;
        particle.alpha = fade_.alpha;
    }

    int system_;
    std::vector<Particle>& particles_;
    Lineage lineage_;
    Heading gravity_;
    Fade fade_;
};

}  // namespace

void ParticleSystem_Update(int id) {
    ParticleSystem* system = ParticleSystem_Get(id);
    if (!system) return;
    for (int index = 0; index < std::ssize(system->emitters); ++index) {
        ParticleEmitter& emitter = system->emitters[index];
        EmitterStep(id, emitter.particles).run();
        const EmitterSettings& settings = emitter.settings;
        if (settings.mode != EmitterMode::Burst)
            ParticleEmitter_Burst(id, index, settings.type, settings.number);
    }
}

void ParticleSystem_UpdateAll() {
    const ProfileScope profile(ProfileRegion::ParticleSystem_UpdateAll);
    for (int id = 0; id < std::ssize(g_Particles.systems); ++id) {
        const ParticleSystem* system = ParticleSystem_Get(id);
        if (system && system->settings.automatic_update) ParticleSystem_Update(id);
    }
}

}  // namespace skl
