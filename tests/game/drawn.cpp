#include "tests/game/drawn.h"

#include "runtime/core/calls/builtin.h"
#include "tests/support/core_test.h"

namespace game {
namespace {

std::vector<std::string> g_calls;

std::string place(Num at_x, Num at_y) { return " at " + string(at_x) + "," + string(at_y); }

std::string scale(Num xscale, Num yscale) {
    if (xscale == 1 && yscale == 1) return "";
    if (xscale == -1 && yscale == 1) return " mirrored";
    return " x" + string(xscale) + (xscale == yscale ? "" : "," + string(yscale));
}

std::string turn(Num angle) { return angle == 0 ? "" : " turned " + string(angle); }

std::string colour(Num colour) {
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

std::string opacity(Num alpha) { return alpha == 1 ? "" : " " + string(round(alpha * 100)) + "%"; }

std::string picture(Num sprite, Num frame) {
    return string(Val(skl::test::call("sprite_get_name", sprite.value()))) + "#" + string(floor(frame));
}

void record_self(SKL_NATIVE_PARAMETERS) {
    const Self drawer{self, other};
    g_calls.push_back(picture(drawer[sprite_index], drawer[image_index]) + place(drawer[x], drawer[y]) +
                      scale(drawer[image_xscale], drawer[image_yscale]) + turn(drawer[image_angle]) +
                      colour(drawer[image_blend]) + opacity(drawer[image_alpha]));
}

void record_sprite(SKL_NATIVE_PARAMETERS) {
    g_calls.push_back(picture(args.real(0), args.real(1)) + place(args.real(2), args.real(3)));
}

void record_sprite_ext(SKL_NATIVE_PARAMETERS) {
    g_calls.push_back(picture(args.real(0), args.real(1)) + place(args.real(2), args.real(3)) +
                      scale(args.real(4), args.real(5)) + turn(args.real(6)) + colour(args.real(7)) +
                      opacity(args.real(8)));
}

void record_sprite_part(SKL_NATIVE_PARAMETERS) {
    g_calls.push_back(picture(args.real(0), args.real(1)) + " from " + string(args.real(2)) + "," +
                      string(args.real(3)) + " size " + string(args.real(4)) + "," + string(args.real(5)) +
                      place(args.real(6), args.real(7)) + scale(args.real(8), args.real(9)) +
                      colour(args.real(10)) + opacity(args.real(11)));
}

void record_box(SKL_NATIVE_PARAMETERS) {
    g_calls.push_back("box" + place(args.real(0), args.real(1)) + " to " + string(args.real(2)) + "," +
                      string(args.real(3)) + colour(args.real(4)) +
                      opacity(Val(skl::test::call("draw_get_alpha"))));
}

void record_text(SKL_NATIVE_PARAMETERS) {
    const Val font(skl::test::call("draw_get_font")), align(skl::test::call("draw_get_halign"));
    g_calls.push_back((font == first(obj::o_view)[zh] ? "zh " : "en ") + args.string(2) +
                      place(args.real(0), args.real(1)) +
                      (align == fa_center  ? " centred"
                       : align == fa_right ? " to the left"
                                           : "") +
                      colour(args.real(6)) + scale(args.real(3), args.real(4)) + turn(args.real(5)));
}

// All that game code draws with.
constexpr std::pair<const char*, skl::NativeFunction> kRecorders[] = {
    {"draw_self", record_self},
    {"draw_sprite", record_sprite},
    {"draw_sprite_ext", record_sprite_ext},
    {"draw_sprite_part_ext", record_sprite_part},
    {"draw_rectangle_color", record_box},
    {"draw_text_transformed_color", record_text}};

}  // namespace

std::vector<std::string> drawn(const std::function<void()>& draw) {
    std::vector<skl::NativeFunction> replaced;
    for (const auto& [name, recorder] : kRecorders) {
        replaced.push_back(skl::BuiltinFunctionTable()[skl::Builtin_Find(name)].handler);
        skl::Code_Function_Rebind(name, recorder);
    }
    g_calls.clear();
    draw();
    for (size_t i = 0; i < replaced.size(); ++i) {
        skl::Code_Function_Rebind(kRecorders[i].first, replaced[i]);
    }
    return std::exchange(g_calls, {});
}

std::vector<std::string> drawn_by(Self instance, int draw_event) {
    constexpr int kDrawEvents = 8;
    return drawn([&] { skl::test::call_on(instance.object(), "event_perform", {kDrawEvents, draw_event}); });
}

}  // namespace game
