#include "runtime/core/library/random.h"
#include "runtime/storage/ds/grid.h"
#include "runtime/storage/ds/list.h"
#include "tests/runtime/storage/storage_test.h"

namespace skl::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr const char* kMissing = "Data structure with index does not exist.";

class DataStructures : public StorageTest {
public:
    template <typename... Items>
    static RValue list_of(const Items&... items) {
        const RValue list = call("ds_list_create");
        (call("ds_list_add", list, items), ...);
        return list;
    }

    static std::vector<RValue> items(const RValue& list) {
        const auto span = DS_List_Get(RValue_ToInt32(list))->Items();
        return {span.begin(), span.end()};
    }

    static RValue grid_of(int width, const std::vector<RValue>& cells) {
        const RValue grid = call("ds_grid_create", width, cells.size() / width);
        for (size_t i = 0; i < cells.size(); ++i) call("ds_grid_set", grid, i % width, i / width, cells[i]);
        return grid;
    }

    static std::vector<RValue> cells(const RValue& index) {
        const CDS_Grid& grid = *DS_Table<CDS_Grid>().Find(RValue_ToInt32(index));
        std::vector<RValue> all;
        for (int i = 0; i < grid.width() * grid.height(); ++i)
            all.push_back(*grid.At(i % grid.width(), i / grid.width()));
        return all;
    }
};

TEST_F(DataStructures, TheLowestFreeIndexIsReusedAndBadOnesAreReported) {
    for (int i = 0; i < 3; ++i) call("ds_list_create");
    call("ds_list_destroy", 2);
    call("ds_list_destroy", 0.9);
    EXPECT_EQ(call("ds_exists", 0, 2), 0);
    EXPECT_EQ(call("ds_exists", 1, 2), 1);
    EXPECT_EQ(call("ds_exists", 1, 7), 0);
    EXPECT_EQ(error_in("ds_list_destroy", 2), "");
    EXPECT_EQ(error_in("ds_list_destroy", 3), kMissing);
    EXPECT_EQ(error_in("ds_list_size", 2), kMissing);
    EXPECT_EQ(error_in("ds_list_add", 1), kMissing);
    EXPECT_EQ(call("ds_list_create"), 0);
    EXPECT_EQ(call("ds_list_create"), 2);

    call("ds_stack_destroy", call("ds_stack_create"));
    EXPECT_EQ(error_in("ds_stack_destroy", 0), kMissing);
}

TEST_F(DataStructures, EveryKindKeepsItsValuesFromTheCollector) {
    std::vector<Rooted> watchers;
    const auto watched = [&] {
        ZVObjectBase* object = Struct_Create();
        watchers.emplace_back(GC_New<CWeakRef>(object));
        return object;
    };
    const auto alive = [&] {
        GC_CollectAll();
        return std::ranges::count_if(watchers,
                                     [](const Rooted& watcher) { return watcher->as<CWeakRef>()->target(); });
    };
    list_of(watched());
    call("ds_map_add", call("ds_map_create"), watched(), watched());
    call("ds_stack_push", call("ds_stack_create"), watched());
    call("ds_queue_enqueue", call("ds_queue_create"), watched());
    call("ds_priority_add", call("ds_priority_create"), watched(), watched());
    call("ds_grid_resize", grid_of(1, {watched()}), 2, 2);
    call("ds_grid_clear", grid_of(2, {0, 0}), watched());
    EXPECT_EQ(alive(), 9);
    DS_DestroyAll();
    EXPECT_EQ(alive(), 0);
}

TEST_F(DataStructures, OwnersDestroyNestedStructuresThroughCyclesAndLongChains) {
    const RValue top = call("ds_map_create");
    const RValue list = list_of(top);
    call("ds_list_mark_as_map", list, 0);
    call("ds_map_add_list", top, "list", list);
    RValue last = top;
    for (int i = 0; i < 20000; ++i) {
        const RValue next = call("ds_map_create", 1);
        call("ds_map_add_map", last, "next", next);
        last = next;
    }
    EXPECT_EQ(call("ds_map_is_list", top, "list"), kTrue);
    EXPECT_EQ(call("ds_map_find_value", top, "list").marks(), 0u);
    call("ds_map_clear", top);
    EXPECT_EQ(DS_GetUsage(DsKind::Map).count, 1);
    EXPECT_EQ(DS_GetUsage(DsKind::List).count, 0);

    EXPECT_EQ(error_in("ds_map_replace_map", top, "k", top), "Unable to use same map for replace");
    EXPECT_EQ(error_in("ds_map_add_list", top, "k", 0), "Invalid list index for value");
    EXPECT_EQ(error_in("ds_map_add_map", top, "k", RValue::int32(0)), "Invalid map index for value");
}

