#include "runtime/graphics/vertex_buffer.h"

#include "runtime/storage/buffer/buffer_table.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/fake_devices.h"
#include "tests/support/graphics_test.h"

namespace skl::test {
namespace {

using testing::HasSubstr;

constexpr int kPoints = 1, kTriangles = 4, kStrip = 5, kFan = 6;

struct FlatVertex {
    float x, y;
    uint32_t colour;
};

RValue format_of(std::initializer_list<std::string> elements) {
    call("vertex_format_begin");
    for (const std::string& element : elements) call("vertex_format_add_" + element);
    return call("vertex_format_end");
}

template <typename Base>
struct WithVertexBuffer : Base {
    WithVertexBuffer() { call("vertex_begin", buffer, format); }

    void add(float x, float y) {
        call("vertex_position", buffer, x, y);
        call("vertex_argb", buffer, kOpaqueGreen);
    }

    const RValue format = format_of({"position", "colour"});
    const RValue buffer = call("vertex_create_buffer_ext", 10);
};

using VertexBuffers = WithVertexBuffer<RecordingTest>;
using VertexPixels = WithVertexBuffer<PixelTest>;

TEST_F(VertexBuffers, FormatsArePackedAndLimited) {
    const VertexFormat* made =
        VertexFormat_Get(RValue_ToInt32(format_of({"position_3d", "color", "texcoord", "texcoord"})));
    EXPECT_EQ(made->id, 0x1000001);
    EXPECT_EQ(made->size, 32);
    EXPECT_EQ(made->usage_flags, 0x16u);
    EXPECT_EQ(made->Find(VertexUsage::TexCoord, 1)->offset, 24);

    expect_errors(
        {{"vertex_format_add_color", {}, "vertex_format_add_colour(): haven't started a new format."}});
    call("vertex_format_begin");
    for (int i = 0; i < 32; ++i) call("vertex_format_add_custom", 1, 6);
    expect_errors({{"vertex_format_add_normal", {}, "vertex_format_add_normal(): Too many elements"},
                   {"vertex_format_add_custom", {7, 1}, "vertex_format_add_custom(): illegal types"}});
    EXPECT_TRUE(VertexFormat_Get(VertexFormat_End())->Find(VertexUsage::TexCoord, 31));
}

TEST_F(VertexBuffers, EachKindOfElementHasItsWriter) {
    constexpr int kFloat1 = 1, kFloat3 = 3, kFloat4 = 4, kBytes = 6, kTexCoord = 4;
    call("vertex_format_begin");
    for (const char* element : {"position_3d", "colour", "textcoord"})
        call(std::string("vertex_format_add_") + element);
    for (const int type : {kFloat1, kFloat3, kFloat4, kBytes})
        call("vertex_format_add_custom", type, kTexCoord);
    const RValue mixed = call("vertex_format_end"), vertices = call("vertex_create_buffer");
    call("vertex_begin", vertices, mixed);
    call("vertex_position_3d", vertices, 1, 2, 3);
    call("vertex_color", vertices, 0x030201, 1);
    call("vertex_texcoord", vertices, 4, 5);
    call("vertex_float1", vertices, 6);
    call("vertex_float3", vertices, 7, 8, 9);
    call("vertex_float4", vertices, 10, 11, 12, 13);
    call("vertex_ubyte4", vertices, 14, 15, 16, 256 + 17);
    call("vertex_end", vertices);

    ByteReader data(VertexBuffer_Get(RValue_ToInt32(vertices))->data);
    EXPECT_EQ((data.read<std::array<float, 3>>()), (std::array<float, 3>{1, 2, 3}));
    EXPECT_EQ(data.u32(), 0xFF030201);
    EXPECT_EQ((data.read<std::array<float, 10>>()),
              (std::array<float, 10>{4, 5, 6, 7, 8, 9, 10, 11, 12, 13}));
    EXPECT_EQ(data.u32(), 0x11100F0Eu);

    EXPECT_EQ(call("vertex_get_number", vertices), 1);
    EXPECT_EQ(call("vertex_delete_buffer", vertices), -1);
    expect_errors(
        {{"vertex_get_number", {vertices}, "vertex_get_number: specified vertex buffer doesn't exists"}});
}

TEST_F(VertexBuffers, ElementsLandAtTheirOffsetsInAnyOrder) {
    call("vertex_colour", buffer, 0x0000FF, 0.5);
    EXPECT_THAT(take_console(),
                HasSubstr("warning - vertex_colour - vertex buffer is being filled out of order"));
    expect_errors({
        {"vertex_argb",
         {buffer, 0},
         "VERTEX BUILDER: element already written, must write the whole vertex first\n\n"},
        {"vertex_normal",
         {buffer, 0, 0, 1},
         "VERTEX BUILDER: Vertex format does not contain selected type.\n\n"},
        {"vertex_end", {buffer}, "Must finish writing vertex before end."},
        {"vertex_submit",
         {buffer, kPoints, -1},
         "vertex_submit: Must finish with vertex_end() before submitting."},
    });
    call("vertex_float2", buffer, 3, 4);
    call("vertex_end", buffer);
    call("vertex_submit", buffer, kPoints, 123456789);  // no texture, and no address either
    EXPECT_THAT(take_draws().at(0).vertices<FlatVertex>(),
                testing::ElementsAre(testing::FieldsAre(3, 4, 0x7F0000FF)));
}

TEST_F(VertexBuffers, LongListsAreDrawnAndLongStripsRefused) {
    VertexBuffer_SetReleaseMode(false);
    for (int i = 0; i < 20001; ++i) add(i, 0);
    call("vertex_position", 99, 0, 0);
    call("vertex_end", buffer);
    call("vertex_submit", buffer, kStrip, -1);
    EXPECT_EQ(take_console(), "vertex_submit()::size exceeds maximum allowable size\n");
    call("vertex_submit", buffer, kTriangles, -1);
    EXPECT_EQ(take_draws().at(0).vertices<FlatVertex>().at(20000).x, 20000);
}

TEST_F(VertexBuffers, ASurplusVertexDoesNotShiftWhatFollows) {
    for (int i = 0; i < 4; ++i) add(i, 0);
    call("vertex_end", buffer);
    for (int twice = 0; twice < 2; ++twice) call("vertex_submit", buffer, kTriangles, -1);
    const std::vector<RecordedDraw> draws = take_draws();
    EXPECT_EQ(draws.size(), 1u);
    EXPECT_EQ(draws[0].vertices<FlatVertex>().at(3).x, 0);
}

TEST_F(VertexBuffers, AFormatMayGoOrChangeInTheMiddleOfABuild) {
    call("vertex_end", buffer);
    const RValue narrow = format_of({"colour"});
    call("vertex_begin", buffer, narrow);
    for (int i = 0; i < 64; ++i) call("vertex_argb", buffer, 0);
    call("vertex_submit", buffer, kPoints, -1);
    EXPECT_EQ(take_draws().at(0).vertex_count, 21);

    call("vertex_format_delete", narrow);
    expect_errors({{"vertex_argb", {buffer, 0}, "VERTEX BUILDER: vertex format invalid\n\n"}});
}

TEST_F(VertexBuffers, AFailedFreezeKeepsTheVertices) {
    FakeDialogs dialogs;
    Dialogs_Set(&dialogs);
    add(1, 2);
    call("vertex_end", buffer);
    device().behaviour.out_of_memory = true;
    EXPECT_EQ(call("vertex_freeze", buffer), -1);
    Dialogs_Set(nullptr);
    device().behaviour.out_of_memory = false;
    EXPECT_EQ(call("vertex_freeze", buffer), 0);

    expect_errors({{"vertex_submit", {buffer, kFan, -1}, "vertex_submit: Primitive type error."},
                   {"vertex_begin", {buffer, format}, "Illegal vertex buffer specified"}});
    EXPECT_EQ(call("vertex_get_buffer_size", buffer), 256);
    call("vertex_submit", buffer, kPoints, -1);
    EXPECT_EQ(take_draws().at(0).vertices<FlatVertex>().at(0).y, 2);
}

TEST_F(VertexBuffers, ComeFromByteBuffers) {
    Bytes bytes(100);
    bytes[98] = 7;
    const int source = Buffer_CreateFromMemory(bytes);
    EXPECT_EQ(call("vertex_get_number", call("vertex_create_buffer_from_buffer", source, format)), 8);
    const RValue tail = call("vertex_create_buffer_from_buffer_ext", source, format, 98, 1);
    EXPECT_EQ(VertexBuffer_Get(RValue_ToInt32(tail))->data, (Bytes{7, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
    for (const int count : {-1, 0x20000000}) {
        expect_errors({{"vertex_create_buffer_from_buffer_ext",
                        {source, format, 0, count},
                        "vertex_create_buffer_from_buffer_ext: could not create vertex buffer"}});
    }
    Buffer_FreeAll();
}

TEST_F(VertexPixels, AFrozenBufferDrawsInTurnWithTheBatch) {
    add(0, 0);
    add(32, 0);
    add(0, 32);
    call("vertex_end", buffer);
    call("vertex_freeze", buffer);
    draw_quad({0, 0, 64, 64}, kOpaqueRed);
    call("vertex_submit", buffer, kTriangles, -1);
    draw_quad({0, 0, 2, 2}, kOpaqueBlue);
    EXPECT_EQ(pixel(1, 1), kOpaqueBlue);
    EXPECT_EQ(pixel(5, 5), kOpaqueGreen);
    EXPECT_EQ(pixel(30, 30), kOpaqueRed);
}

}  // namespace
}  // namespace skl::test
