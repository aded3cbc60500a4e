// The variables that several families of objects use. Those of one family are in the family's header, and an
// object's own are at the top of its file.
#pragma once

#include "runtime/script/script.h"

namespace game {

// The state of a run, in `global`. Arrays have an entry for each player.
inline const Var mode{"mode"};            // a Mode
inline const Var stage{"stage"};          // counted from 0
inline const Var play{"play"};            // a stage is being played
inline const Var two{"two"};              // the number of players less one
inline const Var time{"time"};            // steps, without those of a pause
inline const Var role{"role"};            // [player] the character's number
inline const Var roleobj{"roleobj"};      // [character] its object
inline const Var name{"name"};            // [character]
inline const Var bomb{"bomb"};            // [player] a counter; hp is the other
inline const Var gun{"gun"};              // [player][class] the chosen gun, or -1
inline const Var gun_level{"get"};        // [player][class]
inline const Var use{"use"};              // [player] the class in use
inline const Var gun_icon{"gun_icon"};    // [class] the sprite
inline const Var aim_lock{"slock"};       // [player] it is on
inline const Var death{"death"};          // [player] how many so far
inline const Var next_carrier{"bi"};      // which item carrier comes next
inline const Var rushtime{"rushtime"};    // steps
inline const Var starttime{"starttime"};  // milliseconds
inline const Var usetime{"usetime"};      // milliseconds

enum Mode { kStory, kBossRush, kKyrWorld };

// The options, in `global`.
inline const Var rand{"rand"};          // random guns
inline const Var last_bullets{"dblt"};  // dying enemies fire a last bullet
inline const Var one_hit{"oneb"};       // one hit point, and no refill between stages

// The methods of a counter: get(), set(n), add(n), sub(n) and minadd(n, limit).
inline const Var get{"get"}, set{"set"}, add{"add"}, sub{"sub"}, minadd{"minadd"};

// A moving body. Its origin is the middle of its feet.
inline const Var half_width{"hw"}, body_height{"he"};
inline const Var xspd{"xspd"}, yspd{"yspd"}, grav{"grav"};
inline const Var spd{"spd"}, dir{"dir"};      // along a direction in degrees
inline const Var xdir{"xdir"}, ydir{"ydir"};  // -1, 0 or 1
inline const Var walk_spd{"walk_spd"}, jump_spd{"jump_spd"};
inline const Var min_x{"min_x"}, max_x{"max_x"}, min_y{"min_y"},
    max_y{"max_y"};                         // where it, or the camera, may go
inline const Var tx{"tx"}, ty{"ty"};        // where it is going
inline const Var owner{"owner"};            // whom it is attached to
inline const Var dx{"dx"}, dy{"dy"};        // and at what offset
inline const Var swing_time{"swing_time"};  // drives swing()

// Fighting.
inline const Var hp{"hp"};
inline const Var ap{"ap"};              // the damage it does
inline const Var red_tm{"red_tm"};      // the time at which the hit flash ends
inline const Var miss{"miss"};          // a player cannot be hit; an enemy bullet is harmless
inline const Var immunity{"wudi"};      // of an enemy bullet: at 0 shots cancel it, below 2 a bomb clears it
inline const Var hitbox{"hitbox"};      // the current hit box, or noone
inline const Var hit_box_object{"hb"};  // the object that hit boxes are made of
inline const Var wake_side{"in"}, wake_at{"it"};  // when a dormant instance wakes: see is_come()

// Timing.
inline const Var init{"init"};          // method: what the creator passes after Create; differs by object
inline const Var step{"step"};          // the phase of whatever the object counts through
inline const Var act_time{"act_time"};  // steps until its next action
inline const Var shot_tm{"shot_tm"};    // the pause between shots; of a player, the time of the next one
inline const Var period{"tm"};          // of a spawner
inline const Var bspd{"bspd"};          // the speed of its bullets
inline const Var alpha{"alpha"};        // of a fade to black

// An enemy, as others see it.
inline const Var unhit{"unhit"};          // an Unhit
inline const Var undmg{"undmg"};          // touching it does not hurt
inline const Var met{"met"};              // it has come into play
inline const Var boss{"boss"};            // a bomb spares it
inline const Var getcy{"getcy"};          // method: the y of its middle
inline const Var get_hp{"get_hp"};        // method of a boss in several parts: what the boss bar shows
inline const Var die_event{"die_event"};  // set by a creator that wants to hear of the death

// What becomes of a player's shot that touches it.
enum Unhit { kShotsHurt, kShotsPass, kShotsAbsorbed };

// A player, as others see it.
inline const Var idx{"idx"};                // 0 or 1; its shots carry it too
inline const Var setidx{"setidx"};          // method(player)
inline const Var yoffset{"yoffset"};        // how far the pose raises the body above y
inline const Var kind{"kind"};              // which way of drawing and aiming the character has
inline const Var hurt_tm{"hurt_tm"};        // the time until which it cannot be hit again
inline const Var hurtsfx{"hurtsfx"};        // its cry
inline const Var check_shot{"check_shot"};  // method(class, gun, level): may it fire now?
inline const Var shot_blt{"shot_blt"};      // method(dx, dy, class, gun, level, direction)
inline const Var change_gun{"change_gun"};  // method(class left, class taken)
inline const Var create_eft11{"create_eft11"}, eft_num{"eft_num"};  // the sparks of the charge gun

// The stage controller, as others see it.
inline const Var lock{"lock"};                  // the controls are suspended; also an action of o_input
inline const Var px{"px"}, py{"py"};            // [player] where it was at the end of the last step
inline const Var boss_hp{"boss_hp"};            // what the boss bar shows
inline const Var get_born_pos{"get_born_pos"};  // method: where a player is reborn
inline const Var set_quake{"set_quake"}, stop_quake{"stop_quake"};  // methods

// Ground.
inline const Var fixed{"fixed"};  // it stays where it is
inline const Var pass{"pass"};    // of a wall: bullets fly through it
inline const Var plat{"plat"};    // of a boss or a controller: the ground that it moves
inline const Var tag_y{"tag_y"};  // of a lift: where it stops

// The actions, as methods of o_input that take the player's number; `bomb` and `lock` are two more. Those
// with a 1 are true only in the step of the press.
inline const Var left{"left"}, right{"right"}, up{"up"}, down{"down"};
inline const Var left1{"left1"}, right1{"right1"}, up1{"up1"}, down1{"down1"};
inline const Var shot{"shot"}, jump{"jump"}, slide{"slide"}, lgun{"lgun"}, rgun{"rgun"};
inline const Var start{"start"};  // takes no player; also what a state does on entry

// The other services.
inline const Var reset{"reset"};                              // method of o_game: ends the run
inline const Var bgm_play{"bgm_play"}, bgm_stop{"bgm_stop"};  // methods of o_audio
inline const Var en{"en"}, zh{"zh"};                          // the fonts of o_view

}  // namespace game
