// The engine with a room of 128 by 128 pixels, and short ways to describe sequences and to play them.
#pragma once

#include "runtime/graphics/display_state.h"
#include "runtime/sequences/playback/sequence_instance.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/scene_test.h"

namespace skl::test {

using pack::Track;

// A track that shows one asset for a while.
inline Track showing(Track::Type type, int asset, float frame, float length,
                     std::vector<Track> children = {}) {
    return {type, {{frame, length, {{.index = asset}}}}, std::move(children)};
}

inline Track holding(Track::Type type, std::vector<Track> children) {
    return {type, {}, std::move(children)};
}

// Through a value for each channel at each of some frames.
Track parameter(Track::Parameter kind, const std::vector<std::pair<float, std::vector<float>>>& values);
inline Track placed_at(float x, float y) { return parameter(Track::kPosition, {{0, {x, y}}}); }

inline pack::Keyframe message_at(float frame, std::vector<std::string> messages) {
    return {frame, 0, {{.messages = std::move(messages)}}};
}

class SequenceTest : public SceneTest {
public:
    static constexpr int kSide = 128;
    static constexpr int kDot = 1;  // a white sprite of 4 by 4 pixels, with its origin in the middle
    static constexpr int kBeep = 0;
    static constexpr int kActor = 0;     // shows kDot
    static constexpr int kListener = 1;  // the first room has one, which logs the messages that are broadcast
    SequenceTest();

    // The same as the record describes, made as a script would.
    static RValue build(const pack::Sequence& sequence);

    // On the layer "Stage". Gives the element.
    static int play(const RValue& sequence, float x = 0, float y = 0);
    // Adds it to the game, boots, and plays it.
    int boot_with(pack::Sequence sequence);

    static CSequenceInstance& instance(int element);
    // Of a track at the top, counted in the order of the record.
    static TrackEvalNode& node(int element, int track = 0);
    static CInstance& actor(const TrackEvalNode& node);

    // Before boot(): a script that is given its self.
    std::string script(const std::string& name, std::function<void(ZVObjectBase& self)> body);

    // For these, open_window() before boot().
    void open_window() { setup.window = WindowKind::Offscreen; }
    static void redraw();
    static uint32_t pixel(int x, int y);
    static int lit_pixels(const PixelRect& area);
};

}  // namespace skl::test
