#include "runtime/audio/debug_view.h"

#include "runtime/audio/al/context.h"
#include "runtime/audio/state.h"
#include "runtime/base/numeric.h"
#include "runtime/base/text.h"

namespace skl {
namespace {

using namespace al;

constexpr int kLeft = 10;
constexpr int kTop = 100;
constexpr int kBarWidth = 100;  // a queued buffer
constexpr int kBarSpacing = 105;
constexpr int kBarLabelIndent = 40;

constexpr uint32_t kWhite = 0xFFFFFFFF;
constexpr uint32_t kBlack = 0xFF000000;
constexpr uint32_t kRed = 0xFF0000FF;
constexpr uint32_t kGreen = 0xFF00FF00;
constexpr uint32_t kBlue = 0xFFFF0000;
constexpr uint32_t kYellow = 0xFF00FFFF;
constexpr uint32_t kMagenta = 0xFFFF00FF;
constexpr uint32_t kFaintOutline = 0x0FF00000;

bool has_active_voice(const ALsource& source) {
    return std::any_of(g_Audio.voices.begin(), g_Audio.voices.end(),
                       [&](const CNoise& voice) { return voice.active && voice.source == source.id; });
}

void draw_source(AudioDebugCanvas& canvas, const ALsource& source, int y) {
    const uint32_t colour = source.state == AL_PLAYING ? kWhite : source.state == AL_PAUSED ? kYellow : kRed;
    const ALbuffer* buffer = has_active_voice(source) ? source.at.buffer : nullptr;
    int x = kLeft;
    const auto column = [&](const std::string& text, int letters, int times = 1) {
        canvas.text(x, y, text, colour, kFaintOutline);
        x += times * canvas.text_width(std::string(letters, 'M'));
    };
    column(std::to_string(source.id), 3);
    column(std::to_string(buffer ? buffer->id : -1), 3);
    column(std::to_string(source.processed), 3);
    column(std::to_string(source.queue.size()), 3);
    column(std::to_string(to_int(source.gain_applied * 65536)), 5);
    column(format("%-10s", buffer && !buffer->name.empty() ? buffer->name.c_str() : "none"), 8, 2);
    column(format("%08x", static_cast<uint32_t>(source.at.frame)), 8);

    for (const ALbuffer* queued : source.queue) {
        canvas.rectangle(x, y, kBarWidth, canvas.line_height(), colour);
        canvas.text(x + kBarLabelIndent, y, std::to_string(queued->id), kBlue, 0);
        if (queued == source.at.buffer && queued->loop_end > 0)
            canvas.rectangle(x + static_cast<int>(source.at.frame * kBarWidth / queued->loop_end), y, 1,
                             canvas.line_height(), kBlue);
        x += kBarSpacing;
    }
}

void draw_sync_queue(AudioDebugCanvas& canvas, int source, int channels, int y) {
    const int queued = alGetSourcei(source, AL_BUFFERS_QUEUED);
    const int bytes_heard =
        alGetSourcei(source, AL_SAMPLE_OFFSET) * channels * static_cast<int>(sizeof(int16_t));
    for (int bar = 0; bar < queued; ++bar)
        canvas.rectangle(kLeft + bar * kBarSpacing, y, kBarWidth, canvas.line_height(), kWhite);
    if (queued > 0)
        canvas.rectangle(kLeft + bytes_heard * kBarWidth / StreamBuffers::kBlockBytes, y, 1,
                         canvas.line_height(), kRed);
    canvas.text(kLeft + queued * kBarSpacing, y, format("%d buffers queued", queued), kWhite, kBlack);
}

uint32_t track_colour(int source_state, float gain) {
    constexpr float kAudible = 0.01f;
    switch (source_state) {
        case AL_INITIAL: return kYellow;
        case AL_PAUSED: return kBlue;
        case AL_STOPPED: return kMagenta;
        default: return gain > kAudible ? kGreen : kRed;
    }
}

std::string describe_track(int index, const COggSyncGroup::TrackInfo& track, long long sync_position) {
    constexpr int kUsualRate = 44100;
    cAudio_Sound* sound = Audio_GetSound(track.sound_id);
    if (sound && sound->sample_rate == 0) Audio_ReadStreamInfo(*sound);
    const long long length = track.length;
    return format("Channel %d : %s : %lld bytes %d channels %d hz synclen %lld (%lld)", index,
                  sound ? sound->name.c_str() : "NULL", length, sound ? sound->channels : 1,
                  sound ? sound->sample_rate : kUsualRate, length, sync_position);
}

}  // namespace

void ZVOpenAL_DrawDebug(AudioDebugCanvas& canvas) {
    const auto context = lock_context();
    if (!context) return;
    int y = kTop;
    canvas.text(kLeft, y, "Audio Debug!", kWhite, kFaintOutline);
    canvas.text(kLeft, y += canvas.line_height(), "Active Sources", kWhite, kFaintOutline);
    for (const ALsource& source : context->sources)
        if (source.state != AL_INITIAL) draw_source(canvas, source, y += canvas.line_height());
}

void Audio_SetDebugSyncGroup(int group) { g_Audio.ogg.debug_group = group; }

void Audio_DrawSyncGroupDebug(AudioDebugCanvas& canvas) {
    const COggAudio& ogg = g_Audio.ogg;
    if (ogg.debug_group == -1) return;
    const std::string heading = format("Audio Sync Count %d", ogg.SyncGroupSlots());
    const COggSyncGroup* group = ogg.FindSyncGroup(ogg.debug_group);
    if (!group) return canvas.text(kLeft, kTop, heading, kWhite, kBlack);

    const COggSyncGroup::Status status = group->GetStatus();
    const std::vector<COggSyncGroup::TrackInfo> tracks = group->GetTracks();
    const int line = canvas.line_height();
    canvas.text(kLeft, kTop,
                heading + format(" Debug %d, %zu channels, %d fails", ogg.debug_group, tracks.size(),
                                 status.underruns),
                kWhite, kBlack);
    draw_sync_queue(canvas, group->source(), status.channels, kTop + 2 * line);
    const int state = alGetSourcei(group->source(), AL_SOURCE_STATE);
    for (int index = 0; index < std::ssize(tracks); ++index)
        canvas.text(kLeft, kTop + (4 + index) * line,
                    describe_track(index, tracks[index], status.sync_position),
                    track_colour(state, tracks[index].gain), kBlack);
}

}  // namespace skl
