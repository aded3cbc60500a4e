// What scripts reach the audio system with: each call sets or reads the field that its name tells.
#include "runtime/data/launch_options.h"
#include "tests/runtime/audio/audio_test.h"
#include "tests/support/builtin_cases.h"

namespace skl::test {
namespace {

class AudioCalls : public AudioTest {
public:
    // Sound 0 lasts two seconds, sound 1 is a streamed one of the group "stage".
    void start_with_groups() {
        pack::Sound music = ogg_sound("stereo", pack::SoundKind::Streamed);
        music.group = 1;
        start({steady_sound(2 * kRate), music, {}}, {"default", "stage"});
    }

    static void expect_map(const RValue& map,
                           std::initializer_list<std::pair<const char*, RValue>> expected) {
        for (const auto& [key, value] : expected)
            EXPECT_EQ(call("ds_map_find_value", map, key), value) << key;
    }
};

TEST_F(AudioCalls, DescribeSoundsAndGroups) {
    start_with_groups();
    expect_results({
        {"audio_exists", {1}, 1},
        {"audio_exists", {2}, 0},
        {"audio_get_name", {1}, "stereo"},
        {"audio_get_type", {0}, 0},
        {"audio_get_type", {1}, 1},
        {"audio_get_type", {2}, -1},
        {"audio_sound_length", {0}, 2},
        {"audio_sound_length", {2}, -1},
        {"audio_sound_get_audio_group", {1}, RValue::int32(1)},
        {"audio_sound_get_audio_group", {2}, RValue::int32(-1)},
        {"audio_group_get_assets", {1}, array_of(RValue::int32(1))},
        {"audio_group_name", {1}, "stage"},
        {"audio_group_name", {2}, "<undefined>"},
        {"audio_group_is_loaded", {0}, 1},
        {"audio_group_is_loaded", {1}, 0},
        {"audio_group_load_progress", {0}, 100},
        {"audio_group_load_progress", {1}, 0},
        {"audio_group_load", {0}, 0},
        {"audio_group_unload", {1}, 0},
        {"audio_group_set_gain", {1, 0.25, 0}, kUndefined},
        {"audio_group_get_gain", {1}, 0.25},
        {"audio_group_get_gain", {0}, 1},
        {"audio_system", {}, 1},
        {"audio_system_is_available", {}, kTrue},
        {"audio_system_is_initialised", {}, kTrue},
        {"lin_to_db", {10}, 20},
        {"db_to_lin", {-20}, 0.1},
    });
}

TEST_F(AudioCalls, SetAndControlOnePlayingSound) {
    start_with_groups();
    const RValue one = call("audio_play_sound", 0, 1, true), other = call("audio_play_sound", 0, 1, true);
    expect_results({
        {"audio_sound_gain", {one, 0.25, 0}, kUndefined},
        {"audio_sound_pitch", {one, 1.5}, kUndefined},
        {"audio_sound_loop_start", {one, 0.5}, kUndefined},
        {"audio_sound_loop_end", {one, 1.75}, kUndefined},
        {"audio_sound_set_track_position", {one, 1.25}, kUndefined},
        {"audio_sound_set_listener_mask", {one, 3}, kUndefined},
        {"audio_sound_get_gain", {one}, 0.25},
        {"audio_sound_get_pitch", {one}, 1.5},
        {"audio_sound_get_loop_start", {one}, 0.5},
        {"audio_sound_get_loop_end", {one}, 1.75},
        {"audio_sound_get_track_position", {one}, 1.25},
        {"audio_sound_get_listener_mask", {one}, 3},
        {"audio_sound_get_gain", {other}, 1},
        {"audio_sound_get_listener_mask", {other}, 1},
        {"audio_sound_get_loop", {one}, kTrue},
        {"audio_sound_loop", {one, false}, kUndefined},
        {"audio_sound_get_loop", {one}, kFalse},
        {"audio_sound_get_loop", {other}, kTrue},

        {"audio_pause_sound", {one}, kUndefined},
        {"audio_is_paused", {one}, 1},
        {"audio_is_paused", {other}, 0},
        {"audio_pause_all", {}, kUndefined},
        {"audio_is_paused", {other}, 1},
        {"audio_resume_sound", {one}, kUndefined},
        {"audio_is_paused", {one}, 0},
        {"audio_is_paused", {other}, 1},
        {"audio_resume_all", {}, kUndefined},
        {"audio_is_paused", {other}, 0},
        {"audio_stop_sound", {one}, kUndefined},
        {"audio_is_playing", {one}, 0},
        {"audio_is_playing", {other}, 1},
        {"audio_group_stop_all", {1}, kUndefined},
        {"audio_is_playing", {other}, 1},
        {"audio_group_stop_all", {0}, kUndefined},
        {"audio_is_playing", {other}, 0},
    });
    const RValue last = call("audio_play_sound", 0, 1, true);
    call("audio_stop_all");
    EXPECT_EQ(call("audio_is_playing", last), 0);
}

TEST_F(AudioCalls, PlaceEmittersAndTheListener) {
    start({steady_sound()});
    const RValue emitter = RValue::int32(1);
    const Rooted bus(call("audio_bus_create"));
    expect_results({
        {"audio_set_listener_mask", {5}, kUndefined},
        {"audio_get_listener_mask", {}, 5},
        {"audio_emitter_create", {}, RValue::int32(0)},
        {"audio_emitter_create", {}, emitter},
        {"audio_emitter_get_listener_mask", {emitter}, RValue::int32(5)},
        {"audio_emitter_position", {emitter, 1, 2, 3}, kUndefined},
        {"audio_emitter_velocity", {emitter, 4, 5, 6}, kUndefined},
        {"audio_emitter_gain", {emitter, 0.5}, kUndefined},
        {"audio_emitter_pitch", {emitter, 1.5}, kUndefined},
        {"audio_emitter_set_listener_mask", {emitter, 6}, kUndefined},
        {"audio_emitter_bus", {emitter, *bus}, kUndefined},
        {"audio_emitter_get_x", {emitter}, 1},
        {"audio_emitter_get_y", {emitter}, 2},
        {"audio_emitter_get_z", {emitter}, 3},
        {"audio_emitter_get_vx", {emitter}, 4},
        {"audio_emitter_get_vy", {emitter}, 5},
        {"audio_emitter_get_vz", {emitter}, 6},
        {"audio_emitter_get_gain", {emitter}, 0.5},
        {"audio_emitter_get_pitch", {emitter}, 1.5},
        {"audio_emitter_get_listener_mask", {emitter}, RValue::int32(6)},
        {"audio_emitter_get_bus", {emitter}, *bus},
        {"audio_bus_get_emitters", {*bus}, array_of(emitter)},
        {"audio_bus_clear_emitters", {*bus}, kUndefined},
        {"audio_bus_get_emitters", {*bus}, array_of()},
        {"audio_emitter_exists", {emitter}, kTrue},
        {"audio_emitter_free", {emitter}, kUndefined},
        {"audio_emitter_exists", {emitter}, kFalse},
        {"audio_get_listener_count", {}, 1},
        {"audio_listener_get_data", {1}, -1},
        {"audio_get_listener_info", {1}, -1},
        {"audio_set_master_gain", {0, 0.25}, kUndefined},
        {"audio_set_master_gain", {1, 0.75}, kUndefined},
        {"audio_get_master_gain", {0}, 0.25},
        {"audio_get_master_gain", {1}, 0},
        {"audio_listener_set_position", {0, 1, 2, 3}, kUndefined},
        {"audio_listener_set_velocity", {0, 4, 5, 6}, kUndefined},
        {"audio_listener_set_orientation", {0, 7, 8, 9, 10, 11, 12}, kUndefined},
        {"audio_listener_set_position", {1, 0, 0, 0}, kUndefined},
    });
    expect_map(call("audio_listener_get_data", 0), {{"x", 1},
                                                    {"y", 2},
                                                    {"z", 3},
                                                    {"vx", 4},
                                                    {"vy", 5},
                                                    {"vz", 6},
                                                    {"lookat_x", 7},
                                                    {"lookat_y", 8},
                                                    {"lookat_z", 9},
                                                    {"up_x", 10},
                                                    {"up_y", 11},
                                                    {"up_z", 12}});
    call("audio_listener_position", 21, 22, 23);
    call("audio_listener_velocity", 24, 25, 26);
    call("audio_listener_orientation", 27, 28, 29, 30, 31, 32);
    expect_map(call("audio_listener_get_data", 0),
               {{"x", 21}, {"z", 23}, {"vy", 25}, {"lookat_x", 27}, {"lookat_z", 29}, {"up_y", 31}});
    expect_map(call("audio_get_listener_info", 0), {{"name", "default"}, {"mask", 1}, {"index", 0}});
}

TEST_F(AudioCalls, AnEmittersFalloffShapesItsSounds) {
    start({steady_sound()});
    const RValue emitter = call("audio_emitter_create");
    call("audio_falloff_set_model", 4);  // linear
    call("audio_emitter_falloff", emitter, 10, 50, 0.5);
    call("audio_emitter_position", emitter, 30, 0, 0);
    call("audio_play_sound_on", emitter, 0, true, 1);
    EXPECT_NEAR(mix(1).left[0], 0.75f / 2, 1e-4f);
}

TEST_F(AudioCalls, PlayWhatAStructDescribes) {
    start({steady_sound(2 * kRate)});
    call("audio_falloff_set_model", 4);
    const Rooted request(Struct_Create()), place(Struct_Create());
    const auto play = [&] { return call("audio_play_sound_ext", *request); };
    EXPECT_EQ(play(), -1) << "no sound is named";
    for (const auto& [name, value] : {std::pair<const char*, RValue>{"sound", 0},
                                      {"loop", kTrue},
                                      {"gain", 0.5},
                                      {"offset", 1.5},
                                      {"pitch", 2},
                                      {"position", *place}})
        call("variable_struct_set", *request, name, value);
    for (const auto& [name, value] :
         {std::pair{"x", 30.0}, {"falloff_ref", 10.0}, {"falloff_max", 50.0}, {"falloff_factor", 0.5}})
        call("variable_struct_set", *place, name, value);

    const RValue instance = play();
    expect_results({{"audio_sound_get_track_position", {instance}, 1.5},
                    {"audio_sound_get_pitch", {instance}, 2},
                    {"audio_sound_get_loop", {instance}, kTrue}});
    EXPECT_NEAR(mix(1).left[0], 0.75f / 4, 1e-4f);

    call("variable_struct_set", *request, "listener_mask", 2);
    call("audio_stop_all");
    run(5);
    play();
    EXPECT_EQ(mix(1).left[0], 0) << "the listener's mask is 1";
}

TEST_F(AudioCalls, ChangeEveryVoiceOfASound) {
    start({steady_sound(), steady_sound()});
    for (const int sound : {0, 0, 1}) call("audio_play_sound", sound, 0, true);
    const auto expect_level = [&](float voices) {
        mix(kTickFrames);
        EXPECT_NEAR(mix(1).left[0], voices * kCentre / 2, 1e-4f);
    };
    expect_level(3);
    call("audio_sound_gain", 0, 0.25, 0);
    expect_level(1.5f);
    call("audio_pause_sound", 0);
    expect_level(1);
    call("audio_resume_sound", 0);
    call("audio_sound_gain", 0, 0, 40);
    run(1);
    expect_level(1.25f);
    run(1);
    expect_level(1);
}

TEST_F(AudioCalls, MakeSoundsFromBuffersAndFiles) {
    start({});
    bundle.write("song.ogg", as_text(test_stream("mono")));
    const RValue buffer = call("buffer_create", 4 * kRate, 0, 1);
    call("buffer_fill", buffer, 0, 1, 192, 4 * kRate);
    constexpr int kU8 = 1, kS16 = 4, kMono = 0, kStereo = 1;
    expect_results({
        {"audio_create_buffer_sound", {buffer, kS16, kRate, 3 * kRate, 0, kStereo}, 100000},
        {"audio_create_buffer_sound", {buffer, kU8, kRate / 2, 0, kRate, kMono}, 100001},
        {"audio_sound_length", {100000}, 0.25},
        {"audio_sound_length", {100001}, 2},
        {"audio_free_buffer_sound", {100000}, 1},
        {"audio_free_buffer_sound", {100000}, 0},
        {"audio_exists", {100001}, 1},
        {"audio_create_play_queue", {kU8, kRate, kMono}, 200000},
        {"audio_queue_sound", {200000, buffer, 4 * kRate - 10, 5}, 400001},
        {"audio_play_sound", {200000, 0, false}, 400002},
    });
    const std::vector<float> heard = mix(10).left;
    EXPECT_GT(heard[3], 0);
    EXPECT_EQ(heard[5], 0);
    expect_results({
        {"audio_free_play_queue", {200000}, 1},
        {"audio_free_play_queue", {200000}, 0},
        {"audio_create_stream", {"none.ogg"}, -1},
        {"audio_create_stream", {"song.ogg"}, 300000},
        {"audio_get_type", {300000}, 1},
        {"audio_sound_length", {300000}, 0.5},
        {"audio_destroy_stream", {300000}, 1},
        {"audio_destroy_stream", {300000}, -1},
        {"audio_exists", {300000}, 0},
    });
}

TEST_F(AudioCalls, DriveASyncGroup) {
    start({ogg_sound("stereo")});
    const RValue group = call("audio_create_sync_group", 1);
    const auto expect_state = [&](int playing, int paused) {
        run(3);
        expect_results({{"audio_sync_group_is_playing", {group}, playing},
                        {"audio_sync_group_is_paused", {group}, paused}});
    };
    EXPECT_EQ(call("audio_play_in_sync_group", group, 0), 0);
    EXPECT_EQ(call("audio_play_in_sync_group", group, 0), 1);
    expect_state(0, 0);
    call("audio_start_sync_group", group);
    expect_state(1, 0);
    call("audio_pause_sync_group", group);
    expect_state(1, 1);
    const double position = call("audio_sync_group_get_track_pos", group).real();
    EXPECT_GT(position, 0);
    call("audio_resume_sync_group", group);
    expect_state(1, 0);
    EXPECT_GT(call("audio_sync_group_get_track_pos", group).real(), position);
    call("audio_stop_sync_group", group);
    expect_state(0, 0);
    call("audio_start_sync_group", group);
    expect_state(1, 0);
    call("audio_pause_sync_group", group);
    expect_state(1, 1);
    call("audio_stop_sync_group", group);
    expect_state(0, 0);
    call("audio_pause_sync_group", group);
    expect_state(1, 1);
    call("audio_resume_sync_group", group);  // with nothing left to play
    expect_state(0, 0);

    call("audio_sync_group_debug", group);
    EXPECT_EQ(g_Launch.debug_overlay_flags, 32u);
    call("audio_sync_group_debug", -1);
    EXPECT_EQ(g_Launch.debug_overlay_flags, 0u);
    call("audio_destroy_sync_group", group);
    EXPECT_EQ(call("audio_sync_group_get_track_pos", group), -1);
}

TEST_F(AudioCalls, TheMusicOfOldIsSilent) {
    start({});
    for (const BuiltinCase& old : {BuiltinCase{"audio_play_music", {0, 1}, kUndefined},
                                   {"audio_stop_music", {}, kUndefined},
                                   {"audio_pause_music", {}, kUndefined},
                                   {"audio_resume_music", {}, kUndefined},
                                   {"audio_music_gain", {1, 0}, kUndefined},
                                   {"audio_music_is_playing", {}, 0}}) {
        take_console();
        expect_results({old});
        EXPECT_EQ(take_console(), std::string(old.name) + " :: deprecated function\n");
    }
}

}  // namespace
}  // namespace skl::test
