// Keys: the data of one channel of one keyframe. Each type of track has a class of its own.
#pragma once

#include <string>
#include <vector>

#include "runtime/sequences/curves/curve.h"

namespace skl {

// Scripts see these numbers. Message and Moment are types of keys only.
enum class TrackType : int {
    Graphic = 1,
    Audio = 2,
    Real = 3,
    Colour = 4,
    Bool = 5,
    String = 6,
    Sequence = 7,
    ClipMask = 8,
    ClipMask_Mask = 9,
    ClipMask_Subject = 10,
    Group = 11,
    SpriteFrames = 13,
    Instance = 14,
    Message = 15,
    Moment = 16,
    Text = 17,
    Particle = 18,
};

class CTrackKeyBase : public CSequenceBaseClass {
public:
    // Null for a key of another class. Scripts can put any key into any track, where it then counts as
    // absent.
    template <typename Key>
    Key* As() {
        return type == Key::kType ? static_cast<Key*>(this) : nullptr;
    }

    const TrackType type;
    int channel = -1;

protected:
    explicit CTrackKeyBase(TrackType key_type);
};

// A key that may follow a curve: one of the table, or one of its own.
class CParameterTrackKey : public CTrackKeyBase {
public:
    bool HasCurve() const { return embeddedCurve || curveIndex != -1; }
    CAnimCurve* GetCurve() const { return embeddedCurve ? embeddedCurve : AnimCurve_Get(curveIndex); }
    // Null makes the key constant.
    void SetCurve(CAnimCurve* curve);

    void Trace(Tracer& tracer) const override { tracer.mark(embeddedCurve); }

    int curveIndex = -1;
    CAnimCurve* embeddedCurve = nullptr;

protected:
    using CTrackKeyBase::CTrackKeyBase;
};

template <TrackType Type, typename Base = CTrackKeyBase>
struct KeyOfType : Base {
    static constexpr TrackType kType = Type;
    KeyOfType() : Base(Type) {}
};

struct CGraphicTrackKey final : KeyOfType<TrackType::Graphic> {
    int spriteIndex = -1;
};

struct CAudioTrackKey final : KeyOfType<TrackType::Audio> {
    static constexpr int kLoop = 0;

    int soundIndex = -1;
    int emitterIndex = -1;  // only stored: a playing sequence makes emitters of its own
    int playbackMode = kLoop;
};

struct CRealTrackKey final : KeyOfType<TrackType::Real, CParameterTrackKey> {
    float value = 0;
};

struct CColorTrackKey final : KeyOfType<TrackType::Colour, CParameterTrackKey> {
    uint32_t colour = 0xFFFFFFFF;  // packed

private:
    void RefreshStamp() override {
        if (CAnimCurve* curve = AnimCurve_Get(curveIndex)) RaiseStampFrom(*curve);
    }
};

struct CBoolTrackKey final : KeyOfType<TrackType::Bool> {
    bool value = false;
};

struct CStringTrackKey final : KeyOfType<TrackType::String> {
    std::string value;
};

struct CSequenceTrackKey final : KeyOfType<TrackType::Sequence> {
    int sequence = -1;
};

struct CSpriteFramesTrackKey final : KeyOfType<TrackType::SpriteFrames> {
    int imageIndex = 0;
};

struct CInstanceTrackKey final : KeyOfType<TrackType::Instance> {
    int objectIndex = -1;
};

struct CMessageEventKey final : KeyOfType<TrackType::Message> {
    std::vector<std::string> events;
};

// The function to call is a member, which scripts assign.
struct CMomentEventKey final : KeyOfType<TrackType::Moment> {
    static constexpr const char* kFunctionMember = "event";
    CMomentEventKey() { SetMember(kFunctionMember, -1); }

    std::string eventName;  // from the data file, until it is bound
};

struct CTextTrackKey final : KeyOfType<TrackType::Text> {
    int GetAlignmentH() const { return alignment & 0xFF; }
    int GetAlignmentV() const { return alignment >> 8; }

    std::string text;
    bool wrap = false;
    int alignment = 0;
    int fontIndex = -1;
};

struct CParticleTrackKey final : KeyOfType<TrackType::Particle> {
    int particleSystemIndex = -1;
};

bool TrackType_HasKeys(TrackType type);

// Null for a type without keys.
CTrackKeyBase* TrackKey_Create(TrackType type);

}  // namespace skl
