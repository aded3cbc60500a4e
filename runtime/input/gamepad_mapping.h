// Mappings, which turn a raw pad's inputs into the standard layout, and their database. A mapping's text is
// "identity,name," and then fields such as "a:b2," "lefty:a1~," "+rightx:-a3," and "dpup:h0.1,".
#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>

#include "runtime/input/gamepad.h"

namespace skl {

struct MappingEntry {
    enum class Kind { None, Axis, Button, Hat };
    enum class Half { Both, Positive, Negative };

    Kind kind = Kind::None;
    int index = -1;
    int hat_mask = -1;
    Half half = Half::Both;  // of the input axis
    bool inverted = false;
};

// Targets 0 to 15 are the buttons in the order of the script constants. Each stick axis is followed by its
// positive and its negative half.
enum MappingTarget : int {
    kTargetLeftX = 16,
    kTargetLeftY = 19,
    kTargetRightX = 22,
    kTargetRightY = 25,
    kTargetBack = 28,
    kTargetCount,
};

struct GamepadMapping {
    enum class Platform { Windows, MacOS, Linux, Android };

    std::string guid;
    std::string name;
    Platform platform = Platform::Windows;
    bool names_platform = false;
    std::array<MappingEntry, kTargetCount> entries{};
};

// Null for a text without an identity and a name.
std::shared_ptr<const GamepadMapping> GamepadMapping_Parse(std::string_view text);
std::string GamepadMapping_ToString(const GamepadMapping& mapping);

float getMappedPadValueForMappingInput(const GamepadMapping& mapping, int target, const PadValues& raw);

// 17 buttons and 4 axes, each followed by the raw ones that the mapping does not use. Leaves the hats alone.
void GamepadMapping_Apply(const GamepadMapping& mapping, const PadValues& raw, PadValues& mapped);

// The database, where the latest mapping of an identity wins. It starts with the built-in lines, then
// "gamecontrollerdb.txt" and $SDL_GAMECONTROLLERCONFIG.
void GamepadMapping_Init();
void GamepadMapping_Reset();

// These give the number of mappings that were added.
int GamepadMapping_LoadText(std::string_view text);
int GamepadMapping_LoadFile(std::string_view name);
void GamepadMapping_AddFromString(std::string_view text);

// The line for the identity that scripts are told, else the one for the device's real bus and version, else
// one for another of these. A line for Windows serves only when there is no other.
std::shared_ptr<const GamepadMapping> GamepadMapping_FindByGuid(const PadIdentity& identity);
// One line for each, the latest first.
std::string GamepadMapping_ListAll();

// Gives the pad the identity, and the database's mapping for it or none.
void Gamepad_SetMappingByGuid(Gamepad& pad, const PadIdentity& identity);

}  // namespace skl
