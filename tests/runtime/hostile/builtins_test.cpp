// Every built-in gets arguments that no sane script passes. A script error is a fine answer, and so is
// running out of memory; a crash or a hang is not. The last name on the standard error is the culprit.
#include <unistd.h>

#include <cmath>
#include <set>

#include "runtime/base/matrix.h"
#include "runtime/core/calls/builtin.h"
#include "runtime/core/values/variables.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"
#include "tests/support/engine_test.h"
#include "tests/support/sample_game.h"

namespace skl::test {
namespace {

constexpr int kShards = 8;
constexpr int kSecondsForEach = 120;
constexpr int kCountsOfOpenLists[] = {1, 2, 3, 4, 6, 9};

// What a script may do to the things that the arguments name.
constexpr const char* kDestroyers[] = {
    "ds_list_destroy",     "ds_map_destroy",  "ds_queue_destroy",   "ds_stack_destroy",
    "ds_priority_destroy", "ds_grid_destroy", "buffer_delete",      "vertex_delete_buffer",
    "surface_free",        "camera_destroy",  "audio_emitter_free", "part_type_destroy",
    "part_system_destroy", "mp_grid_destroy", "path_delete",        "sprite_delete",
    "font_delete",         "timeline_delete", "layer_destroy",      "layer_tilemap_destroy"};

// These reach beyond the process.
constexpr std::string_view kLeftOut[] = {"url_open", "external_", "http_", "network_"};

using Arguments = std::vector<RValue>;

class HostileArguments : public EngineTest, public testing::WithParamInterface<int> {
protected:
    HostileArguments() { setup.audio = AudioOutput::Offline; }

    void attack(const std::string& name, int argument_count) {
        game = sample_game();
        if (name.find("skeleton") != name.npos || name == "sprite_get_info") wear_the_rig();
        // 0 and 1 both name a resource of each kind, so the other arguments get the call past its first
        // tests.
        for (const RValue& filler : {RValue(0), RValue(1), RValue("things")}) {
            start();
            const Arguments values = hostile_values();
            try_call(name, {});
            for (const int count : argument_count > 0 ? std::span(&argument_count, 1)
                                                      : std::span<const int>(kCountsOfOpenLists)) {
                for (const RValue& value : values) {
                    for (int place = count - 1; place >= 0; --place) {
                        Arguments arguments(count, filler);
                        arguments[place] = value;
                        try_call(name, arguments);
                    }
                    try_call(name, Arguments(count, value));
                }
                if (argument_count == 0) break;
            }
            survive([&] { step(2); });
        }
    }

private:
    // The caller gets sprite 1 with a rig, in which 1 also names a bone, a slot, a skin and an animation.
    void wear_the_rig() {
        game.sprites[1] = game.sprites[2];
        std::string& json = game.sprites[1].skeleton->json;
        constexpr std::string_view kName = "lamp";
        for (size_t at; (at = json.find(kName)) != std::string::npos;) json.replace(at, kName.size(), "1");
        game.objects[0]->sprite = 1;
    }

    void start() {
        boot();
        self_ = *g_World.room->active.begin();
        saboteur_ = Struct_Create();
        saboteur_->SetMember("valueOf", Method_Create(sabotage_.script_id(), nullptr));
        trap_ = array_of();
        make_things();
    }

    void make_things() {
        for (int twice = 0; twice < 2; ++twice) {
            for (const char* maker : {"ds_list_create", "ds_map_create", "ds_queue_create", "ds_stack_create",
                                      "ds_priority_create", "vertex_create_buffer", "camera_create",
                                      "audio_emitter_create", "part_system_create", "part_type_create"})
                call(maker);
            call("buffer_create", 16, 1 + twice, 1);
            call("ds_grid_create", 2, 2);
            call("surface_create", 4, 4);
            call("mp_grid_create", 0, 0, 4, 4, 16, 16);
            call("part_emitter_create", twice);
            call("ds_list_add", twice, saboteur_, saboteur_, saboteur_, saboteur_);
            for (const char* key : {"cullmode", "zfunc"}) call("ds_map_set", twice, key, saboteur_);
        }
    }

