// The packets of the debugger link. A request is the magic, a tag, its whole length, a command and its
// arguments; a reply is the magic, its whole length, the command and a body. See docs/debugging.md.
#pragma once

#include <string_view>

#include "runtime/base/bytes.h"
#include "runtime/net/pending_bytes.h"

namespace skl {

enum class DebugCommand : int32_t {
    FrameUpdate = 1,
    GameData = 2,
    Pause = 3,
    Run = 4,
    Step = 6,
    InstanceData = 7,
    StructVariables = 8,
    SetBreakpoints = 9,
    EvaluateWatches = 10,
    Status = 11,
    ArrayContents = 12,
    StructureContents = 13,
    Restart = 14,
    SelectedInstance = 15,
    BufferContents = 16,
    SetElement = 17,
    Pixels = 18,
    Batch = 19,
    Quit = 20,
    DebugInformation = 21,
};

// In place of a thing that does not exist.
inline constexpr int32_t kDebugMissing = -1;
inline constexpr std::string_view kDebugNoText = "<null>";

// A string is a count, then that many bytes, of which the last is a NUL.
inline void Debug_WriteString(ByteWriter& reply, std::string_view text) {
    reply.u32(text.size() + 1);
    reply.c_string(text);
}

inline std::string_view Debug_ReadString(ByteReader& request) {
    const std::string_view text = as_text(request.bytes(request.u32()));
    return text.substr(0, text.find('\0'));
}

// A list whose count comes before it, and is known only after it.
class CountedList {
public:
    explicit CountedList(ByteWriter& reply) : reply_(reply), position_(reply.size()) { reply.u32(0); }

    // Before each entry.
    void add() { reply_.patch_u32(position_, ++count_); }
    uint32_t count() const { return count_; }

private:
    ByteWriter& reply_;
    size_t position_;
    uint32_t count_ = 0;
};

// A picture of 4096 x 4096 fills the socket's queue by itself. The system takes the few bytes around it at
// once, since the debugger has fetched all that came before it asks.
inline constexpr size_t kMostReplyBytes = kMostPendingBytes + 1024;

// Most requests are a count and that many questions, and are answered by the count and the answers.
template <typename Answer>
void Debug_AnswerEach(ByteReader& request, ByteWriter& reply, Answer answer) {
    const uint32_t count = request.count(sizeof(uint32_t));
    reply.u32(count);
    for (uint32_t entry = 0; entry < count; ++entry) {
        answer(request, reply);
        if (reply.size() > kMostReplyBytes) throw ReadError("the reply would be too long to send");
    }
}

}  // namespace skl
