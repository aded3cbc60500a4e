#include "runtime/particles/effects.h"

#include "runtime/core/library/random.h"
#include "runtime/particles/state.h"
#include "runtime/particles/system_layers.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/time/game_speed.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

constexpr float kDepthBelow = 50, kDepthAbove = -15000;
constexpr double kDesignRate = 30;
// A game whose rate falls short by this factor is timed by the rate that it reaches.
constexpr double kLagging = 1.2;
// Rain and snow drift, so they start over more than the room's width.
constexpr double kWeatherSpread = 1.2f;

// One effect being made. Every effect sets its types anew, because the speed scale may have changed.
struct Maker {
    // For a small, a medium and a large effect.
    template <typename Value>
    Value by_size(Value small, Value medium, Value large) const {
        return size == 0 ? small : size == 2 ? large : medium;
    }

    float per_step(double rate) const { return static_cast<float>(rate * speed_scale); }

    void set_life(int type, double least, double most) const {
        ParticleType_SetLife(type, round_to_int(least / speed_scale), round_to_int(most / speed_scale));
    }
    void set_life(int type, double steps) const { set_life(type, steps, steps); }

    void emit(int type, int number) const { emit_at(x, y, type, number); }
    void emit_at(float at_x, float at_y, int type, int number = 1) const {
        ParticleSystem_CreateParticlesColour(system, at_x, at_y, type, colour, number);
    }

    int system;
    float x, y;
    int size;  // 0 to 2
    uint32_t colour;
    double speed_scale;
    const int* types;  // the kind's own
};

void turn_at_random(int type) { ParticleType_SetOrientation(type, 0, 360, 0, 0, false); }

void explosion(const Maker& maker) {
    const int flames = maker.types[2 * maker.size], soot = maker.types[2 * maker.size + 1];
    const float size = maker.by_size(0.1f, 0.3f, 0.4f);
    const double growth = maker.by_size(0.1, 0.2, 0.4);
    const float speed = maker.per_step(maker.by_size(2, 4, 7));
    const int life = maker.by_size(15, 17, 20);
    for (const int type : {flames, soot}) {
        ParticleType_SetShape(type, ParticleShape::Explosion);
        turn_at_random(type);
    }

    ParticleType_SetSize(flames, size, size, maker.per_step(growth / 2), 0);
    ParticleType_SetSpeed(flames, speed, speed, -maker.per_step(maker.by_size(0.1, 0.18, 0.2)), 0);
    ParticleType_SetDirection(flames, 0, 360, 0, 0);
    ParticleType_SetAlpha3(flames, 0.6f, 0.3f, 0);
    maker.set_life(flames, life - 5, life);
    maker.emit(flames, 20);

    ParticleType_SetSize(soot, size, size, maker.per_step(growth), 0);
    ParticleType_SetAlpha3(soot, 0.8f, 0.4f, 0);
    maker.set_life(soot, life);
    ParticleSystem_CreateParticlesColour(maker.system, maker.x, maker.y, soot, kColourBlack, 1);
}

void spreading_ring(const Maker& maker, double growth) {
    const int type = maker.types[maker.size];
    const int life = maker.by_size(12, 15, 20);
    ParticleType_SetShape(type, ParticleShape::Ring);
    ParticleType_SetSize(type, 0, 0, maker.per_step(growth), 0);
    ParticleType_SetAlpha3(type, 1, 0.5f, 0);
    maker.set_life(type, life - 2, life);
    maker.emit(type, 1);
}

void ring(const Maker& maker) { spreading_ring(maker, maker.by_size(0.15, 0.25, 0.4)); }

void ellipse(const Maker& maker) {
    ParticleType_SetScale(maker.types[maker.size], 1, 0.5f);
    spreading_ring(maker, maker.by_size(0.2, 0.35, 0.6));
}

void firework(const Maker& maker) {
    const int type = maker.types[0];
    const int life = maker.by_size(25, 30, 40);
    ParticleType_SetShape(type, ParticleShape::Flare);
    ParticleType_SetSize(type, 0.1f, 0.2f, 0, 0);
    ParticleType_SetSpeed(type, maker.per_step(0.5), maker.per_step(maker.by_size(3, 6, 8)), 0, 0);
    ParticleType_SetDirection(type, 0, 360, 0, 0);
    ParticleType_SetAlpha3(type, 1, 0.7f, 0.4f);
    ParticleType_SetGravity(type, maker.per_step(maker.by_size(0.1, 0.15, 0.17)), 270);
    maker.set_life(type, life - 10, life);
    maker.emit(type, maker.by_size(75, 150, 250));
}

void smoke(const Maker& maker) {
    const int type = maker.types[maker.size];
    ParticleType_SetShape(type, ParticleShape::Explosion);
    ParticleType_SetSize(type, maker.by_size(0.2f, 0.4f, 0.4f), maker.by_size(0.4f, 0.7f, 1.0f),
                         -maker.per_step(0.01), 0);
    ParticleType_SetAlpha3(type, 0.4f, 0.2f, 0);
    maker.set_life(type, maker.by_size(25, 30, 50));
    const int radius = maker.by_size(5, 15, 30);
    for (int puffs = maker.by_size(6, 11, 16); puffs > 0; --puffs) {
        const float y = maker.y - radius + Random_Int(2 * radius);
        const float x = maker.x - radius + Random_Int(2 * radius);
        maker.emit_at(x, y, type);
    }
}

