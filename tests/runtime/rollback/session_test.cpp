// The ring, the back ends and the log, under a game whose whole state is one number.
#include "runtime/rollback/session/session.h"

#include <unistd.h>

#include <set>

#include "runtime/rollback/session/diagnostics.h"
#include "tests/support/core_test.h"
#include "tests/support/fake_devices.h"

namespace skl::test {
namespace {

using enum SessionResult;
using ::testing::ElementsAre;
using ::testing::StartsWith;

class Session : public CoreTest, public SessionListener {
public:
    bool SaveState(Bytes& state, IdentityList&) override {
        state = {total};
        return true;
    }
    bool LoadState(ByteView state, const IdentityList&) override {
        total = state[0];
        return true;
    }
    std::optional<Bytes> CompressState(ByteView) override { return {}; }
    std::optional<Bytes> DecompressState(ByteView) override { return {}; }
    bool LogState(const char* name, ByteView state) override { return note(format("%s %d", name, state[0])); }
    bool CompareStates(ByteView a, ByteView b) override { return note(format("compare %d %d", a[0], b[0])); }
    bool OnEvent(const RollbackEvent& event) override {
        return note(
            format("%d from %d to %d: %zu", event.code, event.player, event.recipient, event.data.size()));
    }
    bool AllAvatarsReady() override { return true; }
    bool AdvanceFrame() override {
        int disconnected = -1;
        session.ReadFrameInputs(inputs, disconnected);
        total += inputs[0] + inputs[1] + unsaved * runs;
        ++runs;
        return session.EndFrame() == Ok;
    }

    bool note(std::string line) {
        log.push_back(std::move(line));
        return true;
    }

