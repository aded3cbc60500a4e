#include "runtime/audio/ogg/sync_group.h"

#include <algorithm>
#include <cmath>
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

int COggSyncGroup::AddTrack(TrackInfo track) {
    const std::lock_guard lock(lock_);
    if (std::ssize(infos_) >= capacity_) {
        g_ReleaseConsole.Output("Warning: Audio sync groups cannot contain more than %d tracks.\n",
                                capacity_);
        return -1;
    }
    const int channels = infos_.empty() ? track.channels : infos_.front().channels;
    if (track.channels != channels && track.channels != 0 && channels != 0) {
        g_ReleaseConsole.Output("Error: %s has %d channels, and the first track of its sync group has %d\n",
                                track.source.name.c_str(), track.channels, channels);
        return -1;
    }
    infos_.push_back(std::move(track));
    return static_cast<int>(infos_.size()) - 1;
}

void COggSyncGroup::RefreshGains(std::optional<float> (*gain_of)(int sound_id)) {
    const std::lock_guard lock(lock_);
    for (TrackInfo& info : infos_) info.gain = gain_of(info.sound_id).value_or(info.gain);
}

void COggSyncGroup::Send(Command command) {
    const std::lock_guard lock(lock_);
    if (command != Command::Start || !infos_.empty()) commands_.push_back(command);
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
    // Right after a stop or a start, what is unheard is from before.
    const int64_t heard =
        std::max<int64_t>(mixed_frames_ - (status_.state == State::Stopped ? 0 : unheard), 0);
    return static_cast<float>(PositionAfter(heard)) / static_cast<float>(status_.rate);
}

int64_t COggSyncGroup::PositionAfter(int64_t frames) const {
    return looping_ && status_.length > 0 ? frames % status_.length : std::min(frames, status_.length);
}

COggSyncGroup::Outcome COggSyncGroup::OutcomeOf(const std::vector<Command>& commands, State state) {
    Outcome outcome{state};
    for (const Command command : commands) {
        if (command == Command::Stop) {
            outcome = {State::Stopped, true};
        } else if (command == Command::Pause) {
            outcome.state = State::Paused;
        } else if (command == Command::Resume ? outcome.state == State::Paused
                                              : outcome.state != State::Playing) {
            outcome.state = State::Playing;
            outcome.starts = outcome.starts || command == Command::Start;
        }
    }
    return outcome;
}

COggSyncGroup::State COggSyncGroup::GetState() const {
    const std::lock_guard lock(lock_);
    return OutcomeOf(commands_, status_.state).state;
}

void COggSyncGroup::Tick() {
    if (GetStatus().failed) return;
    if (fading_ticks_ > 0 && --fading_ticks_ == 0) buffers_.Flush();

    State before;
    const Outcome outcome = [&] {
        const std::lock_guard lock(lock_);
        before = status_.state;
        const Outcome all = OutcomeOf(std::exchange(commands_, {}), before);
        status_.state = all.state;
        if (all.stops || all.starts) status_.sync_position = mixed_frames_ = 0;
        return all;
    }();
    if (outcome.starts) {
        Start(outcome.state);
    } else {
        if (outcome.stops) fading_ticks_ = kFadingTicks;
        if (outcome.stops || outcome.state == State::Paused) alSourcePause(source_);
        if (outcome.state == State::Playing && (outcome.stops || before != State::Playing)) Resume();
    }
    if (GetStatus().state == State::Playing) Service();
}

void COggSyncGroup::Resume() {
    // What was stopped before the pause has nothing left to play.
    if (std::exchange(fading_ticks_, 0) > 0) buffers_.Flush();
    ZVOpenAL_PlayWithListenerMask(source_, 1);
}

// Playing, or paused before anything is heard.
void COggSyncGroup::Start(State state) {
    fading_ticks_ = 0;
    buffers_.Flush();
    tracks_.clear();
    const std::vector<TrackInfo> infos = GetTracks();
    for (const TrackInfo& info : infos) {
        OggDecoder& decoder = tracks_.emplace_back(std::make_unique<Track>())->decoder;
        tracks_.back()->last_gain = info.gain;
        const OggDecoder& first = tracks_.front()->decoder;
        if (decoder.Open(info.source) == 0 && decoder.channels() == first.channels()) continue;
        errors.Report("failed to open stream file!");
        const std::lock_guard lock(lock_);
        status_.failed = true;
        status_.state = State::Stopped;
        return;
    }
    {
        const std::lock_guard lock(lock_);
        status_.rate = tracks_.front()->decoder.rate();
        status_.channels = tracks_.front()->decoder.channels();
        status_.length = 0;
        for (size_t index = 0; index < tracks_.size(); ++index) {
            const OggDecoder& decoder = tracks_[index]->decoder;
            infos_[index].length = decoder.total();
            const double seconds = static_cast<double>(decoder.total()) / decoder.rate();
            status_.length = std::max(status_.length, to_int<int64_t>(std::round(seconds * status_.rate)));
        }
    }
    for (int block = 0; block < StreamBuffers::kCount; ++block) MixBlock();
    state == State::Playing ? ZVOpenAL_PlayWithListenerMask(source_, 1) : alSourcePause(source_);
}

