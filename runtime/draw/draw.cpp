#include "runtime/draw/draw.h"

#include "runtime/draw/font_table.h"
#include "runtime/draw/gif_recorder.h"
#include "runtime/draw/primitive.h"
#include "runtime/draw/shapes.h"
#include "runtime/draw/text.h"
#include "runtime/sprites/artwork_settings.h"

namespace skl {

void Draw_Shutdown() {
    Text_Shutdown();
    Font_Shutdown();
    Gif_FreeAll();
    Draw_PrimitiveReset();
    Draw_SetCirclePrecision(kDefaultCirclePrecision);
    g_DrawState = {};
    g_ArtworkSettings = {};
    g_DrawInstance = nullptr;
}

}  // namespace skl
