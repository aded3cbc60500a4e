// Cameras, which turn a rectangle of the room into the renderer's matrices, and the manager that owns them.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "runtime/base/matrix.h"
#include "runtime/core/calls/deletable.h"
#include "runtime/core/values/value.h"
#include "runtime/graphics/view.h"

namespace skl {

class CInstance;
class IBuffer;
class Tracer;
struct SavedView;
struct RoomView;

// How a view keeps up with its target.
struct FollowRule {
    float speed_x = 0, speed_y = 0;  // pixels per update; negative: unlimited
    float border_x = 0, border_y = 0;
    int target = -1;  // an object or an instance
};

// An area with the matrices that show it.
struct CameraView : ViewArea {
    Matrix projection = kIdentityMatrix;
    Matrix view = kIdentityMatrix;
    Matrix view_projection = kIdentityMatrix;
    Matrix inverse_projection = kIdentityMatrix;
    Matrix inverse_view = kIdentityMatrix;
    Matrix inverse_view_projection = kIdentityMatrix;
};

struct CCamera : CameraView, FollowRule {
    // The matrices follow when they are next needed. Writing the fields themselves leaves them as they are.
    void SetViewPos(float new_x, float new_y);
    void SetViewSize(float new_width, float new_height);
    void SetViewAngle(float degrees);

    int id = -1;
    RValue begin_script = -1;
    RValue end_script = -1;
    RValue update_script = -1;
    bool is_2d = true;
    bool dirty = false;
    bool room_view = false;  // destroyed when the room ends, unless that is persistent
    bool persistent_room = false;
    bool of_template = false;  // made for a template, and destroyed when that is replaced
};

struct CameraManager {
    struct CachedView {
        CameraView view;
        int64_t last_use = -1;  // negative while empty
    };

    void Trace(Tracer& tracer) const;

    DeletableSlots<CCamera> slots{1};  // by id
    int reuse_start = 0;               // the cameras below belong to room templates
    int last_created = -1;
    int default_id = -1;
    CCamera* active = nullptr;
    CInstance* script_instance = nullptr;  // the self of camera scripts
    std::array<CachedView, 16> view_cache;
    int64_t view_cache_uses = 0;
};
CameraManager& Camera_Manager();

CCamera& Camera_Create();
CCamera& Camera_CreateView(const ViewArea& area, const FollowRule& follow = {-1, -1});
CCamera& Camera_CreateFromView(const RoomView& view);  // of a template
CCamera* Camera_Clone(int id);                         // as the camera of a room's view
void Camera_CreateDefault();
void Camera_Insert(std::unique_ptr<CCamera> camera, int id);
void Camera_Destroy(int id);
void Camera_FreeAll();

CCamera* Camera_Get(int id);       // null for none
CCamera* Camera_OfView(int view);  // of the current room
CCamera* CameraManager_SetActive(int id);

// Around a surface target, which interrupts the active camera.
std::optional<SavedView> Camera_SaveActive();
void Camera_Restore(const SavedView& saved);

void Camera_RoomStart();
void Camera_RoomEnd();

// False when the matrices cannot be inverted.
bool Camera_SetViewMat(CCamera& camera, const Matrix& view);
bool Camera_SetProjMat(CCamera& camera, const Matrix& projection);
void Camera_BuildOrthoView(CCamera& camera, float centre_x, float centre_y);
void Camera_BuildPerspectiveView(CCamera& camera, float centre_x, float centre_y);
// From the area, keeping the kind of projection.
void Camera_RebuildMatrices(CCamera& camera);
void Camera_RebuildIfDirty(CCamera& camera);
// As the renderer receives it.
Matrix Camera_DeviceProjection(const CCamera& camera);
// All but the target and the scripts.
void Camera_CopyTransforms(CCamera& camera, const CCamera& source);

void Camera_Apply(CCamera& camera);
// Shows an area through a camera; the default camera also becomes the active one, and the last is returned.
void Camera_ApplyViewArea(const ViewArea& area, CCamera& camera);
// Where there is no default camera, this sets the plain view area.
CCamera* Camera_ApplyDefaultViewArea(const ViewArea& area);

// Runs the update script, or else follows the target. Like every camera script it may destroy the camera.
void Camera_Update(CCamera& camera);
// Moves the area after the rule's target; false when no such instance is alive.
bool Camera_Follow(ViewArea& area, const FollowRule& rule);

void Camera_SetBeginScript(CCamera& camera, const RValue& script);
void Camera_SetEndScript(CCamera& camera, const RValue& script);
void Camera_SetUpdateScript(CCamera& camera, const RValue& script);
// False when the value names no script.
bool Camera_RunScript(const CCamera& camera, RValue script);
inline bool Camera_RunBeginScript(const CCamera& camera) {
    return Camera_RunScript(camera, camera.begin_script);
}
inline bool Camera_RunEndScript(const CCamera& camera) { return Camera_RunScript(camera, camera.end_script); }

// The cameras' block of a saved game. Reading replaces all cameras, and throws ReadError for a damaged block.
void Camera_SerialiseAll(IBuffer& out);
void Camera_DeserialiseAll(IBuffer& in);

}  // namespace skl