    Arguments hostile_values() {
        ZVObjectBase* const cyclic = Struct_Create();
        cyclic->SetMember("itself", cyclic);
        const RValue bus = call("audio_bus_create");
        return {RValue::undefined(),
                NAN,
                INFINITY,
                -INFINITY,
                -1,
                0x1p31,
                -0x1p31,
                "",
                "text",
                array_of(),
                array_of(NAN, "a", array_of()),
                cyclic,
                Method_Create(Builtin_Find("is_real"), nullptr),
                bus,
                call("static_get", bus),
                saboteur_,
                trap_};
    }

    void try_call(const std::string& name, const Arguments& arguments) {
        trap_.array()->items.assign(std::tuple_size_v<Matrix>, saboteur_);
        attempt_ = [&] { return call_on(self_, name, arguments); };
        survive([&] { attack_result(Code_Execute(attacker_, self_, self_)); });
    }

    // Once for each class that a built-in hands out: its properties, on it and on its prototype.
    void attack_result(const RValue& result) {
        ZVObjectBase* const prototype = result.is_object() ? result.object()->prototype : nullptr;
        if (!prototype || !classes_.insert(prototype->class_name ? prototype->class_name : "").second) return;
        std::vector<int> slots;
        for (const Member& member : prototype->members) slots.push_back(member.slot);
        for (ZVObjectBase* holder : {result.object(), prototype}) {
            for (const int slot : slots) {
                for (const RValue& value : hostile_values()) {
                    for (const int index : {kNoIndex, -1, 0, INT32_MAX}) {
                        survive([&] { Variable_WriteSlot(*holder, slot, index, value); });
                        survive([&] { Variable_ReadSlot(*holder, slot, index); });
                    }
                }
            }
        }
    }

    void survive(const std::function<void()>& action) {
        try {
            error_of(action);
        } catch (const FatalExit&) {
        } catch (const std::bad_alloc&) {
        }
        dialogs.shown.clear();
        take_console();
    }

    // A function makes the call, since what is deleted then may be freed sooner than in the frame's own work.
    const CCode& attacker_ = define("skl_Script_attacker",
                                    [this](ZVObjectBase*, ZVObjectBase*, const Args&) { return attempt_(); });
    std::function<RValue()> attempt_;

    // Runs when the saboteur's number is asked for.
    const CCode& sabotage_ = define("skl_Script_sabotage", [this](ZVObjectBase*, ZVObjectBase*, const Args&) {
        for (int id = 0; id < 2; ++id) {
            for (const char* emptier : {"ds_list_clear", "ds_map_clear", "ds_queue_clear", "ds_stack_clear",
                                        "ds_priority_clear", "path_clear_points"})
                error_of([&] { call(emptier, id); });
            error_of([&] { call("buffer_resize", id, 1); });
            for (const char* shrinker : {"ds_grid_resize", "surface_resize"})
                error_of([&] { call(shrinker, id, 1, 1); });
            for (const char* destroyer : kDestroyers) error_of([&] { call(destroyer, id); });
        }
        make_things();
        trap_.array()->items = std::vector<RValue>();
        return 1;
    });
    ZVObjectBase* self_ = nullptr;
    ZVObjectBase* saboteur_ = nullptr;
    RValue trap_;  // an array of saboteurs, which they empty
    std::set<std::string> classes_;
};

TEST_P(HostileArguments, NoBuiltInCrashesOrHangs) {
    boot();
    const std::vector<BuiltinFunction> table(BuiltinFunctionTable().begin(), BuiltinFunctionTable().end());
    ASSERT_GT(table.size(), 1000u);
    for (size_t row = GetParam(); row < table.size(); row += kShards) {
        const std::string& name = table[row].name;
        if (std::ranges::any_of(kLeftOut, [&](std::string_view prefix) { return name.starts_with(prefix); }))
            continue;
        std::fprintf(stderr, "%s\n", name.c_str());
        alarm(kSecondsForEach);
        EXPECT_NO_THROW(attack(name, table[row].argument_count)) << name;
    }
    alarm(0);
}

INSTANTIATE_TEST_SUITE_P(Shard, HostileArguments, testing::Range(0, kShards));

}  // namespace
}  // namespace skl::test
