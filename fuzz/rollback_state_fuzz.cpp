// Restores the input as a state of a running rollback game, reports on it, and plays on.
#include "fuzz/fuzz.h"
#include "runtime/rollback/game_listener.h"
#include "runtime/sequences/curves/curve.h"
#include "runtime/world/instances/commands.h"
#include "runtime/world/rooms/room.h"

namespace {

using namespace skl;
using test::array_of;
using test::call;

Bytes g_state;
IdentityList g_ids;

void give_every_kind_of_value(CInstance& instance, CInstance& partner) {
    CAnimCurve* curve = AnimCurve_Create();
    curve->channels = {GC_New<CAnimCurveChannel>()};
    curve->channels[0]->points = {GC_New<CCurvePoint>(), GC_New<CCurvePoint>()};
    ZVObjectBase* shared = Struct_Create();
    shared->SetMember("method", Method_Create(0, shared));
    shared->SetMember("partner", &partner);
    instance.SetMember("all", array_of(1, "text", RValue::boolean(true), RValue::int32(2), RValue::int64(3),
                                       RValue::null(), shared, shared, partner.Reference(), &instance,
                                       Method_Create(0, &partner), curve, curve->channels[0]));
    instance.MutablePathState();
}

}  // namespace

void fuzz::prepare() {
    pack::GameFile& game = engine().game;
    game.sprites = {{.name = "s_block"}};
    game.objects = {pack::ObjectRecord{.name = "o_managed", .sprite = 0, .managed = true},
                    pack::ObjectRecord{.name = "o_wall", .sprite = 0, .solid = true}};
    game.rooms = {{.name = "r_arena", .instances = {{1}}, .layers = {{.name = "Instances"}}}};
    engine().boot();
    call("rollback_create_game", 1, false);
    engine().step(2);
    CInstance& first = *Command_InstanceCreateDepth(0, 0, 0, 0);
    give_every_kind_of_value(first, *Command_InstanceCreateDepth(0, 8, 8, 1));
    Rollback_SaveState(g_state, g_ids);
    write_seed("state", as_text(g_state));
}

void fuzz::try_input(ByteView input) {
    // One instance is left to be overwritten, and the other has to be made again.
    Rollback_LoadState(g_state, g_ids);
    g_World.room->RemoveInstance(*Instance_FindById(g_ids.back()));
    const ScopeExit remove_restored([] {
        for (const int id : std::span(g_ids).subspan(1)) {
            if (CInstance* instance = Instance_FindById(id)) g_World.room->RemoveInstance(*instance);
        }
    });
    if (!Rollback_LoadState(input, g_ids)) return;
    Rollback::SKSessionListener listener;
    listener.CompareStates(g_state, input);
    Bytes state;
    IdentityList ids;
    Rollback_SaveState(state, ids);
    engine().step();
}
