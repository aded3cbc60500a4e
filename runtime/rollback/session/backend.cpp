#include "runtime/rollback/session/backend.h"

#include <algorithm>

namespace skl {
namespace {

constexpr size_t kLongestChat = 128;

}  // namespace

void GameInput::merge(ByteView more) {
    for (size_t i = 0; i < std::min(more.size(), bits.size()); ++i) bits[i] |= more[i];
}

std::span<uint8_t> GameInput::copy_to(std::span<uint8_t> out, size_t size) const {
    size = std::min({size, out.size(), bits.size()});
    std::copy_n(bits.begin(), size, out.begin());
    return out.subspan(size);
}

SessionResult LocalBackend::Poll() {
    const bool waiting = (rules_.manual_start || rules_.use_prefs) && !start_requested_;
    if (running_ || waiting) return Ok;
    listener_.OnEvent({RollbackEvent::kRunning});
    running_ = true;
    return Ok;
}

SessionResult LocalBackend::RegisterPlayer(const RollbackPlayer& player, int& handle) {
    if (player.number < 1 || player.number > std::ssize(current_)) return NoSuchPlayer;
    handle = player.number - 1;
    return Ok;
}

SessionResult LocalBackend::SubmitLocalInput(int handle, ByteView bits) {
    if (!running_) return NotRunning;
    if (handle < 0 || handle >= std::ssize(current_)) return NoSuchPlayer;
    current_[handle].merge(bits);
    return Ok;
}

SessionResult LocalBackend::RequestStart() {
    if (rules_.use_prefs && !prefs_set_) return NotAllowed;
    start_requested_ = true;
    return Ok;
}

SessionResult LocalBackend::SendChat(std::string_view text, int recipient) {
    listener_.OnEvent({.code = RollbackEvent::kChat,
                       .recipient = recipient,
                       .data = as_bytes(text.substr(0, kLongestChat))});
    return Ok;
}

SessionResult LocalBackend::AnnouncePrefs(ByteView data, int player) {
    if (!rules_.use_prefs || running_) return NotAllowed;
    if (data.size() > kMostMessageBytes) return TooLong;
    listener_.OnEvent({.code = RollbackEvent::kPreferences, .player = player, .data = data});
    prefs_set_ = true;
    return Ok;
}

SessionResult SinglePlayerBackend::ReadFrameInputs(std::span<uint8_t> out, int& disconnect_flags) {
    current_[0].copy_to(out, out.size());
    disconnect_flags = 0;
    return Ok;
}

SessionResult SinglePlayerBackend::EndFrame() {
    ++frame_;
    current_[0] = {};
    return Ok;
}

}  // namespace skl
