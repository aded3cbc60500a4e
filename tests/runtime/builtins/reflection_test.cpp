#include "runtime/core/calls/builtin.h"
#include "tests/support/builtin_cases.h"

namespace skl::test {
namespace {

class Reflection : public CoreTest {
protected:
    int script(const std::string& name) {
        return define("skl_Script_" + name,
                      [](ZVObjectBase*, ZVObjectBase*, const Args& args) {
                          return RValue_MakeArray({args.all().begin(), args.all().end()});
                      })
            .script_id();
    }

    const RValue record = Struct_Create();
};

TEST_F(Reflection, ReachesMembersByNameAndByHash) {
    expect_results({
        {"struct_set", {record, "b", 1}, kUndefined},
        {"variable_struct_set_pre", {record, "x", 2}, 2},
        {"variable_struct_set_post", {record, "b", 3}, 1},
        {"struct_get_from_hash", {record, call("variable_get_hash", "b")}, 3},
        {"struct_set_from_hash", {record, 99999999, 0}, kUndefined},
        {"struct_get_names", {record}, array_of("b", "x")},
        {"struct_remove", {record, "b"}, kUndefined},
        {"struct_exists", {record, "b"}, 0},
        {"struct_exists", {record, "x"}, 1},
        {"struct_get", {record, "never used"}, kUndefined},
        {"struct_names_count", {record}, 1},
        {"variable_struct_set", {record, "y", 4}, kUndefined},
        {"variable_struct_get_names", {record}, array_of("x", "y")},
        {"variable_struct_names_count", {record}, 2},
        {"variable_struct_remove", {record, "x"}, kUndefined},
        {"variable_struct_exists", {record, "x"}, 0},
        {"variable_struct_exists", {record, "y"}, 1},
        {"variable_instance_names_count", {-4}, -1},
        {"variable_instance_get_names", {-4}, array_of()},
        {"variable_global_set", {"lap", 7}, kUndefined},
        {"variable_global_get", {"lap"}, 7},
        {"variable_global_exists", {"lap"}, 1},
        {"variable_global_set", {"x", 7}, kUndefined},
        {"variable_global_exists", {"x"}, 0},
    });
    expect_errors(
        {{"struct_set", {record, "@@a", 1}, "illegal to use internal names (names that start with @@)"}});
}

TEST_F(Reflection, LiteralsAndScopesOfTheLanguage) {
    const RValue made = call("@@NewSKLObject@@", script("Pair"), 1, 2);
    expect_results({{"instanceof", {made}, "Pair"},
                    {"@@NewSKLArray@@", {1, "b"}, array_of(1, "b")},
                    {"@@Global@@", {}, &GlobalObject()}});
    EXPECT_EQ(call_on(record.object(), "@@Other@@"), record);
}

TEST_F(Reflection, ForeachSurvivesTheRemovalOfMembers) {
    for (const char* name : {"a", "b", "c"}) call("struct_set", record, name, 1);
    std::string seen;
    call("struct_foreach", record, method([&](const Args& args) {
             seen += args.string(0);
             return call("struct_remove", record, "b");
         }));
    EXPECT_EQ(seen, "ac");
}

TEST_F(Reflection, ClonesKeepSharingCyclesAndOwnMethods) {
    const RValue shared = array_of(1);
    const RValue foreign = call("method", Struct_Create(), script("f"));
    ZVObjectBase& source = *record.object();
    source.SetMember("pair", array_of(shared, shared));
    source.SetMember("me", record);
    source.SetMember("own", call("method", record, foreign));
    source.SetMember("foreign", foreign);

    ZVObjectBase& copy = *call("variable_clone", record).object();
    const std::vector<RValue>& pair = copy.GetMember("pair").array()->items;
    EXPECT_EQ(pair[0], shared);
    EXPECT_NE(pair[0].array(), shared.array());
    EXPECT_EQ(pair[0].array(), pair[1].array());
    EXPECT_EQ(copy.GetMember("me").object(), &copy);
    EXPECT_EQ(call("method_get_self", copy.GetMember("own")).object(), &copy);
    EXPECT_EQ(copy.GetMember("foreign").object(), foreign.object());

    EXPECT_EQ(call("variable_clone", record, 0).object(), &source);
    EXPECT_EQ(call("variable_clone", record, 1).object()->GetMember("pair").array(),
              source.GetMember("pair").array());
}

TEST_F(Reflection, MakesAndCallsMethods) {
    const int echo = script("echo");
    const RValue unbound = call("method", kUndefined, echo);
    const RValue numbers = array_of(1, 2, 3);
    expect_results({
        {"method", {kUndefined, echo}, unbound},
        {"method", {kUndefined, 99999}, kUndefined},
        {"method_get_index", {unbound}, echo},
        {"method_get_self", {unbound}, kUndefined},
        {"method_call", {unbound, numbers, 1}, array_of(2, 3)},
        {"method_call", {unbound, numbers, 3, -2}, array_of(3, 2)},
        {"method_call", {unbound, numbers, -9}, numbers},
        {"method_call", {Builtin_Find("max"), numbers}, 3},
    });
    expect_errors({{"method", {100123, echo}, "Unable to find instance for id 100123"}});
}

TEST_F(Reflection, BothSpellingsOfColourAreTheSameCall) {
    int pairs = 0;
    for (const BuiltinFunction& builtin : BuiltinFunctionTable()) {
        const size_t at = builtin.name.find("color");
        if (at == std::string::npos) continue;
        const int twin = Builtin_Find(std::string(builtin.name).replace(at, 5, "colour"));
        ASSERT_GE(twin, 0) << builtin.name;
        EXPECT_EQ(BuiltinFunctionTable()[twin].handler, builtin.handler) << builtin.name;
        ++pairs;
    }
    EXPECT_GT(pairs, 40);
}

TEST_F(Reflection, EachKindHasItsTest) {
    const std::pair<const char*, RValue> kinds[] = {
        {"is_real", 1},
        {"is_string", "1"},
        {"is_array", array_of(1)},
        {"is_ptr", call("ptr", 16)},
        {"is_undefined", kUndefined},
        {"is_int32", RValue::int32(1)},
        {"is_int64", call("int64", 1)},
        {"is_bool", call("bool", 0.6)},
        {"is_struct", record},
    };
    for (const auto& [test, value] : kinds) {
        for (const auto& [name, other] : kinds)
            EXPECT_EQ(call(test, other), RValue::boolean(test == name))
                << test << " of what " << name << " takes";
    }
    const RValue bound = call("method", record, script("f"));
    expect_results({{"is_method", {bound}, kTrue},
                    {"is_method", {record}, kFalse},
                    {"is_callable", {bound}, kTrue},
                    {"is_callable", {Builtin_Find("max")}, kTrue},
                    {"is_callable", {record}, kFalse}});
}

TEST_F(Reflection, TellsKindsAndConstructors) {
    const int point = script("Point"), shape = script("Shape");
    const RValue made = Struct_Construct(point, &GlobalObject());
    call("static_set", call("static_get", point), call("static_get", shape));
    expect_results({
        {"instanceof", {made}, "Point"},
        {"instanceof", {record}, "struct"},
        {"instanceof", {1}, kUndefined},
        {"is_instanceof", {made, shape}, kTrue},
        {"is_instanceof", {record, point}, kFalse},
        {"is_instanceof", {made, -1}, kFalse},
        {"is_struct", {call("method", record, point)}, kTrue},
        {"is_numeric", {kTrue}, kTrue},
        {"is_real", {kTrue}, kFalse},
        {"is_nan", {"abc"}, kFalse},
        {"is_infinity", {-INFINITY}, kTrue},
        {"typeof", {RValue::int64(1)}, "int64"},
    });
    EXPECT_NE(error_of([&] { call("static_set", call("static_get", shape), made); }), "");
}

TEST_F(Reflection, ANativeClassesPropertiesAreUndefinedOnItsPrototype) {
    const RValue prototype = call("static_get", call("audio_bus_create"));
    for (const RValue& holder : {prototype, call("variable_clone", prototype)}) {
        EXPECT_THAT(call("string", holder).text(), testing::HasSubstr("gain : undefined"));
        EXPECT_EQ(error_of([&] { call("variable_struct_set", holder, "gain", 1); }),
                  "Unable to set property");
    }
}

TEST_F(Reflection, WeakReferencesDieWithTheirTargets) {
    const Rooted kept(record);
    const Rooted dead(call("weak_ref_create", Struct_Create())), alive(call("weak_ref_create", record));
    expect_results({{"gc_target_frame_time", {-5}, kUndefined},
                    {"gc_get_target_frame_time", {0}, RValue::int64(0)},
                    {"gc_target_frame_time", {500}, kUndefined},
                    {"gc_get_target_frame_time", {0}, RValue::int64(500)},
                    {"gc_is_enabled", {}, 1},
                    {"gc_enable", {false}, kUndefined},
                    {"gc_is_enabled", {}, 0}});
    call("gc_collect");
    GC_Collect();
    expect_results({
        {"weak_ref_alive", {*dead}, kFalse},
        {"weak_ref_alive", {record}, kUndefined},
        {"weak_ref_any_alive", {array_of(*dead, *alive)}, kTrue},
        {"weak_ref_any_alive", {array_of(*dead, *alive), 0, 1}, kFalse},
        {"weak_ref_any_alive", {array_of(*alive, 5)}, kUndefined},
        {"weak_ref_any_alive", {array_of()}, kUndefined},
    });
    EXPECT_GE(call("gc_get_stats").object()->GetMember("objects_collected").real(), 1);
}

}  // namespace
}  // namespace skl::test
