#include "runtime/audio/ogg/sync_group.h"

#include <algorithm>
#include <utility>

#include "runtime/audio/al/al.h"
#include "runtime/base/numeric.h"
#include "runtime/core/reports/console.h"

namespace skl {

using namespace al;

namespace {

constexpr int kFadingTicks = 3;  // longer than the mixer takes for a block

}  // namespace

COggSyncGroup::COggSyncGroup(bool looping, int capacity)
    : looping_(looping), capacity_(capacity), source_(alGenSource()) {
    alSourcei(source_, AL_DISTANCE_MODEL, AL_NONE);
    alSourcei(source_, AL_SOURCE_NON_POSITIONAL, 1);
}

COggSyncGroup::~COggSyncGroup() {
    worker.Stop();
    alDeleteSource(source_);
}

int COggSyncGroup::AddTrack(int sound_id, OggSource source) {
    const std::lock_guard lock(lock_);
    if (std::ssize(infos_) >= capacity_) {
        g_ReleaseConsole.Output("Warning: Audio sync groups cannot contain more than %d tracks.\n",
                                capacity_);
        return -1;
    }
    infos_.push_back({sound_id, std::move(source)});
    return static_cast<int>(infos_.size()) - 1;
}

void COggSyncGroup::RefreshGains(std::optional<float> (*gain_of)(int sound_id)) {
    const std::lock_guard lock(lock_);
    for (TrackInfo& info : infos_) info.gain = gain_of(info.sound_id).value_or(info.gain);
}

void COggSyncGroup::Send(Command command) {
    const std::lock_guard lock(lock_);
    if (command != Command::Start || !infos_.empty()) command_ = command;
}

COggSyncGroup::Status COggSyncGroup::GetStatus() const {
    const std::lock_guard lock(lock_);
    return status_;
}

std::vector<COggSyncGroup::TrackInfo> COggSyncGroup::GetTracks() const {
    const std::lock_guard lock(lock_);
    return infos_;
}

float COggSyncGroup::GetTrackPosition() const {
    const std::lock_guard lock(lock_);
    if (status_.rate <= 0) return -1;
    const auto mixer_lock = ZVOpenAL_Lock();
    const int block_frames =
        StreamBuffers::kBlockBytes / static_cast<int>(sizeof(int16_t)) / status_.channels;
    const int unheard = (buffers_.QueuedCount() - buffers_.ProcessedCount()) * block_frames -
                        alGetSourcei(source_, AL_SAMPLE_OFFSET);
    int64_t position = status_.sync_position - (status_.state == State::Stopped ? 0 : unheard);
    // The mixing has wrapped around already, and what is heard has not.
    if (looping_ && position < 0 && status_.length > 0) position = position % status_.length + status_.length;
    return static_cast<float>(std::max<int64_t>(position, 0)) / static_cast<float>(status_.rate);
}

void COggSyncGroup::SetState(State state) {
    const std::lock_guard lock(lock_);
    status_.state = state;
}

void COggSyncGroup::Tick() {
    const Command command = [&] {
        const std::lock_guard lock(lock_);
        return std::exchange(command_, Command::None);
    }();
    const Status status = GetStatus();
    if (status.failed) return;

    if (fading_ticks_ > 0 && --fading_ticks_ == 0) buffers_.Flush();
    if (command == Command::Stop) {
        fading_ticks_ = kFadingTicks;
        alSourcePause(source_);
        const std::lock_guard lock(lock_);
        status_.sync_position = 0;
        status_.state = State::Stopped;
    } else if (command == Command::Start && status.state != State::Playing) {
        Start();
    } else if (command == Command::Pause) {
        alSourcePause(source_);
        SetState(State::Paused);
    } else if (command == Command::Resume && status.state == State::Paused) {
        ZVOpenAL_PlayWithListenerMask(source_, 1);
        SetState(State::Playing);
    }
    if (GetStatus().state == State::Playing) Service();
}

void COggSyncGroup::Start() {
    fading_ticks_ = 0;
    buffers_.Flush();
    tracks_.clear();
    for (const TrackInfo& info : GetTracks()) {
        Track& track = *tracks_.emplace_back(std::make_unique<Track>());
        track.last_gain = info.gain;
        const bool opened = track.decoder.Open(info.source) == 0;
        const std::lock_guard lock(lock_);
        if (!opened) {
            errors.Report("failed to open stream file!");
            status_.failed = true;
            status_.state = State::Stopped;
            return;
        }
        infos_[tracks_.size() - 1].length = track.decoder.total();
        status_.length = std::max(status_.length, track.decoder.total());
    }
    {
        const std::lock_guard lock(lock_);
        status_.rate = tracks_.front()->decoder.rate();
        status_.channels = tracks_.front()->decoder.channels();
    }
    for (int block = 0; block < StreamBuffers::kCount; ++block) MixBlock();
    ZVOpenAL_PlayWithListenerMask(source_, 1);
    SetState(State::Playing);
}

void COggSyncGroup::Service() {
    const auto is_live = [](const auto& track) { return track->decoder.IsOpen(); };
    for (int processed = buffers_.ProcessedCount(); processed > 0; --processed) {
        buffers_.UnqueueOne();
        if (std::any_of(tracks_.begin(), tracks_.end(), is_live)) MixBlock();
    }
    if (buffers_.QueuedCount() == 0) {
        SetState(State::Stopped);
    } else if (buffers_.RanDry()) {
        ZVOpenAL_PlayWithListenerMask(source_, 1);
        const std::lock_guard lock(lock_);
        ++status_.underruns;
    }
}

// Always a whole block, with silence where tracks have ended.
void COggSyncGroup::MixBlock() {
    std::fill_n(buffers_.FreeBlock().begin(), buffers_.FreeBlock().size(), 0);
    int64_t furthest = 0;
    for (size_t index = 0; index < tracks_.size(); ++index) {
        const float gain = [&] {
            const std::lock_guard lock(lock_);
            return infos_[index].gain;
        }();
        if (tracks_[index]->decoder.IsOpen()) MixTrack(*tracks_[index], gain);
        furthest = std::max(furthest, tracks_[index]->played);
    }
    const std::lock_guard lock(lock_);
    buffers_.Queue(StreamBuffers::kBlockBytes, status_.channels, status_.rate);
    status_.sync_position = std::min(furthest, status_.length);
}

void COggSyncGroup::MixTrack(Track& track, float gain) {
    constexpr int kLoudest = 32767;
    int16_t samples[StreamBuffers::kBlockBytes / sizeof(int16_t)];
    const int bytes = ReadTrack(track, writable_bytes(samples));
    if (bytes == 0) return track.decoder.Close();

    const int count = bytes / static_cast<int>(sizeof(int16_t));
    const float from = std::exchange(track.last_gain, gain);
    const std::span<int16_t> mix = buffers_.FreeBlock();
    for (int i = 0; i < count; ++i) {
        const float ramped = from + (gain - from) * static_cast<float>(i) / static_cast<float>(count);
        mix[i] = static_cast<int16_t>(std::clamp(to_int(ramped * samples[i] + mix[i]), -kLoudest, kLoudest));
    }
    track.played += bytes / track.decoder.FrameSize();
    if (looping_ && track.decoder.total() > 0) track.played %= track.decoder.total();
}

int COggSyncGroup::ReadTrack(Track& track, std::span<uint8_t> out) {
    int bytes = 0;
    for (bool just_looped = false; bytes < std::ssize(out);) {
        const int count = track.decoder.Read(out.subspan(bytes));
        if (count < 0) {
            errors.ReportCall("ov_read", count);
            return 0;
        }
        bytes += count;
        if (count == 0 && (!looping_ || just_looped)) break;  // an empty track has nothing to loop
        just_looped = count == 0;
        if (const int code = just_looped ? track.decoder.Seek(0) : 0) {
            errors.ReportCall("ov_pcm_seek", code);
            break;
        }
    }
    return bytes;
}

}  // namespace skl
