#include "tests/runtime/sequences/sequence_test.h"

#include "runtime/graphics/images/codecs.h"
#include "runtime/graphics/present.h"
#include "runtime/graphics/readback.h"
#include "runtime/loop/room_render.h"
#include "runtime/world/world.h"

namespace skl::test {
namespace {

constexpr int kBroadcastEvent = 76;

RValue with(const RValue& object, std::initializer_list<std::pair<const char*, RValue>> properties) {
    for (const auto& [name, value] : properties) set(*object.object(), name, value);
    return object;
}

template <typename Items, typename Build>
RValue array_from(const Items& items, Build build) {
    std::vector<RValue> values;
    for (const auto& item : items) values.push_back(build(item));
    return RValue_MakeArray(std::move(values));
}

RValue method_named(const std::string& name) { return Method_Create(Code_Function_IdOfName(name), nullptr); }

RValue build_curve(const pack::Curve& curve) {
    const auto point = [](const pack::CurvePoint& record) {
        return with(call("animcurve_point_new"), {{"posx", record.x}, {"value", record.value}});
    };
    const auto channel = [&](const pack::CurveChannel& record) {
        return with(call("animcurve_channel_new"), {{"points", array_from(record.points, point)}});
    };
    return with(call("animcurve_create"), {{"channels", array_from(curve.channels, channel)}});
}

RValue build_key(int type, const pack::Key& key) {
    const RValue made = call("sequence_keyframedata_new", type);
    if (key.curve) return with(made, {{"curve", build_curve(*key.curve)}});
    if (key.curve_index != -1) return with(made, {{"curve", key.curve_index}});
    switch (type) {
        case Track::kGraphic: return with(made, {{"spriteIndex", key.index}});
        case Track::kAudio: return with(made, {{"soundIndex", key.index}, {"playbackMode", !key.loop}});
        case Track::kColour: return with(made, {{"colour", RValue::int64(key.colour)}});
        case Track::kSequence: return with(made, {{"sequence", key.index}});
        case Track::kInstance: return with(made, {{"objectIndex", key.index}});
        case Track::kParticle: return with(made, {{"particleSystemIndex", key.index}});
        case Track::kText: return with(made, {{"text", key.text}, {"wrap", key.wrap}});
        case Track::kMessage: return with(made, {{"events", array_from(key.messages, std::identity{})}});
        case Track::kMoment: return with(made, {{"event", method_named(key.text)}});
        default: return with(made, {{"value", key.value}});
    }
}

RValue build_keyframes(int type, const std::vector<pack::Keyframe>& keyframes) {
    return array_from(keyframes, [&](const pack::Keyframe& keyframe) {
        int channel = 0;
        const auto key = [&](const pack::Key& record) {
            return with(build_key(type, record), {{"channel", channel++}});
        };
        return with(call("sequence_keyframe_new", type), {{"frame", keyframe.frame},
                                                          {"length", keyframe.length},
                                                          {"stretch", keyframe.stretch},
                                                          {"channels", array_from(keyframe.keys, key)}});
    });
}

RValue build_track(const Track& track) {
    static const std::map<Track::Parameter, const char*> kNames = {
        {Track::kNone, ""},     {Track::kPosition, "Position"},    {Track::kScale, "scale"},
        {Track::kGain, "gain"}, {Track::kRotation, "image_angle"}, {Track::kBlendMultiply, "image_blend"}};
    const int type = track.type;
    const std::vector<Track> children(track.children.rbegin(), track.children.rend());
    const RValue made =
        with(call("sequence_track_new", type),
             {{"name", kNames.at(track.parameter)}, {"tracks", array_from(children, build_track)}});
    if (track.parameter != Track::kNone) with(made, {{"interpolation", track.interpolate}});
    return track.keyframes.empty() ? made
                                   : with(made, {{"keyframes", build_keyframes(type, track.keyframes)}});
}

}  // namespace

Track parameter(Track::Parameter kind, const std::vector<std::pair<float, std::vector<float>>>& values) {
    Track track{.type = Track::kReal, .parameter = kind};
    for (const auto& [frame, channels] : values) {
        track.keyframes.push_back({.frame = frame});
        for (const float value : channels) track.keyframes.back().keys.push_back({.value = value});
    }
    return track;
}

SequenceTest::SequenceTest() {
    game.header.window_width = game.header.window_height = game.rooms[0].width = game.rooms[0].height = kSide;
    game.rooms[0].layers = {{.name = "Stage"}};
    game.textures.add_page({PNG_Encode(TBitmap(4, 4, 0xFFFFFFFF))});
    const int white = game.textures.add_entry({.width = 4, .height = 4});
    add_sprite({.name = "dot", .width = 4, .height = 4, .origin_x = 2, .origin_y = 2, .frames = {white}});
    game.sounds = {{.name = "beep", .data = pack::wav_image(std::vector<int16_t>(8000, 1000), 1, 8000)}};
    add_object({.name = "actor", .sprite = kDot});
    add_object({.name = "listener"});
    on(kListener, kEventOther, kBroadcastEvent, [this](CInstance& self) {
        log.push_back(call("ds_map_find_value", get(self, "event_data"), "message").text());
    });
    game.rooms[0].instances = {{kListener}};
}

RValue SequenceTest::build(const pack::Sequence& sequence) {
    return with(call("sequence_create"),
                {{"length", sequence.length},
                 {"loopmode", static_cast<int>(sequence.loop_mode)},
                 {"playbackSpeed", sequence.speed},
                 {"playbackSpeedType", sequence.speed_per_game_frame},
                 {"xorigin", sequence.origin_x},
                 {"yorigin", sequence.origin_y},
                 {"volume", sequence.volume},
                 {"tracks", array_from(sequence.tracks, build_track)},
                 {"messageEventKeyframes", build_keyframes(Track::kMessage, sequence.messages)},
                 {"momentKeyframes", build_keyframes(Track::kMoment, sequence.moments)}});
}

int SequenceTest::play(const RValue& sequence, float x, float y) {
    return RValue_ToInt32(call("layer_sequence_create", "Stage", x, y, sequence));
}

int SequenceTest::boot_with(pack::Sequence sequence) {
    game.sequences.push_back(std::move(sequence));
    boot();
    return play(game.sequences.size() - 1);
}

CSequenceInstance& SequenceTest::instance(int element) {
    return dynamic_cast<CSequenceInstance&>(*call("layer_sequence_get_instance", element).object());
}

TrackEvalNode& SequenceTest::node(int element, int track) {
    const NodeList& nodes = instance(element).activeTracks;
    return *nodes.at(nodes.size() - 1 - track);
}

CInstance& SequenceTest::actor(const TrackEvalNode& node) {
    return *g_World.instances_by_id.at(node.instanceID);
}

std::string SequenceTest::script(const std::string& name, std::function<void(ZVObjectBase&)> body) {
    define(std::string(kScriptPrefix) + name, [body](ZVObjectBase* self, ZVObjectBase*, const Args&) {
        body(*self);
        return RValue();
    });
    return name;
}

void SequenceTest::redraw() {
    Start_Frame();
    DrawRoom();
}

uint32_t SequenceTest::pixel(int x, int y) { return Graphics_GetPixel(x, y) | kAlphaMask; }

int SequenceTest::lit_pixels(const PixelRect& area) {
    const Bytes pixels = GR_Screen_ReadPixels(area);
    int count = 0;
    for (size_t i = 0; i < pixels.size(); i += 4) count += (pixels[i] | pixels[i + 1] | pixels[i + 2]) != 0;
    return count;
}

}  // namespace skl::test
