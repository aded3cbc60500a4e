// The loads of sprite_add_ext. Workers read and decode an image while its sprite stands empty in the table; a
// later frame fills the sprite and posts the Image Loaded event. Every load ends in exactly one such event.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "runtime/base/hook.h"

namespace skl {

class CSprite;

// The "status" of the event.
enum class ImageLoadStatus {
    Loaded = 0,
    Failed = -1,
    Cancelled = -2,
    NotFound = -3,
    NotRead = -4,
    NotDecoded = -5,
    NotBuilt = -6,
};

inline constexpr int kHttpOk = 200;

struct ImageLoadRequest {
    std::string source;  // a file name or a URL
    int sprite = -1;
    int frames = 1;
    int xorig = 0, yorig = 0;
    bool keep_pixels = false;
    bool is_skeleton = false;
};

// The load of a sprite that is more than one image, which another module carries out.
class ArtworkLoad {
public:
    virtual ~ArtworkLoad() = default;
    // Once per frame, until it gives the outcome.
    virtual std::optional<ImageLoadStatus> Step() = 0;
    virtual void Fill(CSprite& sprite) = 0;
};

struct ImageLoadHooks {
    Hook<std::shared_ptr<ArtworkLoad>(const std::string& name)> begin_skeleton;
};
inline ImageLoadHooks g_ImageLoadHooks;

void ImageLoad_Start(ImageLoadRequest request);
// Once per frame.
void ImageLoad_StepAll();
void ImageLoad_Cancel(int sprite);
// Drops all loads, without events.
void ImageLoad_Reset();

// The map that an Image Loaded event carries.
int ImageLoad_MakeEventMap(const std::string& source, int sprite, int http_status, ImageLoadStatus status);

}  // namespace skl
