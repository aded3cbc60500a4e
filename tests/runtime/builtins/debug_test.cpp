#include "runtime/storage/ds/registry.h"
#include "tests/support/builtin_cases.h"

namespace skl::test {
namespace {

using Debug = CoreTest;

TEST_F(Debug, MessagesOfAnyLengthArriveWhole) {
    call("show_debug_message", "{0} of {1}", 1, array_of("x"));
    EXPECT_THAT(take_console(), testing::StartsWith("1 of ["));
    call("show_debug_message_ext", "{1} of {0}", array_of("x", 2));
    EXPECT_EQ(take_console(), "2 of x\n");
    for (const size_t length : {0, 1024, 1025, 2046, 9000}) {
        call("show_debug_message", std::string(length, '%'));
        EXPECT_EQ(take_console(), std::string(length, '%') + "\n");
    }
}

TEST_F(Debug, TheCallStackNamesTheRunningScript) {
    std::string innermost;
    const RValue script = method([&](const Args&) {
        innermost = call("debug_get_callstack").array()->items.at(0).text();
        return RValue();
    });
    call("method_call", script, array_of());
    EXPECT_THAT(innermost, testing::StartsWith("skl_Script_"));
}

TEST_F(Debug, CommandsAreKnownByTheirBeginning) {
    EXPECT_TRUE(call("debug_event", "DumpMe", true).object()->HasMember("peakUsage"));
    EXPECT_EQ(call("debug_event", "Dump").object()->members.size(), 0u);
    call("debug_event", "MultithreadGCOn, please");
    EXPECT_TRUE(GC_Settings().use_thread);
    EXPECT_EQ(take_console(), "");
}

TEST_F(Debug, CountsResources) {
    const RValue first = call("ds_list_create");
    call("ds_list_create");
    call("ds_list_destroy", first);
    ZVObjectBase& report = *call("debug_event", "ResourceCounts").object();
    EXPECT_EQ(report.GetMember("listCount"), RValue(1));
    EXPECT_EQ(report.GetMember("listMaxIndex"), RValue(1));
    EXPECT_FALSE(report.HasMember("instanceCount"));
    EXPECT_THAT(take_console(), testing::StartsWith("Resource Counts\nDS Lists: 1\nDS Maps: 0\n"));
    DS_DestroyAll();
}

}  // namespace
}  // namespace skl::test
