// The built-ins that digest or encode a text or a file.
#include "runtime/base/base64.h"
#include "runtime/base/digest.h"
#include "runtime/base/utf8.h"
#include "runtime/builtins/builtins.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

using Digest = std::string (*)(ByteView message);

Bytes utf16_little_endian(std::string_view text) {
    constexpr char32_t kFirstPaired = 0x10000;
    ByteWriter units;
    for (const char32_t character : utf8_decode(text)) {
        if (character >= kFirstPaired) units.u16(0xD800 + ((character - kFirstPaired) >> 10));
        units.u16(character >= kFirstPaired ? 0xDC00 + (character & 0x3FF) : character);
    }
    return units.take();
}

template <Digest Function>
void digest_utf8(SKL_NATIVE_PARAMETERS) {
    result = Function(as_bytes(args.string(0)));
}

template <Digest Function>
void digest_utf16(SKL_NATIVE_PARAMETERS) {
    result = Function(utf16_little_endian(args.string(0)));
}

// The empty text for a missing file, which must not pass for an empty one.
template <Digest Function>
void digest_file(SKL_NATIVE_PARAMETERS) {
    const std::optional<Bytes> file = LoadSave_ReadEitherArea(args.string(0));
    result = file ? Function(*file) : "";
}

template <Digest Function>
void register_digest(const std::string& prefix) {
    Code_Function_Register(prefix + "_string_utf8", digest_utf8<Function>, 1);
    Code_Function_Register(prefix + "_string_unicode", digest_utf16<Function>, 1);
    Code_Function_Register(prefix + "_file", digest_file<Function>, 1);
}

}  // namespace

SKL_BUILTIN_GROUP(Digests) {
    register_digest<MD5_Text>("md5");
    register_digest<SHA1_Text>("sha1");
}

SKL_BUILTIN(base64_encode, 1) { result = Base64_Encode(as_bytes(args.string(0))); }

SKL_BUILTIN(base64_decode, 1) {
    const std::string decoded(as_text(Base64_Decode(args.string(0))));
    result = decoded.substr(0, decoded.find('\0'));
}

}  // namespace skl
