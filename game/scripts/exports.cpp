// The library as values. When the game starts, each script asset stores its functions in global variables of
// their names. Game code itself calls the C++ functions directly.
#include "runtime/script/script_body.h"

#include "game/game.h"

namespace game {

template <>
struct FromScript<State> {
    std::string name;
    static FromScript read(const Val& value) { return {string(value)}; }
    operator State() const { return State(name); }
};

namespace {

struct Function {
    const char* name;
    MethodBody body{};  // none for a script that is defined elsewhere
    Here here = Here::current();
};

void define_asset(const char* asset, const std::vector<Function>& functions) {
    std::vector<const char*> names;
    for (const Function& function : functions) {
        names.push_back(function.name);
        if (function.body) define_script(function.name, function.body, function.here);
    }
    define_global_script(asset, [names](Self scope) {
        for (const char* name : names) {
            // A constructor stays unbound, so that it runs on each struct it makes.
            const bool constructor = name == std::string_view("playerCounter");
            scope[Var(name)] = constructor ? unbound_method(name) : method(scope, name);
        }
    });
}

// Scripts get these answers as 1 and 0.
template <auto kFunction>
MethodBody number_body() {
    return [body = script_body(kFunction)](Self self, Params args, Val& result) {
        body(self, args, result);
        result = Num(result);
    };
}

void player_position(SKL_METHOD_PARAMETERS) {
    const Point players = get_player_pos();
    result = array(players.x, players.y);
}

void smoothed(SKL_METHOD_PARAMETERS) {
    result = view_lerp(args[0], args[1], args.get_or(2, 0.15), args.get_or(3, 1));
}

}  // namespace

#define FUNCTION(name) \
    Function { #name, script_body(name) }

SKL_FAMILY(script_assets) {
    define_asset("main", {FUNCTION(in_view),
                          FUNCTION(set_mask),
                          FUNCTION(deact_hitbox),
                          FUNCTION(act_hitbox),
                          FUNCTION(on_land),
                          FUNCTION(pos_land),
                          FUNCTION(is_come),
                          {"get_player_pos", player_position},
                          FUNCTION(view_dir),
                          FUNCTION(player_dir),
                          FUNCTION(clear_stage),
                          {"move_land_x", number_body<move_land_x>()},
                          {"move_x", number_body<move_x>()},
                          {"move_y", number_body<move_y>()},
                          FUNCTION(next_stage),
                          FUNCTION(get_player_dir),
                          FUNCTION(get_near_player_dir),
                          FUNCTION(get_rushtime_str),
                          FUNCTION(get_usetime_str),
                          FUNCTION(isfull),
                          FUNCTION(fire_dblt)});
    define_asset("common", {FUNCTION(window_size),
                            FUNCTION(num_string),
                            FUNCTION(show_text),
                            FUNCTION(show_en_text),
                            FUNCTION(show_zh_text),
                            FUNCTION(show_shadow_text),
                            FUNCTION(show_en_shadow_text),
                            FUNCTION(show_zh_shadow_text),
                            {"create", script_body<Val, Num, Num, Num, const Val&>(create)},
                            FUNCTION(draw_spr),
                            FUNCTION(play_sound),
                            FUNCTION(play_sound_loop),
                            FUNCTION(less_time),
                            FUNCTION(num_time),
                            FUNCTION(draw_black),
                            FUNCTION(draw_view),
                            FUNCTION(draw_rect),
                            FUNCTION(swing),
                            FUNCTION(background_x),
                            FUNCTION(background_y),
                            FUNCTION(coll_rect),
                            {"playerCounter"},
                            {"view_lerp", smoothed}});
    define_asset("camera", {FUNCTION(cam_set_pos), FUNCTION(cam_y_add), FUNCTION(cam_x), FUNCTION(cam_y),
                            FUNCTION(x_in_cam)});
    define_asset("animation", {FUNCTION(anim_init),
                               {"anim_add", script_body<void, State, const Val&>(anim_add)},
                               FUNCTION(anim_switch),
                               FUNCTION(anim_switch_keep),
                               FUNCTION(anim_switch_force),
                               FUNCTION(anim_restart),
                               FUNCTION(anim_update),
                               FUNCTION(anim_destroy),
                               FUNCTION(anim_end)});
    // The asset of constants has no behaviour.
    define_asset("macros", {{"macros", [](Self, Params, Val&) {}}});
}

}  // namespace game
