// The life of instances, and what targets select on the way.
#include "runtime/core/calls/builtin.h"
#include "runtime/storage/buffer/buffer.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/pending_changes.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/scene_test.h"

namespace skl::test {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

class Instances : public SceneTest {
public:
    Instances() {
        log_event(animal, kEventCreate, 0, "create");
        log_event(animal, kEventDestroy, 0, "destroy");
        log_event(animal, kEventCleanUp, 0, "clean up");
    }

    static std::vector<ZVObjectBase*> visited_by_with(const RValue& target) {
        std::vector<ZVObjectBase*> visited;
        for (ZVObjectBase* each : WithIterator(target, nullptr, nullptr)) visited.push_back(each);
        return visited;
    }

    const int animal = add_object({.name = "animal"});
    const int cat = add_object({.name = "cat", .sprite = kBlock, .parent = animal});
    const int dog = add_object({.name = "dog", .parent = animal});
    const int rock = add_object({.name = "rock", .sprite = kBlock, .solid = true});
};

TEST_F(Instances, CreationCopiesTheStructBetweenPreCreateAndCreate) {
    on(rock, kEventPreCreate, 0, [](CInstance& self, CInstance&) { set(self, "hp", 1); });
    on(rock, kEventCreate, 0,
       [&](CInstance& self, CInstance&) { log.push_back(RValue_ToText(get(self, "hp"))); });
    boot();
    ZVObjectBase* variables = Struct_Create();
    set(*variables, "hp", 5);
    set(*variables, "speed", 2);
    set(*variables, "act", Method_Create(Builtin_Find("instance_destroy"), variables));

    const RValue made = call("instance_create_depth", 3, 4, 10, rock, variables);
    ASSERT_EQ(made.kind(), Kind::Ref);
    CInstance& instance = *Instance_FindById(RValue_ToInt32(made));
    EXPECT_THAT(log, ElementsAre("5"));
    EXPECT_EQ(instance.i_hspeed, 2);
    EXPECT_EQ(CScriptRef::From(get(instance, "act"))->bound_self, &instance);

    EXPECT_EQ(error_of([] { call("instance_create_depth", 0, 0, 0, 9999); }),
              "Creating instance for non-existing object: 9999");
    EXPECT_EQ(error_of([&] { call("instance_create_depth", 0, 0, 0, rock, 5); }),
              "argument 5 needs to be a struct");
    EXPECT_THAT(error_of([&] { call("instance_create_layer", 0, 0, "none", rock); }),
                HasSubstr("\"none\" does not exist"));
    EXPECT_EQ(call("instance_create_layer", 0, 0, 12345, rock), RValue::ref(kNoone));
    EXPECT_NE(error_of([] { call("instance_create_depth", 0, 0); }), "");
}

TEST_F(Instances, TheDestroyedStayFindableUntilTheDrawAndAreThenCollected) {
    boot();
    CInstance& instance = create(cat);
    const int id = instance.i_id;
    const Rooted watcher(GC_New<CWeakRef>(&instance));
    log.clear();

    call_on(&instance, "instance_destroy");
    call_on(&instance, "instance_destroy");
    EXPECT_THAT(log, ElementsAre("destroy", "clean up"));
    EXPECT_FALSE(Instance_Exists(id));
    EXPECT_EQ(Variable_ReadFromId(id, BuiltinVar_FindByName("object_index")), RValue(cat));

    step();
    GC_CollectAll();
    EXPECT_EQ(Instance_FindById(id), nullptr);
    EXPECT_EQ(watcher->as<CWeakRef>()->target(), nullptr);
}

TEST_F(Instances, CleanUpRunsOnceEvenWhenItDestroysAgain) {
    on(rock, kEventCleanUp, 0, [&](CInstance& self, CInstance&) {
        log.push_back("clean up");
        call_on(&self, "instance_destroy", {self.Reference(), false});
    });
    boot();
    call("instance_destroy", create(rock).Reference(), false);
    EXPECT_THAT(log, ElementsAre("clean up"));
    EXPECT_EQ(g_World.dead_count, 1);
}

TEST_F(Instances, DestroyingAnObjectsInstancesSparesWhatTheyLeaveBehind) {
    on(rock, kEventDestroy, 0, [&](CInstance&) { create(rock); });
    boot();
    create(rock);
    create(rock);
    call("instance_destroy", rock);
    EXPECT_EQ(Instance_Count(rock), 2);
}

TEST_F(Instances, AnObjectMadeByAScriptTakesTheEventsOfItsParent) {
    boot();
    const int made = RValue_ToInt32(call("object_add"));
    call("object_set_parent", made, animal);
    create(made);
    EXPECT_EQ(Instance_Count(animal), 1);
    EXPECT_THAT(log, ElementsAre("create"));
}

TEST_F(Instances, ScriptsPutThemToSleepByObject) {
    boot();
    CInstance &tom = create(cat), &rex = create(dog), &stone = create(rock);
    const auto awake = [&] {
        return array_of(call("instance_exists", tom.i_id), call("instance_exists", rex.i_id),
                        call("instance_exists", stone.i_id));
    };
    EXPECT_EQ(array_of(call("instance_id_get", 1), call("instance_id_get", 3)), array_of(rex.i_id, -4));
    call("instance_deactivate_object", animal);
    EXPECT_EQ(awake(), array_of(0, 0, 1));
    step();
    call("instance_activate_object", dog);
    EXPECT_EQ(awake(), array_of(0, 1, 1));
    call_on(&stone, "instance_deactivate_all", {true});
    EXPECT_EQ(awake(), array_of(0, 0, 1));
    step();
    call("instance_activate_all");
    EXPECT_EQ(awake(), array_of(1, 1, 1));
}

TEST_F(Instances, AChangedInstanceCountsOnceUnderItsNewObject) {
    log_event(dog, kEventPreCreate, 0, "pre-create");
    boot();
    CInstance& instance = create(cat);
    log.clear();
    call_on(&instance, "instance_change", {dog, true});
    EXPECT_THAT(log, ElementsAre("destroy", "clean up", "pre-create", "create"));
    EXPECT_EQ(instance.i_spriteindex, -1);

    for (const char* when : {"before the flush", "after it"}) {
        SCOPED_TRACE(when);
        EXPECT_EQ(Instance_Count(cat), 0);
        EXPECT_EQ(Instance_Count(dog), 1);
        EXPECT_EQ(Instance_Count(animal), 1);
        EXPECT_THAT(visited_by_with(animal), ElementsAre(&instance));
        Run_FlushPendingChanges();
    }
    EXPECT_TRUE(Object_Get(cat)->instances.empty());
    EXPECT_EQ(error_of([&] {
                  call_on(&instance, "instance_change", {9999, false});
              }),
              "Asking to change into non-existing object: 9999");
}

TEST_F(Instances, ACopyHasTheStateButItsOwnIdentity) {
    boot();
    CInstance& source = create(rock, 5, 6);
    set(source, "hp", 3);
    set(source, "alarm", 9, 4);
    set(source, "image_blend", 8);
    CInstance& copy = *Instance_FindById(RValue_ToInt32(call_on(&source, "instance_copy", {false})));

    EXPECT_NE(copy.i_id, source.i_id);
    EXPECT_EQ(get(copy, "hp"), RValue(3));
    EXPECT_EQ(copy.timer[4], 9);
    EXPECT_EQ(copy.i_imageblend, 8u);
    EXPECT_FALSE(copy.HasFlag(InstanceFlag::kCreated));
    EXPECT_EQ(call_on(&source, "instance_place", {5, 6, rock}), copy.Reference());
}

TEST_F(Instances, ActivationShowsAtOnceAndMovesToTheTailAtTheFlush) {
    boot();
    CInstance &first = create(cat), &second = create(cat, 100, 100), &pointlike = create(dog, 300, 300);

    call_on(&second, "instance_deactivate_region", {200, 200, 50, 50, false, true});
    EXPECT_THAT(visited_by_with(animal), ElementsAre(&second));
    Run_FlushPendingChanges();
    EXPECT_EQ(call("instance_find", cat, 0), second.Reference());
    EXPECT_EQ(call("instance_find", cat, 1), RValue(-4));

    call("instance_activate_region", 290, 290, 10, 10, true);
    EXPECT_THAT(visited_by_with(animal), ElementsAre(&second, &pointlike));
    call("instance_activate_all");
    EXPECT_EQ(Instance_Count(cat), 2);
    Run_FlushPendingChanges();
    EXPECT_THAT(visited_by_with(kAll), ElementsAre(&second, &first, &pointlike));
}

TEST_F(Instances, WithSkipsTheNewAndTheDestroyed) {
    boot();
    CInstance &first = create(cat), &second = create(dog), &third = create(cat);
    std::vector<ZVObjectBase*> visited;
    for (ZVObjectBase* each : WithIterator(animal, nullptr, nullptr)) {
        visited.push_back(each);
        second.Destroy();
        create(cat);
    }
    EXPECT_THAT(visited, ElementsAre(&first, &third));
    EXPECT_THAT(visited_by_with(third.Reference()), ElementsAre(&third));
    for (const int nothing : {second.i_id, int{kNoone}, -100, rock})
        EXPECT_TRUE(visited_by_with(nothing).empty());
    EXPECT_EQ(WithIterator(kSelf, &first, &second).Next(), &first);
    EXPECT_EQ(WithIterator(kOther, &first, &second).Next(), nullptr);
}

TEST_F(Instances, VariablesAreReadFromTheFirstAndWrittenToAll) {
    boot();
    CInstance &first = create(cat), &second = create(dog);
    const int hp = Code_Variable_MemberSlot("hp");

    Variable_WriteToTarget(animal, nullptr, nullptr, hp, kNoIndex, 4);
    Variable_WriteToTarget(first.Reference(), nullptr, nullptr, hp, kNoIndex, 7);
    EXPECT_EQ(Variable_ReadFromId(animal, hp), RValue(7));
    EXPECT_EQ(Variable_ReadFromTarget(int{kOther}, &first, &second, hp), RValue(4));
    EXPECT_EQ(Variable_ReadFromId(kNoone, hp), RValue::undefined());
    EXPECT_EQ(error_of([&] { Variable_ReadFromId(rock, hp); }),
              "Unable to find any instance for object index '3' name 'rock'");
}

TEST_F(Instances, NearestAndFurthestPreferTheEarlierOfEquals) {
    boot();
    CInstance& left = create(cat, -10, 0);
    create(dog, 10, 0);
    EXPECT_EQ(call("instance_nearest", 0, 0, animal), left.Reference());
    EXPECT_EQ(call("instance_furthest", 0, 0, animal), left.Reference());
    EXPECT_EQ(call("instance_furthest", -10, 0, cat), left.Reference());
    EXPECT_EQ(call("instance_nearest", 0, 0, rock), RValue(-4));
}

TEST_F(Instances, TheSavedRecordBringsEverythingBack) {
    boot();
    CInstance& source = create(rock, 1.5f, 2);
    const std::vector<std::pair<const char*, RValue>> changes = {
        {"visible", 0}, {"solid", 0},       {"persistent", 1},   {"vspeed", 3}, {"image_angle", 30},
        {"depth", 12},  {"image_blend", 9}, {"path_speed", 2.5}, {"alarm", 6},  {"name", "stone"}};
    for (const auto& [name, value] : changes) set(source, name, value);
    IBuffer buffer;
    source.SaveToBuffer(buffer);

    buffer.Seek(SeekBase::Start, 0);
    CInstance& loaded = *GC_New<CInstance>(0, 0, 0, -1, false);
    loaded.LoadFromBuffer(buffer, false);
    for (const auto& [name, value] : changes) EXPECT_EQ(get(loaded, name), value) << name;
    for (const char* name : {"id", "x", "direction", "bbox_top", "object_index"})
        EXPECT_EQ(get(loaded, name), get(source, name)) << name;

    IBuffer cut(buffer.UsedBytes().first(60));
    EXPECT_THROW(loaded.LoadFromBuffer(cut, false), ReadError);
}

TEST_F(Instances, ChangesThatWerePendingInASavedGameAreCarriedOutAfterTheLoad) {
    boot();
    create(cat).Destroy();
    create(dog).Deactivate();
    call("game_save", "pending.sav");
    step();
    call("game_load", "pending.sav");
    step();
    EXPECT_EQ(World_ActiveInstances().size(), 0);
    EXPECT_EQ(World_InactiveInstances().size(), 1);
}

TEST_F(Instances, OneThatFellAsleepWhileTheGameWasSavedCanWakeUpAtOnce) {
    on(rock, kEventStep, kStepBegin, [](CInstance&) { call("instance_activate_all"); });
    boot();
    create(rock);
    create(dog).Deactivate();
    call("game_save", "pending.sav");
    call("game_load", "pending.sav");
    step();
    EXPECT_EQ(Instance_Count(dog), 1);
    EXPECT_EQ(World_InactiveInstances().size(), 0);
}

TEST_F(Instances, ManagedOnesAreDestroyedOnlyOnceTheFrameIsConfirmed) {
    game.objects[cat]->managed = true;
    boot();
    CInstance& instance = create(cat);
    log.clear();
    g_World.rollback = {.active = 1, .frame = 5, .confirmed_frame = 5};

    Instance_Destroy(instance);
    step();
    EXPECT_FALSE(instance.IsAlive());
    EXPECT_TRUE(log.empty());
    g_World.rollback.confirmed_frame = 6;
    step();
    EXPECT_THAT(log, ElementsAre("destroy", "clean up"));
}

TEST_F(Instances, ManagedOnesAreLeftAloneWhileRollbackForbidsChanges) {
    game.objects[cat]->managed = true;
    boot();
    CInstance& instance = create(cat);
    log.clear();
    g_World.rollback = {.managed_creation_guard = 1, .guard_reason = "Drawing"};
    EXPECT_EQ(error_of([&] { create(cat); }),
              "Unable to create managed object during draw or destroy event and before the rollback start "
              "event. Drawing");
    EXPECT_EQ(error_of([&] { Command_InstanceChange(instance, dog, true); }),
              "Unable to change managed object: Drawing");
    EXPECT_EQ(error_of([&] { Instance_Destroy(instance); }),
              "Unable to destroy managed object during draw or destroy event and before the rollback start "
              "event.");
    EXPECT_TRUE(log.empty());
    EXPECT_EQ(Instance_Count(kAll), 1);
}

}  // namespace
}  // namespace skl::test