TEST_F(DataStructures, CopyingOntoItselfChangesNothing) {
    list_of("a");
    grid_of(1, {"a"});
    call("ds_map_add", call("ds_map_create"), "k", "a");
    call("ds_stack_push", call("ds_stack_create"), "a");
    call("ds_queue_enqueue", call("ds_queue_create"), "a");
    call("ds_priority_add", call("ds_priority_create"), "a", 1);
    for (const std::string kind : {"ds_list", "ds_grid", "ds_map", "ds_stack", "ds_queue", "ds_priority"}) {
        const RValue before = call(kind + "_write", 0);
        call(kind + "_copy", 0, 0);
        EXPECT_EQ(call(kind + "_write", 0), before) << kind;

        const RValue other = call(kind + "_create", 1, 1);
        call(kind + "_read", other, before);
        EXPECT_EQ(call(kind + "_write", other), before) << kind;
    }
}

TEST_F(DataStructures, ListPositions) {
    const RValue list = list_of(1, 3);
    call("ds_list_insert", list, 1, 2);
    call("ds_list_insert", list, 3, 4);
    call("ds_list_insert", list, 5, 9);
    call("ds_list_delete", list, 0);
    EXPECT_THAT(items(list), ElementsAre(2, 3, 4));
    EXPECT_EQ(call("ds_list_find_value", list, 3), kUndefined);
    EXPECT_EQ(call("ds_list_set_post", list, 2, 5), 4);

    call("ds_list_clear", list);
    call("ds_list_set", list, 4, "x");
    EXPECT_THAT(items(list), ElementsAre(kUndefined, kUndefined, kUndefined, 0, "x"));
    call("ds_list_set", list, -1, 0);
    EXPECT_EQ(take_console(), "LIST 0 index is negative (-1)\n");
    EXPECT_THAT(error_in("ds_list_set_post", list, -1, 0), HasSubstr("DS_LIST index is negative (-1)"));
    EXPECT_NE(error_in("ds_list_set", list, INT32_MAX, 0), "");
}

TEST_F(DataStructures, ListsCompareWithTheirOwnPrecision) {
    const RValue list = list_of(1, 3, 2);
    EXPECT_EQ(call("ds_list_find_index", list, 1.000001), -1);
    call("ds_set_precision", -0.5);
    EXPECT_EQ(call("ds_list_find_index", list, 1.3), 0);
    call("ds_list_sort", list, false);
    EXPECT_THAT(items(list), ElementsAre(3, 2, 1));
}

TEST_F(DataStructures, UndefinedIsSortedToTheEnd) {
    for (const bool ascending : {false, true}) {
        for (const RValue& list : {list_of(3, 2, kUndefined, 1), list_of(1, kUndefined, 2, 3)}) {
            call("ds_list_sort", list, ascending);
            EXPECT_THAT(items(list), ElementsAre(ascending ? 1 : 3, 2, ascending ? 3 : 1, kUndefined));
        }
    }
}

TEST_F(DataStructures, ShufflesTakeAFixedNumberOfDraws) {
    Random_Seed(1);
    for (int i = 0; i < 16 * 3 + 32 * 4; ++i) Random_Next();
    const RandomState expected = Random_SaveState();
    Random_Seed(1);
    call("ds_list_shuffle", list_of(1, 2, 3));
    call("ds_grid_shuffle", grid_of(2, {1, 2, 3, 4}));
    EXPECT_EQ(Random_SaveState(), expected);
    EXPECT_THAT(cells(0), testing::UnorderedElementsAre(1, 2, 3, 4));
}

