// The setup header of a Vorbis stream, which describes its codes. The decoder trusts it, so that a crafted
// one makes it crash, hang or take all memory.
#pragma once

#include <ogg/ogg.h>

namespace skl {

// False for a header that the decoder must not see. It refuses other faults itself.
bool Vorbis_IsSetupSafe(const ogg_packet& header, int channels);

}  // namespace skl
