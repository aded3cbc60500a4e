// When the memory of what scripts delete is freed.
#include "runtime/core/calls/deletable.h"

#include "tests/support/core_test.h"

namespace skl::test {
namespace {

class Deletables : public CoreTest {
public:
    struct Thing {
        explicit Thing(bool& its_life) : alive(its_life) { alive = true; }
        ~Thing() { alive = false; }
        bool& alive;
    };

    RValue make() {
        slot = std::make_unique<Thing>(alive);
        return {};
    }

    bool alive = false;
    Deletable<Thing> slot;
    const Rooted maker{method([this](const Args&) { return make(); })};
    const Rooted deleter{method([this](const Args&) { return slot.reset(), RValue(); })};
};

TEST_F(Deletables, GoAsSoonAsTheFunctionInWhichTheyWereMadeIsAtWorkAgain) {
    const Rooted loop(method([this](const Args&) {
        for (int i = 0; i < 3; ++i) {
            VM_InvokeMethodValue(nullptr, nullptr, *maker);
            VM_InvokeMethodValue(nullptr, nullptr, *deleter);
            EXPECT_FALSE(alive);
        }
        return RValue();
    }));
    VM_InvokeMethodValue(nullptr, nullptr, *loop);
}

TEST_F(Deletables, AreKeptForTheBuiltInThatMayBeUsingThem) {
    const Rooted deletes_first(method([this](const Args& args) {
        if (args.int32(1) == 0) VM_InvokeMethodValue(nullptr, nullptr, *deleter);
        EXPECT_TRUE(alive);
        return RValue();
    }));
    const Rooted user(method([&](const Args&) {
        make();
        call("array_foreach", array_of(0, 0), *deletes_first);
        EXPECT_FALSE(alive);
        return RValue();
    }));
    VM_InvokeMethodValue(nullptr, nullptr, *user);
}

TEST_F(Deletables, ThatAreOlderThanTheEventWaitForTheFrame) {
    make();
    VM_InvokeMethodValue(nullptr, nullptr, *deleter);
    EXPECT_TRUE(alive);
    Deletable_FreeKept();
    EXPECT_FALSE(alive);
}

}  // namespace
}  // namespace skl::test
