// A camera's matrices: building them from its area, and handing them to the renderer.
#include "runtime/world/cameras/camera.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "runtime/data/game_data.h"
#include "runtime/graphics/transforms.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

constexpr float kOrthoEyeDistance = 16000;
constexpr float kFarPlane = 32000;
constexpr float kSameAreaTolerance = 1e-5f;

constexpr int at(int row, int column) { return row * 4 + column; }

bool is_perspective(const CCamera& camera) { return camera.projection[at(2, 3)] != 0; }

bool has_2d_matrices(const CCamera& camera) {
    for (const int index : {at(2, 3), at(1, 0), at(2, 0), at(0, 1), at(2, 1), at(0, 2), at(1, 2)}) {
        if (camera.projection[index] != 0) return false;
    }
    return camera.view[at(0, 2)] == 0 && camera.view[at(1, 2)] == 0;
}

bool set_matrix(CCamera& camera, Matrix& matrix, Matrix& inverse, const Matrix& value) {
    inverse = matrix = value;
    Matrix_Invert(inverse);
    camera.inverse_view_projection = camera.view_projection = Matrix_Multiply(camera.view, camera.projection);
    camera.is_2d = has_2d_matrices(camera);
    return Matrix_Invert(camera.inverse_view_projection);
}

Matrix look_down_at(float x, float y, float distance, float degrees) {
    const float angle = -degrees * kRadiansPerDegreeF;
    return Matrix_BuildLookAt({x, y, -distance}, {x, y, 0}, {std::sin(angle), std::cos(angle), 0});
}

// The plane z = 0 then shows exactly the area's size.
void set_perspective(CCamera& camera, const ViewArea& area, float centre_x, float centre_y) {
    Camera_SetViewMat(camera, look_down_at(centre_x, centre_y, area.width, area.angle));
    Camera_SetProjMat(camera, Matrix_BuildPerspective(1, -(area.height / area.width), 1, kFarPlane));
}

float row_length(const Matrix& m, int row) {
    const float x = m[at(row, 0)], y = m[at(row, 1)], z = m[at(row, 2)];
    return std::sqrt(x * x + y * y + z * z);
}

// From the matrices, since scripts may have replaced them.
ViewArea visible_area(const CCamera& camera) {
    if (is_perspective(camera)) {
        const CRoom* room = g_World.room;
        return room ? ViewArea{0, 0, static_cast<float>(room->width), static_cast<float>(room->height)}
                    : ViewArea{0, 0, 1, 1};
    }
    constexpr float kFullTurn = 2 * std::numbers::pi_v<float>;
    const Matrix& unproject = camera.inverse_view_projection;
    const float half_width = row_length(unproject, 0);
    const float half_height = row_length(unproject, 1);
    float angle = std::acos(std::clamp(unproject[at(1, 1)] / half_height, -1.0f, 1.0f));
    if (unproject[at(1, 0)] < 0) angle = kFullTurn - angle;
    return {camera.inverse_view[at(3, 0)] - half_width, camera.inverse_view[at(3, 1)] - half_height,
            2 * half_width, 2 * half_height, angle / kFullTurn * 360};
}

void publish_area(const ViewArea& area) {
    g_View.area = area;
    Graphics_UpdateViewBounds(area);
}

bool same_area(const ViewArea& a, const ViewArea& b) {
    const auto near = [&](float ViewArea::*field) {
        return std::fabs(a.*field - b.*field) <= kSameAreaTolerance;
    };
    return near(&ViewArea::x) && near(&ViewArea::y) && near(&ViewArea::width) && near(&ViewArea::height) &&
           near(&ViewArea::angle);
}

