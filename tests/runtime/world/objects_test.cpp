// The object table, inheritance and event dispatch.
#include "runtime/world/objects/object_lists.h"
#include "runtime/world/objects/perform.h"
#include "runtime/world/rooms/game_control.h"
#include "runtime/world/rooms/room.h"
#include "tests/support/scene_test.h"

namespace skl::test {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using Objects = SceneTest;
using Events = SceneTest;

TEST_F(Objects, AreReadWithHolesAndFollowedByTheInternalOne) {
    game.objects.emplace_back();
    const int wall =
        add_object({.name = "wall",
                    .sprite = kBlock,
                    .mask = 7,
                    .depth = -7,
                    .visible = false,
                    .solid = true,
                    .physics = {.enabled = true, .friction = 0.75f, .points = {{1, 2}, {3, 4}}}});
    log_event(wall, kEventCreate, 0, "create");
    boot();

    EXPECT_EQ(call("object_exists", 0), RValue(0));
    EXPECT_EQ(call("object_get_name", 0), RValue("<undefined>"));
    EXPECT_EQ(Object_Find("wall"), wall);
    EXPECT_STREQ(Object_GetName(Object_InternalIndex()), "__ZVInternalObject__2");
    const CObjectDef& object = *Object_Get(wall);
    EXPECT_EQ(object.flags, ObjectFlag::kSolid);
    EXPECT_EQ(object.depth, -7);
    EXPECT_EQ(object.physics.friction, 0.75f);
    EXPECT_EQ(object.physics.points.at(1).y, 4);
    EXPECT_EQ(create(wall).i_maskindex, 7);
    EXPECT_THAT(log, ElementsAre("create"));
}

TEST_F(Objects, ParentsThatFormACycleAreRefused) {
    add_object({.name = "a", .parent = 1});
    add_object({.name = "b"});
    boot();
    EXPECT_THAT(error_of([] { call("object_set_parent", 1, 0); }), HasSubstr("cycle"));

    game.objects[1]->parent = 0;
    EXPECT_THROW(load(), StartupError);
}

TEST_F(Objects, CollisionEventsReachThePartnersDescendantsUnlessTheyHaveTheirOwn) {
    const int shot = add_object({}), enemy = add_object({});
    const int grunt = add_object({.parent = enemy}), boss = add_object({.parent = enemy});
    const int final_boss = add_object({.parent = boss}), big_shot = add_object({.parent = shot});
    const int veteran = add_object({.parent = grunt});
    log_event(shot, kEventCollision, enemy, "enemy");
    log_event(shot, kEventCollision, boss, "boss");
    boot();

    CInstance& instance = create(big_shot);
    for (const int partner : {grunt, veteran, boss, final_boss, shot})
        instance.Perform(kEventCollision, partner);
    EXPECT_THAT(log, ElementsAre("enemy", "enemy", "boss", "boss"));
    EXPECT_TRUE(Object_Get(final_boss)->CollidesWith(*Object_Get(big_shot)));
}

TEST_F(Objects, ChangingParentsAndEventsTakesEffectOnLivingInstances) {
    const int parent = add_object({}), child = add_object({});
    log_event(parent, kEventStep, kStepNormal, "step");
    log_event(parent, kEventKeyboard, 255, "key");
    boot();
    create(child);

    call("object_set_parent", child, parent);
    step();
    EXPECT_THAT(take_log(), ElementsAre("step"));
    EXPECT_EQ(Instance_Count(parent), 1);
    EXPECT_THAT(ObjectLists_Get(kEventKeyboard, 255), ElementsAre(parent, child));

    call("object_event_clear", parent, int{kEventStep}, 0);
    step();
    EXPECT_TRUE(log.empty());

    call("object_delete", child);
    EXPECT_TRUE(step());
    EXPECT_FALSE(Object_Exists(child));
}

TEST_F(Events, InheritedOnesClimbOneOwnerAtATime) {
    const int top = add_object({}), middle = add_object({.parent = top});
    const int gap = add_object({.parent = middle}), bottom = add_object({.parent = gap});
    for (const int object : {top, middle}) {
        on(object, kEventCreate, 0, [&](CInstance& self, CInstance& other) {
            PerformInheritedEvent(&self, &other);
            log.push_back(RValue_ToText(get(self, "event_object")));
        });
    }
    boot();
    create(bottom);
    EXPECT_THAT(log, ElementsAre("0", "1"));
    EXPECT_EQ(g_World.event.object, -1);
}

TEST_F(Events, NestThirtyTwoDeepAndTheErrorLeavesNoTrace) {
    const int object = add_object({.name = "o_loop"});
    int depth = 0;
    on(object, kEventOther, kOtherUser0, [&](CInstance& self, CInstance&) {
        ++depth;
        PerformEvent(&self, &self, object, kEventOther, kOtherUser0);
    });
    boot();
    CInstance& instance = create(object);

    EXPECT_THAT(error_of([&] { PerformEvent(&instance, &instance, object, kEventOther, kOtherUser0); }),
                HasSubstr("recursion depth failure"));
    EXPECT_EQ(depth, 32);
    EXPECT_EQ(g_World.event_depth, 0);
    EXPECT_EQ(error_of([&] { PerformEvent(Struct_Create(), nullptr, object, kEventCreate, 0); }),
              "Attempt to dispatch event on non-instance object");
}

TEST_F(Events, AnErrorEndsTheGameWithAReportThatNamesThePlace) {
    const int object = add_object({.name = "o_faulty"});
    on(object, kEventStep, kStepEnd, [](CInstance&, CInstance&) { Error_Raise("oops"); });
    boot();
    create(object);
    EXPECT_THAT([&] { step(); },
                ::testing::ThrowsMessage<GameCrashed>(HasSubstr("of Step Event2\nfor object o_faulty:")));
}

TEST_F(Events, APendingRoomChangeHoldsMostOfThemBack) {
    const int object = add_object({});
    for (const int type : {kEventCreate, kEventStep, kEventOther, kEventCleanUp})
        log_event(object, type, 0, std::to_string(type));
    boot();
    CInstance& instance = create(object);
    const auto performed = [&] {
        log.clear();
        for (const int type : {kEventCreate, kEventStep, kEventOther, kEventCleanUp}) instance.Perform(type);
        return log;
    };

    Command_RoomGoto(1);
    EXPECT_THAT(performed(), ElementsAre("12"));
    set(instance, "persistent", 1);
    EXPECT_THAT(performed(), ElementsAre("0", "7", "12"));
}

}  // namespace
}  // namespace skl::test
