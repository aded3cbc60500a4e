// Hands the input, from the command on, to the debugger link of a running game that has something of
// everything.
#include "fuzz/fuzz.h"
#include "runtime/debug/link/link.h"
#include "runtime/debug/link/requests.h"
#include "runtime/net/packets.h"
#include "tests/support/plain_socket.h"

using skl::test::call;
using skl::test::words;

void fuzz::prepare() {
    engine().game = skl::test::sample_game();
    engine().boot();
    engine().step(3);
    skl::Debug_StartServer();
    call("ds_list_add", call("ds_list_create"), 1, skl::test::array_of("two"));
    call("ds_map_add", call("ds_map_create"), "key", skl::Struct_Create());
    call("ds_stack_push", call("ds_stack_create"), 1, 2);
    call("ds_queue_enqueue", call("ds_queue_create"), 1, 2);
    call("ds_priority_add", call("ds_priority_create"), "value", "priority");
    call("ds_grid_create", 3, 2);
    call("buffer_create", 3000, 0, 1);
    call("surface_create", 4, 4);

    for (uint32_t command = 1; command <= 21; ++command)
        write_seed(skl::format("command%u", command), words({command, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
    write_seed("batch", words({19, 4, 7, 1, 100001, 11, 0xF, 13, 1, 5, 0, 0, 17, 1, 0, 0, 0, 1, 4, 'a'}));
}

void fuzz::try_input(skl::ByteView input) {
    const auto size = static_cast<uint32_t>(skl::kPacketHeaderSize + input.size());
    const std::string packet =
        words({skl::kDebuggerMagic, skl::kDebuggerTag, size}) + std::string(skl::as_text(input));
    const skl::Bytes reply = skl::ProcessDebugPacket(skl::as_bytes(packet));
    if (!reply.empty() && skl::ByteReader(reply, sizeof skl::kDebuggerMagic).u32() != reply.size())
        std::abort();
    // Now and then a frame, to carry out a restart and to give the profiler something.
    if (input.size() % 16 == 0) engine().step();
}
