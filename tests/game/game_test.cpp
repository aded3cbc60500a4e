#include "tests/game/game_test.h"

#include "runtime/storage/files/areas.h"
#include "runtime/world/world.h"

namespace game {

void PrintTo(const Val& value, std::ostream* out) { skl::PrintTo(value.raw(), out); }
void PrintTo(Num number, std::ostream* out) { *out << number.value(); }

GameTest::GameTest() { setup.launch.game_file = GAME_FOLDER "/data.win"; }

void GameTest::enter(int room) {
    if (current_room() < 0) boot();
    room_goto(room);
    step();
}

void GameTest::enter_arena() {
    enter(room::r_spare);
    add_ground(obj::o_wall, -4 * kViewWidth, kFloorY, 9 * kViewWidth, kViewHeight - kFloorY);
    global[play] = 1;
}

Val GameTest::add_ground(int object, int at_x, int at_y, int width, int height) {
    const Val ground = create(at_x, at_y, object);
    ground[image_xscale] = width / ground[sprite_width];
    ground[image_yscale] = height / ground[sprite_height];
    return ground;
}

SKL_SCRIPT(arena_born_pos) { result = array(args[0], GameTest::kBornY); }

Val GameTest::add_player(int character, int at_x) {
    if (!instance_exists(obj::o_stage)) {
        const Val controller = create(0, 0, obj::o_stage);
        controller[get_born_pos] = game::method(controller, "arena_born_pos");
    }
    const int player_number = instance_number(obj::o_player);
    global[two] = player_number;
    const Val player = create(at_x, kFloorY - 1, character);
    player[setidx](player_number);
    return player;
}

void GameTest::step_holding(const Keys& keys) {
    for (const int code : held_) {
        if (!keys.contains(code)) release(code);
    }
    for (const int code : keys) {
        if (!held_.contains(code)) press(code);
    }
    held_ = keys;
    step();
}

void GameTest::set_drawing(bool on) { skl::g_World.globals.draw_events_enabled = on; }

}  // namespace game
