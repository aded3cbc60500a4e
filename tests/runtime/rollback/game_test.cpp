// A rollback game from its creation to its end.
#include "runtime/core/library/random.h"
#include "runtime/data/launch_options.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/rooms/game_control.h"
#include "tests/runtime/rollback/rollback_test.h"

namespace skl::test {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::Not;

class Game : public RollbackTest {
public:
    Game() {
        for (pack::RoomRecord& room : game.rooms) room.instances = {{host}};
        for (const int subtype : {kOtherRollbackStart, kOtherRollbackEvent}) {
            on(host, kEventOther, subtype, [this](CInstance&) {
                log.push_back(RValue_ToText(global("rollback_event_id")) + " " +
                              RValue_ToText(global("rollback_event_param")));
            });
        }
        on(host, kEventStep, kStepNormal, [this](CInstance&) {
            ++steps;
            if (in_step) std::exchange(in_step, {})();
        });
        on(host, kEventDraw, kDrawNormal, [this](CInstance&) {
            if (in_draw) std::exchange(in_draw, {})();
        });
        on(pawn, kEventCreate, 0, [this](CInstance& self) {
            log.push_back(get(self, "player_name").text() + " " + get(self, "player_type").text());
        });
    }

    void start(int players = 2) {
        boot();
        call("rollback_define_player", pawn);
        call("rollback_create_game", players);
        step(3);
    }

    static std::string start_event(bool first) {
        return format("0 { num_players : 2, player_id : 0, first_start : %s, late_join : %s }",
                      RValue_ToText(RValue::boolean(first)).c_str(),
                      RValue_ToText(RValue::boolean(false)).c_str());
    }

    void expect_an_ordinary_game() {
        steps = 0;
        in_step = [] { call("random_set_seed", 1); };
        step(2);
        EXPECT_EQ(steps, 2);
        EXPECT_FALSE(g_World.rollback.game_open || g_World.rollback.active);
        EXPECT_EQ(g_World.deferred_destroy_count, 0);
        EXPECT_EQ(global("rollback_confirmed_frame"), RValue::int64(-1));
        EXPECT_EQ(global("rollback_game_running"), RValue::boolean(false));
        EXPECT_EQ(error_of([] { call("rollback_use_late_join"); }), "");
    }

