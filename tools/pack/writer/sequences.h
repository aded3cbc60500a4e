// Sequences: the chunk SEQN, and those that time the frames of sprites. Times are in frames.
#pragma once

#include <optional>

#include "tools/pack/writer/curves.h"

namespace pack {

// The type of its track decides which fields count. Its channel is its place in the keyframe.
struct Key {
    int index = -1;   // of a sprite, an image, a sound, a sequence, an object, a particle system or a font
    float value = 0;  // also of a bool
    uint32_t colour = 0xFFFFFFFF;
    int curve_index = -1;  // those that tracks own are counted after GameFile::curves
    std::optional<Curve> curve{};
    bool loop = false;   // of a sound
    std::string text{};  // also a string, and the function of a moment
    bool wrap = false;
    int halign = 0, valign = 0;
    std::vector<std::string> messages{};
};

struct Keyframe {
    float frame = 0;
    float length = 1;
    std::vector<Key> keys{};
    bool stretch = false;
    bool disabled = false;
};

// The runtime reverses every list of tracks, and draws the first of the reversed list first.
struct Track {
    enum Type {
        kGraphic = 1,
        kAudio,
        kReal,
        kColour,
        kBool,
        kString,
        kSequence,
        kClipMask,
        kMask,
        kSubject,
        kGroup,
        kSpriteFrames = 13,
        kInstance,
        kMessage,
        kMoment,
        kText,
        kParticle
    };
    enum Parameter {
        kNone,
        kGain = 5,
        kPitch,
        kFalloff,
        kRotation,
        kBlendAdd,
        kBlendMultiply,
        kPosition = 14,
        kScale,
        kOrigin,
        kImageSpeed,
        kImageIndex,
        kFrameSize = 20,
        kCharacterSpacing,
        kLineSpacing,
        kParagraphSpacing
    };

    Type type = kGroup;  // kMessage and kMoment are types of keys only
    std::vector<Keyframe> keyframes{};
    std::vector<Track> children{};
    Parameter parameter = kNone;
    std::string name{};
    bool interpolate = true;
    bool apply_once = false;
    int traits = 0;
    bool visible = true, enabled = true;
    std::string label{};  // for links, and unique in the file
    std::string link{};   // the label of the track whose keys it plays
    std::vector<Curve> owned_curves{};
};

struct Sequence {
    enum LoopMode { kOnce, kLoop, kPingPong };
    enum Event { kCreate, kDestroy, kCleanUp, kStep, kBeginStep, kEndStep, kAsyncSystem };

    std::string name{};
    float length = 0;
    std::vector<Track> tracks{};
    LoopMode loop_mode = kOnce;
    float speed = 1;
    bool speed_per_game_frame = true;  // else per second
    int origin_x = 0, origin_y = 0;
    float volume = 1;
    std::vector<Keyframe> messages{};
    std::vector<Keyframe> moments{};
    std::vector<std::pair<Event, std::string>> functions{};  // the names of scripts
};

void write_sequence(ImageWriter& out, const Sequence& sequence);

// After the sprites, whose tracks the runtime counts first.
void write_sequences(ImageWriter& out, const std::vector<Sequence>& sequences);

}  // namespace pack
