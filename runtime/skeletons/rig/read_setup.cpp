// Reads a rig's bones, slots, constraints and events.
#include <charconv>

#include "runtime/skeletons/rig/reading.h"

namespace skl::rig {
namespace {

void read_channels(const JsonNode& node, std::initializer_list<float*> channels) {
    constexpr size_t kLeastDigits = 6;
    if (!node) return;
    const std::string text = node.text();
    if (text.size() < kLeastDigits || text.size() % 2 != 0) node.fail("is not a colour");
    const char* digits = text.c_str();
    for (float* channel : channels) {
        if (!*digits) return;
        uint8_t byte = 0;
        if (std::from_chars(digits, digits + 2, byte, 16).ptr != digits + 2) node.fail("is not a colour");
        *channel = byte / 255.0f;
        digits += 2;
    }
}

BoneData read_bone(const RigData& rig, const JsonNode& node) {
    return {.name = node["name"].text(),
            .parent = node["parent"] ? require_named(rig.bones, node["parent"].text(), "parent bone") : kNone,
            .length = node["length"].number(),
            .mode = node["transform"].choice(
                {"normal", "onlyTranslation", "noRotationOrReflection", "noScale", "noScaleOrReflection"},
                TransformMode::Normal),
            .setup = read_transform(node)};
}

SlotData read_slot(const RigData& rig, const JsonNode& node) {
    const JsonNode dark = node["dark"];
    return {.name = node["name"].text(),
            .bone = require_named(rig.bones, node["bone"].text(), "bone"),
            .attachment = node["attachment"].text(),
            .blend = node["blend"].choice({"normal", "additive", "multiply", "screen"}, SlotBlend::Normal),
            .has_dark = static_cast<bool>(dark),
            .setup = read_tint(node["color"], &dark)};
}

PathRule read_path_rule(const JsonNode& node) {
    const PathRule usual;
    return {node["positionMode"].choice({"fixed", "percent"}, usual.position),
            node["spacingMode"].choice({"length", "fixed", "percent", "proportional"}, usual.spacing),
            node["rotateMode"].choice({"tangent", "chain", "chainScale"}, usual.turning),
            node["rotation"].number()};
}

ConstraintData read_constraint(const RigData& rig, const JsonNode& node, size_t kind) {
    ConstraintData constraint{node["name"].text(), node["order"].integer(), node["skin"].boolean()};
    constraint.setup = read_constraint_values(node, kind);
    std::vector<int>& bones = constraint.bones;
    for (const JsonNode& bone : node["bones"].items())
        bones.push_back(require_named(rig.bones, bone.text(), "bone"));
    const std::string target = node["target"].text();
    constraint.target = kind == kPath ? require_named(rig.slots, target, "target slot")
                                      : require_named(rig.bones, target, "target bone");
    if (kind == kIk) {
        if (bones.size() != 1 && !(bones.size() == 2 && rig.bones[bones[1]].parent == bones[0]))
            throw ReadError(constraint.name + " needs one bone, or a bone and its child");
        constraint.rule = IkRule{node["uniform"].boolean()};
    } else if (kind == kTransform) {
        constraint.rule =
            TransformRule{read_transform(node, 0), node["local"].boolean(), node["relative"].boolean()};
    } else {
        constraint.rule = read_path_rule(node);
    }
    return constraint;
}

}  // namespace

int require_constraint(const RigData& rig, size_t kind, const std::string& name) {
    const auto found = std::ranges::find_if(rig.constraints, [&](const ConstraintData& constraint) {
        return constraint.rule.index() == kind && constraint.name == name;
    });
    if (found == rig.constraints.end()) throw ReadError("constraint not found: " + name);
    return static_cast<int>(found - rig.constraints.begin());
}

ConstraintValues read_constraint_values(const JsonNode& node, size_t kind) {
    ConstraintValues values;
    values.mix_rotate = node[kind == kIk ? "mix" : "mixRotate"].number(1);
    values.mix_x = node["mixX"].number(1);
    values.mix_y = node["mixY"].number(values.mix_x);
    values.mix_scale_x = node["mixScaleX"].number(1);
    values.mix_scale_y = node["mixScaleY"].number(values.mix_scale_x);
    values.mix_shear_y = node["mixShearY"].number(1);
    values.softness = node["softness"].number();
    values.bend_positive = node["bendPositive"].boolean(true);
    values.compress = node["compress"].boolean();
    values.stretch = node["stretch"].boolean();
    values.position = node["position"].number();
    values.spacing = node["spacing"].number();
    return values;
}

Tint read_tint(const JsonNode& light, const JsonNode* dark) {
    Tint tint;
    read_channels(light, {&tint.red, &tint.green, &tint.blue, &tint.alpha});
    if (dark) read_channels(*dark, {&tint.dark_red, &tint.dark_green, &tint.dark_blue});
    return tint;
}

Transform read_transform(const JsonNode& node, float default_scale) {
    return {.x = node["x"].number(),
            .y = node["y"].number(),
            .rotation = node["rotation"].number(),
            .scale_x = node["scaleX"].number(default_scale),
            .scale_y = node["scaleY"].number(default_scale),
            .shear_x = node["shearX"].number(),
            .shear_y = node["shearY"].number()};
}

Event read_event(const JsonNode& node, const Event& defaults) {
    return {defaults.name, node["int"].integer(defaults.integer), node["float"].number(defaults.real),
            node["string"].text(defaults.text)};
}

std::shared_ptr<RigData> Rig_Read(std::string_view json, const Atlas& atlas) {
    const JsonNode root = JsonNode::parse(json);
    const auto rig = std::make_shared<RigData>();
    for (const JsonNode& bone : root["bones"].items()) rig->bones.push_back(read_bone(*rig, bone));
    if (rig->bones.empty()) throw ReadError("the rig has no bones");
    for (const JsonNode& slot : root["slots"].items()) rig->slots.push_back(read_slot(*rig, slot));
    for (size_t kind = 0; kind < std::size(kConstraintKinds); ++kind) {
        for (const JsonNode& constraint : root[kConstraintKinds[kind]].items())
            rig->constraints.push_back(read_constraint(*rig, constraint, kind));
    }
    std::ranges::stable_sort(rig->constraints, {}, &ConstraintData::order);
    read_skins(*rig, root["skins"], atlas);
    for (const JsonNode& event : root["events"].members())
        rig->events.push_back(read_event(event, {event.key()}));
    for (const JsonNode& animation : root["animations"].members())
        rig->animations.push_back(read_animation(*rig, animation));
    return rig;
}

}  // namespace skl::rig
