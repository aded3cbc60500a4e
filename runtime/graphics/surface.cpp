// The table of surfaces. surface_targets.cpp has the stack of targets.
#include "runtime/graphics/surface.h"

#include <map>

#include "runtime/core/reports/error.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/device.h"
#include "runtime/graphics/textures/residency.h"

namespace skl {
namespace {

struct SurfaceTable {
    std::map<int, SurfaceRecord> records;
    int next_id = 0;
    ApplicationSurface application;
    bool depth_enabled = true;
} g_surfaces;

void note_size(int id, int width, int height) {
    if (id != g_surfaces.application.id) return;
    g_surfaces.application.width = width;
    g_surfaces.application.height = height;
}

bool is_current_target(int id) {
    for (int slot = 0; slot < kColourTargets; ++slot) {
        if (GR_Surface_GetTargetExt(slot) == id) return true;
    }
    return false;
}

}  // namespace

ApplicationSurface& GR_Surface_Application() { return g_surfaces.application; }

void GR_Surface_SetDepthEnabled(bool enabled) { g_surfaces.depth_enabled = enabled; }
bool GR_Surface_IsDepthEnabled() { return g_surfaces.depth_enabled; }

int GR_Surface_Create(int width, int height, int id, SurfaceFormat format) {
    if (id < 0) {
        id = g_surfaces.next_id++;
    } else {
        const SurfaceRecord* old = GR_Surface_Get(id);
        if (!old) return kNoSurface;
        if (old->texture != kNoTexture && !GR_Texture_Free(old->texture)) return kNoSurface;
    }

    const int texture = GR_Texture_CreateBlank(width, height, true, format, g_surfaces.depth_enabled);
    if (texture == kNoTexture) {
        note_size(id, 1, 1);
        g_surfaces.records.erase(id);
        return kNoSurface;
    }
    note_size(id, width, height);
    g_surfaces.records[id] = {id, texture, width, height};
    return id;
}

void GR_Surface_Free(int id, bool force) {
    if (id == g_surfaces.application.id && !force) return;
    VertexBuilder_Flush();
    if (!GR_Surface_Exists(id)) return;
    if (is_current_target(id)) GR_Surface_ResetTarget();
    if (GR_Texture_Free(GR_Surface_GetTexture(id))) g_surfaces.records.erase(id);
}

void GR_Surface_FreeAll() {
    g_surfaces.application.id = kNoApplicationSurface;
    GR_Surface_FreeAllButApplication();
}

void GR_Surface_FreeAllButApplication() {
    GR_Surface_ReleaseAllTargets();
    std::erase_if(g_surfaces.records, [](const auto& entry) {
        if (entry.first == g_surfaces.application.id) return false;
        GR_Texture_Free(entry.second.texture);
        return true;
    });
}

void GR_Surface_LoseAll() {
    ApplicationSurface& application = g_surfaces.application;
    const bool had_application_surface = GR_Surface_Exists(application.id);
    GR_Surface_FreeAll();
    if (had_application_surface) application.id = GR_Surface_Create(application.width, application.height);
}

bool GR_Surface_Resize(int id, int width, int height) {
    if (!GR_Surface_Exists(id)) return false;
    if (GR_Surface_IsInUse(id)) {
        Error_Raise(
            "Surface in use via surface_set_target(). It can not be resized until it has been removed from "
            "the "
            "surface stack.");
        return false;
    }
    VertexBuilder_Flush();
    return GR_Surface_Create(width, height, id) == id;
}

const SurfaceRecord* GR_Surface_Get(int id) {
    const auto found = g_surfaces.records.find(id);
    return found == g_surfaces.records.end() ? nullptr : &found->second;
}

int GR_Surface_Count() { return static_cast<int>(g_surfaces.records.size()); }
const std::map<int, SurfaceRecord>& GR_Surface_All() { return g_surfaces.records; }

int GR_Surface_GetWidth(int id) {
    if (id == g_surfaces.application.id) return g_surfaces.application.width;
    return GR_Surface_Exists(id) ? GR_Surface_Get(id)->width : -1;
}

int GR_Surface_GetHeight(int id) {
    if (id == g_surfaces.application.id) return g_surfaces.application.height;
    return GR_Surface_Exists(id) ? GR_Surface_Get(id)->height : -1;
}

int GR_Surface_GetTexture(int id) { return GR_Surface_Exists(id) ? GR_Surface_Get(id)->texture : kNoTexture; }

PlatformTexture* GR_Surface_GetPlatformTexture(int id) {
    return GR_Texture_GetPlatformTexture(GR_Surface_GetTexture(id));
}

SurfaceFormat GR_Surface_GetFormat(int id) {
    const PlatformTexture* texture = GR_Surface_GetPlatformTexture(id);
    return texture ? texture->format : SurfaceFormat::Unknown;
}

bool GR_Surface_IsFormatSupported(SurfaceFormat format) {
    if (!GR_Surface_IsValidFormat(format)) return false;
    GpuDevice* device = Graphics_Device();
    return device ? device->supports_target_format(format) : format != SurfaceFormat::Rgba4Unorm;
}

const char* GR_Surface_FormatName(SurfaceFormat format) {
    switch (format) {
        case SurfaceFormat::Rgba8Unorm: return "surface_rgba8unorm";
        case SurfaceFormat::R16Float: return "surface_r16float";
        case SurfaceFormat::R32Float: return "surface_r32float";
        case SurfaceFormat::Rgba4Unorm: return "surface_rgba4unorm";
        case SurfaceFormat::R8Unorm: return "surface_r8unorm";
        case SurfaceFormat::Rg8Unorm: return "surface_rg8unorm";
        case SurfaceFormat::Rgba16Float: return "surface_rgba16float";
        case SurfaceFormat::Rgba32Float: return "surface_rgba32float";
        default: return "surface_unknown";
    }
}

void Surfaces_Reset() {
    GR_Surface_FreeAll();
    g_surfaces = {};
}

}  // namespace skl
