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
        self[PrimaryTrack][kVoice] = audio_play_sound(self[PrimaryTrack][kSound], kTunePriority, false);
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
    self[PrimaryTrack][kVoice] = audio_play_sound(sound, kTunePriority, false);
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
    for (const snd::Loop& loop : snd::kLoops) self[bgm_setloop](loop.sound, loop.from, loop.to);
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