    RollbackSession session;
    Bytes inputs = Bytes(2);
    uint8_t total = 0;
    int runs = 0, unsaved = 0, handle = -1;
    std::vector<std::string> log;
};

TEST(StateChecksum, IsFletchersOverSignedWords) {
    EXPECT_EQ(Tolv_StateChecksum({}), 0xFFFFFFFF);
    EXPECT_EQ(Tolv_StateChecksum(as_bytes("\x01")), 0x00000001u);
    EXPECT_EQ(Tolv_StateChecksum(as_bytes("abc")), 0xC52562C4);
    EXPECT_EQ(Tolv_StateChecksum(as_bytes("\xFF\xFF")), 0xFFFEFFFE);
    // The second sum passes 2^31 in the first block.
    Bytes large(722, 0xFF);
    for (size_t i = 1; i < large.size(); i += 2) large[i] = 0x7F;
    EXPECT_EQ(Tolv_StateChecksum(large), 0x00607F4Bu);
}

TEST_F(Session, TheRingHoldsTwentyTwoFramesAndAnOlderOneIsFatal) {
    FakeDialogs dialogs;
    Sync sync;
    sync.Configure(*this);
    EXPECT_THROW(sync.RestoreFrame(0), FatalExit);
    for (sync.SaveFrame(); ++total <= 22;) sync.NextFrame();
    sync.RestoreFrame(1);
    EXPECT_EQ(total, 1);
    EXPECT_EQ(sync.FrameCount(), 1);
    EXPECT_THAT([&] { sync.RestoreFrame(0); },
                testing::Throws<FatalExit>(testing::Field(&FatalExit::exit_code, 1)));
    ASSERT_EQ(dialogs.shown.size(), 2u);
    EXPECT_THAT(dialogs.shown[0].text, StartsWith("Assertion: state->state && state->state_size @ "));
    EXPECT_THAT(dialogs.shown[1].text, StartsWith("Assertion: state->frame == frame @ "));
    EXPECT_EQ(dialogs.shown[1].caption, "Tolv Assertion Failed");
}

TEST_F(Session, ASinglePlayerStartsAtTheFirstPollAndGathersInputForOneFrame) {
    EXPECT_EQ(session.Poll(), NoBackend);
    session.StartSinglePlayer(*this, {});
    EXPECT_EQ(session.RegisterPlayer({.number = 2}, handle), NoSuchPlayer);
    EXPECT_EQ(session.SubmitLocalInput(0, Bytes{64}), NotRunning);
    EXPECT_EQ(session.SetRandomInput(true), Unsupported);
    session.Poll();
    session.Poll();
    session.SendChat(std::string(200, 'a'), -1);
    EXPECT_THAT(log, ElementsAre("1003 from 0 to 0: 0", "1013 from 0 to -1: 128"));

    session.SubmitLocalInput(0, Bytes{1});
    session.SubmitLocalInput(0, Bytes{4});
    EXPECT_EQ(session.GetConfirmedFrame(), -1);
    AdvanceFrame();
    EXPECT_EQ(session.GetConfirmedFrame(), 0);
    AdvanceFrame();
    EXPECT_EQ(total, 5);
}

TEST_F(Session, PreferencesComeBeforeTheStart) {
    session.StartSyncTest(*this, 2, 1, {.use_prefs = true});
    EXPECT_EQ(session.RequestStart(), NotAllowed);
    EXPECT_EQ(session.SetPlayerPrefs(Bytes(801)), TooLong);
    EXPECT_EQ(session.SetPlayerPrefsFor(Bytes(800), 1), Ok);
    session.Poll();
    EXPECT_THAT(log, ElementsAre("1014 from 1 to 0: 800"));
    EXPECT_EQ(session.RequestStart(), Ok);
    session.Poll();
    EXPECT_EQ(session.SetPlayerPrefs(Bytes(1)), NotAllowed);
    EXPECT_EQ(log.size(), 2u);
}

TEST_F(Session, TheSyncTestRunsAgainAllButTheFirstFrameAndTheTwoAtAMark) {
    session.StartSyncTest(*this, 2, 1, {});
    std::vector<int> runs_of_frames;
    std::set<int> second_players_inputs;
    for (int frame = 0; frame < 6; ++frame) {
        if (frame == 3) session.MarkSyncFrame();
        AdvanceFrame();
        runs_of_frames.push_back(std::exchange(runs, 0));
        EXPECT_EQ(inputs[0], 0);
        second_players_inputs.insert(inputs[1]);
    }
    EXPECT_THAT(runs_of_frames, ElementsAre(1, 2, 2, 1, 1, 2));
    EXPECT_GT(second_players_inputs.size(), 3u);
    EXPECT_EQ(session.GetConfirmedFrame(), 5);
    EXPECT_THAT(log, ElementsAre());
}

TEST_F(Session, AMismatchIsReportedAndTheTestGoesOn) {
    session.StartSyncTest(*this, 2, 1, {});
    session.SetRandomInput(false);
    AdvanceFrame();
    unsaved = 1;
    testing::internal::CaptureStderr();
    AdvanceFrame();
    unsaved = 0;
    AdvanceFrame();
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "Checksum for frame 2 does not match saved (131074 != 1)\n");
    EXPECT_THAT(log, ElementsAre("state-original.log 1", "state-rollback.log 2", "compare 1 2"));
    EXPECT_EQ(runs, 5);
}

TEST(TolvLog, SwitchesAreTrueOrANumberOtherThanZero) {
    for (const auto& [value, on] : {std::pair{"TRUE", true}, {"1", true}, {"0", false}, {"yes", false}}) {
        setenv("tolv_switch", value, 1);
        EXPECT_EQ(Tolv_EnvFlag("tolv_switch"), on) << value;
    }
    unsetenv("tolv_switch");
    EXPECT_FALSE(Tolv_EnvFlag("tolv_switch"));
}

// The switches are read once, so each case needs a process of its own. It prints what the file then holds.
[[noreturn]] void log_to_file(const char* enabled) {
    {
        const TempFolder folder;
        std::filesystem::current_path(folder.path());
        setenv("tolv_log", enabled, 1);
        setenv("tolv_log_file", "1", 1);
        Tolv_Log("frame %d", 7);
        std::fprintf(stderr, "[%s]", folder.read(format("log-%d.log", getpid())).c_str());
    }
    std::_Exit(0);
}

TEST(TolvLog, GoesToAFileOnlyWhenItIsOn) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(log_to_file("true"), testing::ExitedWithCode(0), R"(\[[0-9]+\.[0-9]{3} : frame 7\])");
    EXPECT_EXIT(log_to_file("0"), testing::ExitedWithCode(0), R"(\[\])");
}

}  // namespace
}  // namespace skl::test
