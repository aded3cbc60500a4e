#include "runtime/draw/gif_recorder.h"

#include "runtime/base/slots.h"
#include "runtime/core/calls/deletable.h"
#include "runtime/core/reports/console.h"
#include "runtime/draw/capture.h"
#include "runtime/graphics/images/codecs.h"
#include "runtime/graphics/images/gif_animation.h"
#include "runtime/graphics/surface_draw.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

DeletableSlots<GifAnimation> g_gifs;

GifAnimation* find(int gif) { return slot_at(g_gifs, gif); }

std::optional<Bytes> encode(int gif) { return find(gif) ? find(gif)->Encode() : std::nullopt; }

}  // namespace

int Gif_Open(int width, int height, uint32_t background) {
    if (!Image_SizeIsSane(width, height) || std::max(width, height) > GifAnimation::kLongestSide) return -1;
    return put_in_free_slot(g_gifs, std::make_unique<GifAnimation>(width, height, background));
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
    const int buffer = Buffer_CreateFromMemory(*bytes, BufferKind::Grow);
    Buffer_Get(buffer)->Seek(SeekBase::End, 0);  // as if it had been written piece by piece
    return buffer;
}

void Gif_FreeAll() { g_gifs.clear(); }

}  // namespace skl
