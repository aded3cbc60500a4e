// The built-ins that draw and measure text.
#include "runtime/builtins/builtins.h"
#include "runtime/builtins/draw_arguments.h"
#include "runtime/builtins/typed_builtin.h"
#include "runtime/draw/text.h"

namespace skl {
namespace {

// The runs of arguments that may follow the position and the text, in this order.
enum TextExtras { kPlain = 0, kWrapped = 1, kTransformed = 2, kColoured = 4 };

constexpr int argument_count(int extras) {
    return 3 + (extras & kWrapped ? 2 : 0) + (extras & kTransformed ? 3 : 0) + (extras & kColoured ? 5 : 0);
}

void draw_text(const Args& args, int extras) {
    const float x = args.float32(0);
    const float y = args.float32(1);
    const std::string text = args.string(2);
    const int separation = extras & kWrapped ? args.int32(3) : kFontLineHeight;
    const int width = extras & kWrapped ? args.int32(4) : kNoWrap;
    const int transform = argument_count(extras & kWrapped);
    const int colours = argument_count(extras & ~kColoured);

    switch (extras & ~kWrapped) {
        case kPlain: return Text_Draw(x, y, text, separation, width);
        case kColoured:
            return Text_DrawColour(x, y, text, separation, width, Args_CornerColours(args, colours),
                                   args.float32(colours + 4));
        case kTransformed:
            return Text_DrawTransformed(x, y, text, separation, width, args.float32(transform),
                                        args.float32(transform + 1), args.float32(transform + 2));
        default:
            return Text_DrawTransformedColour(x, y, text, separation, width, args.float32(transform),
                                              args.float32(transform + 1), args.float32(transform + 2),
                                              Args_CornerColours(args, colours), args.float32(colours + 4));
    }
}

template <int kExtras>
void register_form(const char* name) {
    Builtin_RegisterSpellings(
        name, [](SKL_NATIVE_PARAMETERS) { draw_text(args, kExtras); }, argument_count(kExtras));
}

}  // namespace

SKL_BUILTIN_GROUP(Text) {
    register_form<kPlain>("draw_text");
    register_form<kWrapped>("draw_text_ext");
    register_form<kColoured>("draw_text_colour");
    register_form<kWrapped | kColoured>("draw_text_ext_colour");
    register_form<kTransformed>("draw_text_transformed");
    register_form<kWrapped | kTransformed>("draw_text_ext_transformed");
    register_form<kTransformed | kColoured>("draw_text_transformed_colour");
    register_form<kWrapped | kTransformed | kColoured>("draw_text_ext_transformed_colour");

    Builtin_Bind<Text_SetFont>("draw_set_font");
    Builtin_Bind<Text_GetFont>("draw_get_font");
    Builtin_Bind<Text_SetHAlign>("draw_set_halign");
    Builtin_Bind<Text_GetHAlign>("draw_get_halign");
    Builtin_Bind<Text_SetVAlign>("draw_set_valign");
    Builtin_Bind<Text_GetVAlign>("draw_get_valign");
}

SKL_BUILTIN(string_width, 1) { result = Text_Width(args.string(0)); }
SKL_BUILTIN(string_height, 1) { result = Text_Height(args.string(0)); }
SKL_BUILTIN(string_width_ext, 3) { result = Text_Width(args.string(0), args.int32(2)); }
SKL_BUILTIN(string_height_ext, 3) { result = Text_Height(args.string(0), args.int32(1), args.int32(2)); }

}  // namespace skl
