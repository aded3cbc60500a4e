// Saved states: their bytes, what a restore makes of them, and the report on two that differ.
#include "runtime/core/library/random.h"
#include "runtime/rollback/game_listener.h"
#include "runtime/rollback/state/diff.h"
#include "runtime/rollback/state/instances.h"
#include "runtime/rollback/state/reader.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/rooms/room.h"
#include "tests/runtime/rollback/rollback_test.h"

namespace skl::test {
namespace {

using ::testing::ElementsAre;
using ::testing::EndsWith;
using ::testing::HasSubstr;

// Pairs of hexadecimal digits, and texts in single quotes, which get their NUL.
Bytes bytes_of(std::string_view text) {
    ByteWriter out;
    while (!(text = trimmed(text)).empty()) {
        const size_t length = text[0] == '\'' ? text.find('\'', 1) + 1 : 2;
        if (text[0] == '\'') {
            out.c_string(text.substr(1, length - 2));
        } else {
            out.u8(std::stoi(std::string(text.substr(0, 2)), nullptr, 16));
        }
        text.remove_prefix(length);
    }
    return out.take();
}

CAnimCurve* curve_through(float value) {
    CAnimCurve* curve = AnimCurve_Create();
    curve->name = "c";
    CAnimCurveChannel& channel = *curve->channels.emplace_back(GC_New<CAnimCurveChannel>());
    channel.name = "h";
    channel.type = CurveType::Bezier;
    channel.points.emplace_back(GC_New<CCurvePoint>())->value = value;
    return curve;
}

class State : public RollbackTest {
public:
    struct Saved {
        Bytes bytes;
        IdentityList ids;
        bool operator==(const Saved&) const = default;
    };

    static Saved save() {
        Saved saved;
        EXPECT_TRUE(Rollback_SaveState(saved.bytes, saved.ids));
        return saved;
    }
    static void restore(const Saved& saved) { EXPECT_TRUE(Rollback_LoadState(saved.bytes, saved.ids)); }

