// What the three files that read a rig's JSON form share. docs/skeletons.md describes the form.
#pragma once

#include "runtime/base/bytes.h"
#include "runtime/skeletons/rig/json_node.h"
#include "runtime/skeletons/rig/rig_data.h"

namespace skl::rig {

template <typename Item>
int require_named(const std::vector<Item>& items, const std::string& name, const char* kind) {
    const int index = index_named(items, name);
    if (index == kNone) throw ReadError(std::string(kind) + " not found: " + name);
    return index;
}

// The kinds of constraint, in the order of ConstraintData::rule. Each has names of its own.
enum ConstraintKind : size_t { kIk, kTransform, kPath };
inline constexpr const char* kConstraintKinds[] = {"ik", "transform", "path"};
int require_constraint(const RigData& rig, size_t kind, const std::string& name);

// The values that a constraint of that kind, or one of its keys, gives.
ConstraintValues read_constraint_values(const JsonNode& node, size_t kind);

// From "rrggbbaa" and "rrggbb". Either may be absent.
Tint read_tint(const JsonNode& light, const JsonNode* dark = nullptr);
Transform read_transform(const JsonNode& node, float default_scale = 1);
Event read_event(const JsonNode& node, const Event& defaults);

void read_skins(RigData& rig, const JsonNode& skins, const Atlas& atlas);
Animation read_animation(const RigData& rig, const JsonNode& node);

}  // namespace skl::rig
