#include "runtime/net/diagnostics.h"

#include <algorithm>

#include "runtime/data/launch_options.h"
#include "runtime/platform/sockets.h"

namespace skl {

void Socket_PrintWSAError() { g_DebugConsole.Output("%s", Socket_ErrorText(Socket_LastError())); }

void Socket_HexDump(TConsole& console, ByteView bytes) {
    constexpr size_t kPerLine = 16;
    for (size_t offset = 0; offset < bytes.size(); offset += kPerLine) {
        std::string digits, characters;
        for (const char c : as_text(bytes).substr(offset, kPerLine)) {
            const bool is_letter = ascii_lower(c) >= 'a' && ascii_lower(c) <= 'z';
            digits += format(" %02x", static_cast<uint8_t>(c));
            characters += {' ', is_letter || is_digit(c) ? c : '.'};
        }
        console.Output("%08zx :: %s\t%s\n", offset, digits.c_str(), characters.c_str());
    }
}

void Socket_Trace(const char* label, ByteView bytes) {
    if (!g_Launch.network_debug) return;
    g_DebugConsole.Output("%s", label);
    Socket_HexDump(g_DebugConsole, bytes);
}

}  // namespace skl
