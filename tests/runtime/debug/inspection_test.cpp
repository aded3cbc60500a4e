#include "runtime/core/values/variables.h"
#include "runtime/graphics/surface.h"
#include "tests/runtime/debug/debugger_test.h"

namespace skl::test {
namespace {

using testing::EndsWith;

enum : uint32_t { kList, kMap, kStack, kQueue, kPriority, kGrid };

struct Inspection : DebuggerTest {
    Inspection() { start(); }

    std::string instance_data() {
        return ask(Command::InstanceData, words({1}) + wire(instance->i_id)).substr(12);
    }

    // Without what is only echoed.
    std::string members(const RValue& object) {
        return ask(Command::StructVariables, words({1}) + wire(object.bits())).substr(12);
    }
    std::string items(const RValue& array) {
        return ask(Command::ArrayContents, words({1}) + wire(array.bits()) + words({0})).substr(12);
    }
    std::string contents(uint32_t kind, const RValue& index, int start) {
        return ask(Command::StructureContents, words({1, kind}) + wire(RValue_ToInt32(index)) + wire(start))
            .substr(16);
    }

    bool edit(uint32_t kind, const RValue& index, uint32_t position, const std::string& value,
              uint32_t row = 0) {
        return ask(Command::SetElement, words({kind}) + wire(RValue_ToInt32(index)) + words({position, row}) +
                                            value) == words({1});
    }
};

TEST_F(Inspection, AnInstanceSendsItsFieldsInTheirPlacesAndThenItsVariables) {
    instance->SetImageBlend(0x123456);
    instance->SetAlarm(11, 30);
    instance->SetSolid(true);
    instance->SetMember("older", RValue::int32(-3));
    ask(Command::GameData);
    instance->SetMember("never_named_before", RValue::undefined());

    const std::string data = instance_data();
    const std::pair<int, std::string> fields[] = {{1, wire(instance->i_id)},
                                                  {3, wire(10.0f)},
                                                  {8, wire(270.0f)},
                                                  {14, wire(-1)},
                                                  {17, wire(0x123456)},
                                                  {22, wire(1.0f)},
                                                  {34, wire(30)},
                                                  {35, wire(-1)},
                                                  {43, wire(20.0f)},
                                                  {47, wire(-1)},
                                                  {48, wire(1)},
                                                  {49, wire(20.0f)},
                                                  {52, wire(10.0f)},
                                                  {53, std::string(22 * 4, '\0')},
                                                  {75, wire(-1)},
                                                  {77, wire(-1.0f)},
                                                  {80, wire(-1.0f)}};
    for (const auto& [number, bytes] : fields)
        EXPECT_EQ(data.substr((number - 1) * 4, bytes.size()), bytes) << number;
    EXPECT_EQ(data.substr(80 * 4), words({5, 2}) + wire(Code_Variable_LookupSlot("older")) + words({7}) +
                                       wire(-3) + words({kNone}) + text("never_named_before") + words({5}));
}

TEST_F(Inspection, OnlyHandlesThatWereSentAndStillLiveAreFollowed) {
    const RValue array = array_of("abc", RValue::boolean(true)), object = Struct_Create();
    object.object()->SetMember("own", 1);
    object.object()->prototype = Struct_Create();
    object.object()->prototype->SetMember("inherited", array);
    instance->SetMember("held", object);
    const std::string no_items = words({0, 0, 0});
    EXPECT_EQ(members(object), words({0}));
    EXPECT_EQ(members(RValue::int64(16)), words({0}));

    EXPECT_THAT(instance_data(), EndsWith(words({6}) + wire(object.bits()) + words({0})));
    EXPECT_EQ(items(array), no_items);
    EXPECT_EQ(items(object), no_items);
    GC_CollectAll();
    EXPECT_THAT(members(object),
                HasSubstr(text("own") + real_value(1) + text("inherited") + words({2}) + wire(array.bits())));
    EXPECT_EQ(items(array), words({2, 0, 2}) + text_value("abc") + words({13}) + wire(1.0));

    const Rooted kept = array;
    instance->SetMember("held", 0);
    GC_CollectAll();
    EXPECT_EQ(members(RValue::int64(object.bits())), words({0}));
}

TEST_F(Inspection, ListsAndGridsComeInPages) {
    const RValue list = call("ds_list_create");
    for (int item = 0; item < 60; ++item) call("ds_list_add", list, item);
    EXPECT_EQ(contents(kList, list, -1), words({60, 0}));
    EXPECT_EQ(contents(kList, list, 0).size(), 8 + 50 * 12u);
    EXPECT_EQ(contents(kList, list, 58), words({60, 2}) + real_value(58) + real_value(59));
    EXPECT_EQ(contents(kList, list, INT32_MAX), words({60, 0}));
    EXPECT_EQ(contents(kList, 9, 0), words({kNone}));
    EXPECT_EQ(contents(6, list, 0), words({kNone}));

    EXPECT_EQ(contents(kGrid, call("ds_grid_create", 20, 20), -1).size(), 12 + 400 * 12u);
    const RValue grid = call("ds_grid_create", 201, 2);
    EXPECT_TRUE(edit(kGrid, grid, 3, text_value("cell"), 1));
    EXPECT_FALSE(edit(kGrid, grid, 3, real_value(1), 2));
    EXPECT_EQ(contents(kGrid, grid, 3), words({201, 2, 1}) + real_value(0) + text_value("cell"));
    for (const int start : {-1, 201}) EXPECT_EQ(contents(kGrid, grid, start), words({201, 2, 0}));
}

TEST_F(Inspection, EachStructureIsEditedInTheOrderInWhichItIsShown) {
    const RValue list = call("ds_list_create"), stack = call("ds_stack_create"),
                 queue = call("ds_queue_create");
    const RValue priority = call("ds_priority_create"), map = call("ds_map_create");
    call("ds_list_add", list, 1, 2);
    call("ds_stack_push", stack, 2, 1);
    call("ds_queue_enqueue", queue, 0, 1, 2);
    call("ds_queue_dequeue", queue);
    for (const auto& [kind, index] : {std::pair{kList, list}, {kStack, stack}, {kQueue, queue}}) {
        EXPECT_TRUE(edit(kind, index, 0, text_value("first")));
        for (const uint32_t outside : {2u, kNone}) EXPECT_FALSE(edit(kind, index, outside, real_value(9)));
        EXPECT_EQ(contents(kind, index, -1), words({2, 2}) + text_value("first") + real_value(2)) << kind;
    }
    EXPECT_EQ(call("ds_stack_top", stack), RValue("first"));

    call("ds_priority_add", priority, "old", 7);
    EXPECT_TRUE(edit(kPriority, priority, 0, real_value(3)));
    EXPECT_EQ(contents(kPriority, priority, 0), words({1, 1}) + real_value(3) + wire(7.0));

    for (const char* key : {"a", "b"}) call("ds_map_add", map, key, 0);
    EXPECT_TRUE(edit(kMap, map, 1, real_value(4)));
    EXPECT_FALSE(edit(kMap, map, 2, real_value(4)));
    EXPECT_EQ(contents(kMap, map, 1),
              words({2, 1}) + text_value(call("ds_map_find_last", map).text()) + real_value(4));
}

TEST_F(Inspection, BuffersComeInBlocksAndSurfacesWhole) {
    const RValue buffer = call("buffer_create", 3000, 0, 4);
    call("buffer_poke", buffer, 2999, 1, 'z');
    for (const uint32_t block : {2u, kNone}) {
        EXPECT_EQ(ask(Command::BufferContents, words({2, 0, block, 1, 0})),
                  words({2, 0, 3000, 0, 4, 0, 2048, 952}) + std::string(951, '\0') + 'z' + words({1, kNone}));
    }

    const uint32_t surface = RValue_ToInt32(call("surface_create", 2, 1)),
                   slot = GR_Surface_GetTexture(surface);
    call("surface_set_target", surface);
    call("draw_clear", 0x030201);
    call("surface_reset_target");
    const std::string image = words({2, 1, 8, 0xFF030201, 0xFF030201});
    EXPECT_EQ(ask(Command::Pixels, words({3, surface, 0, slot, 1, 99, 0})),
              words({3, slot, surface}) + image + words({slot, kNone}) + image + words({kNone}));
    tell(Command::Pause);
    EXPECT_THAT(ask(Command::Status, words({4})), EndsWith(words({slot, surface, slot}) + text("")));

    const uint32_t large = RValue_ToInt32(call("surface_create", 4096, 4096));
    EXPECT_EQ(ask(Command::Pixels, words({1, large, 0})).size(), 6 * 4 + 4096 * 4096 * 4);
}

}  // namespace
}  // namespace skl::test
