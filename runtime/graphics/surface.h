// Surfaces: render targets that are named by an id, and the stack on which drawing is redirected into them.
// Ids are never used twice. A change of device or of display mode frees them.
#pragma once

#include <map>
#include <optional>

#include "runtime/base/hook.h"
#include "runtime/base/matrix.h"
#include "runtime/graphics/view.h"

namespace skl {

struct PlatformTexture;

inline constexpr int kNoSurface = -1;
inline constexpr int kNoApplicationSurface = static_cast<int>(0xFEEEDEAD);

struct SurfaceRecord {
    int id = kNoSurface;
    int texture = -1;  // a texture slot
    int width = 0;
    int height = 0;
};

// The surface that the room is drawn into. The room's drawing makes it and carries out the requests.
struct ApplicationSurface {
    int id = kNoApplicationSurface;
    int width = -1;
    int height = -1;
    int requested_width = 0;
    int requested_height = 0;
    bool resize_pending = false;
};
ApplicationSurface& GR_Surface_Application();

// Whether surfaces that are made from now on get a depth buffer; at first they do.
void GR_Surface_SetDepthEnabled(bool enabled);
bool GR_Surface_IsDepthEnabled();

// A new surface, or a new texture for the live surface `id`. Gives the id, or kNoSurface.
int GR_Surface_Create(int width, int height, int id = kNoSurface,
                      SurfaceFormat format = SurfaceFormat::Rgba8Unorm);
// The application surface is freed only by force.
void GR_Surface_Free(int id, bool force = false);
void GR_Surface_FreeAll();
// The same, but there is an application surface again at once: events may read it before the next drawing.
void GR_Surface_LoseAll();
void GR_Surface_FreeAllButApplication();
// The surface loses its contents and becomes Rgba8Unorm.
bool GR_Surface_Resize(int id, int width, int height);

const SurfaceRecord* GR_Surface_Get(int id);
inline bool GR_Surface_Exists(int id) { return GR_Surface_Get(id) != nullptr; }
int GR_Surface_Count();
const std::map<int, SurfaceRecord>& GR_Surface_All();
// These give -1, or the unknown format, for an id that is not live.
int GR_Surface_GetWidth(int id);
int GR_Surface_GetHeight(int id);
int GR_Surface_GetTexture(int id);
SurfaceFormat GR_Surface_GetFormat(int id);
PlatformTexture* GR_Surface_GetPlatformTexture(int id);  // or null

inline bool GR_Surface_IsValidFormat(SurfaceFormat format) { return SurfaceFormat_BytesPerPixel(format) > 0; }
bool GR_Surface_IsFormatSupported(SurfaceFormat format);
const char* GR_Surface_FormatName(SurfaceFormat format);

// Slot 0 saves viewport and view on the stack and shows the whole surface; the other slots only bind.
bool GR_Surface_SetTarget(int slot, int id);
bool GR_Surface_ResetTarget();
// Empties the stack without going back to the views on it.
void GR_Surface_ReleaseAllTargets();
int GR_Surface_GetTargetExt(int slot);
inline int GR_Surface_GetTarget() { return GR_Surface_GetTargetExt(0); }
int GR_Surface_StackDepth();
// It is a target now, or will be again when the stack is popped.
bool GR_Surface_IsInUse(int id);
void GR_Surface_ForgetCamera(int camera_id);

// The view that a surface target interrupted.
struct SavedView {
    static constexpr int kNoCamera = -1;
    static constexpr int kDestroyedCamera = -2;

    ViewArea area;
    int camera_id = kNoCamera;  // without a camera there are no matrices either
    Matrix view{};
    Matrix projection{};
};

// How the target stack reaches the cameras; set by the shell. Without them the plain view area is used.
struct SurfaceViewHooks {
    Hook<std::optional<SavedView>()> save_active_camera;
    Hook<void(const ViewArea& area)> show_with_default_camera;
    Hook<void(const SavedView& saved)> restore_camera;
    // While the GUI is being drawn, sets up its view again and gives true.
    Hook<bool()> reset_gui_view;
};
inline SurfaceViewHooks g_SurfaceViewHooks;

// Also starts the ids at 0 again.
void Surfaces_Reset();

}  // namespace skl
