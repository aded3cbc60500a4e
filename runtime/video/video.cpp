#include "runtime/video/video.h"

#include <utility>

#include "runtime/core/reports/console.h"
#include "runtime/graphics/readback.h"
#include "runtime/graphics/surface.h"
#include "runtime/storage/files/areas.h"
#include "runtime/video/player.h"

namespace skl {
namespace {

constexpr double kMicrosecondsPerMillisecond = 1000;

struct VideoState {
    std::unique_ptr<VideoPlayer> player;  // from the first file on, until one fails to open
    int surface = kNoSurface;
    std::string module;
};
VideoState g_video;

}  // namespace

void Video_Open(const std::string& name) {
    if (!Video_IsClosed()) {
        g_DebugConsole.Output("Please close video player before attempting to play a new one\n");
        return;
    }
    if (!g_video.player) g_video.player = std::make_unique<VideoPlayer>();
    if (g_video.module.empty()) g_video.module = VideoDecoder_DefaultModule();
    std::string path = LoadSave_FindBundleFile(name);
    if (path.empty()) path = LoadSave_FindSaveFile(name);
    if (!path.empty() && g_video.player->OpenFile(g_video.module, path)) return;
    g_video.player.reset();
    g_DebugConsole.Output("Video player being freed\n");
}

void Video_Close() {
    if (g_video.player) g_video.player->RequestClose();
}

void Video_Tick() {
    if (g_video.player) g_video.player->Update();
    if (Video_IsClosed() && g_video.surface != kNoSurface && !GR_Surface_IsInUse(g_video.surface))
        GR_Surface_Free(std::exchange(g_video.surface, kNoSurface));
}

void Video_Pause() {
    if (g_video.player) g_video.player->Pause();
}

void Video_Resume() {
    if (g_video.player) g_video.player->Resume();
}

void Video_SeekTo(double milliseconds) {
    if (g_video.player) g_video.player->SeekTo(milliseconds);
}

void Video_SetLoop(bool loop) {
    if (g_video.player) g_video.player->loop = loop;
}

bool Video_IsLooping() { return g_video.player && g_video.player->loop; }

void Video_SetVolume(double volume) {
    if (g_video.player) g_video.player->SetVolume(volume);
}

double Video_GetVolume() { return g_video.player ? g_video.player->GetVolume() : 1; }

VideoStatus Video_GetStatus() {
    switch (g_video.player ? g_video.player->state() : VideoPlayer::State::Finished) {
        case VideoPlayer::State::Opening: return VideoStatus::Preparing;
        case VideoPlayer::State::Playing: return VideoStatus::Playing;
        case VideoPlayer::State::Paused: return VideoStatus::Paused;
        default: return VideoStatus::Closed;
    }
}

bool Video_IsClosed() { return !g_video.player || g_video.player->state() == VideoPlayer::State::Finished; }

double Video_GetDuration() {
    return g_video.player ? g_video.player->duration() / kMicrosecondsPerMillisecond : 0;
}

double Video_GetPosition() {
    return g_video.player ? g_video.player->GetPosition() / kMicrosecondsPerMillisecond : 0;
}

int Video_GetWidth() { return g_video.player ? g_video.player->size().width : 0; }
int Video_GetHeight() { return g_video.player ? g_video.player->size().height : 0; }

int Video_CopyFrame() {
    if (Video_IsClosed()) return kNoSurface;
    const int width = Video_GetWidth(), height = Video_GetHeight();
    int& surface = g_video.surface;
    // Scripts can free it or resize it, and a change of display mode frees it.
    if (!GR_Surface_Exists(surface)) surface = kNoSurface;
    if (GR_Surface_GetWidth(surface) != width || GR_Surface_GetHeight(surface) != height)
        surface = GR_Surface_Create(width, height, surface);
    if (PlatformTexture* texture = GR_Surface_GetPlatformTexture(surface))
        GR_Texture_WritePixels(g_video.player->frame_buffer(), texture, {0, 0, width, height});
    return surface;
}

void Video_SetDecoderModule(const std::string& path) { g_video.module = path; }

void Video_Shutdown() { g_video = {}; }

}  // namespace skl
