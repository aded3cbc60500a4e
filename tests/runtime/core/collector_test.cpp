#include <atomic>

#include "runtime/core/threads/jobs.h"
#include "tests/support/core_test.h"

namespace skl::test {
namespace {

using Collector = CoreTest;

TEST_F(Collector, FreesCyclesOfStructsArraysAndMethods) {
    const Rooted function(method([](const Args&) { return RValue(); }));
    {
        ZVObjectBase* object = Struct_Create();
        RValue list = array_of(object);
        list.array()->items.push_back(list);
        object->SetMember("list", list);
        object->SetMember("method", CScriptRef::From(*function)->Rebind(object));
        GlobalObject().SetMember("cycle", object);
    }
    GC_CollectAll();
    const size_t with_cycle = GC_ObjectCount();
    GlobalObject().SetMember("cycle", 0);
    GC_CollectAll();
    EXPECT_EQ(GC_ObjectCount(), with_cycle - 3);
}

TEST_F(Collector, MarksAChainOfAMillionStructs) {
    constexpr size_t kLinks = 1'000'000;
    Rooted head;
    for (size_t i = 0; i < kLinks; ++i) {
        ZVObjectBase* link = Struct_Create();
        link->LookupOwnVarForWrite(0) = *head;
        head = link;
    }
    GC_CollectAll();
    EXPECT_GE(GC_ObjectCount(), kLinks);
    head = RValue();
    GC_CollectAll();
    EXPECT_LT(GC_ObjectCount(), 100u);
}

TEST_F(Collector, KeepsWhatRootsReachAndClearsWeakReferencesToTheRest) {
    std::vector<RValue> queue = {Struct_Create()};
    const RootProvider provider([&](Tracer& tracer) { tracer.mark_all(queue); });
    const Rooted weak(GC_New<CWeakRef>(queue[0].object()));
    GC_CollectAll();
    EXPECT_EQ(weak->as<CWeakRef>()->target(), queue[0].object());
    queue.clear();
    GC_CollectAll();
    EXPECT_EQ(weak->as<CWeakRef>()->target(), nullptr);
}

TEST_F(Collector, TellsAllDeadObjectsBeforeDestroyingAny) {
    struct Logged : ZVObjectBase {
        explicit Logged(std::string& events) : log(events) {}
        ~Logged() override { log += 'd'; }
        void PreRelease() override { log += 'p'; }
        std::string& log;
    };
    std::string log;
    GC_New<Logged>(log);
    GC_New<Logged>(log);
    GC_CollectAll();
    EXPECT_EQ(log, "ppdd");
}

TEST_F(Collector, RunsOnlyWhenEnoughWasAllocated) {
    const Rooted weak(GC_New<CWeakRef>(Struct_Create()));
    const auto alive = [&] { return weak->as<CWeakRef>()->target() != nullptr; };
    GC_Collect();
    EXPECT_TRUE(alive());

    RefDynamicArrayOfRValue::CreateEmpty()->Resize(1 << 20);
    GC_Settings().enabled = false;
    GC_Collect();
    EXPECT_TRUE(alive());
    GC_Settings().enabled = true;
    GC_Collect();
    EXPECT_FALSE(alive());
}

TEST(Jobs, AJobWaitsForAllJobsOfItsTokens) {
    JobManager::Init(4);
    std::atomic<int> done = 0;
    int seen = -1;
    const int token = JobManager::CreateTaskToken();
    for (int i = 0; i < 200; ++i) JobManager::SubmitJob([&] { ++done; }, token);
    JobManager::SubmitJob([&] { seen = done; }, JobManager::kNoToken, {token});
    JobManager::Shutdown();
    EXPECT_EQ(seen, 200);
}

}  // namespace
}  // namespace skl::test
