#include <thread>

#include "runtime/storage/buffer/buffer_table.h"
#include "tests/runtime/storage/storage_test.h"

namespace skl::test {
namespace {

class AsyncEvents : public StorageTest {
public:
    static void post(int event, int tag = 0) {
        Async_PostEvent(DS_Map_CreateWithPairs({{"tag", tag}, {"kind", "test"}}), event);
    }
};

TEST_F(AsyncEvents, ArriveInOrderWithThoseThatHandlersPost) {
    for (const int event : {75, 59, 65, 77, 81, 60}) post(event);
    on_event = [&] {
        if (events.size() <= 2) post(80);
    };
    Async_ProcessRequests();
    std::vector<int> numbers;
    for (const Event& event : events) numbers.push_back(event.number);
    EXPECT_THAT(numbers, testing::ElementsAre(75, 60, 80, 80));
    EXPECT_EQ(Async_LoadMap(), -1);
    EXPECT_EQ(DS_GetUsage(DsKind::Map).count, 0);
}

TEST_F(AsyncEvents, ThoseThatFollowWithoutEndOrBehindAChangeOfRoomWait) {
    on_event = [&] { post(70); };
    post(70);
    Async_ProcessRequests();
    EXPECT_EQ(events.size(), 101u);
    g_AsyncHooks.room_is_ending = [] { return true; };
    Async_ProcessRequests();
    EXPECT_EQ(events.size(), 102u);
}

TEST_F(AsyncEvents, ScriptsPostTheirOwn) {
    const RValue map = call("ds_map_create");
    call("ds_map_add", map, "score", 5);
    call("event_perform_async", 70, map);
    Async_ProcessRequests();
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(events[0].number, 70);
    EXPECT_EQ(events[0].fields["score"], 5);
}

TEST_F(AsyncEvents, FreeTheirMapAndBufferButNotASuccessorAtTheSameIndex) {
    const auto post_with_buffer = [] {
        Async_PostEventWithBuffer(DS_Map_CreateWithPairs(), Buffer_Add({}), kAsyncNetworking);
        Async_ProcessRequests();
    };
    post_with_buffer();
    EXPECT_EQ(Buffer_CountLive().count, 0);

    on_event = [] {
        call("ds_map_destroy", 0);
        call("buffer_delete", 0);
        EXPECT_EQ(call("ds_map_create"), 0);
        EXPECT_EQ(call("buffer_create", 1, 0, 1), 0);
    };
    post_with_buffer();
    EXPECT_TRUE(DS_Map_Get(0));
    EXPECT_TRUE(Buffer_Get(0));
}

TEST_F(AsyncEvents, AnErrorInAHandlerLosesNoOtherEvent) {
    post(70);
    post(70);
    on_event = [] { Error_Raise("broken"); };
    EXPECT_EQ(error_of(Async_ProcessRequests), "broken");
    EXPECT_EQ(Async_LoadMap(), -1);
    on_event = nullptr;
    Async_ProcessRequests();
    EXPECT_EQ(events.size(), 2u);
}

TEST_F(AsyncEvents, OtherThreadsMayPost) {
    constexpr int kCount = 500;
    bool done = false;
    const std::jthread worker([&] {
        for (int i = 0; i < kCount; ++i) post(kAsyncSystem, i);
        Async_Defer([&] { done = true; });
    });
    while (!done) {
        Async_ProcessRequests();
        GC_CollectAll();
    }
    ASSERT_EQ(std::ssize(events), kCount);
    for (int i = 0; i < kCount; ++i) EXPECT_EQ(events[i].fields["tag"], i);
}

}  // namespace
}  // namespace skl::test
