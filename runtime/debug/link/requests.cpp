#include "runtime/debug/link/requests.h"

#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/debug/link/answers.h"
#include "runtime/debug/link/link_state.h"
#include "runtime/net/packets.h"
#include "runtime/world/instances/commands.h"
#include "runtime/world/rooms/game_control.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

constexpr size_t kCommandOffset = 12, kReplyLengthOffset = 4;

void write_selected_instance(ByteReader&, ByteWriter& reply) { reply.i32(g_DebuggerLink.selected_instance); }

template <DebugAnswer* Answer>
void each(ByteReader& request, ByteWriter& reply) {
    Debug_AnswerEach(request, reply, Answer);
}

// The commands that may be part of a batch; null for any other.
DebugAnswer* read_command(DebugCommand command) {
    switch (command) {
        case DebugCommand::FrameUpdate: return Debug_WriteFrameUpdate;
        case DebugCommand::InstanceData: return each<Debug_AnswerInstance>;
        case DebugCommand::StructVariables: return each<Debug_AnswerStruct>;
        case DebugCommand::EvaluateWatches: return each<Debug_AnswerWatch>;
        case DebugCommand::Status: return Debug_WriteStatus;
        case DebugCommand::ArrayContents: return each<Debug_AnswerArray>;
        case DebugCommand::StructureContents: return each<Debug_AnswerStructure>;
        case DebugCommand::SelectedInstance: return write_selected_instance;
        case DebugCommand::BufferContents: return each<Debug_AnswerBuffer>;
        case DebugCommand::SetElement: return Debug_SetElement;
        case DebugCommand::Pixels: return each<Debug_AnswerPixels>;
        default: return nullptr;
    }
}

void Debug_ReadCommand(ByteReader& request, ByteWriter& reply) {
    const auto command = request.read<DebugCommand>();
    reply.write(command);
    if (DebugAnswer* answer = read_command(command)) return answer(request, reply);
    g_DebugConsole.Output("Debug_ReadCommand: unknown command %d\n", static_cast<int>(command));
}

DebugAnswer* answer_to(DebugCommand command) {
    switch (command) {
        case DebugCommand::GameData: return Debug_WriteGameData;
        case DebugCommand::Batch: return each<Debug_ReadCommand>;
        case DebugCommand::DebugInformation: return Debug_WriteDebugInformation;
        default: return read_command(command);
    }
}

// No address that a breakpoint can name is bytecode, and no step ever comes to rest: it only lets the game
// run.
void control(DebugCommand command) {
    DebuggerLink& link = g_DebuggerLink;
    switch (command) {
        case DebugCommand::Pause: return Debug_SetRunState(true);
        case DebugCommand::Run: return Debug_SetRunState(false);
        case DebugCommand::Step: link.step_requested = true; return Debug_SetRunState(false);
        case DebugCommand::SetBreakpoints: link.breakpoints_received = true; return;
        case DebugCommand::Restart:
            link.restart_pending = true;
            Command_GameRestart();
            if (g_World.waiting_for_debugger) Debug_SetRunState(false);
            return;
        case DebugCommand::Quit:
            link.quit_requested = true;
            return g_ReleaseConsole.Output("Got Debugger quit command\n");
        default:
            g_ReleaseConsole.Output("ProcessDebugPacket called with unknown command %d\n",
                                    static_cast<int>(command));
    }
}

ByteWriter begin_reply(DebugCommand command) {
    ByteWriter reply;
    reply.u32(kDebuggerMagic);
    reply.u32(0);
    if (command != DebugCommand::DebugInformation) reply.write(command);
    return reply;
}

}  // namespace

Bytes ProcessDebugPacket(ByteView packet) {
    if (packet.size() < kCommandOffset + sizeof(DebugCommand)) return {};
    ByteReader request(packet, kCommandOffset);
    const auto command = request.read<DebugCommand>();
    DebugAnswer* answer = answer_to(command);
    if (!answer) {
        control(command);
        return {};
    }

    ByteWriter reply = begin_reply(command);
    try {
        const QuietErrors looking_must_not_end_the_game;
        answer(request, reply);
    } catch (const ReadError& error) {
        g_DebugConsole.Output("Debugger request %d refused: %s\n", static_cast<int>(command), error.what());
        reply = begin_reply(command);
    }
    reply.patch_u32(kReplyLengthOffset, reply.size());
    return reply.take();
}

}  // namespace skl
