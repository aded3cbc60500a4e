#include "runtime/graphics/vertex_buffer.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "tests/support/engine_test.h"

namespace skl::test {
namespace {

class BufferGraphics : public EngineTest {
public:
    BufferGraphics() {
        game.rooms = {{.name = "room"}};
        load();
    }

    static std::string_view text_of(const RValue& index) {
        return as_text(Buffer_Get(RValue_ToInt32(index))->UsedBytes());
    }
};

TEST_F(BufferGraphics, PixelsGoToASurfaceAndBack) {
    const RValue surface = call("surface_create", 1, 2);
    const int pixels = Buffer_CreateFromMemory(as_bytes("-rgbaRGBA"));
    for (const int offset : {1, -1, 2, 100}) call("buffer_set_surface", pixels, surface, offset);

    const int growing = Buffer_Add({});
    const int one_row = Buffer_Create(6, BufferKind::Fixed, 1);
    for (const int buffer : {growing, one_row}) call("buffer_get_surface", buffer, surface, 0);
    EXPECT_EQ(text_of(growing), "rgbaRGBA");
    EXPECT_EQ(text_of(one_row), "rgba");
    EXPECT_EQ(error_of([&] { call("buffer_get_surface", growing, 99, 0); }), "surface does not exist 99");
}

TEST_F(BufferGraphics, VerticesAreCopiedOut) {
    call("vertex_format_begin");
    call("vertex_format_add_colour");
    const VertexFormat& layout = *VertexFormat_Get(VertexFormat_End());
    const int vertices = VertexBuffer_CreateFrom(layout, as_bytes("aaaabbbbcccc"));
    EXPECT_EQ(text_of(call("buffer_create_from_vertex_buffer", vertices, 0, 1)), "aaaabbbbcccc");
    const RValue part = call("buffer_create_from_vertex_buffer_ext", vertices, 1, 1, 1, 99);
    call("buffer_copy_from_vertex_buffer", vertices, 0, 1, part, 6);
    EXPECT_EQ(text_of(part), "bbbbccaaaa");
    EXPECT_EQ(error_of([&] { call("buffer_copy_from_vertex_buffer", vertices, 3, 1, part, 0); }),
              "buffer_copy_from_vertex_buffer: Specified start vertex out of range.");
}

}  // namespace
}  // namespace skl::test
