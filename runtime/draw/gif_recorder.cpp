#include "runtime/draw/gif_recorder.h"

#include "runtime/core/console.h"
#include "runtime/draw/capture.h"
#include "runtime/graphics/images/codecs.h"
#include "runtime/graphics/images/gif_animation.h"
#include "runtime/graphics/surface_draw.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

std::vector<std::optional<GifAnimation>> g_gifs;

GifAnimation* find(int gif) {
    return static_cast<size_t>(gif) < g_gifs.size() && g_gifs[gif] ? &*g_gifs[gif] : nullptr;
}

std::optional<Bytes> encode(int gif) { return find(gif) ? find(gif)->Encode() : std::nullopt; }

}  // namespace

int Gif_Open(int width, int height, uint32_t background) {
    if (!Image_SizeIsSane(width, height) || std::max(width, height) > GifAnimation::kLongestSide) return -1;
    int gif = 0;
    while (find(gif)) ++gif;
    if (gif == std::ssize(g_gifs)) g_gifs.emplace_back();
    g_gifs[gif].emplace(width, height, background);
    return gif;
}

bool Gif_AddSurface(int gif, int surface, int delay, int x, int y, bool quantise) {
    if (!find(gif) || !GR_Surface_Exists(surface)) return false;
    if (const SurfaceFormat format = GR_Surface_GetFormat(surface); format != SurfaceFormat::Rgba8Unorm) {
        g_DebugConsole.Output("gif_add_surface - can't add surface with format %s, must be %s\n",
                              GR_Surface_FormatName(format),
                              GR_Surface_FormatName(SurfaceFormat::Rgba8Unorm));
        return false;
    }
    const std::optional<TBitmap> pixels = GR_Surface_Screenshot_Part(surface, Surface_WholeArea(surface));
    return pixels && find(gif)->AddFrame(*pixels, x, y, delay, quantise);
}

bool Gif_Save(int gif, const std::string& file) {
    const std::optional<Bytes> bytes = encode(gif);
    if (!bytes || !LoadSave_WriteSaveFile(file, *bytes)) return false;
    g_gifs[gif].reset();
    return true;
}

int Gif_SaveBuffer(int gif) {
    const std::optional<Bytes> bytes = encode(gif);
    if (!bytes) return -1;
    g_gifs[gif].reset();
    return Buffer_CreateFromMemory(*bytes, BufferKind::Grow);
}

void Gif_FreeAll() { g_gifs.clear(); }

}  // namespace skl
