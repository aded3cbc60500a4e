#include "runtime/draw/surface_commands.h"

#include "runtime/core/reports/error.h"
#include "runtime/data/debug_message.h"
#include "runtime/graphics/readback.h"
#include "runtime/graphics/render_states.h"

namespace skl {
namespace {

constexpr int kLongestResizedSide = 8192;

}  // namespace

bool Surface_Require(int surface) {
    if (!GR_Surface_Exists(surface)) Error_Raise("Trying to use non-existing surface.");
    return GR_Surface_Exists(surface);
}

int Surface_Create(int width, int height, SurfaceFormat pixel_format) {
    if (width <= 0 || height <= 0) {
        Error_Raise(
            "Can't create a surface with either a width or height with a value less than or equal to zero");
    } else if (!GR_Surface_IsValidFormat(pixel_format)) {
        Error_Raise("Surface can't be created with format %d\n", static_cast<int>(pixel_format));
    } else if (!GR_Surface_IsFormatSupported(pixel_format)) {
        Error_Raise("Platform doesn't support surface created with format %d\n",
                    static_cast<int>(pixel_format));
    } else {
        const int surface = GR_Surface_Create(width, height, kNoSurface, pixel_format);
        Debug_QueueMessage(DebugMessageKind::Graphics,
                           format("Create %ix%i surface (id %i)", width, height, surface));
        return surface;
    }
    return kNoSurface;
}

void Surface_Free(int surface) {
    if (surface < 0) return;
    if (GR_Surface_IsInUse(surface)) {
        return Error_Raise(
            "Surface in use via surface_set_target(). It can not be freed until it has been removed from the "
            "surface stack.");
    }
    GR_Surface_Free(surface);
    Debug_QueueMessage(DebugMessageKind::Graphics, format("Free surface (id %i)", surface));
}

bool Surface_Resize(int surface, int width, int height) {
    if (std::min(width, height) < 1 || std::max(width, height) > kLongestResizedSide) {
        Error_Raise("Invalid surface dimensions");
        return false;
    }
    if (ApplicationSurface& application = GR_Surface_Application(); surface == application.id) {
        application.requested_width = width;
        application.requested_height = height;
        application.resize_pending = true;
        return true;
    }
    if (!GR_Surface_Exists(surface)) {
        Error_Raise("Surface does not exist");
        return false;
    }
    if (!GR_Surface_Resize(surface, width, height)) return false;
    Debug_QueueMessage(DebugMessageKind::Graphics,
                       format("Resize surface to %ix%i (id %i)", width, height, surface));
    return true;
}

void Surface_Copy(int destination, int x, int y, int source, const PixelRect& part) {
    if (!Surface_Require(destination) || !Surface_Require(source)) return;
    const PlatformTexture* to = GR_Surface_GetPlatformTexture(destination);
    PlatformTexture* from = GR_Surface_GetPlatformTexture(source);
    if (!to || !from || !GR_Surface_SetTarget(0, destination)) return;
    {
        const SavedRenderStates saved;
        g_RenderStates.SetRenderState(RenderState::BlendEnable, false);
        g_RenderStates.SetRenderState(RenderState::ZTestEnable, false);
        GR_Texture_CopyRegion(*to, x, y, *from, part);
    }
    GR_Surface_ResetTarget();
}

}  // namespace skl
