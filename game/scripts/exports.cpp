// The library as values. When the game starts, each script asset stores its functions in global variables of
// their names. Game code itself calls the C++ functions directly.
#include "game/game.h"

namespace game {
namespace {

void define_asset(const char* asset, std::vector<const char*> functions) {
    define_global_script(asset, [functions](Self scope) {
        for (const char* function : functions) {
            // A constructor stays unbound, so that it runs on each struct it makes.
            const bool constructor = function == std::string_view("playerCounter");
            scope[Var(function)] = constructor ? unbound_method(function) : method(scope, function);
        }
    });
}

}  // namespace

SKL_FAMILY(script_assets) {
    define_asset("main", {"in_view",
                          "set_mask",
                          "deact_hitbox",
                          "act_hitbox",
                          "on_land",
                          "pos_land",
                          "is_come",
                          "get_player_pos",
                          "view_dir",
                          "player_dir",
                          "clear_stage",
                          "move_land_x",
                          "move_x",
                          "move_y",
                          "next_stage",
                          "get_player_dir",
                          "get_near_player_dir",
                          "get_rushtime_str",
                          "get_usetime_str",
                          "isfull",
                          "fire_dblt"});
    define_asset("common", {"window_size",
                            "num_string",
                            "show_text",
                            "show_en_text",
                            "show_zh_text",
                            "show_shadow_text",
                            "show_en_shadow_text",
                            "show_zh_shadow_text",
                            "create",
                            "draw_spr",
                            "play_sound",
                            "play_sound_loop",
                            "less_time",
                            "num_time",
                            "draw_black",
                            "draw_view",
                            "draw_rect",
                            "swing",
                            "background_x",
                            "background_y",
                            "coll_rect",
                            "playerCounter",
                            "view_lerp"});
    define_asset("camera", {"cam_set_pos", "cam_y_add", "cam_x", "cam_y", "x_in_cam"});
    define_asset("animation",
                 {"anim_init", "anim_add", "anim_switch", "anim_switch_keep", "anim_switch_force",
                  "anim_restart", "anim_update", "anim_destroy", "anim_end"});
    define_asset("macros", {"macros"});
}

SKL_SCRIPT(in_view) { result = in_view(self, args.get_or(0, 0)); }
SKL_SCRIPT(set_mask) { set_mask(self, args[0]); }
SKL_SCRIPT(deact_hitbox) { deact_hitbox(self); }
SKL_SCRIPT(act_hitbox) { act_hitbox(self, args[0], args[1], args[2], args[3]); }
SKL_SCRIPT(on_land) { result = on_land(self); }
SKL_SCRIPT(pos_land) { result = pos_land(self, args.get_or(0, 0)); }
SKL_SCRIPT(is_come) { result = is_come(self, args.get_or(0, 0)); }
SKL_SCRIPT(get_player_pos) {
    const Point players = get_player_pos();
    result = array(players.x, players.y);
}
SKL_SCRIPT(view_dir) { view_dir(self); }
SKL_SCRIPT(player_dir) { player_dir(self); }
SKL_SCRIPT(clear_stage) { clear_stage(self); }
SKL_SCRIPT(move_land_x) { result = Num(move_land_x(self, args[0])); }
SKL_SCRIPT(move_x) { result = Num(move_x(self, args.get_or(0, 0))); }
SKL_SCRIPT(move_y) { result = Num(move_y(self, args.get_or(0, 0))); }
SKL_SCRIPT(next_stage) { next_stage(); }
SKL_SCRIPT(get_player_dir) { result = get_player_dir(args[0], args[1], args[2]); }
SKL_SCRIPT(get_near_player_dir) { result = get_near_player_dir(args[0], args[1]); }
SKL_SCRIPT(get_rushtime_str) { result = get_rushtime_str(); }
SKL_SCRIPT(get_usetime_str) { result = get_usetime_str(); }
SKL_SCRIPT(isfull) { result = isfull(args[0]); }
SKL_SCRIPT(fire_dblt) { fire_dblt(self, args[0], args[1]); }

SKL_SCRIPT(window_size) { window_size(); }
SKL_SCRIPT(num_string) { result = num_string(args[0], args[1].to_int()); }
SKL_SCRIPT(show_text) { show_text(args[0], args[1], args[2], args[3], args[4], args[5], args[6], args[7]); }
SKL_SCRIPT(show_en_text) {
    show_en_text(args[0], args[1], args[2], args.get_or(3, fa_left), args.get_or(4, c_white),
                 args.get_or(5, 1), args.get_or(6, 1), args.get_or(7, 0));
}
SKL_SCRIPT(show_zh_text) {
    show_zh_text(args[0], args[1], args[2], args.get_or(3, fa_left), args.get_or(4, c_white),
                 args.get_or(5, 1), args.get_or(6, 1), args.get_or(7, 0));
}
SKL_SCRIPT(show_shadow_text) {
    show_shadow_text(args[0], args[1], args[2], args[3], args[4], args[5], args[6], args[7], args[8]);
}
SKL_SCRIPT(show_en_shadow_text) {
    show_en_shadow_text(args[0], args[1], args[2], args.get_or(3, fa_left), args.get_or(4, c_white),
                        args.get_or(5, c_black), args.get_or(6, 1), args.get_or(7, 1), args.get_or(8, 0));
}
SKL_SCRIPT(show_zh_shadow_text) {
    show_zh_shadow_text(args[0], args[1], args[2], args.get_or(3, fa_left), args.get_or(4, c_white),
                        args.get_or(5, c_black), args.get_or(6, 1), args.get_or(7, 1), args.get_or(8, 0));
}
SKL_SCRIPT(create) { result = create(args[0], args[1], args[2], args[3]); }
SKL_SCRIPT(draw_spr) { draw_spr(self, args[0], args[1], args[2], args[3], args[4], args[5]); }
SKL_SCRIPT(play_sound) { result = play_sound(args[0], args[1], bool(args.get_or(2, true))); }
SKL_SCRIPT(play_sound_loop) { result = play_sound_loop(args[0], args[1]); }
SKL_SCRIPT(less_time) { result = less_time(args[0], args[1]); }
SKL_SCRIPT(num_time) { result = num_time(args[0], args[1]); }
SKL_SCRIPT(draw_black) { draw_black(args[0]); }
SKL_SCRIPT(draw_view) { draw_view(args[0], args[1]); }
SKL_SCRIPT(draw_rect) {
    draw_rect(args[0], args[1], args[2], args[3], args.get_or(4, c_black), args.get_or(5, 1));
}
SKL_SCRIPT(swing) { result = swing(self, args[0], args[1], args[2], args[3]); }
SKL_SCRIPT(background_x) { background_x(args[0], args[1]); }
SKL_SCRIPT(background_y) { background_y(args[0], args[1]); }
SKL_SCRIPT(coll_rect) {
    result = coll_rect(self, args[0], args[1], args[2], args[3], args[4], bool(args[5]));
}
SKL_SCRIPT(view_lerp) { result = view_lerp(args[0], args[1], args.get_or(2, 0.15), args.get_or(3, 1)); }

SKL_SCRIPT(cam_set_pos) { cam_set_pos(args[0], args[1]); }
SKL_SCRIPT(cam_y_add) { cam_y_add(args[0]); }
SKL_SCRIPT(cam_x) { result = cam_x(); }
SKL_SCRIPT(cam_y) { result = cam_y(); }
SKL_SCRIPT(x_in_cam) { result = x_in_cam(self, args[0]); }

SKL_SCRIPT(anim_init) { anim_init(self); }
SKL_SCRIPT(anim_add) { anim_add(self, State(string(args[0])), args[1]); }
SKL_SCRIPT(anim_switch) { anim_switch(self, State(string(args[0]))); }
SKL_SCRIPT(anim_switch_keep) { anim_switch_keep(self, State(string(args[0])), bool(args[1])); }
SKL_SCRIPT(anim_switch_force) { anim_switch_force(self, State(string(args[0]))); }
SKL_SCRIPT(anim_restart) { anim_restart(self); }
SKL_SCRIPT(anim_update) { anim_update(self); }
SKL_SCRIPT(anim_destroy) { anim_destroy(self); }
SKL_SCRIPT(anim_end) { anim_end(self, State(string(args[0])), args[1]); }

// The asset of constants has no behaviour.
SKL_SCRIPT(macros) {}

}  // namespace game
