#include "runtime/physics/liquid/liquid.h"

namespace skl {
namespace {

template <typename Value>
void gather(std::vector<Value>& values, std::span<const int> order) {
    std::vector<Value> gathered;
    gathered.reserve(order.size());
    for (const int index : order) gathered.push_back(values[index]);
    values = std::move(gathered);
}

void extend(ParticleGroup* group, int index) {
    if (group && group->count++ == 0) group->first = index;
}

}  // namespace

int Liquid::add(const ParticleDefinition& particle, ParticleGroup* group) {
    const int index = size();
    if (index >= kMostParticles || (max_count > 0 && index >= max_count)) return -1;
    flags.push_back(particle.flags);
    positions.push_back(particle.position);
    velocities.push_back(particle.velocity);
    colours.push_back(particle.colour);
    categories.push_back(particle.category);
    owners.push_back(group);
    doomed.push_back(false);
    extend(group, index);
    return index;
}

void Liquid::rearrange(std::span<const int> order) {
    std::vector<int> new_index(size(), -1);
    for (int index = 0; index < std::ssize(order); ++index) new_index[order[index]] = index;
    for (ParticleBond& bond : bonds) bond = {new_index[bond.a], new_index[bond.b], bond.length};
    std::erase_if(bonds, [](const ParticleBond& bond) { return bond.a < 0 || bond.b < 0; });

    [&](auto&... arrays) { (gather(arrays, order), ...); }(flags, positions, velocities, colours, categories,
                                                           owners, doomed);

    for (const auto& group : groups) {
        if (group) group->first = group->count = 0;
    }
    for (int index = 0; index < size(); ++index) extend(owners[index], index);
}

void Liquid::remove_doomed() {
    if (std::ranges::find(doomed, true) == doomed.end()) return;
    std::vector<int> survivors;
    for (int index = 0; index < size(); ++index) {
        if (!doomed[index]) survivors.push_back(index);
    }
    rearrange(survivors);
}

GroupMotion Liquid::motion_of(const ParticleGroup& group) const {
    if (group.count == 0) return {};
    const auto mean = [&](const std::vector<Point>& values) {
        double x = 0, y = 0;
        for (const Point value : std::span(values).subspan(group.first, group.count)) {
            x += value.x;
            y += value.y;
        }
        return Point{static_cast<float>(x / group.count), static_cast<float>(y / group.count)};
    };
    const Point centre = mean(positions), velocity = mean(velocities);
    double spread = 0, swirl = 0;
    for (int index = group.first; index < group.end(); ++index) {
        const Point arm = positions[index] - centre, relative = velocities[index] - velocity;
        spread += Point_Dot(arm, arm);
        swirl += arm.x * relative.y - arm.y * relative.x;
    }
    return {.mass = particle_mass() * static_cast<float>(group.count),
            .inertia = particle_mass() * static_cast<float>(spread),
            .centre = centre,
            .velocity = velocity,
            .angular_velocity = spread > 0 ? static_cast<float>(swirl / spread) : 0};
}

}  // namespace skl
