// The graphics fixtures, with the drawing state, fonts, sprites and file areas set up and cleared.
#pragma once

#include "runtime/draw/draw.h"
#include "runtime/graphics/draw_state.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/storage/files/areas.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/graphics_test.h"

namespace skl::test {

inline constexpr char kLatinFont[] = "DejaVuSans";
inline constexpr char kChineseFont[] = "wqy-microhei.ttc";

template <typename Graphics>
class DrawTest : public Graphics {
public:
    DrawTest() {
        LoadSave_SetAreas(folder / "game", folder.path().string());
        Draw_SetColour(kColourWhite);
    }
    ~DrawTest() override {
        Draw_Shutdown();
        Sprite_FreeAll();
        LoadSave_Reset();
    }

    TempFolder folder;
};

// Of the vertices, in order.
template <typename Vertex>
std::vector<Point> positions(const std::vector<Vertex>& vertices) {
    std::vector<Point> points;
    for (const Vertex& vertex : vertices) points.push_back({vertex.x, vertex.y});
    return points;
}

// A sprite whose frames are squares of these colours.
inline int add_sprite(int side, std::initializer_list<uint32_t> colours) {
    const int frames = static_cast<int>(colours.size());
    TBitmap strip(side * frames, side);
    for (int i = 0; i < frames; ++i) strip.Paste(TBitmap(side, side, colours.begin()[i]), i * side, 0);
    const int index = Sprite_AddBlank();
    Sprite_Get(index)->LoadFromPixels(std::move(strip), {.frames = frames});
    return index;
}

}  // namespace skl::test

namespace skl {

inline void PrintTo(Point point, std::ostream* out) { *out << point.x << ',' << point.y; }

}  // namespace skl
