// The engine with one room, and short ways to a system, a type and their particles.
#pragma once

#include "runtime/core/library/random.h"
#include "runtime/particles/system.h"
#include "tests/support/room_test.h"

namespace skl::test {

class ParticleTest : public RoomTest {
public:
    // Boots, and makes `system` with its emitter 0, and `type`.
    void start() {
        boot();
        system = id_from("part_system_create");
        type = id_from("part_type_create");
        call("part_emitter_create", system);
        take_console();
    }

    template <typename... Arguments>
    static int id_from(std::string_view builtin, const Arguments&... arguments) {
        return to_int(call(builtin, arguments...).number());
    }

    int type_of_life(int life) {
        const int made = id_from("part_type_create");
        call("part_type_life", made, life, life);
        return made;
    }

    void create(int of_type, float x = 0, float y = 0, int number = 1) {
        call("part_particles_create", system, x, y, of_type, number);
    }

    int count() { return id_from("part_particles_count", system); }
    const std::vector<Particle>& particles(int emitter = 0) {
        return ParticleSystem_Get(system)->emitters.at(emitter).particles;
    }

    int system = -1;
    int type = -1;
};

}  // namespace skl::test
