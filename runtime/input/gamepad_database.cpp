// The database of pad mappings.
#include <algorithm>
#include <forward_list>

#include "runtime/base/split.h"
#include "runtime/core/reports/console.h"
#include "runtime/input/gamepad_mapping.h"
#include "runtime/platform/process.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

// Pads that the system knows are standard pads and need no line. These are two common no-name USB pads.
constexpr char kBuiltInMappings[] =
    "# Built in\n"
    "03000000790000001100000000000000,Retro USB Pad,"
    "a:b2,b:b1,x:b3,y:b0,leftshoulder:b4,rightshoulder:b5,back:b8,start:b9,"
    "dpleft:-a0,dpright:+a0,dpup:-a1,dpdown:+a1,\n"
    "03000000790000000600000000000000,Twin Stick USB Pad,"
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

// An identity that is made of the device's name has no version; it has letters where a USB one has zeros.
std::string without_version(std::string guid) {
    constexpr size_t kPadding = 20, kVersion = 24, kDigits = 4;
    const std::string zeros(kDigits, '0');
    if (guid.size() >= kVersion + kDigits && guid.compare(kPadding, kDigits, zeros) == 0)
        guid.replace(kVersion, kDigits, zeros);
    return guid;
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
    using Platform = GamepadMapping::Platform;
    const std::string guid = without_version(text_of(identity));
    std::shared_ptr<const GamepadMapping> for_windows;
    for (const auto& mapping : g_database) {
        if (!equals_ignoring_case(without_version(mapping->guid), guid)) continue;
        if (mapping->platform == Platform::Linux || !mapping->names_platform) return mapping;
        if (mapping->platform == Platform::Windows && !for_windows) for_windows = mapping;
    }
    return for_windows;
}

std::string GamepadMapping_ListAll() {
    std::string lines;
    for (const auto& mapping : g_database) lines += GamepadMapping_ToString(*mapping) + "\n";
    return lines;
}

void Gamepad_SetMappingByGuid(Gamepad& pad, const PadIdentity& identity) {
    pad.guid = text_of(identity);
    pad.mapping = GamepadMapping_FindByGuid(identity);
    if (!pad.mapping) g_DebugConsole.Output("No gamepad mapping found for GUID %s\n", pad.guid.c_str());
}

}  // namespace skl
