#include <future>

#include "runtime/core/values/variables.h"
#include "runtime/debug/code_index.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/loop/frame.h"
#include "runtime/storage/ds/registry.h"
#include "runtime/world/instances/commands.h"
#include "runtime/world/rooms/game_control.h"
#include "tests/runtime/debug/debugger_test.h"

namespace skl::test {
namespace {

using testing::EndsWith;
using testing::StartsWith;
using Link = DebuggerTest;

struct FrameUpdate {
    explicit FrameUpdate(const std::string& body) {
        ByteReader in(as_bytes(body));
        paused = in.bool32();
        echo = in.u32();
        for (uint32_t left = in.u32(); left > 0; --left) samples.push_back(in.f32());
        in.i32();
        in.u32();
        in.u64();
        for (int left = in.u16(); left > 0; --left) {
            const int kind = in.u16();
            messages.push_back(std::to_string(kind) + " " + std::string(Debug_ReadString(in)));
        }
        console = Debug_ReadString(in);
        profile = as_text(in.bytes(in.remaining()));
    }

    bool paused;
    uint32_t echo;
    std::vector<float> samples;
    std::vector<std::string> messages;
    std::string console, profile;
};

TEST_F(Link, ItPingsUntilADebuggerConnectsAndGoesWhenThatQuits) {
    boot();
    PlainSocket listener = PlainSocket::datagram();
    const int port = Debug_StartServer({.ping_address = "127.0.0.1", .ping_port = listener.port()});
    until([&] { return listener.next_datagram() == framed("DHT:Ujwc"); });
    for (const auto& [wait, pings] : {std::pair{500000, false}, {1, true}}) {
        take_console();
        clock.advance(wait);
        TickDebugger();
        EXPECT_EQ(take_console().starts_with("PingIP 127.0.0.1"), pings);
    }

    connect(port);
    EXPECT_THAT(take_console(), EndsWith("DebuggerDestroyIPSocket 0\nDebugger connected\n"));
    clock.advance(1000000);
    tell(Command::Pause);
    tell(Command::Quit);
    EXPECT_EQ(take_console(), "Got Debugger quit command\n");
    peer = PlainSocket();
    until([] { return !Debug_IsConnected(); });
    EXPECT_THAT(take_console(), EndsWith("Debugger disconnected\nKilling debug server\n"));
    EXPECT_FALSE(g_World.waiting_for_debugger);
    EXPECT_TRUE(g_Frame.pacing_enabled);
}

TEST_F(Link, TheTablesNameTheGamesParts) {
    game.rooms[0].instances = {{.object = thing, .id = 100007, .creation_code = logging_function("placed")}};
    game.time_lines = {{.name = "l_plan", .moments = {{4, "placed"}}}};
    start();
    const auto code = [](const char* name) { return wire(Debug_CodeIndex(Code_Find(name))); };
    const std::string address(8, '\0'), event = "skl_Object_0_3_0";
    const int slot = Code_Variable_MemberSlot("lives_left");

    const std::string tables = ask(Command::GameData);
    EXPECT_THAT(tables, StartsWith("_REV" + words({17, 0}) + "EDOC" + wire<uint32_t>(Code_All().size())));
    EXPECT_THAT(tables, HasSubstr(code("placed") + text("placed")));
    EXPECT_THAT(tables, HasSubstr(text("o_thing") + words({0, 0, 0, 1, 0}) + code(event.c_str()) + address +
                                  text(event)));
    EXPECT_THAT(tables, HasSubstr(wire(slot) + text("lives_left")));
    EXPECT_THAT(tables, EndsWith("DOCC" + words({1}) + text("r_first") + words({kNone, 1}) + code("placed") +
                                 address + text("<null>") + words({100007}) + "NLMT" + words({1}) +
                                 text("l_plan") + words({1, 4}) + code("placed") + address));

    EXPECT_EQ(ask(Command::DebugInformation), words({0}));
    game_folder.write("data.zvdebug", "lines");
    EXPECT_EQ(ask(Command::DebugInformation), "lines");
}

TEST_F(Link, APausedGameStandsStillAndShowsMoreOfItself) {
    start();
    GlobalObject().SetMember("gold", 5);
    GlobalObject().SetMember("spend", method([](const Args&) { return RValue(); }));
    call("ds_stack_create");
    const std::string globals = words({1}) + wire(Code_Variable_LookupSlot("gold") - 100000) + real_value(5);
    const std::string counts = words({0, 1}) + wire(DS_GetUsage(DsKind::Map).capacity) + words({0, 0, 0});
    const std::string instances = words({1}) + wire(instance->i_id) + wire(thing);
    EXPECT_EQ(ask(Command::Status, words({0})), words({0, 0}) + counts + words({0}));
    EXPECT_EQ(ask(Command::Status, words({9})), words({0}) + globals + counts + instances);

    tell(Command::Pause);
    ask(Command::FrameUpdate, words({0, 2}));
    step(3);
    EXPECT_EQ(steps, 0);
    const FrameUpdate update(ask(Command::FrameUpdate, words({0, 2})));
    EXPECT_TRUE(update.paused && update.samples.empty());
    const std::string status = ask(Command::Status, words({0xB}));
    const std::string start = words({kNone, kNone}) + globals + text("") + counts + instances + words({38});
    EXPECT_THAT(status.substr(16), StartsWith(start));
    EXPECT_EQ(status.substr(16 + start.size() + 36 * 4), words({255, 0, 0, 0}) + text(""));

    for (const Command release : {Command::Run, Command::Step}) {
        tell(Command::Pause);
        tell(release, words({0}));
        step();
        EXPECT_EQ(std::exchange(steps, 0), 1);
    }
}

TEST_F(Link, AClickPicksAnInstanceWhilePaused) {
    start();
    const RValue sprite =
        call("sprite_create_from_surface", call("surface_create", 8, 8), 0, 0, 8, 8, 0, 0, 0, 0);
    call("sprite_collision_mask", sprite, false, 1, 0, 0, 0, 0, 1, 0);
    instance->SetSpriteIndex(RValue_ToInt32(sprite));
    const ScreenPoint middle{14, 24};
    tell(Command::Pause);
    for (const auto& [point, id] : {std::pair{middle, instance->i_id}, {{300, 300}, -1}}) {
        IO_OnMouseMove(point);
        IO_OnMouseButtonDown(kLeftButton, point);
        step();
        IO_OnMouseButtonUp(kLeftButton, point);
        step();
        EXPECT_EQ(ask(Command::SelectedInstance), wire(id));
    }
}

TEST_F(Link, TheFrameUpdateBringsSamplesMessagesAndText) {
    start();
    step(200);
    call("surface_create", 2, 3);
    Command_GameRestart();
    for (int message = 0; message < 5000; ++message) call("show_debug_message", std::string(600, 'x'));

    const FrameUpdate full(ask(Command::FrameUpdate, words({77, 0})));
    EXPECT_EQ(full.echo, 77u);
    ASSERT_EQ(full.samples.size(), 128u);
    EXPECT_EQ(full.samples.back(), 500);
    ASSERT_EQ(full.messages.size(), 4096u);
    EXPECT_THAT(full.messages[0], StartsWith("4 Create 2x3 surface"));
    EXPECT_EQ(full.messages[1], "2 Game restarted");
    EXPECT_EQ(full.messages[2], "1 " + std::string(511, 'x'));
    EXPECT_THAT(full.console, HasSubstr("Debugger connected\n"));
    EXPECT_THAT(full.console, EndsWith(std::string(600, 'x') + "\n"));
    EXPECT_TRUE(g_Frame.pacing_enabled);

    for (const std::string& text : {std::string(32765, 'a'), std::string("bb"), std::string("c")})
        Debug_AppendConsoleText(text);
    EXPECT_THAT(FrameUpdate(ask(Command::FrameUpdate, words({0, 0}))).console, EndsWith("ac"));
    const FrameUpdate empty(ask(Command::FrameUpdate, words({0, 2})));
    EXPECT_TRUE(empty.messages.empty() && empty.console.empty());
    EXPECT_FALSE(g_Frame.pacing_enabled);
}

TEST_F(Link, TheProfileCoversTheFramesSinceTheLastOne) {
    start();
    const auto profile = [&] { return FrameUpdate(ask(Command::FrameUpdate, words({0, 3}))).profile; };
    EXPECT_EQ(profile(), words({0}));
    step(3);
    const std::string block = profile();
    EXPECT_THAT(block, StartsWith(words({3}) + wire(6.0f) + wire(6.0f)));
    EXPECT_THAT(block, HasSubstr(wire(100000 + Debug_CodeIndex(Code_Find("skl_Object_0_3_0"))) +
                                 words({3, 6000, kNone})));

    tell(Command::Pause);
    step(3);
    EXPECT_EQ(profile(), words({0}));
}

TEST_F(Link, ARestartResumesAndHoldsBackTheGamesEnd) {
    start();
    tell(Command::Pause);
    tell(Command::Restart);
    Command_GameEnd();
    EXPECT_TRUE(step());
    EXPECT_TRUE(World_ActiveInstances().empty());
    Command_GameEnd();
    EXPECT_FALSE(step());
}

TEST_F(Link, UnknownAndDamagedRequestsLeaveItWorking) {
    start();
    take_console();
    tell(Command{5});
    EXPECT_EQ(take_console(), "ProcessDebugPacket called with unknown command 5\n");
    EXPECT_EQ(ask(Command::Batch, words({3, 15, 19, 7, 1, kNone})),
              words({3, 15, kNone, 19, 7, 1, kNone, 0}));
    EXPECT_EQ(take_console(), "Debug_ReadCommand: unknown command 19\n");

    peer.send(words({0xBE11C0DE, 44, 12}));
    tell(Command::SetBreakpoints, words({1, 16, 0, 1, 0}));
    EXPECT_EQ(ask(Command::InstanceData, words({kNone, 1})), "");
    EXPECT_EQ(ask(Command::EvaluateWatches, words({1, 1, 0, kNone})), "");
    const std::string program =
        words({4, 0, 1}) + text("x") + words({1, 0, kNone, 0, 1}) + text("s") + words({1, 0});
    EXPECT_EQ(
        ask(Command::EvaluateWatches, words({2, 8}) + text("a") + program + words({9}) + text("b") + program),
        words({2, 8}) + text_value("Unable to evaluate") + words({9}) + text_value("Unable to evaluate"));
}

TEST_F(Link, ItIsServedWhileADialogIsOpen) {
    struct : Dialogs {
        DialogAnswer ask(const DialogRequest&) override { return meanwhile(), "typed"; }
        std::function<void()> meanwhile;
    } slow;
    start();
    ticking = false;
    std::vector<std::string> messages;
    slow.meanwhile = [&] { messages = FrameUpdate(ask(Command::FrameUpdate, words({0, 2}))).messages; };
    Dialogs_Set(&slow);
    call("show_message", "hello");
    EXPECT_THAT(messages, testing::ElementsAre("1 Show modal dialog"));
    EXPECT_EQ(call("get_string", "name", ""), RValue("typed"));
    Dialogs_Set(&dialogs);
}

TEST_F(Link, AnErrorIsHeldForTheDebuggerInPlaceOfTheDialog) {
    on(thing, kEventStep, kStepEnd, [](CInstance&) { Error_Raise("out of gold"); });
    start();
    ticking = false;
    auto status = std::async(std::launch::async, [&] {
        const std::string body = ask(Command::Status, words({0}));
        peer.send(request(Command::Run));
        return body;
    });
    EXPECT_THROW(step(), GameCrashed);
    EXPECT_THAT(status.get(), testing::AllOf(StartsWith(words({1})), HasSubstr("out of gold")));
    EXPECT_TRUE(dialogs.shown.empty());
}

TEST_F(Link, AStartUpThatWaitsNeedsBreakpointsAndThenBeginsPaused) {
    setup.launch.wait_for_debugger = true;
    peer = PlainSocket::connected(Debug_StartServer());
    peer.send(kPlainAnswer + request(Command::SetBreakpoints, words({0})));
    boot();
    EXPECT_TRUE(Debug_IsConnected() && g_World.waiting_for_debugger);
    EXPECT_THAT(take_console(), EndsWith("...Waiting for debugger to connect...\n"));
}

}  // namespace
}  // namespace skl::test
