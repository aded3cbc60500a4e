// The built-in variables of the game as a whole: score, the room, time, the running event and directories.
#include "runtime/audio/audio.h"
#include "runtime/base/numeric.h"
#include "runtime/builtins/builtins.h"
#include "runtime/core/library/date.h"
#include "runtime/data/game_data.h"
#include "runtime/draw/font_table.h"
#include "runtime/graphics/device.h"
#include "runtime/graphics/surface.h"
#include "runtime/loop/frame.h"
#include "runtime/platform/clock.h"
#include "runtime/platform/system.h"
#include "runtime/storage/files/paths.h"
#include "runtime/world/instances/commands.h"
#include "runtime/world/rooms/game_control.h"
#include "runtime/world/rooms/room_table.h"
#include "runtime/world/time/game_speed.h"

namespace skl {
namespace {

// None of these variables needs a self, and few an index, so they are written as lambdas without either.
template <typename Read>
void provide(const char* name, Read) {
    BuiltinVar_Register(name, [](ZVObjectBase*, int) { return RValue(Read()()); });
}

template <typename Read, typename Write>
void provide(const char* name, Read, Write) {
    BuiltinVar_Register(
        name, [](ZVObjectBase*, int) { return RValue(Read()()); },
        [](ZVObjectBase*, int, const RValue& value) { Write()(value); });
}

void assign(int& field, const RValue& value) { field = RValue_ToRounded(value); }
void assign(bool& field, const RValue& value) { field = RValue_ToRounded(value) > 0; }
void assign(std::string& field, const RValue& value) { field = RValue_ToText(value); }

template <auto Field>
void provide_global(const char* name) {
    provide(
        name, [] { return g_World.globals.*Field; },
        [](const RValue& value) { assign(g_World.globals.*Field, value); });
}

template <auto Field>
void provide_room_field(const char* name) {
    const auto write = [](const RValue& value) {
        if (g_World.room) assign(g_World.room->*Field, value);
    };
    provide(
        name, [] { return g_World.room ? int{g_World.room->*Field} : -1; }, write);
}

template <int std::tm::*Field, int Offset = 0>
void provide_date_field(const char* name) {
    provide(name, [] { return Date_GetCurrentTm().*Field + Offset; });
}

std::string as_directory(std::string path) {
    if (!path.empty() && !path.ends_with('/') && !path.ends_with('\\')) path += '/';
    return path;
}

void set_show_score(const RValue& value) {
    assign(g_World.globals.show_score, value);
    g_World.globals.show_score_assigned = true;
}

void set_room_caption(const RValue& value) {
    if (g_World.room) g_World.room->caption = value.is_string() ? value.text() : "";
}

void set_room_speed(const RValue& value) {
    const double speed = RValue_ToReal(value);
    if (round_to_int(speed) <= 0) return Error_Raise("Trying to set the room speed to a value <= 0.");
    if (Data_LayerMode())
        GameSpeed_SetFPS(speed);
    else if (g_World.room)
        g_World.room->speed = to_int(speed);
}

void refuse_transition(const RValue& value) {
    RValue_ToReal(value);
    g_DebugConsole.Output(
        "BUG: Room transitions don't function well - setting to 0 - look at Variable_BuiltIn "
        "SV_TransitionKind() .\n");
    g_World.globals.transition_kind = 0;
}

}  // namespace

SKL_VARIABLES(Score) {
    provide_global<&RunGlobals::score>("score");
    provide(
        "lives", [] { return g_World.globals.lives; },
        [](const RValue& value) { Run_SetLives(RValue_ToRounded(value)); });
    provide(
        "health", [] { return g_World.globals.health; },
        [](const RValue& value) { Run_SetHealth(RValue_ToReal(value)); });
    provide(
        "show_score", [] { return g_World.globals.show_score; },
        [](const RValue& value) { set_show_score(value); });
    provide_global<&RunGlobals::show_lives>("show_lives");
    provide_global<&RunGlobals::show_health>("show_health");
    provide_global<&RunGlobals::caption_score>("caption_score");
    provide_global<&RunGlobals::caption_lives>("caption_lives");
    provide_global<&RunGlobals::caption_health>("caption_health");
    provide_global<&RunGlobals::cursor_sprite>("cursor_sprite");
}

SKL_VARIABLES(CurrentRoom) {
    provide(
        "room", [] { return g_World.room_index; },
        [](const RValue& value) { Command_RoomGoto(RValue_ToRounded(value)); });
    provide("room_first", [] { return Room_GetFirst(); });
    provide("room_last", [] { return Room_GetLast(); });
    provide_room_field<&CRoom::width>("room_width");
    provide_room_field<&CRoom::height>("room_height");
    provide_room_field<&CRoom::persistent>("room_persistent");
    provide(
        "room_caption", [] { return g_World.room ? g_World.room->caption : ""; },
        [](const RValue& value) { set_room_caption(value); });
    provide(
        "room_speed", [] { return Run_GetRoomSpeed(); }, [](const RValue& value) { set_room_speed(value); });
    provide(
        "transition_kind", [] { return g_World.globals.transition_kind; },
        [](const RValue& value) { refuse_transition(value); });
    provide(
        "transition_steps", [] { return 0; }, [](const RValue&) {});
    provide("instance_count", [] { return g_World.room ? g_World.room->active.size() : -1; });
    BuiltinVar_Register("instance_id", [](ZVObjectBase*, int index) { return RValue(Instance_IdAt(index)); });
}

SKL_VARIABLES(Time) {
    provide("current_time", [] { return Timing_GetMicroseconds() / 1000; });
    provide_date_field<&std::tm::tm_year, 1900>("current_year");
    provide_date_field<&std::tm::tm_mon, 1>("current_month");
    provide_date_field<&std::tm::tm_mday>("current_day");
    provide_date_field<&std::tm::tm_wday>("current_weekday");
    provide_date_field<&std::tm::tm_hour>("current_hour");
    provide_date_field<&std::tm::tm_min>("current_minute");
    provide_date_field<&std::tm::tm_sec>("current_second");
    provide("fps", [] { return g_Frame.fps; });
    provide("fps_real", [] { return g_Frame.fps_real; });
    provide("delta_time", [] { return g_World.delta_time; });
}

SKL_VARIABLES(EventAndError) {
    provide("event_type", [] { return g_World.event.type; });
    provide("event_number", [] { return g_World.event.number; });
    provide("event_object", [] { return g_World.event.object; });
    provide("event_action", [] { return 0; });
    provide("argument_relative", [] { return false; });  // only interpreted actions have relative arguments
    provide("event_data", [] { return g_World.event_data; });
    provide("iap_data", [] { return -1; });
    provide(
        "error_occurred", [] { return Error_State().occurred; },
        [](const RValue& value) { Error_State().occurred = RValue_ToReal(value) >= 0.5; });
    provide(
        "error_last", [] { return Error_State().last; },
        [](const RValue& value) { assign(Error_State().last, value); });
}

SKL_VARIABLES(GameIdentity) {
    provide("debug_mode", [] { return !g_GameData.header.debugger_disabled; });
    provide("game_id", [] { return g_GameData.header.game_id; });
    provide("game_display_name", [] { return g_GameData.header.display_name; });
    provide("game_project_name", [] { return g_GameData.header.project_name; });
    provide("game_save_id", [] { return as_directory(Win32_GetSavePrePend()); });
    provide("working_directory", [] { return as_directory(Win32_GetGameFileDirectory()); });
    provide("temp_directory", [] { return as_directory(Support_GetTempDirectory()); });
    provide("program_directory", [] { return Support_DirectoryOf(Win32_GetExecutablePath(), true); });
}

SKL_VARIABLES(DeviceHandles) {
    provide("application_surface", [] { return GR_Surface_Application().id; });
    provide("display_aa", [] { return Display_AAMask(); });
    provide("webgl_enabled", [] { return true; });
    provide("audio_bus_main", [] { return Audio_GetMainBus(); });
    provide(
        "font_texture_page_size", [] { return RValue::int64(Font_Settings().texture_page_size); },
        [](const RValue& value) {
            Font_Settings().texture_page_size = Args({&value, 1}).int32(0);
        });
}

}  // namespace skl
