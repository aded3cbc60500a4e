#include "runtime/audio/ogg/channel.h"

#include <algorithm>
#include <utility>

#include "runtime/audio/al/al.h"
#include "runtime/base/numeric.h"

namespace skl {

using namespace al;

void SOggChannel::Play(OggSource sound, float start_seconds, const SoundLoop& loop, int listener_mask) {
    const std::lock_guard lock(lock_);
    request_ = {std::move(sound), false, start_seconds};
    requested_position_ = start_seconds;
    playing_ = true;
    paused_ = false;
    loop_ = loop;
    listener_mask_ = listener_mask;
}

void SOggChannel::Stop() {
    const std::lock_guard lock(lock_);
    request_ = {std::nullopt, true, std::nullopt};
}

void SOggChannel::Seek(float seconds) {
    const std::lock_guard lock(lock_);
    request_.seek = requested_position_ = seconds;
}

void SOggChannel::SetPaused(bool paused) {
    const std::lock_guard lock(lock_);
    paused_ = paused;
    const auto mixer_lock = ZVOpenAL_Lock();
    // In any other state the worker is about to start the source, and will look at the flag.
    if (alGetSourcei(source_, AL_SOURCE_STATE) == (paused ? AL_PLAYING : AL_PAUSED)) StartSource();
}

void SOggChannel::SetLoop(const SoundLoop& loop) {
    const std::lock_guard lock(lock_);
    loop_ = loop;
}

void SOggChannel::SetListenerMask(int mask) {
    const std::lock_guard lock(lock_);
    listener_mask_ = mask;
}

bool SOggChannel::IsPlaying() const {
    const std::lock_guard lock(lock_);
    return playing_;
}

bool SOggChannel::IsPaused() const {
    const std::lock_guard lock(lock_);
    return playing_ && paused_;
}

float SOggChannel::GetPosition() const {
    const std::lock_guard lock(lock_);
    if (!playing_) return 0;
    if (requested_position_) return *requested_position_;

    const auto mixer_lock = ZVOpenAL_Lock();
    int64_t position = decoded_position_;  // when all that was decoded has been heard
    if (const size_t block = buffers_.ProcessedCount(); block < position_map_.size()) {
        const int frame = alGetSourcei(source_, AL_SAMPLE_OFFSET);
        for (const Mark& mark : position_map_[block])
            if (mark.frame <= frame) position = mark.position + frame - mark.frame;
    }
    return static_cast<float>(static_cast<double>(position) / rate_);
}

void SOggChannel::Tick() {
    Request request = [&] {
        const std::lock_guard lock(lock_);
        return std::exchange(request_, {});
    }();
    if (request.stop) Finish();
    if (request.play) Open(std::move(*request.play));
    if (request.seek && decoder_.IsOpen()) StartAt(*request.seek);
    if (decoder_.IsOpen()) Service();
}

void SOggChannel::Open(OggSource sound) {
    Close();
    buffers_.SetName(sound.name);
    if (const int code = decoder_.Open(std::move(sound))) {
        errors_.Report(decoder_.DescribeFailure(code));
        Finish();
    }
}

void SOggChannel::StartAt(float seconds) {
    {
        const std::lock_guard lock(lock_);
        buffers_.Flush();
        position_map_.clear();
        rate_ = decoder_.rate();
    }
    const int64_t frame = int64_t{to_int(seconds * 1000)} * decoder_.rate() / 1000;
    const int code = frame == decoder_.Tell() ? 0 : decoder_.Seek(frame);
    if (code != 0) errors_.ReportCall("ov_pcm_seek", code);
    exhausted_ = false;
    for (int block = 0; block < StreamBuffers::kCount; ++block) Refill();
    if (buffers_.QueuedCount() == 0) return;

    const std::lock_guard lock(lock_);
    StartSource();
    if (!request_.seek) requested_position_.reset();
}

void SOggChannel::Service() {
    for (int processed = buffers_.ProcessedCount(); processed > 0; --processed) {
        {
            const std::lock_guard lock(lock_);
            buffers_.UnqueueOne();
            position_map_.pop_front();
        }
        Refill();
    }
    {
        const std::lock_guard lock(lock_);
        if (buffers_.RanDry()) StartSource();
        // A seek that came too late for this tick still brings the stream back.
        if (buffers_.QueuedCount() > 0 || (request_.seek && !request_.play)) return;
    }
    Finish();
}

// The source is touched only while a stream is open: afterwards it may belong to another sound.
void SOggChannel::Close() {
    if (!decoder_.IsOpen()) return;
    decoder_.Close();
    const std::lock_guard lock(lock_);
    buffers_.Flush();
    position_map_.clear();
}

void SOggChannel::Finish() {
    Close();
    const std::lock_guard lock(lock_);
    playing_ = request_.play.has_value();
}

void SOggChannel::Refill() {
    if (exhausted_) return;
    const SoundLoop loop = [&] {
        const std::lock_guard lock(lock_);
        return loop_;
    }();
    Block block = Decode(loop);
    exhausted_ = block.bytes == 0;
    if (exhausted_) return;

    const std::lock_guard lock(lock_);
    buffers_.Queue(block.bytes, decoder_.channels(), decoder_.rate());
    position_map_.push_back(std::move(block.marks));
    decoded_position_ = decoder_.Tell();
}

SOggChannel::Block SOggChannel::Decode(const SoundLoop& loop) {
    const auto frame_at = [&](double seconds) {
        return std::min(to_int<int64_t>(seconds * decoder_.rate()), decoder_.total());
    };
    const int64_t loop_end = frame_at(loop.end) > 0 ? frame_at(loop.end) : decoder_.total();
    const int64_t loop_start = std::max<int64_t>(std::min(frame_at(loop.start), loop_end - 1), 0);
    const int frame_size = decoder_.FrameSize();
    const std::span<uint8_t> out = writable_bytes(buffers_.FreeBlock());

    Block block{{{0, decoder_.Tell()}}};
    for (bool just_looped = false; block.bytes < StreamBuffers::kBlockBytes;) {
        const int64_t position = decoder_.Tell();
        const bool looping = loop.enabled && position < loop_end;
        int64_t frames = (StreamBuffers::kBlockBytes - block.bytes) / frame_size;
        if (looping) frames = std::min(frames, loop_end - position);
        const int count = decoder_.Read(out.subspan(block.bytes, frames * frame_size));
        if (count < 0) {
            errors_.ReportCall("ov_read", count);
            return {};
        }
        block.bytes += count;
        // A file that is shorter than it claims may have nothing at all inside its loop.
        if (count == 0 && (!looping || just_looped)) break;
        just_looped = looping && (count == 0 || decoder_.Tell() >= loop_end);
        if (!just_looped) continue;
        if (const int code = decoder_.Seek(loop_start)) {
            errors_.ReportCall("ov_pcm_seek", code);
            break;
        }
        block.marks.push_back({block.bytes / frame_size, decoder_.Tell()});
    }
    return block;
}

void SOggChannel::StartSource() {
    if (paused_)
        alSourcePause(source_);
    else
        ZVOpenAL_PlayWithListenerMask(source_, listener_mask_);
}

}  // namespace skl
