#include "runtime/audio/recording.h"

#include "runtime/audio/state.h"
#include "runtime/core/reports/console.h"
#include "runtime/storage/async.h"
#include "runtime/storage/buffer/buffer_table.h"

namespace skl {
namespace {

constexpr int kRate = al::CaptureDevice::kRate;
constexpr int kSamplesPerEvent = kRate / 10;  // at the least

// An index just past the list is taken for a device that has gone, and has a message of its own.
const std::string* find_device(int device, const char* function, const char* gone, const char* unknown) {
    const auto count = std::ssize(g_Audio.capture_devices);
    if (device >= 0 && device < count) return &g_Audio.capture_devices[device];
    g_ReleaseConsole.Output("%s: device %d %s\n", function, device, device == count ? gone : unknown);
    return nullptr;
}

}  // namespace

int Audio_EnumerateRecorders() {
    if (g_Audio.running) g_Audio.capture_devices = Sound_CaptureDeviceNames();
    return static_cast<int>(g_Audio.capture_devices.size());
}

int Audio_GetRecorderInfo(int device) {
    const std::string* name =
        find_device(device, "audio_get_recorder_info", "no longer attached", "not available");
    if (!name) return -1;
    return DS_Map_CreateWithPairs({{"name", *name},
                                   {"index", device},
                                   {"data_format", static_cast<int>(BufferType::S16)},
                                   {"sample_rate", kRate},
                                   {"channels", static_cast<int>(AudioChannels::Mono)}});
}

int Audio_StartRecording(int device) {
    const std::string* name = find_device(device, "audio_start_recording", "not available", "out of range");
    if (!name) return -1;
    for (const auto& recorder : g_Audio.recorders) {
        if (!recorder || recorder->device_name != *name) continue;
        g_ReleaseConsole.Output("audio_start_recording: device %d already recording\n", device);
        return -1;
    }
    auto recorder = std::make_unique<SRecordingInfo>();
    *recorder = {*name, al::CaptureDevice::Open(*name)};
    if (!recorder->device) {
        g_ReleaseConsole.Output("audio_start_recording : Unable to open recording device '%s'\n",
                                name->c_str());
        return -1;
    }
    recorder->device->StartCapture();
    return put_in_free_slot(g_Audio.recorders, std::move(recorder));
}

bool Audio_StopRecording(int index) {
    if (!slot_at(g_Audio.recorders, index)) {
        g_ReleaseConsole.Output("audio_stop_recording : recorder %d is not currently recording\n", index);
        return false;
    }
    g_Audio.recorders[index].reset();
    return true;
}

void Audio_TickRecorders() {
    for (int index = 0; index < std::ssize(g_Audio.recorders); ++index) {
        const SRecordingInfo* recorder = slot_at(g_Audio.recorders, index);
        const int waiting = recorder ? recorder->device->AvailableSamples() : 0;
        if (waiting <= kSamplesPerEvent) continue;
        Bytes samples(waiting * sizeof(int16_t));
        recorder->device->CaptureSamples(samples);
        const int buffer = Buffer_CreateFromMemory(samples, BufferKind::Fast);
        Buffer_Get(buffer)->Seek(SeekBase::Start, 0);
        const int map = DS_Map_CreateWithPairs(
            {{"buffer_id", buffer}, {"channel_index", index}, {"data_len", samples.size()}});
        Async_PostEventWithBuffer(map, buffer, kAsyncAudioRecording);
    }
}

}  // namespace skl
