// The chunk OBJT: the game's objects and the functions of their events.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "tools/pack/writer/image_writer.h"

namespace pack {

struct EventRecord {
    int type = 0;
    int subtype = 0;
    std::string function;  // its name in the code table
};

struct ObjectPhysicsRecord {
    bool enabled = false;
    bool sensor = false;
    int shape = 1;
    float density = 0.5f;
    float restitution = 0.1f;
    int group = 0;
    float linear_damping = 0.1f;
    float angular_damping = 0.1f;
    float friction = 0.2f;
    bool awake = true;
    bool kinematic = false;
    std::vector<std::pair<float, float>> points{};
};

struct ObjectRecord {
    std::string name{};
    int sprite = -1;
    int mask = -1;
    int parent = -1;
    int depth = 0;
    bool visible = true;
    bool solid = false;
    bool persistent = false;
    bool managed = false;
    std::vector<EventRecord> events{};
    ObjectPhysicsRecord physics{};
};

// What an event or a moment of a time line runs.
void write_action_list(ImageWriter& out, const std::string& function);

// The position is the object's index; an empty entry leaves that index free.
void write_objects(ImageWriter& out, const std::vector<std::optional<ObjectRecord>>& objects);

}  // namespace pack