TEST_F(DataStructures, MapKeysAndResults) {
    const RValue map = call("ds_map_create", -3);
    EXPECT_EQ(call("ds_map_add", map, 1, "one"), 1);
    EXPECT_EQ(call("ds_map_add", map, RValue::int32(1), "again"), 0);
    EXPECT_EQ(call("ds_map_find_value", map, kTrue), "one");
    EXPECT_EQ(call("ds_map_find_value", map, "1"), kUndefined);
    EXPECT_EQ(call("ds_map_replace", map, "b", 3), 0);
    EXPECT_EQ(call("ds_map_set_post", map, "b", 5), 3);
    EXPECT_EQ(call("ds_map_set_post", map, kUndefined, 6), 6);
    EXPECT_EQ(call("ds_map_find_value", map, kUndefined), 6);
    EXPECT_EQ(error_in("ds_map_set", map, RValue::null(), 1), "Illegal key type for ds_map");
    call("ds_map_delete", map, "b");
    EXPECT_EQ(call("ds_map_size", map), 2);
    EXPECT_EQ(call("ds_map_values_to_array", map, array_of("first")), array_of("first", 6, "one"));
    EXPECT_EQ(call("ds_map_keys_to_array", call("ds_map_create")), kUndefined);
}

TEST_F(DataStructures, MapsAreWalkedByBucketThenByAge) {
    const RValue map = call("ds_map_create");
    std::vector<RValue> keys = {0.3, 0.1 + 0.2};
    for (int i = 0; i < 300; ++i) keys.emplace_back(format("key%d", i));
    for (const RValue& key : keys) call("ds_map_add", map, key, 0);
    EXPECT_EQ(DS_HashKey("abc"), 3403398717u);
    std::ranges::stable_sort(keys, {}, [](const RValue& key) { return DS_HashKey(key) % 256; });

    RValue forward = call("ds_map_find_first", map);
    RValue backward = call("ds_map_find_last", map);
    for (size_t i = 0; i < keys.size(); ++i) {
        ASSERT_EQ(forward, keys[i]);
        ASSERT_EQ(backward, keys[keys.size() - 1 - i]);
        forward = call("ds_map_find_next", map, forward);
        backward = call("ds_map_find_previous", map, backward);
    }
    EXPECT_EQ(forward, kUndefined);
    EXPECT_EQ(backward, kUndefined);
}

TEST_F(DataStructures, SecureMapsLoadOnlyWithThisMachinesSignature) {
    const RValue map = call("json_decode", R"({"gold": 5})");
    EXPECT_EQ(call("ds_map_secure_save", map, "a.dat"), 0);
    EXPECT_EQ(call("ds_map_secure_save", map, "../outside.dat"), -1);
    EXPECT_EQ(call("ds_map_find_value", call("ds_map_secure_load", "a.dat"), "gold"), 5);

    const std::string text = folder.read("save/a.dat");
    EXPECT_EQ(call("base64_decode", text.substr(80)), R"({ "gold": 5.0 })");
    for (const std::string& damaged : {"x" + text.substr(1), text.substr(0, 90), text.substr(0, 40)}) {
        folder.write("save/a.dat", damaged);
        EXPECT_EQ(call("ds_map_secure_load", "a.dat"), -1);
    }

    const RValue buffer = call("buffer_create", 0, 1, 1);
    EXPECT_EQ(call("ds_map_secure_save_buffer", map, buffer), 0);
    call("buffer_seek", buffer, 0, 0);
    EXPECT_EQ(call("ds_map_find_value", call("ds_map_secure_load_buffer", buffer), "gold"), 5);
}

TEST_F(DataStructures, StacksAndQueuesKeepTheirOrder) {
    const RValue stack = call("ds_stack_create");
    call("ds_stack_push", stack, 1, 2);
    for (const RValue& expected : {RValue(2), RValue(1), kUndefined})
        EXPECT_EQ(call("ds_stack_pop", stack), expected);

    const RValue queue = call("ds_queue_create");
    for (int i = 0; i < 200; ++i) {
        call("ds_queue_enqueue", queue, 2 * i, 2 * i + 1);
        ASSERT_EQ(call("ds_queue_dequeue", queue), i);
    }
    for (int i = 200; i < 400; ++i) ASSERT_EQ(call("ds_queue_dequeue", queue), i);
    EXPECT_EQ(call("ds_queue_head", queue), kUndefined);
}

