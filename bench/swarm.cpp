#include "bench/swarm.h"

#include "runtime/graphics/images/codecs.h"
#include "runtime/graphics/present.h"
#include "runtime/platform/process.h"
#include "runtime/script/script.h"
#include "runtime/world/world.h"

namespace game {
namespace {

const Var xspd{"xspd"}, yspd{"yspd"}, hits{"hits"};

void bounce(Self self, const Var& position, const Var& velocity, int limit) {
    const Num moved = self[position] + self[velocity];
    self[position] = moved;
    if (moved < 0 || moved > limit) self[velocity] *= -1;
}

}  // namespace

SKL_EVENT(o_bouncer, Step_0) {
    bounce(self, x, xspd, bench::kViewWidth - bench::kSide);
    bounce(self, y, yspd, bench::kViewHeight - bench::kSide);
}

SKL_EVENT(o_target, Collision_o_shot) { self[hits] += 1; }

}  // namespace game

namespace bench {

void start_swarm(Engine& engine, bool window) {
    pack::GameFile& file = engine.game;
    file.header.window_width = kViewWidth * kZoom;
    file.header.window_height = kViewHeight * kZoom;
    file.options.flags = skl::kOptionIntegerBoundingBoxes;
    const int page = file.textures.add_page({skl::PNG_Encode(skl::TBitmap(kSide, kSide, kTexel))});
    const int picture = file.textures.add_entry({.page = page, .width = kSide, .height = kSide});
    const int mote = file.textures.add_entry({.page = page, .width = kMoteSide, .height = kMoteSide});
    file.sprites = {{.name = "s_square", .frames = {picture}},
                    {.name = "s_pellet", .width = 4, .height = 4},
                    {.name = "s_mote", .width = kMoteSide, .height = kMoteSide, .frames = {mote}}};

    const pack::EventRecord step{skl::kEventStep, 0, "skl_Object_o_bouncer_Step_0"};
    const pack::EventRecord hit{skl::kEventCollision, kShot, "skl_Object_o_target_Collision_o_shot"};
    file.objects = {pack::ObjectRecord{.name = "o_bouncer", .sprite = 0, .events = {step}},
                    pack::ObjectRecord{.name = "o_shot", .sprite = 1, .events = {step}},
                    pack::ObjectRecord{.name = "o_target", .sprite = 0, .events = {step, hit}}};
    const pack::ViewRecord view{.width = kViewWidth,
                                .height = kViewHeight,
                                .port_width = kViewWidth * kZoom,
                                .port_height = kViewHeight * kZoom};
    file.rooms = {{.name = "r_swarm",
                   .width = kViewWidth,
                   .height = kViewHeight,
                   .views_enabled = true,
                   .views = {view}}};

    if (window)
        engine.setup.window =
            skl::Support_GetEnv("DISPLAY") ? skl::WindowKind::Desktop : skl::WindowKind::Offscreen;
    engine.boot();
    skl::Graphics_SetVSync(false);
    skl::g_World.globals.draw_events_enabled = window;
    engine.step(20);
}

void add_to_swarm(Object object, int count) {
    for (int i = 0; i < count; ++i) {
        const int number = i + object;
        const game::Val instance = game::instance_create_depth(
            number * 37 % (kViewWidth - kSide), number * 101 % (kViewHeight - kSide), 0, object);
        instance[game::xspd] = 0.5 + number % 7 * 0.25;
        instance[game::yspd] = 0.5 + number % 5 * 0.25;
        if (object == kTarget) instance[game::hits] = 0;
    }
}

}  // namespace bench
