// A live wallpaper's connection to its companion, the program on this machine that shows its settings.
//
// Each message is a 32-bit count and that many bytes of a JSON object with a "type" and perhaps a "value".
#pragma once

#include <string_view>

namespace skl {

inline constexpr int kCompanionPort = 38183;

// Connects, and again every ten seconds until a connection holds. Without it, the others do nothing.
void Wallpaper_Start(int port = kCompanionPort);
void Wallpaper_Stop();

// The frame's stage. A message that makes no sense is printed and passed over.
void Wallpaper_Process();

void Wallpaper_Send(std::string_view text);

}  // namespace skl
