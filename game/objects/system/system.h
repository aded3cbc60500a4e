// What the lasting objects share with the screens.
#pragma once

#include "game/game.h"

namespace game {

// A placeholder. The menus show it, and the title's last row opens it.
inline constexpr const char* kHomePage = "https://marrowfang.example.org";

// The game is drawn at three times the size of the view.
inline constexpr int kSurfaceScale = 3;
inline constexpr int kSurfaceWidth = kViewWidth * kSurfaceScale;
inline constexpr int kSurfaceHeight = kViewHeight * kSurfaceScale;

inline constexpr int kCentreX = kViewWidth / 2;
inline constexpr int kMenuPitch = 12;

inline const Var sel{"sel"};                  // where a menu's cursor is
inline const Var faint_until{"faint_until"};  // in `global`: the time until which bombs flash faintly

inline bool start_pressed() { return bool(first(obj::o_input)[start]()); }

// A menu shows its cursor by colour alone.
inline int row_colour(bool selected) { return selected ? c_lime : c_white; }

// Centred rows of Chinese text; the row `sel` is the selected one.
void draw_menu(Self self, Num top, const Val& rows);
void draw_home_page(Num top);

// Stops the music, forgets the run and opens the title.
void quit_to_title();

}  // namespace game
