#include "runtime/platform/video_decoder.h"

#include "runtime/platform/shared_library.h"
#include "runtime/platform/system.h"

namespace skl {

std::string VideoDecoder_DefaultModule() {
    return Support_DirectoryOf(Win32_GetExecutablePath(), /*keep_separator=*/true) + "libskelvane_video.so";
}

std::shared_ptr<VideoDecoder> VideoDecoder_Open(const std::string& module, const std::string& path,
                                                int sound_rate, std::string& module_error) {
    const std::shared_ptr<SharedLibrary> library = SharedLibrary::open(module, module_error);
    if (!library) return nullptr;
    const auto open = reinterpret_cast<decltype(&skelvane_open_video)>(library->find("skelvane_open_video"));
    if (!open) {
        module_error = module + " is not a video decoder";
        return nullptr;
    }
    VideoDecoder* const decoder = open(path.c_str(), sound_rate);
    if (!decoder) return nullptr;
    return {decoder, [library](VideoDecoder* finished) { delete finished; }};
}

}  // namespace skl
