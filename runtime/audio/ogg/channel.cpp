#include "runtime/audio/ogg/channel.h"

#include <algorithm>
#include <cmath>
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
    // A seek that replaces one still waiting starts from the same queue.
    const bool under_way = playing_ && (!requested_position_ || request_.asked_at);
    request_.asked_at = under_way ? std::optional(HeardFrames()) : std::nullopt;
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
    if (const size_t block = buffers_.ProcessedCount(); block < position_map_.size())
        position = position_map_[block].position_at(alGetSourcei(source_, AL_SAMPLE_OFFSET));
    return static_cast<float>(static_cast<double>(position) / rate_);
}

int64_t SOggChannel::HeardFrames() const {
    const auto mixer_lock = ZVOpenAL_Lock();
    int processed = buffers_.ProcessedCount();
    int64_t frames = unqueued_frames_;
    for (const OggBlock& block : position_map_) {
        if (processed-- == 0) return frames + alGetSourcei(source_, AL_SAMPLE_OFFSET);
        frames += block.frames;
    }
    return frames;
}

void SOggChannel::Tick() {
    Request request = [&] {
        const std::lock_guard lock(lock_);
        // A seek rewrites what a pause still fades out with.
        const bool too_early = request_.asked_at && !request_.stop && ZVOpenAL_IsFading(source_);
        return too_early ? Request() : std::exchange(request_, {});
    }();
    if (request.stop) Finish();
    if (request.play) Open(std::move(*request.play));
    if (request.seek && decoder_.IsOpen() && !(request.asked_at && Splice(*request.seek, *request.asked_at)))
        StartAt(*request.seek);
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
        unqueued_frames_ = 0;
        rate_ = decoder_.rate();
    }
    SeekDecoder(seconds);
    Refill();
    if (buffers_.QueuedCount() == 0) return;

    const std::lock_guard lock(lock_);
    StartSource();
    if (!request_.seek) requested_position_.reset();
}

// Rewrites the queued samples while they play, as if the seek had been made the moment it was asked for.
// Music that loops by seeking then keeps its beat. False when the stream ends too soon after the new place.
bool SOggChannel::Splice(float seconds, int64_t asked_at) {
    const int channels = decoder_.channels();
    int64_t ahead = unqueued_frames_ - asked_at;
    for (const OggBlock& block : position_map_) ahead += block.frames;
    if (ahead <= 0) return false;
    SeekDecoder(seconds);
    if (exhausted_) return false;
    std::vector<int16_t> samples(ahead * channels);
    const OggBlock fresh = Decode(samples);
    if (fresh.frames < ahead) return false;

    const std::lock_guard lock(lock_);
    const auto mixer_lock = ZVOpenAL_Lock();
    // Frames count from the moment of the request.
    const int now = static_cast<int>(HeardFrames() - asked_at);
    int start = static_cast<int>(unqueued_frames_ - asked_at);
    for (int index = 0; OggBlock & block : position_map_) {
        const std::span<int16_t> queued = buffers_.QueuedBlock(index++);
        const int from = std::max(start, now), end = start + block.frames;
        for (int sample = from * channels; sample < end * channels; ++sample) {
            const int weight = std::min(sample / channels - now + 1, kFadeFrames);
            int16_t& old = queued[sample - start * channels];
            old = static_cast<int16_t>(old + (samples[sample] - old) * weight / kFadeFrames);
        }
        if (from < end) block.marks = fresh.marks_of(from, end - from, from - start);
        start = end;
    }
    decoded_position_ = decoder_.Tell();
    if (!request_.seek) requested_position_.reset();
    return true;
}

void SOggChannel::SeekDecoder(float seconds) {
    const auto frame = to_int<int64_t>(std::round(static_cast<double>(seconds) * decoder_.rate()));
    const int code = frame == decoder_.Tell() ? 0 : decoder_.Seek(frame);
    if (code != 0) errors_.ReportCall("ov_pcm_seek", code);
    exhausted_ = code != 0 || frame >= decoder_.total();  // even if it loops
    in_loop_ = false;
}

void SOggChannel::Service() {
    for (int processed = buffers_.ProcessedCount(); processed > 0; --processed) {
        const std::lock_guard lock(lock_);
        buffers_.UnqueueOne();
        unqueued_frames_ += position_map_.front().frames;
        position_map_.pop_front();
    }
    Refill();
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
    while (!exhausted_ && std::ssize(position_map_) < StreamBuffers::kCount) {
        OggBlock block = Decode(buffers_.FreeBlock());
        exhausted_ = block.frames == 0;
        if (exhausted_) return;

        const std::lock_guard lock(lock_);
        buffers_.Queue(block.frames * decoder_.FrameSize(), decoder_.channels(), decoder_.rate());
        position_map_.push_back(std::move(block));
        decoded_position_ = decoder_.Tell();
    }
}

OggBlock SOggChannel::Decode(std::span<int16_t> samples) {
    const SoundLoop loop = [&] {
        const std::lock_guard lock(lock_);
        return loop_;
    }();
    return Ogg_ReadBlock(decoder_, loop, in_loop_, samples, errors_);
}

void SOggChannel::StartSource() {
    if (paused_)
        alSourcePause(source_);
    else
        ZVOpenAL_PlayWithListenerMask(source_, listener_mask_);
}

}  // namespace skl
