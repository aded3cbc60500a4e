// The head, the events, and the life of elements.
#include "runtime/audio/playback.h"
#include "runtime/audio/emitters.h"
#include "runtime/particles/system.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"
#include "tests/runtime/sequences/sequence_test.h"

namespace skl::test {
namespace {

using pack::Sequence;
using testing::ElementsAre;
using testing::IsEmpty;
using Playback = SequenceTest;

TEST_F(Playback, TheLoopModeActsAtTheEnds) {
    const struct {
        LoopMode mode;
        float length, head, direction;
        float then_head, then_direction;
        bool finished, wrapped;
    } cases[] = {
        {LoopMode::Once, 10, 10.5, 1, 10, 1, true, true},
        {LoopMode::Once, 10, -1, 1, 0, 1, false, false},
        {LoopMode::Loop, 10, 10.5, 1, 0.5, 1, false, true},
        {LoopMode::Loop, 10, -1, -1, 9, -1, false, true},
        {LoopMode::PingPong, 10, 10.5, 2, 9.5, -1, false, true},
        {LoopMode::PingPong, 10, -0.5, -1, 0.5, 1, false, true},
        {LoopMode::PingPong, 10, 23, 1, 3, 1, false, true},
        {LoopMode::PingPong, 0, 3, 1, 0, 1, false, true},
        {LoopMode{7}, 10, 23, 1, 23, 1, false, false},
    };
    CSequence& sequence = *GC_New<CSequence>();
    for (auto test : cases) {
        sequence.loopmode = test.mode;
        sequence.length = test.length;
        const LoopResult result = Sequence_ApplyLoopMode(sequence, test.head, test.direction);
        EXPECT_EQ(std::tie(test.head, test.direction, result.finished, result.wrapped),
                  std::tie(test.then_head, test.then_direction, test.finished, test.wrapped));
    }
}

TEST_F(Playback, MessagesComeInTheOrderInWhichTheyArePassed) {
    const struct {
        Sequence::LoopMode mode;
        float head, speed_scale;
        Log expected;
    } cases[] = {
        {Sequence::kOnce, 1, 7, {"1", "4"}},           {Sequence::kOnce, 8, -7, {"8", "4"}},
        {Sequence::kLoop, 7, 6, {"8", "10", "1"}},     {Sequence::kLoop, 2, -5, {"1", "10", "8"}},
        {Sequence::kPingPong, 7, 7, {"8", "10", "8"}}, {Sequence::kPingPong, 5, 0, {}},
    };
    for (const auto& [mode, head, speed_scale, expected] : cases) {
        const int element =
            boot_with({.length = 10,
                       .loop_mode = mode,
                       .messages = {message_at(4, {"4"}), message_at(1, {"1"}), message_at(4, {"twice"}),
                                    message_at(9.9999, {"10"}), message_at(8, {"8"})}});
        call("layer_sequence_headpos", element, head);
        call("layer_sequence_speedscale", element, speed_scale);
        step();
        EXPECT_EQ(take_log(), expected) << head << " by " << speed_scale;
    }
}

TEST_F(Playback, EventsComeBeforeThoseOfInstancesAndOnlyWhilePlaying) {
    Sequence sequence{.length = 100, .messages = {message_at(0, {"hello"})}};
    const char* names[] = {"create", "destroy", "clean_up", "step", "begin", "end", "async"};
    for (int event = 0; const char* name : names)
        sequence.functions.emplace_back(Sequence::Event(event++),
                                        script(name, [=, this](ZVObjectBase&) { log.push_back(name); }));
    sequence.moments = {
        {0, 0, {{.text = script("moment", [this](ZVObjectBase&) { log.push_back("moment"); })}}}};
    script("hears", [this](ZVObjectBase& self) {
        const auto entry = [&](const char* key) {
            return call("ds_map_find_value", get(self, "event_data"), key);
        };
        EXPECT_EQ(entry("element_id"), get(self, "elementID"));
        log.push_back(entry("event_type").text());
    });
    log_event(kListener, kEventStep, kStepNormal, "Step");
    const int element = boot_with(sequence);
    set(*Sequence_Get(0), "event_broadcast_message",
        Method_Create(Script_IdOfName("hears"), Struct_Create()));
    step();  // audio posts a system event at the start
    EXPECT_THAT(take_log(), ElementsAre("create", "begin", "sequence event", "hello", "moment", "step",
                                        "Step", "async", "end"));
    EXPECT_EQ(g_World.event_data, -1);

    call("layer_sequence_pause", element);
    step();
    call("layer_sequence_destroy", element);
    play(0);
    call("room_goto", 1);
    step();
    EXPECT_THAT(take_log(), ElementsAre("Step", "destroy", "clean_up", "create", "begin", "clean_up"));
    EXPECT_EQ(SequenceInstance_Get(0), nullptr);
}

TEST_F(Playback, PausingHoldsTheSoundAndLetsGoOfTheInstances) {
    const int element = boot_with({.length = 30,
                                   .tracks = {{Track::kAudio, {{10, 20, {{.index = kBeep, .loop = true}}}}},
                                              showing(Track::kInstance, kActor, 0, 30)},
                                   .speed = 30,
                                   .speed_per_game_frame = false});
    call("layer_sequence_headpos", element, 24.5);
    step();
    const int sound = node(element).soundIndex;
    CInstance& member = actor(node(element, 1));
    EXPECT_NEAR(Audio_GetTrackPosition(sound), 0.5, 0.02);
    EXPECT_TRUE(Audio_GetLoop(sound));
    EXPECT_EQ(get(member, "sequence_instance"), &instance(element));

    call("layer_sequence_pause", element);
    step(5);
    EXPECT_TRUE(Audio_IsPaused(sound));
    EXPECT_FALSE(member.HasFlag(InstanceFlag::kInSequence));
    call("layer_sequence_play", element);
    step();
    EXPECT_EQ(instance(element).headPosition, 25.5);
    EXPECT_TRUE(Audio_IsPlaying(sound) && !Audio_IsPaused(sound) &&
                member.HasFlag(InstanceFlag::kInSequence));

    step(20);
    EXPECT_FALSE(Audio_IsPlaying(sound) || member.HasFlag(InstanceFlag::kInSequence));
    call("layer_sequence_x", element, 40);
    step();
    EXPECT_EQ(member.i_x, 40);
    EXPECT_TRUE(instance(element).finished);
    call("layer_sequence_headdir", element, -0.1);
    call("layer_sequence_play", element);
    expect_results(
        {{"layer_sequence_get_headpos", {element}, 29}, {"layer_sequence_is_finished", {element}, 0}});
}

TEST_F(Playback, MovingAnElementOnlyPutsThingsInTheirPlaces) {
    game.particle_emitters = {{.mode = pack::ParticleEmitter::kBurst, .life_min = 8, .life_max = 8}};
    game.particle_systems = {{.emitters = {0}}};
    float x = 0;
    int element = -1;
    on(kListener, kEventStep, kStepNormal, [&](CInstance&) {
        if (element != -1) call("layer_sequence_x", element, ++x);
    });
    element =
        boot_with({.length = 12,
                   .tracks = {showing(Track::kAudio, kBeep, 0, 12), showing(Track::kParticle, 0, 0, 12)}});
    step(2);
    const int sound = node(element).soundIndex;
    step(3);
    EXPECT_EQ(node(element).soundIndex, sound);
    EXPECT_EQ(Audio_GetEmitterPosition(node(element).emitterIndex).x, x);
    EXPECT_EQ(ParticleSystem_CountParticles(0), 1);

    call("layer_sequence_pause", element);
    step(9);
    EXPECT_TRUE(Audio_IsPaused(sound));
    EXPECT_EQ(ParticleSystem_CountParticles(0), 1);
    call("layer_sequence_play", element);
    step(2);
    EXPECT_TRUE(Audio_IsPlaying(sound) && !Audio_IsPaused(sound));
    step(3);
    EXPECT_EQ(ParticleSystem_CountParticles(0), 0) << "they have lived as long as without the moves";
    step(4);
    EXPECT_TRUE(instance(element).finished);
    EXPECT_EQ(ParticleSystem_CountParticles(0), 0);
}

TEST_F(Playback, ParticlesOutliveASequenceThatIsPlayedOnce) {
    game.particle_emitters = {{.mode = pack::ParticleEmitter::kBurst, .life_min = 8, .life_max = 8}};
    game.particle_systems = {{.emitters = {0}}};
    const int element = boot_with({.length = 4, .tracks = {showing(Track::kParticle, 0, 0, 4)}});
    for (const bool by_jump : {false, true}) {
        step(5);
        EXPECT_TRUE(instance(element).finished);
        EXPECT_EQ(ParticleSystem_CountParticles(0), 1);
        step(5);
        EXPECT_EQ(ParticleSystem_CountParticles(0), 0);
        by_jump ? call("layer_sequence_headpos", element, 0) : call("layer_sequence_play", element);
    }
    step(2);
    EXPECT_EQ(ParticleSystem_CountParticles(0), 1);
}

// The game runs at 60 frames a second.
TEST_F(Playback, WhatASequenceShowsKeepsItsOwnSpeed) {
    for (const bool per_game_frame : {false, true}) {
        const float speed = per_game_frame ? 0.5f : 30;
        for (const bool inner_per_game_frame : {false, true}) {
            SCOPED_TRACE(testing::Message() << per_game_frame << inner_per_game_frame);
            game.sequences = {{.length = 600,
                               .tracks = {showing(Track::kAudio, kBeep, 0, 600)},
                               .speed = inner_per_game_frame ? 0.25f : 15,
                               .speed_per_game_frame = inner_per_game_frame}};
            const int element = boot_with(
                {.length = 600,
                 .tracks = {showing(Track::kAudio, kBeep, 0, 600), showing(Track::kSequence, 0, 0, 600)},
                 .speed = speed,
                 .speed_per_game_frame = per_game_frame});
            call("layer_sequence_headpos", element, 15);
            step();
            EXPECT_NEAR(Audio_GetTrackPosition(node(element).soundIndex), 0.5, 0.05);
            EXPECT_NEAR(node(element, 1).activeTracks[0]->lastHead, 7.75, 1e-4);
        }
    }
}

TEST_F(Playback, AnyHandlerMayDestroyAllElements) {
    std::string armed;
    const auto strike = [&](const std::string& name) {
        if (name != armed) return;
        log.push_back("struck");
        for (const int element : std::vector(g_World.room->sequence_elements))
            call("layer_sequence_destroy", element);
    };
    std::vector<std::string> handlers = {"create", "destroy", "clean_up", "step", "begin", "end", "async"};
    const Track member = showing(Track::kInstance, kActor, 0, 9);
    Sequence sequence{.length = 9,
                      .tracks = {showing(Track::kParticle, 0, 0, 9), member, member},
                      .messages = {message_at(1, {"a", "b"})}};
    for (int event = 0; const std::string& name : handlers)
        sequence.functions.emplace_back(Sequence::Event(event++),
                                        script(name, [=](ZVObjectBase&) { strike(name); }));
    handlers.push_back(script("moment", [&](ZVObjectBase&) { strike("moment"); }));
    sequence.moments = {{1, 0, {{.text = "moment"}}}};
    for (const auto& [type, subtype] :
         {std::pair{kEventCreate, 0}, {kEventDestroy, 0}, {kEventDraw, 0}, {kEventOther, 76}}) {
        handlers.push_back(format("event %d", type));
        on(kActor, type, subtype, [&, name = handlers.back()](CInstance&) { strike(name); });
    }
    game.particle_systems = {{}};
    game.sequences = {sequence};

    for (const std::string& handler : handlers) {
        SCOPED_TRACE(armed = handler);
        boot();
        const int first = play(0);
        play(0);
        step(3);
        call("layer_sequence_destroy", first);
        step();
        EXPECT_THAT(take_log(), testing::Contains("struck"));
        EXPECT_THAT(g_World.room->sequence_elements, IsEmpty());
        EXPECT_EQ(g_World.instances_by_id.size(), 1u);
        EXPECT_EQ(g_World.room->layers.element_by_id.size(), 1u) << "only the listener's";
    }
}

TEST_F(Playback, ALayerIsDestroyedAlthoughItsSequencesMakeOthers) {
    int made = 0;
    game.sequences = {{.length = 9, .functions = {{Sequence::kCleanUp, script("clean_up", [&](ZVObjectBase&) {
                                                       if (++made < 100'000) play(0);
                                                   })}}}};
    boot();
    play(0);
    call("layer_destroy", "Stage");
    EXPECT_EQ(made, 1);
    EXPECT_THAT(g_World.room->sequence_elements, IsEmpty());
}

TEST_F(Playback, ObjectsCanBeOverridden) {
    const int understudy = add_object({.name = "understudy"}), guest = add_object({.name = "guest"});
    game.sequences = {{.length = 9, .tracks = {showing(Track::kInstance, guest, 0, 9, {placed_at(7, 0)})}}};
    const int element =
        boot_with({.length = 9,
                   .tracks = {showing(Track::kInstance, kActor, 0, 9), showing(Track::kSequence, 0, 0, 9),
                              showing(Track::kInstance, 99, 0, 9)}});
    EXPECT_EQ(call("sequence_get_objects", 1), array_of(99, guest, kActor));
    CInstance& lent = create(kActor);
    call("sequence_instance_override_object", &instance(element), kActor, understudy);
    call("sequence_instance_override_object", &instance(element), guest, lent.Reference());
    step();
    EXPECT_EQ(actor(node(element)).i_objectindex, understudy);
    EXPECT_EQ(lent.i_x, 7);
    EXPECT_EQ(call("instance_number", guest), 0);
    call("sequence_instance_override_object", &instance(element), kActor, guest);
    step();
    EXPECT_EQ(actor(node(element)).i_objectindex, guest);
    EXPECT_EQ(call("instance_number", understudy), 0);

    const RValue gone = &instance(element);
    call("layer_sequence_destroy", element);
    EXPECT_EQ(call("instance_number", guest), 0);
    EXPECT_TRUE(lent.IsAlive() && !lent.HasFlag(InstanceFlag::kDrivenBySequence));
    expect_errors({{"sequence_instance_override_object",
                    {gone, 0, 0},
                    "sequence_instance_override_object() - specified sequence instance is not valid"}});
}

TEST_F(Playback, OnlyALentInstanceGoesOnToTheNextRoom) {
    const int hero = add_object({.name = "hero", .persistent = true});
    for (const bool persistent_room : {false, true}) {
        game.rooms[0].persistent = persistent_room;
        const int element = boot_with(
            {.length = 9,
             .tracks = {showing(Track::kInstance, kActor, 0, 9), showing(Track::kInstance, hero, 0, 9)}});
        const int lent = create(hero).i_id;
        call("sequence_instance_override_object", &instance(element), kActor, lent);
        step();
        call("room_goto", 1);
        step(2);
        ASSERT_THAT(g_World.instances_by_id, ElementsAre(testing::Key(lent)));
        EXPECT_FALSE(Instance_FindById(lent)->HasFlag(InstanceFlag::kHeldBySequence));
    }
}

TEST_F(Playback, WhatTheEndsOfSequencesCreateStaysInTheirRoom) {
    const int debris = add_object({.name = "debris"});
    const std::string end = script("end", [&](ZVObjectBase&) {
        call("instance_create_layer", 0, 0, "Stage", debris);
        play(0);  // one without end
    });
    game.sequences = {{.length = 9, .functions = {{pack::Sequence::kCleanUp, end}}}};
    for (const bool persistent_room : {false, true}) {
        game.rooms[0].persistent = persistent_room;
        boot();
        play(0);
        step();
        call("room_goto", 1);
        step(2);
        EXPECT_EQ(World_ActiveInstances().size(), 0);
        EXPECT_EQ(Instance_Count(debris), 0);
        call("room_goto", 0);
        step(2);
        EXPECT_EQ(Instance_Count(debris) > 0, persistent_room);
    }
}

TEST_F(Playback, ALoadedSequenceGoesOnWithItsInstances) {
    const std::string end = script("end", [&](ZVObjectBase&) { log.push_back("clean up"); });
    const int element = boot_with(
        {.length = 50,
         .tracks = {showing(Track::kInstance, kActor, 0, 50), showing(Track::kInstance, kActor, 20, 9)},
         .functions = {{pack::Sequence::kCleanUp, end}}});
    const int paused = play(0);
    step(3);
    call("layer_sequence_pause", paused);
    const int member = node(element).instanceID;
    call("game_save", "slot");
    step(4);
    call("game_load", "slot");
    step();
    EXPECT_TRUE(log.empty());
    EXPECT_EQ(instance(element).headPosition, 4);
    EXPECT_EQ(instance(paused).headPosition, 3);
    EXPECT_EQ(Instance_Count(kActor), 4);
    EXPECT_EQ(node(element).instanceID, member);
    EXPECT_EQ(get(actor(node(element)), "sequence_instance"), &instance(element));
    EXPECT_EQ(instance(paused).activeTracks.size(), 2u);  // it is still shown

    // Where the sequence is gone, its instances are on their own.
    const RValue made = build({.length = 50, .tracks = {showing(Track::kInstance, kListener, 0, 50)}});
    play(made);
    step();
    call("game_save", "slot");
    shut_down();
    boot();
    call("game_load", "slot");
    step();
    for (const CInstance* left : World_ActiveInstances()) {
        EXPECT_EQ(left->HasFlag(InstanceFlag::kHeldBySequence), left->i_objectindex == kActor);
    }
}

TEST_F(Playback, TheBuiltinsOfElements) {
    game.rooms[1].layers = {{.name = "Stage"}};
    game.rooms[1].sequences = {0, 7};
    const int element = boot_with({.name = "q_walk", .length = 60});
    constexpr int kMissing = 999;
    take_console();
    expect_results({{"layer_sequence_xscale", {element, 2}, -1},
                    {"layer_sequence_yscale", {element, 3}, -1},
                    {"layer_sequence_y", {element, 4}, -1},
                    {"layer_sequence_speedscale", {element, 5}, -1},
                    {"layer_sequence_get_xscale", {element}, 2},
                    {"layer_sequence_get_yscale", {element}, 3},
                    {"layer_sequence_get_y", {element}, 4},
                    {"layer_sequence_get_speedscale", {element}, 5},
                    {"layer_sequence_angle", {element, 30}, -1},
                    {"layer_sequence_get_angle", {element}, 30},
                    {"layer_sequence_headpos", {element, 75}, -1},
                    {"layer_sequence_get_headpos", {element}, 60},
                    {"layer_sequence_get_length", {element}, 60},
                    {"layer_sequence_get_sequence", {element}, call("sequence_get", "q_walk")},
                    {"layer_sequence_exists", {"stage", element}, 1},
                    {"sequence_exists", {0}, 1},
                    {"sequence_exists", {99}, 0},
                    {"sequence_instance_exists", {0}, kTrue},
                    {"sequence_instance_exists", {1}, kFalse},
                    {"asset_get_index", {"q_walk"}, 0},
                    {"layer_sequence_get_headdir", {kMissing}, 1},
                    {"layer_sequence_is_paused", {kMissing}, -1},
                    {"layer_sequence_x", {kMissing, 1}, -1}});
    EXPECT_EQ(take_console(), "layer_sequence_x() - invalid sequence element specified");
    expect_errors(
        {{"layer_sequence_create",
          {"Stage", 0, 0, "Q_WALK"},
          "layer_sequence_create() - couldn't find specified sequence\n"},
         {"layer_sequence_create",
          {"Wings", 0, 0, 0},
          "layer_sequence_create() - could not find specified layer in current room"},
         {"layer_sequence_play", {}, "layer_sequence_play() - wrong number of arguments"},
         {"sequence_destroy", {0}, "sequence_destroy() - can't delete a sequence created in the IDE"},
         {"sequence_track_new", {15}, "Unsupported track type"}});

    call("layer_set_target_room", 1);
    const int waiting = play("q_walk", 5);
    expect_results({{"layer_sequence_get_x", {waiting}, 5}, {"layer_sequence_get_instance", {waiting}, -1}});
    call("layer_reset_target_room");
    call("room_goto", 1);
    step(2);
    ASSERT_EQ(g_World.room->sequence_elements.size(), 2u);
    for (const int id : g_World.room->sequence_elements) EXPECT_EQ(instance(id).headPosition, 1);
    EXPECT_EQ(Layer_FindByName(*g_World.room, "Sequence")->other_elements, 1);
}

TEST_F(Playback, ANodeIsThatOfOneTrack) {
    const auto dot = [](float x, float scale) {
        return showing(Track::kGraphic, kDot, 0, 20,
                       {placed_at(x, 0), parameter(Track::kScale, {{0, {scale, scale}}})});
    };
    const Track plain = showing(Track::kGraphic, kDot, 0, 20);
    game.sequences = {{.length = 10, .tracks = {dot(5, 4)}}, {.length = 10, .tracks = {plain}}};
    const int element = boot_with(
        {.length = 20,
         .tracks = {
             plain, {Track::kSequence, {{0, 10, {{.index = 0}}}, {10, 10, {{.index = 1}}}}}, dot(1, 2)}});
    const std::vector tracks = Sequence_Get(instance(element).sequence)->tracks();  // the dot comes first
    const auto node_of = [&](size_t track) -> TrackEvalNode& {
        return **std::ranges::find(instance(element).activeTracks, tracks[track], &TrackEvalNode::track);
    };
    const auto pose = [](const TrackEvalNode& shown) {
        return std::tuple(shown.posx, shown.scalex, shown.rotation);
    };
    step();
    set(node_of(2), "rotation", 30);
    for (const bool enabled : {false, true}) {
        set(*tracks[0], "enabled", enabled);
        step();
        EXPECT_EQ(pose(node_of(2)), std::tuple(0, 1, 30)) << "what a script has written stays";
        EXPECT_EQ(pose(*node_of(1).activeTracks[0]), std::tuple(5, 4, 0));
    }
    EXPECT_EQ(pose(node_of(0)), std::tuple(1, 2, 0));
    step(10);
    EXPECT_EQ(pose(*node_of(1).activeTracks[0]), std::tuple(0, 1, 0)) << "in the next sequence";
}

TEST_F(Playback, ADisabledTrackFallsSilent) {
    const int element =
        boot_with({.length = 99, .tracks = {{Track::kAudio, {{0, 99, {{.index = kBeep, .loop = true}}}}}}});
    step();
    const RValue track = get(*Sequence_Get(instance(element).sequence), "tracks", 0);
    for (const bool enabled : {true, false, true}) {
        set(*track.object(), "enabled", enabled);
        step();
        EXPECT_EQ(call("audio_is_playing", kBeep), RValue(enabled));
    }
}

TEST_F(Playback, ACopyOfAnActorIsOnItsOwn) {
    const int element =
        boot_with({.length = 99, .tracks = {showing(Track::kInstance, kActor, 0, 99, {placed_at(40, 40)})}});
    step();
    CInstance& copy =
        *Instance_FindById(RValue_ToInt32(call_on(&actor(node(element)), "instance_copy", {false})));
    copy.SetPosition(80, 40);
    step();
    EXPECT_EQ(get(copy, "in_sequence"), RValue(0));
    EXPECT_FALSE(copy.HasFlag(InstanceFlag::kDrivenBySequence)) << "its layer would not draw it";
    EXPECT_EQ(copy.i_x, 80);
}

TEST_F(Playback, ASequenceThatHoldsItselfIsNotEntered) {
    const Track member = showing(Track::kInstance, kActor, 0, 9);
    game.sequences = {{.length = 9, .tracks = {member, showing(Track::kSequence, 1, 0, 9)}}};
    boot_with({.length = 9,
               .tracks = {member, showing(Track::kSequence, 0, 0, 9), showing(Track::kSequence, 1, 0, 9)}});
    step(2);
    EXPECT_EQ(call("instance_number", kActor), 2);
}

// Its three images last 1, 2 and 4 frames.
class SpriteFrames : public SequenceTest {
public:
    SpriteFrames() {
        const Track frames{Track::kSpriteFrames,
                           {{0, 1, {{.index = 0}}}, {1, 2, {{.index = 1}}}, {3, 4, {{.index = 2}}}}};
        const Sequence timing{.length = 7,
                              .tracks = {frames},
                              .loop_mode = Sequence::kLoop,
                              .origin_x = 5,
                              .messages = {message_at(3, {"stomp"})}};
        sprite = add_sprite({.name = "walk", .frames = {0, 0, 0}, .sequence = timing});
    }

    int sprite;
};

TEST_F(SpriteFrames, TimeAnInstance) {
    const int walker = add_object({.name = "walker", .sprite = sprite});
    log_event(walker, kEventOther, kOtherAnimationEnd, "end");
    boot();
    EXPECT_EQ(call("sprite_get_xoffset", sprite), 5);
    CInstance& self = create(walker);
    for (const float image : {1.0, 1.5, 2.0, 2.25, 2.5, 2.75, 0.0}) {
        step();
        EXPECT_EQ(self.i_imageindex, image);
        EXPECT_EQ(take_log(), image == 2.25 ? Log{"stomp"} : image == 0 ? Log{"end"} : Log{});
    }
    set(self, "image_index", 2);
    set(self, "image_speed", -1);
    step();
    EXPECT_EQ(self.i_imageindex, 1.5);
    EXPECT_THAT(take_log(), ElementsAre("stomp"));
}

TEST_F(SpriteFrames, AHeadThatBouncesBackToWhereItWasHasBeenAtTheEnd) {
    Sequence& timing = *game.sprites[sprite].sequence;
    timing.loop_mode = Sequence::kPingPong;
    timing.messages = {message_at(0, {"turn"})};
    const int walker = add_object({.name = "walker", .sprite = sprite});
    boot();
    CInstance& self = create(walker);
    step();
    set(self, "image_speed", -2);
    step();
    EXPECT_EQ(self.i_sequencePos, 1);
    EXPECT_THAT(take_log(), testing::Contains("turn"));
    set(self, "image_speed", 0);
    take_log();
    step();
    EXPECT_THAT(take_log(), IsEmpty());
}

TEST_F(SpriteFrames, TimeALayerElement) {
    boot();
    const RValue element = call("layer_sprite_create", "Stage", 0, 0, sprite);
    for (const int image : {1, 1, 2, 2, 2, 2, 0}) {
        step();
        EXPECT_EQ(call("layer_sprite_get_index", element), image);
    }
    EXPECT_THAT(take_log(), ElementsAre("stomp"));
    call("layer_sprite_index", element, 4.5);  // half way through the second of three
    step();
    EXPECT_EQ(call("layer_sprite_get_index", element), 2);
}

TEST_F(SpriteFrames, BroadcastFromASequence) {
    for (const auto& [speed, stomps] : {std::pair{1, 2u}, {2, 5u}}) {
        std::vector<Track> parameters;
        if (speed != 1) parameters = {parameter(Track::kImageSpeed, {{0, {2}}})};
        boot_with({.length = 18,
                   .tracks = {showing(Track::kGraphic, sprite, 0, 18, parameters)},
                   .loop_mode = Sequence::kLoop,
                   .speed = 60,
                   .speed_per_game_frame = false});
        step(17);
        EXPECT_EQ(take_log().size(), stomps);
        step(5);
        EXPECT_EQ(take_log().size(), 1u) << "the sprite begins again with the sequence";
    }
}

}  // namespace
}  // namespace skl::test
