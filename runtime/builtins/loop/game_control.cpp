// Changing rooms; ending, restarting, saving and loading the game; and sleeping.
#include "runtime/world/rooms/game_control.h"
#include "runtime/builtins/builtins.h"
#include "runtime/loop/frame.h"
#include "runtime/loop/game_save.h"
#include "runtime/platform/clock.h"
#include "runtime/world/instances/commands.h"
#include "runtime/world/rooms/room_table.h"

namespace skl {

SKL_BUILTIN(room_goto, 1) { Command_RoomGoto(args.int32(0)); }
SKL_BUILTIN(room_goto_next, 0) { Command_RoomGotoNext(); }
SKL_BUILTIN(room_goto_previous, 0) { Command_RoomGotoPrevious(); }
SKL_BUILTIN(room_restart, 0) { Command_RoomGoto(g_World.room_index); }

SKL_BUILTIN(room_next, 1) {
    const int room = args.int32(0);
    result = Room_Exists(room) && room != Room_GetLast() ? Room_GetNext(room) : -1;
}

SKL_BUILTIN(room_previous, 1) {
    const int room = args.int32(0);
    result = Room_Exists(room) && room != Room_GetFirst() ? Room_GetPrevious(room) : -1;
}

SKL_BUILTIN(game_end, kAnyCount) {
    g_World.exit_code = args.int32_or(0, g_World.exit_code);
    Game_End();
}

SKL_BUILTIN(game_restart, 0) { Command_GameRestart(); }

SKL_BUILTIN(game_save, 1) { SaveGame_Save(args.string(0)); }
SKL_BUILTIN(game_load, 1) { SaveGame_QueueLoad(args.string(0)); }
SKL_BUILTIN(game_save_buffer, 1) { result = RValue::boolean(SaveGame_SaveBuffer(args.int32(0))); }
SKL_BUILTIN(game_load_buffer, 1) { result = RValue::boolean(SaveGame_QueueLoadBuffer(args.int32(0))); }

SKL_BUILTIN(sleep, 1) { Timing_Sleep(int64_t{args.int32(0)} * 1000, false); }
SKL_BUILTIN(scheduler_resolution_set, 1) { Timing_SetSchedulerResolution(args.int32(0)); }
SKL_BUILTIN(scheduler_resolution_get, 0) { result = Timing_GetSchedulerResolution(); }

// There are no transitions between rooms, but older games still ask for them.
SKL_BUILTIN(transition_define, 2) { result = -1; }
SKL_BUILTIN_ALIAS(transition_exists, transition_define, 1);

}  // namespace skl
