// "Secure" maps: a signature of this machine, then the map's JSON text in Base64. That keeps a file from
// being carried to another machine by accident. It neither hides the contents nor shows that they were
// edited.
#pragma once

#include <string>
#include <string_view>

namespace skl {

// An index that names no map gives the text of an empty one.
std::string DS_MapSecure_Encode(int map);

// The index of a new map, or -1 for another machine's text and for a damaged one.
int DS_MapSecure_Decode(std::string_view text);

}  // namespace skl
