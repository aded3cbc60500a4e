// The text routines of common.h.
#include "game/game.h"

namespace game {

void show_text(Num at_x, Num at_y, const Val& text, Num align, Num colour, Num xscale, Num yscale,
               Num angle) {
    SKL_FRAME(show_text);
    draw_set_halign(align);
    draw_text_transformed_color(at_x, at_y, text, xscale, yscale, angle, colour, colour, colour, colour, 1);
}

void show_en_text(Num at_x, Num at_y, const Val& text, Align align, Colour colour, Scale xscale, Scale yscale,
                  Angle angle) {
    SKL_FRAME(show_en_text);
    draw_set_font(first(obj::o_view)[en]);
    show_text(at_x, at_y, text, align, colour, xscale, yscale, angle);
}

void show_zh_text(Num at_x, Num at_y, const Val& text, Align align, Colour colour, Scale xscale, Scale yscale,
                  Angle angle) {
    SKL_FRAME(show_zh_text);
    draw_set_font(first(obj::o_view)[zh]);
    show_text(at_x, at_y, text, align, colour, xscale, yscale, angle);
}

void show_shadow_text(Num at_x, Num at_y, const Val& text, Num align, Num colour, Num shadow, Num xscale,
                      Num yscale, Num angle) {
    SKL_FRAME(show_shadow_text);
    for (const Point offset : {Point{xscale, 0}, Point{0, yscale}, Point{xscale, yscale}}) {
        show_text(at_x + offset.x, at_y + offset.y, text, align, shadow, xscale, yscale, angle);
    }
    show_text(at_x, at_y, text, align, colour, xscale, yscale, angle);
}

void show_en_shadow_text(Num at_x, Num at_y, const Val& text, Align align, Colour colour, Shadow shadow,
                         Scale xscale, Scale yscale, Angle angle) {
    SKL_FRAME(show_en_shadow_text);
    draw_set_font(first(obj::o_view)[en]);
    show_shadow_text(at_x, at_y, text, align, colour, shadow, xscale, yscale, angle);
}

void show_zh_shadow_text(Num at_x, Num at_y, const Val& text, Align align, Colour colour, Shadow shadow,
                         Scale xscale, Scale yscale, Angle angle) {
    SKL_FRAME(show_zh_shadow_text);
    draw_set_font(first(obj::o_view)[zh]);
    show_shadow_text(at_x, at_y, text, align, colour, shadow, xscale, yscale, angle);
}

std::string num_string(const Val& number, int width) {
    const std::string digits = string(number);
    return std::string(std::max<ptrdiff_t>(width - std::ssize(digits), 0), '0') + digits;
}

}  // namespace game
