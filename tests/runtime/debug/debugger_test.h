// A game with the debugger's server, and a scripted debugger on a plain socket.
#pragma once

#include <chrono>
#include <thread>

#include "runtime/debug/link/link.h"
#include "runtime/debug/link/protocol.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"
#include "tests/support/event_test.h"
#include "tests/support/plain_socket.h"

namespace skl::test {

using testing::HasSubstr;
using Command = DebugCommand;

inline constexpr uint32_t kNone = ~0u;

// Arguments and bodies as they are on the wire.
template <typename Number>
std::string wire(Number number) {
    return {reinterpret_cast<const char*>(&number), sizeof number};
}
inline std::string text(const std::string& characters) {
    return wire<uint32_t>(characters.size() + 1) + characters + '\0';
}
inline std::string real_value(double number) { return words({0}) + wire(number); }
inline std::string text_value(const std::string& characters) { return words({1}) + text(characters); }

inline std::string request(Command command, const std::string& arguments = "") {
    return words({0xBE11C0DE, 44, static_cast<uint32_t>(16 + arguments.size())}) + wire(command) + arguments;
}

class DebuggerTest : public EventTest {
public:
    DebuggerTest() {
        game.rooms.push_back({.name = "r_first"});
        game.header.room_order = {0};
        on(thing, kEventStep, kStepNormal, [this](CInstance&) {
            ++steps;
            clock.advance(2000);
        });
    }

    // The debugger is connected, and the room holds one thing.
    void start() {
        boot();
        instance = g_World.room->CreateInstance(10, 20, thing);
        connect(Debug_StartServer());
    }

    void connect(int port) {
        peer = PlainSocket::connected(port);
        peer.send(kPlainAnswer);
        EXPECT_EQ(receive(kPlainGreeting.size() + kPlainReply.size()), kPlainGreeting + kPlainReply);
    }

    void until(const std::function<bool()>& condition) {
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        for (; !condition(); std::this_thread::yield()) {
            if (std::chrono::steady_clock::now() > deadline) throw std::runtime_error("the link fell silent");
            if (ticking) TickDebugger();
        }
    }

    std::string receive(size_t count) {
        until([&] { return peer.exchange(), peer.received.size() >= count; });
        const std::string bytes = peer.received.substr(0, count);
        peer.received.erase(0, count);
        return bytes;
    }

    // Gives the reply's body.
    std::string ask(Command command, const std::string& arguments = "") {
        peer.send(request(command, arguments));
        EXPECT_EQ(receive(4), words({0xBE11C0DE}));
        const uint32_t length = ByteReader(as_bytes(receive(4))).u32();
        if (command == Command::DebugInformation) return receive(length - 8);
        EXPECT_EQ(receive(4), wire(command));
        return receive(length - 12);
    }

    // A command without a reply. The question behind it shows that it has been carried out.
    void tell(Command command, const std::string& arguments = "") {
        peer.send(request(command, arguments));
        ask(Command::SelectedInstance);
    }

    const int thing = add_object({.name = "o_thing"});
    CInstance* instance = nullptr;
    int steps = 0;
    PlainSocket peer;
    bool ticking = true;  // false while the engine serves the link by itself
};

}  // namespace skl::test
