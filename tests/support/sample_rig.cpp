#include "tests/support/sample_rig.h"

#include "tests/support/graphics_test.h"

namespace skl::test {

const char* const kPartsAtlas = R"(
parts.png
size: 32, 16
pma: false
red
bounds: 0, 0, 8, 8
green
bounds: 8, 0, 8, 8
white
  xy: 16, 0
  size: 8, 8
flag
bounds: 24, 0, 8, 4
offsets: 4, 4, 12, 8
rotate: 90
)";

TBitmap parts_page() {
    TBitmap page(32, 16);
    for (int y = 0; y < 8; ++y) {
        const uint32_t colours[] = {kOpaqueRed, kOpaqueGreen, kOpaqueWhite, y < 4 ? kOpaqueBlue : kOpaqueRed};
        for (int x = 0; x < 28; ++x) page.at(x, y) = colours[x / 8];
    }
    return page;
}

const char* const kPuppetRig = R"({
"bones": [{"name": "root"}, {"name": "hand", "parent": "root", "x": 14, "y": 20},
  {"name": "arm", "parent": "root", "y": 16, "length": 10},
  {"name": "forearm", "parent": "arm", "x": 10, "length": 10},
  {"name": "lamp", "parent": "forearm", "x": 10, "transform": "noScale"},
  {"name": "echo", "parent": "root"}, {"name": "moth", "parent": "root", "length": 3}],
"slots": [{"name": "body", "bone": "root", "attachment": "red", "dark": "804000"},
  {"name": "hull", "bone": "root", "attachment": "hull"}, {"name": "orbit", "bone": "lamp", "attachment": "ring"},
  {"name": "window", "bone": "root", "attachment": "pane"}, {"name": "sleeve", "bone": "arm", "attachment": "green"},
  {"name": "lamp", "bone": "lamp", "attachment": "white", "blend": "additive"},
  {"name": "moth", "bone": "moth", "attachment": "flag"}],
"ik": [{"name": "reach", "bones": ["arm", "forearm"], "target": "hand", "softness": 1, "stretch": true}],
"transform": [{"name": "copy", "order": 1, "skin": true, "bones": ["echo"], "target": "lamp", "mixX": 0.5}],
"path": [{"name": "circle", "order": 2, "bones": ["moth"], "target": "orbit", "rotateMode": "chain"}],
"skins": [{"name": "default", "attachments": {
  "body": {"red": {"y": 8, "width": 8, "height": 16}},
  "hull": {"hull": {"type": "boundingbox", "vertexCount": 3, "vertices": [-6, 0, 6, 0, 0, 18]}},
  "orbit": {"ring": {"type": "path", "closed": true, "vertexCount": 6, "lengths": [19, 38],
    "vertices": [6, -8, 6, 0, 6, 8, -6, 8, -6, 0, -6, -8]}},
  "window": {"pane": {"type": "clipping", "end": "sleeve", "vertexCount": 5,
    "vertices": [0, 0, 30, 0, 30, 30, 6, 14, 0, 30]}},
  "sleeve": {"green": {"type": "mesh", "uvs": [0, 0, 0, 1, 1, 1, 1, 0], "triangles": [0, 1, 2, 2, 3, 0],
    "vertices": [1, 2, 0, 2, 1, 1, 2, 0, -2, 1, 2, 2, 20, -2, 0.2, 3, 10, -2, 0.8, 1, 3, 10, 2, 1]}},
  "lamp": {"white": {"width": 4, "height": 4}}, "moth": {"flag": {"width": 6, "height": 4}}}},
  {"name": "lamp", "transform": ["copy"], "attachments": {
    "sleeve": {"green": {"type": "linkedmesh", "path": "white", "parent": "green"}}}}],
"events": {"step": {"int": 1, "string": "left"}},
"animations": {
  "wave": {
    "bones": {"hand": {"translate": [{"curve": [0.2, 0, 0.3, -8, 0.2, 0, 0.3, 9]}, {"time": 0.5, "x": -8, "y": 9},
      {"time": 1}]}, "root": {"shearx": [{"curve": "stepped"}, {"time": 0.5, "value": 5}]}},
    "slots": {"body": {"rgba2": [{"light": "ffffffff", "dark": "000000"}, {"time": 1, "light": "ff808080",
      "dark": "ffffff"}]}},
    "ik": {"reach": [{}, {"time": 0.9, "bendPositive": false}]}, "transform": {"copy": [{"mixRotate": 0.5}]},
    "path": {"circle": {"position": [{}, {"time": 1, "value": 1}]}},
    "deform": {"default": {"sleeve": {"green": [{}, {"time": 1, "offset": 1, "vertices": [2, 0, -2]}]}}},
    "drawOrder": [{"time": 0.5, "offsets": [{"slot": "body", "offset": 6}]}],
    "events": [{"name": "step"}, {"time": 0.5, "name": "step", "string": "right"}]},
  "lamp": {"slots": {"lamp": {"attachment": [{"time": 0.1, "name": null}, {"time": 0.2, "name": "white"}]}}}}
})";

pack::Sprite skeleton_sprite(std::string name, std::string json, int page) {
    return {.name = std::move(name),
            .collision = pack::Sprite::kPrecise,
            .frames = {page},
            .skeleton = pack::Skeleton{std::move(json), kPartsAtlas, {{32, 16}}}};
}

}  // namespace skl::test
