// The end of all that this folder keeps.
#pragma once

namespace skl {

// Deletes all fonts and puts back the first drawing state. Before the textures are freed.
void Draw_Shutdown();

}  // namespace skl