TEST_F(DataStructures, ScriptsReadAndEditThemOneValueAtATime) {
    const RValue list = list_of(1, 2, list_of()), map = call("ds_map_create");
    const RValue stack = call("ds_stack_create"), queue = call("ds_queue_create"),
                 priority = call("ds_priority_create");
    expect_results({
        {"ds_list_replace", {list, 1, "x"}, kUndefined},
        {"ds_list_find_value", {list, 1}, "x"},
        {"ds_list_set_pre", {list, 0, 7}, 7},
        {"ds_list_find_value", {list, 0}, 7},
        {"ds_list_mark_as_list", {list, 2}, 0},
        {"ds_list_is_list", {list, 2}, kTrue},
        {"ds_list_is_map", {list, 2}, kFalse},
        {"ds_list_is_list", {list, 1}, kFalse},
        {"ds_list_empty", {list}, 0},
        {"ds_list_empty", {list_of()}, 1},

        {"ds_map_empty", {map}, 1},
        {"ds_map_set_pre", {map, "a", 5}, 5},
        {"ds_map_empty", {map}, 0},
        {"ds_map_exists", {map, "a"}, 1},
        {"ds_map_exists", {map, "b"}, 0},
        {"ds_map_replace_list", {map, "a", list_of()}, 1},
        {"ds_map_is_list", {map, "a"}, kTrue},
        {"ds_map_is_map", {map, "a"}, kFalse},

        {"ds_stack_empty", {stack}, 1},
        {"ds_stack_push", {stack, 1, 2}, kUndefined},
        {"ds_stack_top", {stack}, 2},
        {"ds_stack_size", {stack}, 2},
        {"ds_stack_clear", {stack}, kUndefined},
        {"ds_stack_size", {stack}, 0},

        {"ds_queue_empty", {queue}, 1},
        {"ds_queue_enqueue", {queue, 1, 2, 3}, kUndefined},
        {"ds_queue_head", {queue}, 1},
        {"ds_queue_tail", {queue}, 3},
        {"ds_queue_size", {queue}, 3},
        {"ds_queue_clear", {queue}, kUndefined},
        {"ds_queue_size", {queue}, 0},
        {"ds_queue_destroy", {queue}, kUndefined},

        {"ds_priority_add", {priority, "low", 1}, kUndefined},
        {"ds_priority_add", {priority, "high", 2}, kUndefined},
        {"ds_priority_size", {priority}, 2},
        {"ds_priority_delete_value", {priority, "high"}, kUndefined},
        {"ds_priority_find_max", {priority}, "low"},
        {"ds_priority_clear", {priority}, kUndefined},
        {"ds_priority_empty", {priority}, 1},
        {"ds_priority_destroy", {priority}, kUndefined},
    });
    for (const char* name : {"ds_queue_size", "ds_priority_size"}) EXPECT_EQ(error_in(name, 0), kMissing);
}

TEST_F(DataStructures, PriorityTiesGoByStorageOrder) {
    const RValue queue = call("ds_priority_create");
    EXPECT_EQ(call("ds_priority_delete_min", queue), 0);
    EXPECT_EQ(call("ds_priority_find_min", queue), kUndefined);
    for (const char* value : {"a", "b", "c"}) call("ds_priority_add", queue, value, 5);
    EXPECT_EQ(call("ds_priority_delete_max", queue), "a");
    EXPECT_EQ(call("ds_priority_find_max", queue), "c");
    call("ds_priority_change_priority", queue, "b", 1);
    EXPECT_EQ(call("ds_priority_delete_min", queue), "b");
    EXPECT_EQ(call("ds_priority_find_priority", queue, "c"), 5);
}

TEST_F(DataStructures, TextFormsAreExact) {
    EXPECT_EQ(call("ds_list_write", list_of(1, "hi")),
              "2F01000002000000"
              "00000000000000000000F03F"
              "01000000020000006869");
    const RValue mixed = list_of(RValue::int64(-5), RValue::int32(7), kTrue, RValue::ref(100001), kUndefined,
                                 array_of(1, array_of("x")));
    const RValue copy = list_of();
    call("ds_list_read", copy, ascii_lower(call("ds_list_write", mixed).text()));
    EXPECT_EQ(items(copy), items(mixed));

    const RValue loop = array_of(0);
    loop.array()->items[0] = loop;
    call("ds_list_read", copy, call("ds_list_write", list_of(loop)));
    EXPECT_THAT(items(copy), ElementsAre(array_of(kUndefined)));
}

