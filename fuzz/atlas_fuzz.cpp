// The text of an atlas, and a rig that takes its pictures from it.
#include "fuzz/fuzz.h"
#include "runtime/skeletons/rig/rig_data.h"
#include "tests/support/sample_rig.h"

void fuzz::prepare() { write_seed("parts", skl::test::kPartsAtlas); }

void fuzz::try_input(skl::ByteView input) {
    try {
        const skl::rig::Atlas atlas = skl::rig::Atlas_Read(skl::as_text(input));
        for (const skl::rig::AtlasRegion& region : atlas.regions) {
            skl::rig::Attachment attachment;
            skl::rig::Attachment_ShapeAsRegion(attachment, region, {8, 8}, {});
        }
        skl::rig::Rig_Read(skl::test::kPuppetRig, atlas);
    } catch (const skl::ReadError&) {
    }
}
