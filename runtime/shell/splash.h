// The picture that the window shows while the game loads.
#pragma once

#include <string>

namespace skl {

// Presents the image once, centred and as large as fits. Does nothing for a missing or bad file.
void Splash_Show(const std::string& path);

}  // namespace skl
