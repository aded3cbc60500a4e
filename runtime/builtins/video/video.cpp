// Video playback.
#include "runtime/video/video.h"

#include "runtime/builtins/builtins.h"
#include "runtime/builtins/typed_builtin.h"

namespace skl {
namespace {

// The decoder converts every file to this.
constexpr int kVideoFormatRgba = 0;

}  // namespace

SKL_BUILTIN_GROUP(Video) {
    Builtin_Bind<Video_Close>("video_close");
    Builtin_Bind<Video_Pause>("video_pause");
    Builtin_Bind<Video_Resume>("video_resume");
    Builtin_Bind<Video_SeekTo>("video_seek_to");
    Builtin_Bind<Video_SetVolume>("video_set_volume");
    Builtin_Bind<Video_GetVolume>("video_get_volume");
    Builtin_Bind<Video_GetDuration>("video_get_duration");
    Builtin_Bind<Video_GetPosition>("video_get_position");
}

SKL_BUILTIN(video_open, 1) { Video_Open(std::string(args.string(0))); }
SKL_BUILTIN(video_enable_loop, 1) { Video_SetLoop(args.real(0) > 0.5); }
SKL_BUILTIN(video_is_looping, 0) { result = Video_IsLooping() ? 1 : 0; }
SKL_BUILTIN(video_get_status, 0) { result = static_cast<int>(Video_GetStatus()); }
SKL_BUILTIN(video_get_format, 0) { result = kVideoFormatRgba; }

// [0, the surface], or [-1, -1] without a video.
SKL_BUILTIN(video_draw, 0) { result = RValue_MakeArray({Video_IsClosed() ? -1 : 0, Video_CopyFrame()}); }

}  // namespace skl
