// The JSON form of a rig: read, and then played in every skin, each animation fading into the next.
#include "fuzz/fuzz.h"
#include "runtime/skeletons/rig/animation_state.h"
#include "runtime/skeletons/rig/bounds.h"
#include "runtime/skeletons/rig/clipper.h"
#include "tests/support/sample_rig.h"

namespace {

using namespace skl;

void use_pose(rig::Skeleton& skeleton) {
    skeleton.update_world();
    rig::Bounds bounds;
    bounds.update(skeleton);
    bounds.containing({1, -1});
    bounds.crossed_by({0, 0}, {9, -9});
    rig::Clipper clipper;
    std::vector<Point> vertices;
    for (const int slot : skeleton.draw_order) {
        const rig::Attachment* attachment = skeleton.slots[slot].attachment;
        if (!attachment) continue;
        skeleton.compute_vertices(slot, vertices);
        if (attachment->kind == rig::AttachmentKind::Clipping) clipper.set_outline(vertices);
        clipper.clip(vertices, attachment->texels, attachment->triangles);
    }
}

void play(rig::Skeleton skeleton) {
    rig::AnimationState state;
    for (const rig::Skin& skin : skeleton.data().skins) {
        skeleton.skin = &skin;
        skeleton.reset_slots();
        for (const rig::Animation& animation : skeleton.data().animations) {
            if (const rig::TrackEntry* playing = state.current(0))
                state.mixes[{playing->animation, &animation}] = 1;
            state.set_animation(0, animation, true);
            for (const float seconds : {0.15f, -0.3f, 0.8f}) {
                state.update(seconds);
                state.apply(skeleton, [](int, const rig::Event&) {});
                use_pose(skeleton);
            }
        }
    }
}

}  // namespace

void fuzz::prepare() { write_seed("puppet", test::kPuppetRig); }

void fuzz::try_input(ByteView input) {
    static const rig::Atlas atlas = rig::Atlas_Read(test::kPartsAtlas);
    try {
        play(rig::Skeleton(rig::Rig_Read(as_text(input), atlas)));
    } catch (const ReadError&) {
    }
}
