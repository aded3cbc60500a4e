#include "tools/pack/assets/objects.h"

#include <algorithm>
#include <regex>

namespace pack {
namespace {

// By the runtime's event type.
constexpr std::string_view kEventNames[] = {"Create",     "Destroy", "Alarm",   "Step",    "Collision",
                                            "Keyboard",   "Mouse",   "Other",   "Draw",    "KeyPress",
                                            "KeyRelease", "Trigger", "CleanUp", "Gesture", "PreCreate"};

void add_event(const Content& content, const std::string& function, ObjectRecords& objects) {
    static const std::regex kPattern(R"(skl_Object_([a-z0-9_]+)_([A-Z][A-Za-z]+)_(?:(\d{1,3})|([a-z]\w*)))");
    const auto fail = [&](const char* reason) {
        throw ContentError("the function " + function + " " + reason);
    };
    std::smatch parts;
    if (!std::regex_match(function, parts, kPattern)) fail("is not named like an event");

    const int object = content.object_table.find(parts[1]);
    const auto type = std::ranges::find(kEventNames, parts[2].str());
    const int subtype = parts[3].matched ? std::stoi(parts[3]) : content.object_table.find(parts[4]);
    if (object < 0 || subtype < 0) fail("names an object that is not in the table");
    if (type == std::end(kEventNames)) fail("names no kind of event");
    objects[object]->events.push_back({static_cast<int>(type - kEventNames), subtype, function});
}

// Unless it is given, the sprite of o_thing is s_thing.
ObjectRecord read_row(const Content& content, const SpriteSet& sprites, const AssetTable::Row& row) {
    const Statement statement(*row.node);
    ObjectRecord object{.name = statement.word(1)};
    if (statement.has("parent"))
        object.parent = content.object_table.index_of(statement.option("parent"), statement);
    object.sprite = statement.has("sprite") ? sprites.index_of(statement.option("sprite"), statement)
                                            : sprites.find("s" + row.name.substr(1));
    if (statement.has("mask")) object.mask = sprites.index_of(statement.option("mask"), statement);
    object.visible = !statement.flag("hidden");
    object.persistent = statement.flag("persistent");
    statement.check_used();
    return object;
}

// An object without a sprite takes that of its nearest ancestor with one.
void inherit_sprite(ObjectRecord& object, const ObjectRecords& objects, const Node& row) {
    size_t generations = 0;
    for (int ancestor = object.parent; ancestor >= 0; ancestor = objects[ancestor]->parent) {
        if (++generations > objects.size()) row.fail("the parents of '" + object.name + "' form a cycle");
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
        inherit_sprite(*objects[index], objects, *row.node);
    for (const std::string& function : functions) {
        if (function.starts_with("skl_Object_")) add_event(content, function, objects);
    }
    return objects;
}

}  // namespace pack
