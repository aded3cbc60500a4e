// Draws the current room, once a frame: its views, the application surface, the GUI and the cursor.
#pragma once

namespace skl {

void DrawRoom();

}  // namespace skl