TEST_F(DataStructures, OlderTextFormsAreRead) {
    const std::string one_row_of_a =
        "01000000"
        "02000000"
        "01000000"
        "01000000"
        "010000000100000061";
    const RValue list = list_of();
    call("ds_list_read", list, "2E010000" + one_row_of_a);
    EXPECT_THAT(items(list), ElementsAre(array_of("a")));
    call("ds_list_read", list, "2D010000" + one_row_of_a);
    EXPECT_THAT(items(list), ElementsAre(array_of(array_of("a"))));
    call("ds_list_read", list,
         "2D010000"
         "01000000"
         "01000000"
         "0000000000000000"
         "0100000062",
         1);
    EXPECT_THAT(items(list), ElementsAre("b"));

    const RValue map = call("ds_map_create");
    call("ds_map_read", map, "1:61:40,2:3FF0000000000000:61");
    EXPECT_EQ(call("ds_map_find_value", map, "a"), 2);
    EXPECT_EQ(call("ds_map_find_value", map, 1), "a");
}

TEST_F(DataStructures, MalformedTextLeavesAStructureAlone) {
    list_of("kept");
    grid_of(1, {"kept"});
    call("ds_queue_enqueue", call("ds_queue_create"), "kept");
    std::string deep = "2F01000001000000";
    for (int i = 0; i < 50000; ++i) deep += "0200000001000000";
    const std::pair<std::string, std::string> cases[] = {
        {"ds_list", ""},
        {"ds_list", "not hexadecimal"},
        {"ds_list", "2F010000FFFFFFFF"},
        {"ds_list", "2F010000FFFFFF7F05000000"},
        {"ds_list", "2F0100000100000002000000FFFFFF7F"},
        {"ds_list", deep},
        {"ds_queue",
         "CB000000"
         "02000000"
         "00000000"
         "01000000"
         "05000000"},
        {"ds_queue",
         "CB000000"
         "01000000"
         "FFFFFFFF"
         "01000000"
         "05000000"},
        {"ds_grid",
         "5B020000"
         "00000100"
         "00000100"},
        {"ds_grid",
         "5B020000"
         "FFFFFFFF"
         "FFFFFFFF"
         "05000000"},
        {"ds_grid",
         "58020000"
         "00000000"
         "00000000"},
    };
    for (const auto& [kind, text] : cases) {
        const RValue before = call(kind + "_write", 0);
        call(kind + "_read", 0, text);
        EXPECT_EQ(call(kind + "_write", 0), before) << text.substr(0, 60);
    }
}

TEST_F(DataStructures, GridCellsCombineByKind) {
    const std::string long_text(2000, 'a');
    const RValue grid = grid_of(4, {long_text, "a", 5, 5});
    call("ds_grid_add", grid, 0, 0, "b");
    call("ds_grid_add", grid, 2, 0, "x");
    call("ds_grid_multiply_region", grid, 99, 9, -9, 0, 3);
    call("ds_grid_add", grid, 1, 0, 2);
    EXPECT_THAT(cells(grid), ElementsAre(long_text + "b", 2, "x", 15));
}

TEST_F(DataStructures, AValueMayResizeTheGridThatItIsPutInto) {
    const RValue grid = grid_of(4, {1, 2, 3, 4}), shrinks(Struct_Create());
    shrinks.object()->SetMember("valueOf",
                                method([&](const Args&) { return call("ds_grid_resize", grid, 1, 1), 5; }));
    call("ds_grid_multiply", grid, 3, 0, shrinks);
    EXPECT_THAT(cells(grid), ElementsAre(1));
}

TEST_F(DataStructures, GridBoundsAreCheckedInBothModes) {
    const RValue grid = call("ds_grid_create", 3, 2);
    EXPECT_EQ(call("ds_grid_get", grid, 3, 0), kUndefined);
    EXPECT_EQ(take_console(), "Grid 0, index out of bounds writing [3,0] - size is [3,2]\n");
    call("skl_release_mode", true);
    call("ds_grid_set", grid, -1, 1, 7);
    EXPECT_EQ(call("ds_grid_get", 9, 0, 0), kUndefined);
    EXPECT_EQ(take_console(), "");
    EXPECT_NE(error_in("ds_grid_resize", grid, 65536, 65536), "");
    EXPECT_THAT(cells(grid), ElementsAre(0, 0, 0, 0, 0, 0));
}

