#include "tools/pack/assets/groups.h"

#include <algorithm>

namespace pack {
namespace {

constexpr char kCommon[] = "";
constexpr std::string_view kSelectionBackdrop = "s_bg_";

// NAME for a statement in stages/NAME/.
std::string stage_of(const Node& node) {
    const std::filesystem::path folder = std::filesystem::path(node.file).parent_path();
    return folder.parent_path().filename() == "stages" ? folder.filename().string() : kCommon;
}

std::set<std::string> sections_needed(const DrawnRoom& room, const SpriteSet& sprites,
                                      const ObjectRecords& objects) {
    std::set<std::string> sections = room.borrowed_stages;
    sections.insert({stage_of(*room.node), section_of(room)});
    const auto need = [&](int sprite) {
        if (sprite >= 0) sections.insert(section_of(sprites.at(sprite)));
    };
    for (const LayerRecord& layer : room.record.layers) {
        if (const auto* background = std::get_if<BackgroundLayer>(&layer.content)) need(background->sprite);
    }
    for (const InstanceRecord& instance : room.record.instances) need(objects[instance.object]->sprite);
    return sections;
}

template <typename Wanted>
TextureGroup group_of(const std::string& name, const Atlas::Packed& atlas, Wanted wanted) {
    TextureGroup group{name};
    for (const auto& [section, pages] : atlas.pages) {
        if (section != kCommon && wanted(section)) std::ranges::copy(pages, std::back_inserter(group.pages));
    }
    return group;
}

}  // namespace

std::string section_of(const DrawnSprite& sprite) {
    return sprite.name.starts_with(kSelectionBackdrop) ? sprite.name : stage_of(*sprite.node);
}

std::string section_of(const DrawnRoom& room) { return room.record.name; }

bool is_stage(const Content& content, const std::string& name) {
    return std::ranges::any_of(content.sprites.all(),
                               [&](const auto& sprite) { return stage_of(*sprite.second) == name; });
}

std::vector<TextureGroup> texture_groups(const std::vector<DrawnRoom>& rooms, const SpriteSet& sprites,
                                         const ObjectRecords& objects, const Atlas::Packed& atlas) {
    std::vector<TextureGroup> groups;
    for (const DrawnRoom& room : rooms) {
        if (!room.node) continue;
        const std::set<std::string> needed = sections_needed(room, sprites, objects);
        groups.push_back(group_of(room.record.name, atlas,
                                  [&](const std::string& section) { return needed.contains(section); }));
    }
    groups.push_back(group_of("transient", atlas, [](const std::string&) { return true; }));
    return groups;
}

}  // namespace pack
