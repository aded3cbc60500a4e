// The effects of layers: making them from the room data, stepping them, and telling them what happens.
// graphics/effects/ has the effects themselves.
#pragma once

#include <string_view>

namespace skl {

class CRoom;
class IBuffer;

// Once before the first room: gives the layers of all rooms their effects.
void Effects_Init();

// Once a frame. Null stands for the current room.
void Effects_StepLayers(CRoom* room = nullptr);

// Calls the method of that name, such as "room_start", on the room's layer effects.
void Effects_BroadcastLayerEvent(std::string_view method, CRoom* room = nullptr, bool visible_only = false);

// The effects of a live room, for a saved game. Those that it has from its template stay shared with that.
// Reading may run the constructors of effects.
void Effects_SerialiseLayers(IBuffer& out, const CRoom& room, const CRoom* source);
void Effects_DeserialiseLayers(IBuffer& in, CRoom& room, const CRoom* source);

// At the game's end.
void Effects_RemoveAllLayerEffects();

}  // namespace skl
