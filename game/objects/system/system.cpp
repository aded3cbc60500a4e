#include "game/objects/system/system.h"

namespace game {

void draw_menu(Self self, Num top, const Val& rows) {
    for (int row = 0; row < array_length(rows); ++row) {
        show_zh_text(kCentreX, top + kMenuPitch * row, rows[row], fa_center, row_colour(self[sel] == row));
    }
}

void draw_home_page(Num top) { show_en_text(kCentreX, top, kHomePage, fa_center, c_yellow); }

void quit_to_title() {
    first(obj::o_audio)[bgm_stop]();
    first(obj::o_game)[reset]();
    room_goto(room::r_title);
}

}  // namespace game
