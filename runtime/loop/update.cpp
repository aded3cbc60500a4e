// The update of a step: its stages in their fixed order, and the simpler ones among them.
#include "runtime/base/numeric.h"
#include "runtime/core/calls/deletable.h"
#include "runtime/core/reports/profile.h"
#include "runtime/data/launch_options.h"
#include "runtime/graphics/timing_bars.h"
#include "runtime/loop/frame.h"
#include "runtime/loop/input_events.h"
#include "runtime/loop/stages.h"
#include "runtime/loop/wallpaper/link.h"
#include "runtime/net/network.h"
#include "runtime/particles/system.h"
#include "runtime/physics/world.h"
#include "runtime/platform/pads.h"
#include "runtime/sequences/playback/elements.h"
#include "runtime/sequences/playback/events.h"
#include "runtime/storage/async.h"
#include "runtime/world/layers/layer_effects.h"
#include "runtime/world/objects/object_lists.h"
#include "runtime/world/objects/perform.h"
#include "runtime/world/pending_changes.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/time/game_speed.h"
#include "runtime/world/time/time_source.h"
#include "runtime/world/time/timeline.h"

namespace skl {
namespace {

// The Mouse events of a joystick, counted from its first.
enum JoystickEvent { kJoystickLeft, kJoystickRight, kJoystickUp, kJoystickDown, kJoystickButton0 = 5 };
constexpr int kJoystickButtons = 8;
constexpr int kFirstEventOfJoystick[] = {16, 31};
constexpr int kJoystickLow = 20000;
constexpr int kJoystickHigh = 44000;

// What the prologue saw, so that the stages that nobody needs cost nothing.
struct Needs {
    bool timelines = false;
    bool paths = false;
};

Needs begin_step_of_instances() {
    Needs needs;
    const EventPass pass;  // what an Animation End event makes begins its own animation in the next step
    for (CInstance* instance : World_ActiveInstances()) {
        instance->i_xprevious = instance->i_x;
        instance->i_yprevious = instance->i_y;
        if (instance->pPath) instance->pPath->i_pathpositionprevious = instance->pPath->i_pathposition;
        if (!instance->HasFlag(InstanceFlag::kGone) && !pass.Predates(*instance)) instance->AdvanceImage();
        needs.timelines |= instance->HasFlag(InstanceFlag::kTimelineRunning);
        needs.paths |= instance->pPath && instance->pPath->i_pathindex >= 0;
    }
    return needs;
}

void perform_resize_event() {
    const ScreenSize size{Window_GetClientWidth(), Window_GetClientHeight()};
    if (std::exchange(g_Frame.window_size, size) != size) PerformEventPass(kEventDraw, kDrawResize);
}

void HandleStep(CRoom& room, StepEvent kind) {
    const ProfileScope profile(ProfileRegion::HandleStep);
    Sequence_PerformEventForRoom(room, kEventStep, kind);
    PerformEventPass(kEventStep, kind);
}

bool has_joystick_events(int first) {
    for (int subtype = first; subtype < first + kJoystickButton0 + kJoystickButtons; ++subtype) {
        if (!ObjectLists_Get(kEventMouse, subtype).empty()) return true;
    }
    return false;
}

void perform_joystick_events(const JoystickState& stick, int first) {
    if (stick.x < kJoystickLow) Mouse_PerformEventForAll(first + kJoystickLeft);
    if (stick.x > kJoystickHigh) Mouse_PerformEventForAll(first + kJoystickRight);
    if (stick.y < kJoystickLow) Mouse_PerformEventForAll(first + kJoystickUp);
    if (stick.y > kJoystickHigh) Mouse_PerformEventForAll(first + kJoystickDown);
    for (int button = 0; button < kJoystickButtons; ++button) {
        if (stick.buttons & (1u << button)) Mouse_PerformEventForAll(first + kJoystickButton0 + button);
    }
}

// Flushes after each stage, and stops once one has asked for another room. True when all have run.
template <typename... Stages>
bool run_stages(Stages&&... stages) {
    const auto run = [](auto& stage) {
        stage();
        const ProfileScope profile(ProfileRegion::UpdateActiveLists);
        Run_FlushPendingChanges();
        Deletable_FreeKept();
        return !RoomChangePending();
    };
    return (run(stages) && ...);
}

}  // namespace

void HandleAlarm() {
    const ProfileScope profile(ProfileRegion::HandleAlarm);
    const EventPass pass;
    for (int alarm = 0; alarm < kAlarmCount; ++alarm) {
        ForEachInstanceWithEvent(pass, kEventAlarm, alarm, [alarm](CInstance& instance) {
            if (instance.timer[alarm] >= 0 && --instance.timer[alarm] == 0)
                instance.Perform(kEventAlarm, alarm);
        });
    }
}

void HandleJoystick() {
    if (g_Launch.no_direct_input) return;
    for (const int joystick : {0, 1}) {
        const int first = kFirstEventOfJoystick[joystick];
        if (!has_joystick_events(first)) continue;
        if (const std::optional<JoystickState> stick = Joystick_Read(joystick))
            perform_joystick_events(*stick, first);
    }
}

void HandleInstanceMovement() {
    const EventPass pass;
    for (CInstance* instance : World_ActiveInstances()) {
        if (instance->i_friction != 0 || instance->i_gravity != 0) instance->ApplyFrictionAndGravity();
        if (instance->pPath && instance->AdvancePath() && !pass.Predates(*instance) &&
            !instance->HasFlag(InstanceFlag::kGone))
            instance->Perform(kEventOther, kOtherEndOfPath);
        instance->SetPosition(instance->i_x + instance->i_hspeed, instance->i_y + instance->i_vspeed);
    }
}

void Run_Update() {
    const TimingScope bar(kBarUpdate);
    if (!g_World.room) return;
    CRoom& room = *g_World.room;
    const Needs needs = begin_step_of_instances();
    room.LayerPreStep();
    perform_resize_event();

    const auto begin_step = [&] { HandleStep(room, kStepBegin); };
    const auto time_lines = [&] {
        if (needs.timelines) HandleTimeLine();
    };
    const auto time_sources = [] { TimeSource_Tick(g_World.delta_time); };
    const auto step = [&] {
        Effects_StepLayers();
        SequenceManager_Step(room);
        HandleStep(room, kStepNormal);
    };
    const auto motion = [&] {
        Sprite_DispatchMessageEvents();
        const ProfileScope profile(ProfileRegion::HandleInstanceMovement);
        if (room.physics_world)
            PhysicsWorld_Update(*room.physics_world, to_int(Run_GetRoomSpeed()), needs.paths);
        else
            HandleInstanceMovement();
    };
    const auto collisions = [&] {
        if (!room.physics_world) HandleCollision();
    };
    const auto end_step = [&] { HandleStep(room, kStepEnd); };

    if (!run_stages(begin_step, Network_ProcessSockets, time_lines, time_sources, HandleAlarm,
                    IO_DispatchKeyboardEvents, HandleJoystick, IO_DispatchMouseEvents, step, motion,
                    HandleOther, Async_ProcessRequests, collisions, end_step))
        return;
    ParticleSystem_UpdateAll();
    Wallpaper_Process();
}

}  // namespace skl
