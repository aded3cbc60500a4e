// What the menus of o_title share with its two screens for binding keys and buttons.
#pragma once

#include "game/objects/screens/screen.h"
#include "game/objects/system/input.h"

namespace game {

// In `step`.
enum TitlePhase {
    kZoom,
    kPressStart,
    kStartAccepted,
    kMainMenu,
    kModeMenu,
    kRunStarting,
    kSettings,
    kKeyScreen,
    kPadScreen,
    kNoPadNotice
};

enum SettingsRow { kKeysRow, kPadRow, kRandomGunsRow, kDeadBulletsRow, kOneBloodRow, kLeaveSettingsRow };

inline const Var sel2{"sel2"};    // the player whose column the cursor is in
inline const Var input{"input"};  // the next key or button will be bound

inline void open_menu(Self self, TitlePhase phase, int row = 0) {
    self[step] = phase;
    self[sel] = row;
}

void open_key_screen(Self self);
void step_key_screen(Self self);
void draw_key_screen(Self self);

void open_pad_screen(Self self);
void step_pad_screen(Self self);
void draw_pad_screen(Self self);

}  // namespace game
