#include "runtime/storage/ds/secure_map.h"

#include "runtime/base/base64.h"
#include "runtime/base/digest.h"
#include "runtime/platform/system.h"
#include "runtime/storage/json.h"

namespace skl {
namespace {

// The words of two digests in turn.
std::string DS_MapSecure_BuildSignature() {
    constexpr size_t kWordDigits = 8;
    const std::string identity = OS_GetMachineIdentity();
    const std::string first = SHA1_Text(as_bytes("map:" + identity));
    const std::string second = SHA1_Text(as_bytes(identity + ":map"));
    std::string signature;
    for (size_t at = 0; at < first.size(); at += kWordDigits) {
        signature += first.substr(at, kWordDigits) + second.substr(at, kWordDigits);
    }
    return signature;
}

}  // namespace

std::string DS_MapSecure_Encode(int map) {
    const std::string json = Json_EncodeMap(map, JsonLayout::Spaced).value_or("{ }");
    return DS_MapSecure_BuildSignature() + Base64_Encode(as_bytes(json + '\0'));
}

int DS_MapSecure_Decode(std::string_view text) {
    const std::string signature = DS_MapSecure_BuildSignature();
    if (!text.starts_with(signature)) return -1;
    return Json_DecodeToMap(as_text(Base64_Decode(text.substr(signature.size()))));
}

}  // namespace skl
