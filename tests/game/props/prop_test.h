// The fixture for props: an arena, and ways to ride, shoot and watch them.
#pragma once

#include "game/objects/props/prop.h"
#include "runtime/core/calls/call.h"
#include "tests/game/enemy_test.h"

namespace game::props {

using Steps = std::vector<int>;

inline constexpr int kFloor = GameTest::kFloorY;
inline constexpr int kLedge = 120;

class Props : public GameTest {
public:
    Props() { enter_arena(); }

    Val add_rider(int at_x, int top) {
        const Val player = add_player(obj::o_vosk, at_x);
        player[y] = top - 1;
        return player;
    }

    // Runs one step with a player's shot at rest at that point; true when the shot was spent.
    bool shoot(Num at_x, Num at_y, int power) {
        const Val bullet = create(at_x, at_y, obj::o_bullet_p);
        bullet[mask_index] = first(obj::o_wall)[sprite_index];  // 8 by 8
        bullet[ap] = power;
        step();
        const bool spent = !instance_exists(bullet);
        instance_destroy(bullet);
        return spent;
    }

    // The steps, from 1, in which an instance of the object appeared.
    Steps births(int object, int steps) {
        Steps found;
        for (int now = 1; now <= steps; ++now) {
            step();
            if (instance_exists(object)) found.push_back(now);
            instance_destroy(object);
        }
        return found;
    }

    // How many steps it takes, or -1.
    int steps_until(const std::function<bool()>& condition, int most = 400) {
        for (int now = 1; now <= most; ++now) {
            step();
            if (condition()) return now;
        }
        return -1;
    }

    void run_code(const std::string& room_and_number, Self instance) {
        const skl::CCode* code = skl::Code_Find("skl_RoomCC_" + room_and_number + "_Create");
        ASSERT_NE(code, nullptr);
        skl::Code_Execute(*code, instance.object(), instance.object());
    }

    static double lives(int who = 0) { return number(global[hp][who][get]()); }
    static double bombs(int who = 0) { return number(global[bomb][who][get]()); }
};

}  // namespace game::props
