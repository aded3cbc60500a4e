// The message digests MD5 (RFC 1321) and SHA-1 (FIPS 180-1): begin, add any number of ranges, finish.
#pragma once

#include <array>
#include <string>

#include "runtime/base/bytes.h"

namespace skl {

// The part of a message that does not fill a block yet.
struct DigestInput {
    std::array<uint8_t, 64> block{};
    uint64_t length = 0;  // of the whole message so far
};

struct Md5Context {
    std::array<uint32_t, 4> state{};
    DigestInput input;
};

void MD5_Begin(Md5Context& context);
void MD5_AddBytes(Md5Context& context, ByteView bytes);
// Gives the digest as 32 lower-case hexadecimal digits.
std::string MD5_Finish(Md5Context& context);
std::string MD5_Text(ByteView message);

struct Sha1Context {
    std::array<uint32_t, 5> state{};  // the digest, once finished
    DigestInput input;
    bool computed = false;
    bool corrupted = false;
};

void SHA1_Begin(Sha1Context& context);
void SHA1_AddBytes(Sha1Context& context, ByteView bytes);
// False when bytes were added after an earlier finish.
bool SHA1_Finish(Sha1Context& context);
// 40 lower-case hexadecimal digits.
std::string SHA1_Text(const Sha1Context& finished);
std::string SHA1_Text(ByteView message);

}  // namespace skl