    const int host = add_object({.name = "host"});
    std::function<void()> in_step, in_draw;  // each runs once
    int steps = 0;
};

TEST_F(Game, ARoomChangeKeepsTheSessionAndMakesThePlayersAgain) {
    start();
    EXPECT_THAT(take_log(), ElementsAre(start_event(true), "player 0 User", "player 1 Guest"));
    EXPECT_EQ(steps, 5);
    for (std::function<void()>* event : {&in_step, &in_draw}) {
        const int room = 1 - g_World.room_index;
        *event = [room] { Command_RoomGoto(room); };
        step(5);
        EXPECT_EQ(g_World.room_index, room);
        EXPECT_THAT(take_log(), ElementsAre("player 0 User", "player 1 Guest", start_event(false)));
        EXPECT_EQ(Instance_Count(pawn), 2);
    }
    EXPECT_EQ(global("rollback_current_frame"), RValue::int64(13));
    EXPECT_THAT(take_console(),
                AllOf(HasSubstr("Success sync_on_frame: 3, change room to 1.\n"), Not(HasSubstr("Diff"))));
}

TEST_F(Game, LeavingCarriesOutTheDeferredDestroysAndLeavesAnOrdinaryGame) {
    log_event(pawn, kEventDestroy, 0, "destroyed");
    start();
    in_step = [this] {
        Instance_Destroy(*Instance_Find(pawn));
        call("rollback_leave_game");
    };
    take_log();
    step();
    EXPECT_THAT(log, ElementsAre());
    step();
    EXPECT_THAT(take_console(), HasSubstr("Resetting the game state\n"));
    EXPECT_THAT(log, ElementsAre("destroyed"));
    expect_an_ordinary_game();
}

TEST_F(Game, ARestartLeavesAnOrdinaryGame) {
    on(host, kEventCreate, 0, [](CInstance&) { call("randomize"); });
    start();
    in_step = Command_GameRestart;
    step();
    EXPECT_EQ(Instance_Count(pawn), 0);
    expect_an_ordinary_game();
}

TEST_F(Game, OneThatCannotBeJoinedOrCreatedCanStillBeLeft) {
    boot();
    EXPECT_EQ(call("rollback_join_game"), RValue::boolean(false));
    EXPECT_THAT(error_of([] { call("rollback_define_input", 0); }),
                HasSubstr("rollback_define_input must be called before"));
    call("rollback_leave_game");
    expect_an_ordinary_game();

    EXPECT_THAT(error_of([] { call("rollback_create_game", 5); }),
                HasSubstr("set to 5 but must be in the range 1 to 4."));
    EXPECT_EQ(error_of([] { call("rollback_create_game", 2, false); }),
              "Multiplayer rollback is only supported in the orbalix target.");
    EXPECT_THAT(error_of([] { call("rollback_chat", "hello"); }), HasSubstr("before fully connected"));
    EXPECT_EQ(call("rollback_sync_on_frame"), RValue::boolean(false));
    call("rollback_leave_game");
    expect_an_ordinary_game();
}

// A delay and a latency are only for a network: here, a key counts in the frame in which it is pressed.
TEST_F(Game, SettingsOutlastAGameAndApplyToTheNext) {
    const auto jumps = [](int player) {
        return call("rollback_get_input", player).object()->GetMember("jump") != RValue(0);
    };
    const auto set_for_network = [](int frames) {
        call("rollback_define_input_frame_delay", frames);
        call("rollback_define_extra_network_latency", frames);
        call("rollback_display_events", frames > 2);
    };
    boot();
    call("rollback_define_player", pawn, "Instances");
    call("rollback_define_input", struct_of({{"jump", 'J'}}));
    call("rollback_use_manual_start");
    call("rollback_use_random_input", false);
    set_for_network(2);
    for (int round = 0; round < 2; ++round) {
        call("rollback_create_game", 2);
        EXPECT_EQ(error_of([&] { call("rollback_define_player", pawn); }), "");
        EXPECT_EQ(
            error_of([&] { call("rollback_define_player", wall); }),
            "rollback_define_player must be called before rollback_create_game and rollback_join_game.");
        step(2);
        EXPECT_EQ(global("rollback_game_running"), RValue::boolean(false));
        call("rollback_start_game");
        set_for_network(3);
        press('J');
        for (int frame = 0; frame < 6; ++frame) {
            step();
            EXPECT_TRUE(jumps(0) && !jumps(1));
        }
        release('J');
        EXPECT_THAT(take_log(), ElementsAre(start_event(true), "player 0 User", "player 1 Guest"));
        call("rollback_leave_game");
        step();
    }
    EXPECT_EQ(g_RollbackSettings.input_delay + g_RollbackSettings.extra_latency, 6);
    EXPECT_TRUE(g_RollbackSettings.display_events);
}

TEST_F(Game, AnotherCanBeCreatedInTheMiddleOfAFrame) {
    for (const bool in_second_run : {false, true}) {
        start();
        const auto create_another = [] { call("rollback_create_game", 4); };
        in_step = create_another;
        if (in_second_run) in_step = [&] { in_step = create_another; };
        step(4);
        EXPECT_EQ(error_of([] { call("rollback_get_input", 3); }), "");
        shut_down();
    }
}

TEST_F(Game, ManagedInstancesChangeOnlyInTheGameLogic) {
    const int drifter = add_object({.name = "drifter", .managed = true});
    game.rooms[0].instances.push_back({drifter});
    boot();
    const auto write = [&] { set(*Instance_Find(drifter), "x", 1); };
    call("rollback_use_manual_start");
    call("rollback_create_game", 1, false);
    in_step = [&] {
        log = {error_of(write), error_of([&] { create(pawn); }),
               error_of([&] { set(create(wall), "x", 1); })};
    };
    step(2);
    EXPECT_THAT(log,
                ElementsAre("Writing to variable 'x' in managed object 'drifter' which is read-only. Managed "
                            "object can't be changed before the game has started",
                            HasSubstr("Unable to create managed object"), ""));
    EXPECT_THAT(error_of([] { call("rollback_get_info", 0); }), HasSubstr("Do not read player info before"));

    // Whatever has been shown while waiting, all begin with the same image.
    Instance_Find(drifter)->i_imageindex = 5;
    call("rollback_start_game");
    in_step = [&] {
        EXPECT_LT(Instance_Find(drifter)->i_imageindex, 2);
        log = {error_of(write), error_of([] { call("random_set_seed", 1); })};
    };
    in_draw = [&] { log.push_back(error_of(write)); };
    step();
    EXPECT_THAT(
        log, ElementsAre("", HasSubstr("seed is set to be read-only"), HasSubstr("during the draw event")));
    EXPECT_EQ(global("rollback_confirmed_frame"), RValue::int64(0));
}

TEST_F(Game, RandomNumbersAreDrawnWhileWaitingForTheStart) {
    boot();
    call("rollback_use_manual_start");
    call("rollback_create_game", 1, false);
    double first = 0, second = 0;
    in_step = [&] { first = Random_Real(1), second = Random_Real(1); };
    step();
    EXPECT_NE(first, second);
}

// It is removed only once the frame is confirmed.
TEST_F(Game, AFlashThatDestroysItselfLeavesOnePiece) {
    const int flash = add_object({.name = "flash", .sprite = kBlock, .managed = true});
    const int piece = add_object({.name = "piece", .managed = true});
    on(flash, kEventOther, kOtherAnimationEnd, [&](CInstance& self) {
        create(piece);
        Instance_Destroy(self);
    });
    boot();
    call("rollback_create_game", 1);
    step(3);
    create(flash);
    call("rollback_sync_on_frame");
    step(6);
    EXPECT_EQ(Instance_Count(piece), 1);
}

TEST_F(Game, AManagedInstanceMeetsAnUnmanagedOneOnceInAFrame) {
    const int ball = add_object({.sprite = kBlock, .managed = true});
    log_event(ball, kEventCollision, wall, "bump");
    boot();
    call("rollback_create_game", 1, false);
    create(wall);
    create(ball).SetHSpeed(1);
    step();
    EXPECT_EQ(std::ranges::count(log, "bump"), 1);
}

TEST_F(Game, TheLogicAndTheDrawingHaveAGeneratorEach) {
    start(1);
    call("rollback_sync_on_frame");
    const RandomState ordinary = Random_SaveState();
    uint32_t drawn = 0;
    in_step = [&] { drawn = Random_Next(); };
    step();
    EXPECT_EQ(Random_SaveState(), ordinary);
    Random_Seed(0);
    EXPECT_EQ(drawn, Random_Next());
}

TEST_F(Game, PreferencesReachTheEventAndThePlayers) {
    boot();
    EXPECT_THAT(error_of([] { call("rollback_get_player_prefs"); }),
                HasSubstr("rollback_use_player_prefs must be"));
    call("rollback_use_player_prefs", "plain");
    EXPECT_THAT(error_of([] { call("rollback_set_player_prefs", std::string(796, 'a')); }),
                HasSubstr("801 bytes"));
    call("rollback_define_player", pawn);
    call("rollback_create_game", 2);
    call("rollback_set_player_prefs", array_of(7));
    step();
    EXPECT_THAT(take_log(), ElementsAre(HasSubstr("1014 { preferences : \"plain\", player_id : 0"),
                                        HasSubstr("player_id : 1"), HasSubstr("[ 7 ]")));
    call("rollback_start_game");
    step();
    EXPECT_EQ(get(*Instance_Find(pawn), "player_prefs"), array_of(7));
    EXPECT_EQ(call("rollback_get_player_prefs", 1), RValue("plain"));
    EXPECT_EQ(call("rollback_get_player_prefs", 2), RValue::undefined());
    EXPECT_THAT(error_of([] { call("rollback_set_player_prefs", 1); }),
                HasSubstr("before rollback_start_game"));
}

TEST_F(Game, PlayersHaveAvatarsAndCanChat) {
    start();
    const RValue info = call("rollback_get_info", 1);
    const int avatar = RValue_ToInt32(get(*info.object(), "player_avatar_sprite"));
    EXPECT_EQ(Sprite_Get(avatar)->width, 64);
    EXPECT_EQ(RValue_ToText(info), format("{ player_name : \"player 1\", player_avatar_url : \"\", "
                                          "player_avatar_sprite : %d, player_type : \"Guest\", "
                                          "player_user_id : \"\" }",
                                          avatar));
    for (CInstance* player : Object_Get(pawn)->instances)
        EXPECT_EQ(get(*player, "player_local"), RValue::boolean(get(*player, "player_id") == RValue(0)));
    EXPECT_EQ(error_of([] { call("rollback_get_info", 2); }), "Info player_id 2 is out of range.");
    g_Rollback.session->SendChat("hello", -1);
    EXPECT_EQ(log.back(), "1013 { message : \"hello\", from : 0, to : -1 }");
}

TEST_F(Game, PlayersNeedALayerAndAManagedObject) {
    const struct {
        int object;
        const char *layer, *message;
    } cases[] = {{pawn, "Nowhere", "Could not get the layer"}, {wall, "Instances", "must be managed"}};
    for (const auto& [object, layer, message] : cases) {
        boot();
        call("rollback_define_player", object, layer);
        call("rollback_create_game", 1);
        EXPECT_THAT([&] { step(); }, testing::ThrowsMessage<GameCrashed>(HasSubstr(message)));
    }
}

TEST_F(Game, TheCommandLineNamesTheServer) {
    boot();
    EXPECT_EQ(global("rollback_api_server"), RValue("https://rollback.example.org"));
    g_Launch.parameters = {"api_env=program", "api_env", "api_env=a=b", "api_env=later"};
    EXPECT_EQ(global("rollback_api_server"), RValue("https://a=b"));
}

}  // namespace
}  // namespace skl::test
