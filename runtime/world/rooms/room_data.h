// The parts of a ROOM record that rooms and layers both read.
#pragma once

#include "runtime/base/colour.h"
#include "runtime/data/reader.h"
#include "runtime/world/rooms/room.h"

namespace skl {

// The records of the list whose offset comes next; none when that is 0.
inline std::vector<DataReader> Room_ReadList(DataReader& record) {
    std::optional<DataReader> list = record.optional_record();
    return list ? list->list() : std::vector<DataReader>{};
}

// A word with the blend colour below and the opacity in the top byte.
template <typename Tinted>
void Room_ReadColour(DataReader& record, Tinted& target) {
    const uint32_t colour = record.u32();
    target.blend = colour & kColourMask;
    target.alpha = static_cast<float>(colour >> 24) / 255;
}

// A whole number that is kept as a float.
inline float Room_ReadWhole(DataReader& record) { return static_cast<float>(record.i32()); }

RoomTile Room_ReadTile(DataReader record);

void Layer_BuildFromRoomData(CRoom& room, const std::vector<DataReader>& layers);

}  // namespace skl