// The same few areas, those of the window and of the surfaces, are shown again and again.
void show_cached(CCamera& camera, const ViewArea& area) {
    using Cached = CameraManager::CachedView;
    CameraManager& manager = Camera_Manager();
    auto& cache = manager.view_cache;
    auto slot = std::find_if(cache.begin(), cache.end(), [&](const Cached& cached) {
        return cached.last_use >= 0 && same_area(cached.view, area);
    });
    if (slot != cache.end()) {
        static_cast<CameraView&>(camera) = slot->view;
    } else {
        static_cast<ViewArea&>(camera) = area;
        Camera_BuildOrthoView(camera, area.x + area.width * 0.5f, area.y + area.height * 0.5f);
        slot = std::min_element(cache.begin(), cache.end(),
                                [](const Cached& a, const Cached& b) { return a.last_use < b.last_use; });
        slot->view = camera;
    }
    slot->last_use = manager.view_cache_uses++;
}

}  // namespace

void CCamera::SetViewPos(float new_x, float new_y) {
    x = new_x;
    y = new_y;
    dirty = true;
}

void CCamera::SetViewSize(float new_width, float new_height) {
    width = new_width;
    height = new_height;
    dirty = true;
}

void CCamera::SetViewAngle(float degrees) {
    angle = degrees;
    dirty = true;
}

bool Camera_SetViewMat(CCamera& camera, const Matrix& view) {
    return set_matrix(camera, camera.view, camera.inverse_view, view);
}

bool Camera_SetProjMat(CCamera& camera, const Matrix& projection) {
    return set_matrix(camera, camera.projection, camera.inverse_projection, projection);
}

void Camera_BuildOrthoView(CCamera& camera, float centre_x, float centre_y) {
    Camera_SetViewMat(camera, look_down_at(centre_x, centre_y, kOrthoEyeDistance, camera.angle));
    Camera_SetProjMat(camera, Matrix_BuildOrtho(camera.width, camera.height, 0, kFarPlane));
    camera.dirty = false;
}

void Camera_BuildPerspectiveView(CCamera& camera, float centre_x, float centre_y) {
    set_perspective(camera, camera, centre_x, centre_y);
    camera.dirty = false;
}

void Camera_RebuildMatrices(CCamera& camera) {
    const auto build = is_perspective(camera) ? Camera_BuildPerspectiveView : Camera_BuildOrthoView;
    build(camera, camera.x + camera.width * 0.5f, camera.y + camera.height * 0.5f);
}

void Camera_RebuildIfDirty(CCamera& camera) {
    if (camera.dirty) Camera_RebuildMatrices(camera);
}

// The room's y grows downwards, that of clip space upwards.
Matrix Camera_DeviceProjection(const CCamera& camera) {
    constexpr Matrix kFlip{1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    return Matrix_Multiply(camera.projection, kFlip);
}

void Camera_CopyTransforms(CCamera& camera, const CCamera& source) {
    const ScopedValue keep_target(camera.target, camera.target);
    static_cast<CameraView&>(camera) = source;
    static_cast<FollowRule&>(camera) = source;
    camera.is_2d = source.is_2d;
    camera.dirty = camera.dirty || source.dirty;
}

void Camera_Apply(CCamera& camera) {
    Camera_RebuildIfDirty(camera);
    publish_area(visible_area(camera));
    const Matrix projection = Camera_DeviceProjection(camera);
    Graphics_SetMatrices(nullptr, &camera.view, &projection);
}

void Camera_ApplyViewArea(const ViewArea& area, CCamera& camera) {
    if (camera.is_2d) {
        show_cached(camera, area);
        Camera_Apply(camera);
        return;
    }
    set_perspective(camera, area, area.x + area.width * 0.5f, area.y + area.height * 0.5f);
    Camera_Apply(camera);
    publish_area(area);
}

CCamera* Camera_ApplyDefaultViewArea(const ViewArea& area) {
    CCamera* previous = Camera_Manager().active;
    if (CCamera* camera = CameraManager_SetActive(Data_LayerMode() ? Camera_Manager().default_id : -1)) {
        Camera_ApplyViewArea(area, *camera);
    } else {
        Graphics_SetViewArea(area);
    }
    return previous;
}

}  // namespace skl
