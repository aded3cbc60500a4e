// Lets one description of a frame's layout serve both for writing and for reading it.
#pragma once

#include "runtime/base/bytes.h"

namespace skl {

// `Flag` is the stored type of a bool. All numbers are 32 bits wide.
template <typename Flag>
struct FieldWriter {
    ByteWriter& out;
    void operator()(bool flag) const { out.write(Flag{flag}); }
    void operator()(int number) const { out.i32(number); }
    void operator()(char32_t character) const { out.u32(character); }
};

template <typename Flag>
struct FieldReader {
    ByteReader& in;
    void operator()(bool& flag) const { flag = in.read<Flag>() > 0; }
    void operator()(int& number) const { number = in.i32(); }
    void operator()(char32_t& character) const { character = in.u32(); }
};

}  // namespace skl
