// The table of cameras, and their life across rooms.
#include <algorithm>

#include "runtime/base/slots.h"
#include "runtime/core/collector/gc.h"
#include "runtime/data/game_data.h"
#include "runtime/graphics/surface.h"
#include "runtime/world/cameras/camera.h"
#include "runtime/world/cameras/views.h"
#include "runtime/world/instances/attached_scripts.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

CameraManager g_cameras;
const RootProvider g_roots([](Tracer& tracer) { g_cameras.Trace(tracer); });

int capacity() { return static_cast<int>(g_cameras.slots.size()); }

}  // namespace

void CameraManager::Trace(Tracer& tracer) const {
    tracer.mark(script_instance);
    for (const auto& camera : slots) {
        if (!camera) continue;
        tracer.mark(camera->begin_script);
        tracer.mark(camera->end_script);
        tracer.mark(camera->update_script);
    }
}

CameraManager& Camera_Manager() { return g_cameras; }

void Camera_Insert(std::unique_ptr<CCamera> camera, int id) {
    constexpr int kSpareSlots = 16;
    if (id < 0) id = first_free_slot(g_cameras.slots, g_cameras.reuse_start);
    if (id >= capacity()) g_cameras.slots.resize(id < 2 * capacity() ? 2 * capacity() : id + kSpareSlots);
    Camera_Destroy(id);
    camera->id = g_cameras.last_created = id;
    g_cameras.slots[id] = std::move(camera);
}

CCamera& Camera_Create() {
    Camera_Insert(std::make_unique<CCamera>(), -1);
    return *Camera_Get(g_cameras.last_created);
}

CCamera& Camera_CreateView(const ViewArea& area, const FollowRule& follow) {
    CCamera& camera = Camera_Create();
    static_cast<ViewArea&>(camera) = area;
    static_cast<FollowRule&>(camera) = follow;
    Camera_RebuildMatrices(camera);
    return camera;
}

CCamera& Camera_CreateFromView(const RoomView& view) {
    CCamera& camera = Camera_CreateView(View_Area(view), View_FollowRule(view));
    camera.of_template = true;
    return camera;
}

CCamera* Camera_Clone(int id) {
    const CCamera* source = Camera_Get(id);
    if (!source) return nullptr;
    auto clone = std::make_unique<CCamera>(*source);
    clone->room_view = true;
    clone->of_template = false;
    Camera_Insert(std::move(clone), -1);
    return Camera_Get(g_cameras.last_created);
}

void Camera_CreateDefault() { g_cameras.default_id = Camera_Create().id; }

void Camera_Destroy(int id) {
    const CCamera* camera = Camera_Get(id);
    if (!camera) return;
    if (camera == g_cameras.active) g_cameras.active = nullptr;
    GR_Surface_ForgetCamera(id);
    g_cameras.slots[id].reset();
}

void Camera_FreeAll() { g_cameras = CameraManager{}; }

CCamera* Camera_Get(int id) { return id >= 0 && id < capacity() ? g_cameras.slots[id].get() : nullptr; }

CCamera* Camera_OfView(int view) {
    const RoomView* record = Room_View(view);
    return record ? Camera_Get(record->camera_id) : nullptr;
}

CCamera* CameraManager_SetActive(int id) { return g_cameras.active = Camera_Get(id); }

std::optional<SavedView> Camera_SaveActive() {
    const CCamera* camera = g_cameras.active;
    if (!Data_LayerMode() || !camera) return std::nullopt;
    return SavedView{*camera, camera->id, camera->view, camera->projection};
}

// The default camera has shown other areas meanwhile. It also stands in for a camera that is gone.
void Camera_Restore(const SavedView& saved) {
    if (!Data_LayerMode()) return Graphics_SetViewArea(saved.area);
    CCamera* const own = Camera_Get(saved.camera_id);
    if (own) g_cameras.active = own;
    CCamera* const camera = g_cameras.active;
    if (!camera) return Graphics_SetViewArea(saved.area);
    if (!own || own->id == g_cameras.default_id) Camera_ApplyViewArea(saved.area, *camera);
    if (saved.camera_id == SavedView::kNoCamera) return;
    Camera_SetViewMat(*camera, saved.view);
    Camera_SetProjMat(*camera, saved.projection);
    Camera_Apply(*camera);
}

void Camera_RoomStart() {
    if (!g_cameras.script_instance) g_cameras.script_instance = Script_NewSelf();
}

void Camera_RoomEnd() {
    g_cameras.script_instance = nullptr;
    for (int id = g_cameras.reuse_start; id < capacity(); ++id) {
        const CCamera* camera = Camera_Get(id);
        if (camera && camera->room_view && !camera->persistent_room) Camera_Destroy(id);
    }
}

}  // namespace skl