    std::string diff(const Saved& base, const Saved& rollback) {
        take_console();
        StateDiff().DiffStates(base.bytes, rollback.bytes);
        return take_console();
    }
};

TEST_F(State, HasItsLayout) {
    boot();
    call("rollback_create_game", 2);
    call("rollback_use_random_input", false);
    press('W');
    step(3);
    create(wall);
    CInstance& instance = create(pawn, 3, 4);
    // Variables go by the order in which their names were first used, not in which this instance got them.
    Code_Variable_MemberSlot("layout_a");
    instance.SetMember("layout_b", instance.Reference());
    instance.SetMember("layout_a", 1);
    instance.SetMember("layout_c", RValue::unset());
    instance.SetAlarm(1, 9);
    instance.SetPathPosition(0.5);
    Random_RestoreState({.words = {0x11223344}, .index = 5, .seed = 6});

    Bytes expected = bytes_of(R"(
        0300000000000000 00000000 01000000
        14002001 00000000 00000000  00000000 00000000 0000803f
        00000000 0000803f 0000803f 0000803f 00000000 0000803f ffffff00 ffffffff 00000000
        00004040 00008040 00004040 00008040 00004040 00008040
        00000000 00000000 00000000 00008743 00000000 00000000 00000000
        00004040 00009841 00008040 0000a041  00000000
        ffffffff 09000000 ffffffff ffffffff ffffffff ffffffff
        ffffffff ffffffff ffffffff ffffffff ffffffff ffffffff
        01000000 ffffffff 0000003f 00000000 00000000 00000000 00000000 00000000 00000000 00000000
        ffffffff 00000000 00000000 0000803f
        0200 000080bf
        02000000 'layout_a' 00000000 000000000000f03f 'layout_b' 0f000000 00000000
        0002 0000
        44332211)");
    expected.resize(expected.size() + 15 * 4);
    expected.insert(expected.end(), {5, 0, 0, 0, 6, 0, 0, 0});
    EXPECT_EQ(save().bytes, expected);
    EXPECT_THAT(save().ids, ElementsAre(1, instance.i_id));
}

TEST_F(State, ValuesHaveTheirBytesAndReadBackToThem) {
    boot();
    ZVObjectBase* cyclic = Struct_Create();
    cyclic->SetMember("s", cyclic);
    ZVObjectBase* method = Method_Create(2, Struct_Create()).object();
    static_cast<CScriptRef*>(method)->bound_self->SetMember("m", method);
    const RValue shared = array_of(RValue::null());
    RValue marked = 0;
    marked.set_marks(0x40000000);
    const std::pair<RValue, const char*> cases[] = {
        {RValue::boolean(true), "0d000000 000000000000f03f"},
        {marked, "00000040 0000000000000000"},
        {"hi", "01000000 'hi'"},
        {RValue::int32(-2), "07000000 feffffff"},
        {RValue::int64(int64_t{1} << 56 | 1), "0a000000 0100000000000001"},
        {RValue::pointer(nullptr), "03000000 0000000000000000"},
        {RValue::undefined(), "05000000"},
        {RValue::ref(-4), "0f000000 fcffffff"},
        {array_of(shared, shared),
         "02000000 00 00000000 02000000  02000000 00 01000000 01000000 0c000000  02000000 01 01000000"},
        {cyclic,
         "06000000 00000000 00000000 00 00000000 01000000 's' 06000000 00000000 00000000 01 00000000"},
        {method, R"(06000000 00000000 03000000 00 00000000 02000000 01000000
                    06000000 00000000 00000000 00 01000000 01000000 'm' 06000000 00000000 03000000 01 00000000
                    00000000)"},
        {curve_through(2), R"(06000000 00000000 0b000000 00 00000000 'c' 01000000 00000000
                              'h' 02000000 10000000 01000000
                              00000000 00000040 00000000 00000000 00000000 00000000  00000000)"},
        {curve_through(2)->channels[0],
         R"(06000000 00000000 0c000000 00 00000000 'h' 02000000 10000000 01000000
            00000000 00000040 00000000 00000000 00000000 00000000  00000000)"},
        {curve_through(2)->channels[0]->points[0],
         R"(06000000 00000000 0d000000 00 00000000
            00000000 00000040 00000000 00000000 00000000 00000000  00000000)"},
    };
    for (const auto& [value, text] : cases) {
        const Bytes expected = bytes_of(text);
        EXPECT_EQ(RollbackPrefs_Serialise(value), expected) << text;
        EXPECT_EQ(RollbackPrefs_Serialise(RollbackPrefs_Deserialise(expected)), expected) << text;
    }
}

TEST_F(State, WhatCannotBeWrittenOrReadIsAnError) {
    boot();
    const std::pair<const char*, const char*> cases[] = {
        {"04000000", "Invalid RValue in deserialisation."},
        {"02000000 09", "Invalid ReferenceKind 9 (malformed input?)."},
        {"02000000 01 07000000", "RefID 7 has no object (malformed input?)."},
        {"02000000 00 00000000 01000000 06000000 00000000 00000000 01 00000000", "RefID 0 has no object"},
        {"06000000 00000000 07000000 00 00000000", "No idea how to create OBJECT_KIND=7."},
        {"0f000000 01000000", "an out of range index. 1 is not in [0, 1]."},
        {"02000000 03 01000000 06000000 00000000 01000000 05000000 00000000",
         "Couldn't find instance 5 of object 0 (pawn) referenced in rollback data."},
    };
    for (const auto& [text, message] : cases) {
        const Bytes bytes = bytes_of(text);
        ByteReader in(bytes);
        const int32_t mapping[] = {100001};
        RollbackStateReader reader(in, mapping);
        EXPECT_THAT(error_of([&] { reader.ReadValue() && reader.ResolvePending(); }), HasSubstr(message));
    }

    CInstance& instance = create(pawn);
    Saved cut = save();
    cut.bytes.resize(40);
    EXPECT_THAT(error_of([&] { restore(cut); }), HasSubstr("Unable to load the rollback state"));
    instance.SetMember("list", array_of(RValue::unset()));
    EXPECT_EQ(error_of(save), "Can't serialize RValue with kind=16777215 (unknown).");
    RValue deep = 0;
    for (int i = 0; i < 100000; ++i) deep = array_of(deep);
    instance.SetMember("list", deep);
    EXPECT_THAT(error_of(save), HasSubstr("nested more than"));
}

TEST_F(State, ARestoreBringsBackTheDeadAndRemovesTheNew) {
    log_event(pawn, kEventCreate, 0, "create");
    log_event(pawn, kEventDestroy, 0, "destroy");
    boot();
    CInstance& first = create(pawn, 1, 1);
    CInstance* doomed = Command_InstanceCreateLayer(pawn, 2, 2, "Instances");
    CInstance &sleeper = create(pawn, 3, 3), &last = create(pawn, 4, 4);
    const int id = doomed->i_id, layer = doomed->i_layer, depth_layer = last.i_layer;
    ZVObjectBase* shared = struct_of({{"friend", doomed}});
    first.SetMember("held", array_of(doomed, Method_Create(0, doomed), shared, doomed->Reference(), &first));
    first.SetMember("stranger", create(wall).Reference());
    doomed->SetMember("shared", shared);
    set(*doomed, "visible", false);
    const Saved saved = save();

    Instance_Destroy(*doomed);
    sleeper.Deactivate();
    set(last, "depth", 100.0 / 3);
    first.SetPosition(50, 50);
    first.SetMember("held", 0);
    step();
    GC_CollectAll();
    CInstance& newcomer = create(pawn);
    take_log();
    restore(saved);

    EXPECT_EQ(save(), saved);
    EXPECT_FALSE(newcomer.IsAlive());
    EXPECT_THAT(log, ElementsAre());
    doomed = Instance_FindById(id);
    ASSERT_TRUE(doomed);
    EXPECT_EQ(doomed->i_layer, layer);
    EXPECT_EQ(last.i_layer, depth_layer);
    EXPECT_THAT(Object_Get(pawn)->instances.snapshot(),
                ElementsAre(&first, &newcomer, doomed, &sleeper, &last));
    EXPECT_EQ(get(first, "held", 0).object(), doomed);
    EXPECT_EQ(CScriptRef::From(get(first, "held", 1))->bound_self, doomed);
    EXPECT_EQ(get(first, "held", 2).object(), get(*doomed, "shared").object());
    EXPECT_EQ(get(*get(*doomed, "shared").object(), "friend").object(), doomed);
    EXPECT_EQ(get(first, "stranger"), RValue::undefined());
    EXPECT_EQ(call_on(&first, "collision_point", {1, 1, pawn, false, false}), first.Reference());

    first.SetMember("added", 1);
    restore(saved);
    EXPECT_EQ(get(first, "added"), RValue(1));
}

TEST_F(State, ARestorePutsToSleepAndWakes) {
    game.paths = {{.points = {{0, 0}, {99, 0}}}};
    boot();
    CInstance &first = create(pawn), &sleeper = create(pawn), &walker = create(pawn), &doomed = create(pawn);
    for (CInstance* instance : {&sleeper, &doomed}) instance->Deactivate();
    step();
    const Saved saved = save();

    sleeper.Activate();
    first.Deactivate();
    step();
    first.Activate();
    sleeper.SetPosition(5, 5);
    walker.StartPath(0, 1, 1, 0, false, kPathStop);
    CInstance& newcomer = create(pawn);
    newcomer.Deactivate();
    doomed.Activate();
    step();
    const int doomed_id = doomed.i_id;
    Instance_Destroy(doomed);
    step();

    restore(saved);
    EXPECT_EQ(save(), saved);
    EXPECT_FALSE(newcomer.IsAlive());
    EXPECT_THAT(Object_Get(pawn)->instances.snapshot(), ElementsAre(&first, &walker));
    step();
    call("instance_activate_object", pawn);
    step();
    EXPECT_THAT(Object_Get(pawn)->instances.snapshot(),
                ElementsAre(&first, &walker, &sleeper, Instance_FindById(doomed_id)));
}

TEST_F(State, WhatHasGoneReadsBackAsUndefined) {
    boot();
    CInstance &keeper = create(pawn), &friend_of_it = create(pawn), &bystander = create(wall);
    for (CInstance* kept : {&friend_of_it, &bystander}) {
        keeper.SetMember("kept", array_of(kept, Method_Create(0, kept), kept->Reference()));
        restore(save());
        EXPECT_EQ(get(keeper, "kept", 0).object(), kept);
        Instance_Destroy(*kept);
        restore(save());
        EXPECT_EQ(get(keeper, "kept", 0), RValue::undefined());
        EXPECT_EQ(CScriptRef::From(get(keeper, "kept", 1))->bound_self, nullptr);
    }
}

TEST_F(State, NoDamagedByteCrashesARestore) {
    boot();
    CInstance& first = create(pawn);
    CInstance& second = create(pawn);
    ZVObjectBase* shared = struct_of({{"curve", curve_through(1)}});
    first.SetMember("all", array_of("text", shared, shared, second.Reference(), Method_Create(0, &second)));
    const Saved saved = save();
    const auto remove_all = [] {
        g_World.room->FreeActiveInstances();
        g_World.room->FreeInactiveInstances();
    };
    for (size_t position = 0; position < saved.bytes.size(); ++position) {
        for (const uint8_t byte : {0, 1, 2, 3, 5, 6, 0x7F, 0xFF}) {
            remove_all();
            Saved damaged = saved;
            damaged.bytes[position] = byte;
            error_of([&] {
                restore(damaged);
                save();
                step();
            });
        }
    }
    remove_all();
    restore(saved);
    EXPECT_EQ(save(), saved);
}

TEST_F(State, ARestoredCurveStaysInTheTableOnlyWhileItIsHeld) {
    boot();
    CInstance& instance = create(pawn);
    instance.SetMember("curve", curve_through(2));
    const Saved saved = save();
    restore(saved);
    restore(saved);
    GC_CollectAll();
    EXPECT_FALSE(AnimCurve_Exists(1));
    ASSERT_EQ(get(instance, "curve").object(), AnimCurve_Get(2));
    EXPECT_EQ(AnimCurve_Get(2)->channels[0]->points[0]->value, 2);
}

TEST_F(State, APersistentInstanceIsWarnedOfWhatItLeftBehind) {
    boot();
    CInstance &traveller = create(pawn), &local = create(pawn);
    traveller.SetFlag(InstanceFlag::kPersistent);
    ZVObjectBase* bag = struct_of({{"lost", array_of(local.Reference(), RValue::ref(5))}});
    bag->SetMember("bag", bag);
    traveller.SetMember("bag", bag);
    local.SetMember("ignored", RValue::ref(5));
    take_console();
    RollbackState_NoteStrayReferences();
    const std::string warnings = take_console();
    EXPECT_THAT(warnings, HasSubstr("Warning! Object referenced in variable 'lost' does not exist"));
    EXPECT_EQ(std::ranges::count(warnings, '\n'), 1);
}

TEST_F(State, TheDiffNamesEachDifferenceOnce) {
    boot();
    CInstance& instance = create(pawn);
    const auto state_with = [&](const RValue& value) {
        instance.SetMember("v", value);
        return save();
    };
    const auto twice = [](const RValue& value) { return array_of(value, value); };
    const struct {
        RValue base, rollback;
        const char* line;
    } cases[] = {
        {1, 1.0000000001, nullptr},
        {1, 1.5, "varMap.v: 1.000000 1.500000"},
        {NAN, NAN, "varMap.v: nan nan"},
        {"a", "b", "varMap.v: a b"},
        {RValue::int64(1), RValue::int64(2), "varMap.v: 1 2"},
        {RValue::undefined(), 0, "kind of rvalues of varMap.v: 5 0"},
        {array_of(1), array_of(), "varMap.v array lengths: 1 0"},
        {twice(struct_of({{"n", 1}})), twice(struct_of({{"n", 2}})),
         "varMap.v[0].varMap.n: 1.000000 2.000000"},
        {twice(array_of(1)), array_of(array_of(1), array_of(1)),
         "graph structure: orig instance seen: 1 rollback instance seens: 0"},
        {Method_Create(0, struct_of({{"n", "a"}})), Method_Create(0, struct_of({{"n", "b"}})),
         "varMap.v.varMap.n: a b"},
        {Struct_Create(), Method_Create(0, nullptr), "varMap.v kind: 0 3"},
        {curve_through(1), curve_through(2), "varMap.v.channels[0].points[0]: 1.000000 2.000000"},
    };
    for (const auto& [base, rollback, line] : cases) {
        const std::string report = diff(state_with(base), state_with(rollback));
        const std::string lines =
            report.substr(std::min(report.find("Instance"), report.find("=========== End")));
        EXPECT_EQ(lines, (line ? format("Instance 0 (pawn) diff in %s\n", line) : "") +
                             "=========== End Diff ===========\n");
    }

    const Saved before = state_with(0);
    EXPECT_THAT(diff(before, before), HasSubstr(format("Diff at byte position %zu\n=", before.bytes.size())));
    instance.i_ystart = 2;
    instance.SetAlarm(3, 7);
    instance.SetPathPosition(1);
    EXPECT_THAT(diff(before, save()),
                HasSubstr("Instance 0 (pawn) diff in i_ystart: 0.000000 2.000000\n"
                          "Instance 0 (pawn) diff in timer[]: -1 7\n"
                          "Diff in paths 0: orig path exists: 0 rollback path exists: 1\n"));
    create(pawn);
    EXPECT_THAT(diff(before, save()),
                EndsWith("Diff in number of instances: 1 != 2\n=========== End Diff ===========\n"));
}

TEST_F(State, SurvivesCompression) {
    boot();
    create(pawn);
    Rollback::SKSessionListener listener;
    const Bytes state = save().bytes;
    EXPECT_EQ(listener.DecompressState(listener.CompressState(state).value()), state);
    EXPECT_EQ(listener.DecompressState(state), std::nullopt);
}

}  // namespace
}  // namespace skl::test
