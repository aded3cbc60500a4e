#include "tools/pack/assets/objects.h"

#include <algorithm>

#include "runtime/base/text.h"

namespace pack {
namespace {

// By the runtime's event type.
constexpr std::string_view kEventNames[] = {"Create",     "Destroy", "Alarm",   "Step",    "Collision",
                                            "Keyboard",   "Mouse",   "Other",   "Draw",    "KeyPress",
                                            "KeyRelease", "Trigger", "CleanUp", "Gesture", "PreCreate"};

constexpr std::string_view kEventPrefix = "skl_Object_";

// On an object's row: its descendants may not show their ancestors' sprites.
constexpr char kOwnSprites[] = "own_sprites";

// "skl_Object_<object>_<Event>_<number or object>", in which only the event has capitals.
void add_event(const Content& content, const std::string& function, ObjectRecords& objects) {
    const auto fail = [&](const char* reason) {
        throw ContentError("the function " + function + " " + reason);
    };
    const std::string parts = function.substr(kEventPrefix.size());
    const size_t event = parts.find_first_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ");
    const size_t last_gap = parts.find('_', event);
    if (last_gap == std::string::npos) fail("is not named like an event");

    const std::string detail = parts.substr(last_gap + 1);
    const int object = content.object_table.find(parts.substr(0, event - 1));
    const auto type = std::ranges::find(kEventNames, parts.substr(event, last_gap - event));
    const int subtype = skl::is_digit(detail[0]) ? std::stoi(detail) : content.object_table.find(detail);
    if (object < 0 || subtype < 0) fail("names an object that is not in the table");
    if (type == std::end(kEventNames)) fail("names no kind of event");
    objects[object]->events.push_back({static_cast<int>(type - kEventNames), subtype, function});
}

// Unless it is given, the sprite of o_thing is s_thing.
ObjectRecord read_row(const Content& content, const SpriteSet& sprites, const AssetTable::Row& row) {
    Node line = *row.node;
    line.text = line.text.substr(0, line.text.find('#'));  // the rest describes the object
    const Statement statement(line);
    ObjectRecord object{.name = statement.word(1)};
    if (statement.has("parent"))
        object.parent = content.object_table.index_of(statement.option("parent"), *row.node);
    object.sprite = statement.has("sprite") ? sprites.index_of(statement.option("sprite"), statement)
                                            : sprites.find("s" + row.name.substr(1));
    if (statement.has("mask")) object.mask = sprites.index_of(statement.option("mask"), statement);
    object.visible = !statement.flag("hidden");
    object.persistent = statement.flag("persistent");
    object.managed = statement.flag("managed");
    statement.flag(kOwnSprites);
    statement.option("as");  // the code's name for it
    statement.check_used();
    return object;
}

// An object without a sprite takes that of its nearest ancestor with one.
void inherit_sprite(const Content& content, ObjectRecord& object, const ObjectRecords& objects,
                    const Node& row) {
    size_t generations = 0;
    const bool has_own = object.sprite >= 0;
    for (int ancestor = object.parent; ancestor >= 0; ancestor = objects[ancestor]->parent) {
        if (++generations > objects.size()) row.fail("the parents of '" + object.name + "' form a cycle");
        if (!has_own && Statement(*content.object_table.rows().at(ancestor).node).flag(kOwnSprites))
            row.fail("'" + object.name + "' needs a sprite of its own, 's" + object.name.substr(1) + "'");
        if (object.sprite < 0) object.sprite = objects[ancestor]->sprite;
    }
}

}  // namespace

ObjectRecords build_objects(const Content& content, const SpriteSet& sprites,
                            const FunctionNames& functions) {
    ObjectRecords objects(content.object_table.size());
    for (const auto& [index, row] : content.object_table.rows())
        objects[index] = read_row(content, sprites, row);
    for (const auto& [index, row] : content.object_table.rows())
        inherit_sprite(content, *objects[index], objects, *row.node);
    for (const std::string& function : functions) {
        if (function.starts_with(kEventPrefix)) add_event(content, function, objects);
    }
    return objects;
}

}  // namespace pack
