// Plays the music, one track at a time. It loops a track by seeking, so that an intro is heard only once, and
// fades it out and in.
#include "game/game.h"

namespace game {
namespace {

const Var PrimaryTrack{"PrimaryTrack"};    // an array of the Fields
const Var TrackLoopData{"TrackLoopData"};  // a map from a sound to its loop's start and end

enum Field { kFade, kVoice, kFadeSeconds, kLoopPoints, kSound };
enum Fade { kSteady, kMuting, kUnmuting, kStopping };

constexpr int kStepsPerSecond = 60;

// In seconds. Each tune in content/music/ is composed to the same points.
struct Loop {
    int sound;
    double from, to;
};
constexpr Loop kLoops[] = {
    {snd::bgm_rolesel, 0.1, 16},           {snd::bgm_select, 0.74, 21.7},    {snd::bgm_stage00, 2.24, 56.55},
    {snd::bgm_boss_carrier, 32.4, 51.56},  {snd::bgm_stage01, 1.76, 51.19},  {snd::bgm_stage02, 0, 44.8},
    {snd::bgm_boss_walker, 0.7, 21.45},    {snd::bgm_boss_main, 1.4, 20.56}, {snd::bgm_stage03, 9.65, 41.6},
    {snd::bgm_stage04, 0.95, 47.55},       {snd::bgm_stage05, 3.2, 35.15},   {snd::bgm_boss_heavy, 0.06, 35},
    {snd::bgm_stage06, 1.55, 31.6},        {snd::bgm_stage07, 1.35, 22.9},   {snd::bgm_stage08, 1.5, 37.8},
    {snd::bgm_boss_fortress, 2.75, 17.35}, {snd::bgm_stage09, 0.05, 33.61},  {snd::bgm_stage10, 11.25, 34.3},
    {snd::bgm_stage11, 0.1, 37.35},        {snd::bgm_ending, 0.04, 38.38},   {snd::bgm_rush, 6.58, 102.43},
    {snd::bgm_kyr0a, 0.05, 55.96},         {snd::bgm_kyr1a, 0.05, 68.2},     {snd::bgm_kyr2a, 0.05, 51.15},
    {snd::bgm_kyr3a, 0.05, 51.15},         {snd::bgm_kyr4a, 6.6, 38.55},     {snd::bgm_kyr_boss, 3.25, 41.6},
    {snd::bgm_kyr4b, 0.05, 22.4},          {snd::bgm_kyr4c, 12.8, 38.35},
};

void set_fade(Self self, Fade fade, Num seconds) {
    self[PrimaryTrack][kFade] = int64(fade);
    self[PrimaryTrack][kFadeSeconds] = seconds;
}

void forget_track(Self self) { self[PrimaryTrack] = array(int64(kSteady), noone, 0, array(), noone); }

void keep_looping(Self self, const Val& voice) {
    const Val points = self[PrimaryTrack][kLoopPoints];
    if (array_length(points) == 0) return;
    const Val position = audio_sound_get_track_position(voice);
    if (position >= points[1]) {
        audio_sound_set_track_position(voice, points[0] + (position - points[1]));
    } else if (position == 0 && !audio_is_playing(voice) && self[PrimaryTrack][kFade] != kStopping) {
        // It ran out before a step saw it pass the loop's end.
        self[PrimaryTrack][kVoice] = audio_play_sound(self[PrimaryTrack][kSound], 0, false);
        audio_sound_set_track_position(self[PrimaryTrack][kVoice], points[0]);
    }
}

void advance_fade(Self self, const Val& voice) {
    const Num fade = self[PrimaryTrack][kFade];
    if (fade == kSteady) return;
    const Num gain = audio_sound_get_gain(voice);
    const Num change = 1 / (self[PrimaryTrack][kFadeSeconds] * kStepsPerSecond);  // infinite for "at once"
    if (fade == kUnmuting && gain == 1) {
        set_fade(self, kSteady, 0);
    } else if (fade == kStopping && gain == 0) {
        forget_track(self);
        audio_stop_sound(voice);
    } else {
        audio_sound_gain(voice, fade == kUnmuting ? min(gain + change, 1) : max(gain - change, 0), 0);
    }
}

}  // namespace

SKL_METHOD(o_audio, Create_0, bgm_setloop) {
    ds_map_set(self[TrackLoopData], args[0], array(args[1], args[2]));
}

SKL_METHOD(o_audio, Create_0, bgm_is_playing) { result = self[PrimaryTrack][kVoice]; }

SKL_IMPLEMENT(o_audio, Create_0, bgm_play) {
    const Val sound = args[0];
    if (sound == self[PrimaryTrack][kSound]) return;
    audio_stop_sound(self[PrimaryTrack][kVoice]);
    self[PrimaryTrack][kFade] = int64(kSteady);
    self[PrimaryTrack][kVoice] = audio_play_sound(sound, 0, false);
    self[PrimaryTrack][kSound] = sound;
    self[PrimaryTrack][kLoopPoints] = or_default(ds_map_find_value(self[TrackLoopData], sound), array());
}

SKL_IMPLEMENT(o_audio, Create_0, bgm_stop) { set_fade(self, kStopping, args.get_or(0, 0)); }
SKL_METHOD(o_audio, Create_0, bgm_mute) { set_fade(self, kMuting, args[0]); }
SKL_METHOD(o_audio, Create_0, bgm_unmute) { set_fade(self, kUnmuting, args[0]); }

SKL_EVENT(o_audio, Create_0) {
    self[persistent] = true;
    forget_track(self);
    self[TrackLoopData] = ds_map_create();
    for (const Loop& loop : kLoops) self[bgm_setloop](loop.sound, loop.from, loop.to);
}

SKL_EVENT(o_audio, Step_2) {
    const Val voice = self[PrimaryTrack][kVoice];
    if (!voice) return;
    keep_looping(self, voice);
    advance_fade(self, voice);
}

SKL_EVENT(o_audio, CleanUp_0) {
    ds_map_destroy(self[TrackLoopData]);
    self[TrackLoopData] = -1;
    audio_stop_all();
}

}  // namespace game
