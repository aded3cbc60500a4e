// The database of pad mappings.
#include <algorithm>
#include <climits>
#include <forward_list>
#include <optional>

#include "runtime/base/split.h"
#include "runtime/core/reports/console.h"
#include "runtime/input/gamepad_mapping.h"
#include "runtime/platform/process.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

// Pads that the system knows are standard pads and need no line. These are two common no-name USB pads. No
// pad has the version that they name, so that any other line for such a pad wins.
constexpr char kBuiltInMappings[] =
    "# Built in\n"
    "030000007900000011000000ffff0000,Retro USB Pad,"
    "a:b2,b:b1,x:b3,y:b0,leftshoulder:b4,rightshoulder:b5,back:b8,start:b9,"
    "dpleft:-a0,dpright:+a0,dpup:-a1,dpdown:+a1,\n"
    "030000007900000006000000ffff0000,Twin Stick USB Pad,"
    "a:b2,b:b1,x:b3,y:b0,leftshoulder:b4,rightshoulder:b5,lefttrigger:b6,righttrigger:b7,back:b8,start:b9,"
    "leftstick:b10,rightstick:b11,leftx:a0,lefty:a1,rightx:a3,righty:a4,"
    "dpup:h0.1,dpright:h0.2,dpdown:h0.4,dpleft:h0.8,\n";

std::forward_list<std::shared_ptr<const GamepadMapping>> g_database;

bool add(std::string_view line, TConsole& complaints) {
    std::shared_ptr<const GamepadMapping> mapping = GamepadMapping_Parse(line);
    if (!mapping) {
        complaints.Output("Unable to parse mapping string - %s\n", std::string(line).c_str());
        return false;
    }
    g_database.push_front(std::move(mapping));
    return true;
}

std::string text_of(const PadIdentity& identity) {
    std::string text;
    for (const uint8_t byte : identity) text += format("%02x", byte);
    return text;
}

// The form in which scripts are told of a device: on USB and without a version, whatever they really are. An
// identity that is made of the device's name has letters where the others have zeros.
std::string general_form(const std::string& guid) {
    constexpr std::string_view kPadding = "0000";
    if (guid.size() != 2 * sizeof(PadIdentity) || guid.compare(12, 4, kPadding) != 0 ||
        guid.compare(20, 4, kPadding) != 0)
        return guid;
    return "03000000" + guid.substr(8, 16) + "00000000";
}

// How well a line fits the device, 0 being the best; nothing when it is for another.
std::optional<int> misfit(const GamepadMapping& mapping, const std::string& guid) {
    using Platform = GamepadMapping::Platform;
    const std::string general = general_form(guid);
    if (!equals_ignoring_case(general_form(mapping.guid), general)) return std::nullopt;
    if (mapping.names_platform && mapping.platform != Platform::Linux)
        return mapping.platform == Platform::Windows ? std::optional(3) : std::nullopt;
    if (equals_ignoring_case(mapping.guid, general)) return 0;
    return equals_ignoring_case(mapping.guid, guid) ? 1 : 2;
}

}  // namespace

void GamepadMapping_Init() {
    GamepadMapping_Reset();
    GamepadMapping_LoadText(kBuiltInMappings);
    GamepadMapping_LoadFile("gamecontrollerdb.txt");
    GamepadMapping_LoadText(Support_GetEnv("SDL_GAMECONTROLLERCONFIG").value_or(""));
}

void GamepadMapping_Reset() { g_database.clear(); }

int GamepadMapping_LoadText(std::string_view text) {
    int added = 0;
    while (!text.empty()) {
        const std::string_view line = take_field(text, "\r\n");
        if (!line.empty() && !line.starts_with('#')) added += add(line, g_DebugConsole);
    }
    return added;
}

int GamepadMapping_LoadFile(std::string_view name) {
    return GamepadMapping_LoadText(as_text(LoadSave_ReadEitherArea(name).value_or(Bytes{})));
}

void GamepadMapping_AddFromString(std::string_view text) { add(text, g_ReleaseConsole); }

std::shared_ptr<const GamepadMapping> GamepadMapping_FindByGuid(const PadIdentity& identity) {
    const std::string guid = text_of(identity);
    std::shared_ptr<const GamepadMapping> best;
    int least = INT_MAX;
    for (const auto& mapping : g_database) {
        const int fit = misfit(*mapping, guid).value_or(INT_MAX);
        if (fit < least) best = mapping;
        least = std::min(least, fit);
    }
    return best;
}

std::string GamepadMapping_ListAll() {
    std::string lines;
    for (const auto& mapping : g_database) lines += GamepadMapping_ToString(*mapping) + "\n";
    return lines;
}

void Gamepad_SetMappingByGuid(Gamepad& pad, const PadIdentity& identity) {
    pad.guid = general_form(text_of(identity));
    pad.mapping = GamepadMapping_FindByGuid(identity);
    if (!pad.mapping) g_DebugConsole.Output("No gamepad mapping found for GUID %s\n", pad.guid.c_str());
}

}  // namespace skl