TEST_F(DataStructures, GridQueries) {
    const RValue grid = grid_of(3, {1, "2", 3, 7, 1, 9});
    EXPECT_EQ(call("ds_grid_get_sum", grid, 0, 0, 2, 0), 6);
    EXPECT_EQ(call("ds_grid_get_mean", grid, 0, 0, 2, 0), 2);
    EXPECT_EQ(call("ds_grid_get_disk_sum", grid, 1, 0, 1), 5);
    EXPECT_EQ(call("ds_grid_get_min", grid, 5, 5, 6, 6), kUndefined);
    EXPECT_EQ(call("ds_grid_get_max", grid, 0, 0, 1, 1), 7);
    EXPECT_THAT(take_console(), HasSubstr("ds_grid_get_max called on grid with mix"));
    EXPECT_EQ(call("ds_grid_value_disk_y", grid, 1, 1, 1, 1), 1);
    EXPECT_EQ(call("ds_grid_value_x", grid, 0, 0, 2, 1, 9), 2);
    EXPECT_EQ(call("ds_grid_value_exists", grid, 0, 0, 1, 1, 9), 0);
}

// The cell (x, y) starts as 10 * y + x. The disk round (1, 1) covers that cell and its four neighbours.
TEST_F(DataStructures, GridAreasAreChangedAndQueried) {
    const RValue grid = grid_of(4, {0, 1, 2, 3, 10, 11, 12, 13, 20, 21, 22, 23});
    const RValue factors = grid_of(2, {2, 3, 4, 5});
    expect_results({
        {"ds_grid_value_y", {grid, 0, 0, 3, 2, 23}, 2},
        {"ds_grid_get_disk_mean", {grid, 1, 1, 1}, 11},
        {"ds_grid_get_disk_max", {grid, 1, 1, 1}, 21},
        {"ds_grid_get_disk_min", {grid, 1, 1, 1}, 1},
        {"ds_grid_value_disk_exists", {grid, 1, 1, 1, 12}, 1},
        {"ds_grid_value_disk_exists", {grid, 1, 1, 1, 0}, 0},
        {"ds_grid_value_disk_x", {grid, 1, 1, 1, 12}, 2},

        {"ds_grid_multiply_grid_region", {grid, factors, 1, 0, 1, 1, 3, 0}, kUndefined},
        {"ds_grid_get", {grid, 3, 0}, 9},
        {"ds_grid_get", {grid, 3, 1}, 65},
        {"ds_grid_multiply", {grid, 1, 2, 3}, kUndefined},
        {"ds_grid_get", {grid, 1, 2}, 63},
        {"ds_grid_set_pre", {grid, 0, 1, 5}, 5},
        {"ds_grid_set_post", {grid, 0, 1, 6}, 5},

        {"ds_grid_clear", {grid, 1}, kUndefined},
        {"ds_grid_set_region", {grid, 2, 0, 3, 1, 7}, kUndefined},
        {"ds_grid_add_region", {grid, 3, 0, 3, 2, 2}, kUndefined},
        {"ds_grid_get_sum", {grid, 0, 0, 3, 2}, 4 * 7 + 8 + 3 * 2},
        {"ds_grid_set_disk", {grid, 1, 1, 1, 2}, kUndefined},
        {"ds_grid_add_disk", {grid, 1, 1, 1, 3}, kUndefined},
        {"ds_grid_multiply_disk", {grid, 1, 1, 1, 4}, kUndefined},
        {"ds_grid_get_disk_sum", {grid, 1, 1, 1}, 100},
        {"ds_grid_get", {grid, 0, 0}, 1},
        {"ds_grid_destroy", {grid}, kUndefined},
        {"ds_exists", {grid, 5}, 0},
    });
}

TEST_F(DataStructures, GridsMoveSortAndResize) {
    const RValue grid = grid_of(3, {1, 2, 3, 4, 5, 6});
    call("ds_grid_set_grid_region", grid, grid, 0, 0, 2, 1, 1, 0);
    EXPECT_THAT(cells(grid), ElementsAre(1, 1, 2, 4, 4, 5));
    call("ds_grid_add_grid_region", grid, grid, 0, 0, 2, 1, -2, -1);
    call("ds_grid_sort", grid, 1, false);
    EXPECT_THAT(cells(grid), ElementsAre(4, 4, 5, 6, 1, 2));
    call("ds_grid_resize", grid, 2, 3);
    const RValue copy = call("ds_grid_create", 0, 0);
    call("ds_grid_read", copy, call("ds_grid_write", grid));
    EXPECT_THAT(cells(copy), ElementsAre(4, 4, 6, 1, 0, 0));
}

}  // namespace
}  // namespace skl::test