void COggSyncGroup::Service() {
    const auto is_live = [](const auto& track) { return track->decoder.IsOpen(); };
    for (int processed = buffers_.ProcessedCount(); processed > 0; --processed) {
        buffers_.UnqueueOne();
        if (std::any_of(tracks_.begin(), tracks_.end(), is_live)) MixBlock();
    }
    const bool ended = buffers_.QueuedCount() == 0, ran_dry = buffers_.RanDry();
    if (ran_dry) ZVOpenAL_PlayWithListenerMask(source_, 1);
    const std::lock_guard lock(lock_);
    if (ended) status_.state = State::Stopped;
    if (ran_dry) ++status_.underruns;
}

// Always a whole block, with silence where tracks have ended.
void COggSyncGroup::MixBlock() {
    std::fill_n(buffers_.FreeBlock().begin(), buffers_.FreeBlock().size(), 0);
    for (size_t index = 0; index < tracks_.size(); ++index) {
        const float gain = [&] {
            const std::lock_guard lock(lock_);
            return infos_[index].gain;
        }();
        if (tracks_[index]->decoder.IsOpen()) MixTrack(*tracks_[index], gain);
    }
    const std::lock_guard lock(lock_);
    buffers_.Queue(StreamBuffers::kBlockBytes, status_.channels, status_.rate);
    mixed_frames_ += std::ssize(buffers_.FreeBlock()) / status_.channels;
    status_.sync_position = PositionAfter(mixed_frames_);
}

void COggSyncGroup::MixTrack(Track& track, float gain) {
    constexpr int kLoudest = 32767;
    int16_t samples[StreamBuffers::kBlockBytes / sizeof(int16_t)];
    const int count = ReadTrack(track, samples) * track.decoder.channels();
    if (count == 0) return track.decoder.Close();

    const float from = std::exchange(track.last_gain, gain);
    const std::span<int16_t> mix = buffers_.FreeBlock();
    for (int i = 0; i < count; ++i) {
        const float ramped = from + (gain - from) * static_cast<float>(i) / static_cast<float>(count);
        mix[i] = static_cast<int16_t>(std::clamp(to_int(ramped * samples[i] + mix[i]), -kLoudest, kLoudest));
    }
}

// The number of frames, at the group's rate. There are fewer than fit when the track ends.
int COggSyncGroup::ReadTrack(Track& track, std::span<int16_t> out) {
    if (track.decoder.rate() != GetStatus().rate) return ReadResampled(track, out);
    return Ogg_ReadBlock(track.decoder, {looping_}, track.in_loop, out, errors).frames;
}

int COggSyncGroup::ReadResampled(Track& track, std::span<int16_t> out) {
    constexpr double kMostSteps = 32;  // no real files are further apart
    const int channels = track.decoder.channels(), count = static_cast<int>(out.size()) / channels;
    const double step = std::min(static_cast<double>(track.decoder.rate()) / GetStatus().rate, kMostSteps);

    // Up to the neighbour of the last frame.
    const size_t held = track.ahead.size();
    const size_t wanted = (static_cast<size_t>(track.place + (count - 1) * step) + 2) * channels;
    if (wanted > held) {
        track.ahead.resize(wanted);
        const std::span<int16_t> fresh = std::span(track.ahead).subspan(held);
        track.ahead.resize(
            held + Ogg_ReadBlock(track.decoder, {looping_}, track.in_loop, fresh, errors).frames * channels);
    }

    const int available = static_cast<int>(track.ahead.size()) / channels;
    int made = 0;
    for (; made < count; ++made) {
        const double place = track.place + made * step;
        const int frame = static_cast<int>(place);
        if (frame >= available) break;
        const int next = std::min(frame + 1, available - 1);
        for (int channel = 0; channel < channels; ++channel) {
            const double from = track.ahead[frame * channels + channel];
            const double to = track.ahead[next * channels + channel];
            out[made * channels + channel] = static_cast<int16_t>(from + (to - from) * (place - frame));
        }
    }
    track.place += made * step;
    const int passed = std::min(static_cast<int>(track.place), available);
    track.ahead.erase(track.ahead.begin(), track.ahead.begin() + passed * channels);
    track.place -= passed;
    return made;
}

}  // namespace skl