void rising_smoke(const Maker& maker) {
    const int type = maker.types[maker.size];
    const int speed = maker.by_size(3, 5, 6);
    ParticleType_SetSpeed(type, maker.per_step(speed), maker.per_step(speed + 1), 0, 0);
    ParticleType_SetDirection(type, 90, 90, 0, 0);
    smoke(maker);
}

template <ParticleShape kShape>
void twinkle(const Maker& maker) {
    const int type = maker.types[maker.size];
    const float size = maker.by_size(0.4f, 0.75f, 1.2f);
    ParticleType_SetShape(type, kShape);
    ParticleType_SetSize(type, size, size, -maker.per_step(maker.by_size(0.02, 0.03, 0.04)), 0);
    turn_at_random(type);
    maker.set_life(type, maker.by_size(20, 25, 30));
    maker.emit(type, 1);
}

void cloud(const Maker& maker) {
    const int type = maker.types[maker.size];
    const float size = maker.by_size(2, 4, 8);
    ParticleType_SetShape(type, ParticleShape::Cloud);
    ParticleType_SetSize(type, size, size, 0, 0);
    ParticleType_SetScale(type, 1, 0.5f);
    ParticleType_SetAlpha3(type, 0, 0.3f, 0);
    maker.set_life(type, 100);
    maker.emit(type, 1);
}

// From above the room, with a life that takes them through it.
void let_fall(const Maker& maker, int number, double steps_per_pixel, double left) {
    const CRoom& room = *g_World.room;
    maker.set_life(maker.types[0], room.height * steps_per_pixel);
    for (int i = 0; i < number; ++i) {
        const double x = room.width * Random_Real(1) * kWeatherSpread + left;
        const double y = Random_Real(20) - 30;
        maker.emit_at(static_cast<float>(x), static_cast<float>(y), maker.types[0]);
    }
}

void rain(const Maker& maker) {
    if (!g_World.room) return;
    const int type = maker.types[0];
    ParticleType_SetShape(type, ParticleShape::Line);
    ParticleType_SetSize(type, 0.2f, 0.3f, 0, 0);
    ParticleType_SetOrientation(type, 0, 0, 0, 0, true);
    ParticleType_SetSpeed(type, maker.per_step(7), maker.per_step(7), 0, 0);
    ParticleType_SetDirection(type, 260, 260, 0, 0);
    ParticleType_SetAlpha1(type, 0.4f);
    let_fall(maker, maker.by_size(2, 5, 9), 0.2, 0);
}

void snow(const Maker& maker) {
    if (!g_World.room) return;
    const int type = maker.types[0];
    ParticleType_SetShape(type, ParticleShape::Snow);
    ParticleType_SetSize(type, 0.1f, 0.25f, 0, 0);
    turn_at_random(type);
    ParticleType_SetSpeed(type, maker.per_step(2.5), maker.per_step(3), 0, 0);
    ParticleType_SetDirection(type, 240, 300, 0, 20);
    ParticleType_SetAlpha1(type, 0.6f);
    let_fall(maker, maker.by_size(1, 3, 7), 0.5, -60);
}

struct Recipe {
    void (*make)(const Maker&);
    int type_count = 3;
};

// By kind.
constexpr Recipe kRecipes[] = {
    {explosion, 6},
    {ring},
    {ellipse},
    {firework},
    {smoke},
    {rising_smoke},
    {twinkle<ParticleShape::Star>},
    {twinkle<ParticleShape::Spark>},
    {twinkle<ParticleShape::Flare>},
    {cloud},
    {rain, 1},
    {snow, 1},
};

int types_before(size_t kind) {
    int count = 0;
    for (size_t earlier = 0; earlier < kind; ++earlier) count += kRecipes[earlier].type_count;
    return count;
}

void ensure_system(int& id, float depth) {
    if (ParticleSystem_Exists(id)) return;
    id = ParticleSystem_Create(-1, true);
    ParticleSystem_SetDepth(id, depth);
}

void ParticleEffect_Init() {
    ensure_system(g_Particles.effects_below, kDepthBelow);
    ensure_system(g_Particles.effects_above, kDepthAbove);
    if (!g_Particles.effect_types.empty()) return;
    g_Particles.effect_types.resize(types_before(std::size(kRecipes)));
    std::ranges::generate(g_Particles.effect_types, ParticleType_Create);
}

}  // namespace

double ParticleEffect_SpeedScale(int measured_fps) {
    const double wanted = to_int(Run_GetRoomSpeed());
    if (wanted <= kDesignRate || measured_fps <= kDesignRate) return 1;
    return kDesignRate / (wanted / measured_fps < kLagging ? wanted : measured_fps);
}

void ParticleEffect_Create(bool below, const ParticleEffect& effect, double speed_scale) {
    ParticleEffect_Init();
    const auto kind = static_cast<size_t>(effect.kind);
    if (kind >= std::size(kRecipes)) return;
    kRecipes[kind].make({.system = below ? g_Particles.effects_below : g_Particles.effects_above,
                         .x = effect.x,
                         .y = effect.y,
                         .size = effect.size == 0 || effect.size == 2 ? effect.size : 1,
                         .colour = effect.colour,
                         .speed_scale = speed_scale,
                         .types = &g_Particles.effect_types[types_before(kind)]});
}

void ParticleEffect_Clear() {
    ParticleSystem_ClearParticles(g_Particles.effects_below);
    ParticleSystem_ClearParticles(g_Particles.effects_above);
}

}  // namespace skl
