#include "tests/game/drawing.h"

#include "runtime/core/builtin.h"

namespace game {
namespace {

std::vector<std::string> g_calls;

std::string at(const skl::Args& args, int first) {
    return " at " + string(args.real(first)) + "," + string(args.real(first + 1));
}

std::string scaled(double xscale, double yscale) {
    if (xscale == 1 && yscale == 1) return "";
    if (xscale == -1 && yscale == 1) return " mirrored";
    return xscale == yscale ? " x" + string(xscale) : " x" + string(xscale) + "," + string(yscale);
}

std::string colour_name(int colour) {
    for (const auto& [known, name] : {std::pair{c_white, ""},
                                      {c_black, " black"},
                                      {c_red, " red"},
                                      {c_lime, " lime"},
                                      {c_yellow, " yellow"},
                                      {c_aqua, " aqua"},
                                      {c_orange, " orange"}}) {
        if (colour == known) return name;
    }
    return " colour " + string(colour);
}

std::string opacity(double alpha) { return alpha == 1 ? "" : " " + string(std::round(alpha * 100)) + "%"; }

std::string frame(const skl::Args& args) {
    return string(Val(skl::test::call("sprite_get_name", args.real(0)))) + "#" + string(args.real(1));
}

void record_text(SKL_NATIVE_PARAMETERS) {
    const Val font(skl::test::call("draw_get_font")), align(skl::test::call("draw_get_halign"));
    g_calls.push_back((font == first(obj::o_view)[zh] ? "zh " : "en ") + args.string(2) + at(args, 0) +
                      (align == fa_center ? " centred" : "") + colour_name(args.int32(6)) +
                      scaled(args.real(3), args.real(4)));
}

void record_self(SKL_NATIVE_PARAMETERS) { g_calls.push_back("self"); }

void record_sprite(SKL_NATIVE_PARAMETERS) { g_calls.push_back(frame(args) + at(args, 2)); }

void record_scaled_sprite(SKL_NATIVE_PARAMETERS) {
    g_calls.push_back(frame(args) + at(args, 2) + scaled(args.real(4), args.real(5)) + opacity(args.real(8)));
}

void record_part(SKL_NATIVE_PARAMETERS) {
    g_calls.push_back(frame(args) + " from " + string(args.real(2)) + "," + string(args.real(3)) +
                      at(args, 6) + opacity(args.real(11)));
}

void record_rectangle(SKL_NATIVE_PARAMETERS) {
    g_calls.push_back("box" + at(args, 0) + " to " + string(args.real(2)) + "," + string(args.real(3)) +
                      colour_name(args.int32(4)) +
                      opacity(skl::RValue_ToReal(skl::test::call("draw_get_alpha"))));
}

constexpr std::pair<const char*, skl::NativeFunction> kRecorders[] = {
    {"draw_text_transformed_color", record_text},
    {"draw_self", record_self},
    {"draw_sprite", record_sprite},
    {"draw_sprite_ext", record_scaled_sprite},
    {"draw_sprite_part_ext", record_part},
    {"draw_rectangle_color", record_rectangle}};

}  // namespace

std::vector<std::string> drawn_by(Self instance, DrawEvent event) {
    return drawn_by([&] {
        skl::test::call_on(instance.object(), "event_perform",
                           {skl::RValue(8.0), skl::RValue(Num(event).value())});
    });
}

std::vector<std::string> drawn_by(const std::function<void()>& routine) {
    std::vector<skl::NativeFunction> replaced;
    for (const auto& [name, recorder] : kRecorders) {
        replaced.push_back(skl::BuiltinFunctionTable()[skl::Builtin_Find(name)].handler);
        skl::Code_Function_Rebind(name, recorder);
    }
    routine();
    for (size_t i = 0; i < replaced.size(); ++i) {
        skl::Code_Function_Rebind(kRecorders[i].first, replaced[i]);
    }
    return std::exchange(g_calls, {});
}

}  // namespace game
