#include "runtime/storage/files/url.h"

#include "runtime/core/reports/error.h"
#include "runtime/data/launch_options.h"
#include "runtime/platform/system.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

// In lower case; empty when there is none. A single letter is a drive.
std::string scheme_of(const std::string& address) {
    const std::string lower = ascii_lower(address);
    const size_t end = lower.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789+-.");
    const bool found = end != lower.npos && end > 1 && lower[end] == ':' && lower[0] >= 'a';
    return found ? lower.substr(0, end) : "";
}

}  // namespace

bool URL_Open(const std::string& address) {
    const std::string scheme = scheme_of(address);
    if (scheme == "file" || scheme == "javascript") {
        Error_Raise("Requested URI protocol is not supported.");
        return false;
    }
    const std::string target = scheme.empty() ? LoadSave_FindFile(address) : address;
    if (target.empty()) {
        Error_Raise(
            "Protocol missing from URL. Should start with http, https, mailto etc or reference a saved or "
            "included file.");
        return false;
    }
    return !g_Launch.headless && OS_OpenURL(target);
}

}  // namespace skl
