// The user events through which objects work on one another, and the macros that give them bodies.
#pragma once

#include "runtime/script/script.h"

namespace game {

// Of enemies, bosses and (the first four) players. Create performs the first two. The current state names the
// logic that runs in every step.
enum CreatureEvent { kDeclareMethods, kBuildStates, kGroundLogic, kAirLogic, kDie, kHurt };

enum BulletEvent { kBulletHits, kBulletMeetsWall };

// Of a stage controller: an objective is done. Its further events are its own.
enum StageEvent { kReport };

// The event's name, for define_event and define_method.
inline std::string user_event(int number) {
    constexpr int kFirst = 10;
    return "Other_" + std::to_string(kFirst + number);
}

}  // namespace game

// Any user event, by its constant: SKL_USER_EVENT(o_plat00, kGiveWay) { ... }
#define SKL_USER_EVENT(object, event)                                    \
    static void skl_Object_##object##_##event(::game::Self self);        \
    SKL_SHARED_USER_EVENT(object, event, skl_Object_##object##_##event); \
    static void skl_Object_##object##_##event([[maybe_unused]] ::game::Self self)
#define SKL_SHARED_USER_EVENT(object, event, body) \
    SKL_AT_START(::game::define_event(#object, ::game::user_event(event), body))

// The methods that kDeclareMethods binds, in time for the states to refer to them: with a name of its own,
// with a name that is declared already, and with a declared name and a shared body.
#define SKL_STATE_METHOD(object, name) SKL_METHOD(object, Other_10, name)
#define SKL_STATE_IMPLEMENT(object, name) SKL_IMPLEMENT(object, Other_10, name)
#define SKL_SHARED_STATE_METHOD(object, name, body) SKL_SHARED_METHOD(object, Other_10, name, body)
// A child that has such methods loses its parent's, unless it says this.
#define SKL_INHERIT_STATE_METHODS(object) \
    SKL_SHARED_EVENT(object, Other_10, [](::game::Self self) { ::game::event_inherited(self); })

// A creature's other events, each followed by its body.
#define SKL_STATES(object) SKL_EVENT(object, Other_11)
#define SKL_GROUND_LOGIC(object) SKL_EVENT(object, Other_12)
#define SKL_AIR_LOGIC(object) SKL_EVENT(object, Other_13)
#define SKL_DEATH(object) SKL_EVENT(object, Other_14)
#define SKL_HURT(object) SKL_EVENT(object, Other_15)  // after a hit that it survives

// The same with a function of Self for a body: SKL_SHARED_DEATH(o_enemy10, machine_death);
#define SKL_SHARED_STATES(object, body) SKL_SHARED_EVENT(object, Other_11, body)
#define SKL_SHARED_GROUND_LOGIC(object, body) SKL_SHARED_EVENT(object, Other_12, body)
#define SKL_SHARED_AIR_LOGIC(object, body) SKL_SHARED_EVENT(object, Other_13, body)
#define SKL_SHARED_DEATH(object, body) SKL_SHARED_EVENT(object, Other_14, body)

// What a stage controller does on kReport.
#define SKL_ON_REPORT(object) SKL_EVENT(object, Other_10)
