#include "tools/pack/source/content.h"

#include <algorithm>

#include "runtime/base/text.h"

namespace pack {
namespace {

std::string place_of(const Node& node) { return node.file + ":" + std::to_string(node.line); }

bool is_identifier(std::string_view name) {
    const auto fits = [](char c) { return (c >= 'a' && c <= 'z') || c == '_' || skl::is_digit(c); };
    return !name.empty() && !skl::is_digit(name[0]) && std::ranges::all_of(name, fits);
}

void append_names(std::string& header, const char* space, const AssetTable& table, std::string_view prefix) {
    header += skl::format("\nnamespace game::%s {\n", space);
    for (const auto& [index, row] : table.rows()) {
        const std::string name = row.code_name.substr(row.code_name.starts_with(prefix) ? prefix.size() : 0);
        header += skl::format("inline constexpr int %s = %d;\n", name.c_str(), index);
    }
    header += "}\n";
}

void append_loops(std::string& header, const Content& content) {
    header +=
        "\nnamespace game::snd {\nstruct Loop {\n    int sound;\n    double from, to;  // in seconds\n};\n";
    header += "inline constexpr Loop kLoops[] = {\n";
    for (const auto& [name, node] : content.sounds.all()) {
        const Statement sound(*node);
        if (!sound.has("loop")) continue;
        const std::vector<double> loop = sound.numbers_of("loop", {0, 0});
        header +=
            skl::format("    {%d, %g, %g},\n", content.sound_table.index_of(name, *node), loop[0], loop[1]);
    }
    header += "};\n}\n";
}

}  // namespace

void Definitions::add(const std::string& name, const Node& node) {
    const auto [entry, added] = by_name_.emplace(name, &node);
    if (!added)
        node.fail("the " + kind_ + " '" + name + "' is already defined at " + place_of(*entry->second));
    ordered_.emplace_back(name, &node);
}

const Node* Definitions::find(const std::string& name) const {
    const auto found = by_name_.find(name);
    return found == by_name_.end() ? nullptr : found->second;
}

const Node& Definitions::at(const std::string& name, const Statement& user) const {
    const Node* node = find(name);
    if (!node) user.fail("unknown " + kind_ + " '" + name + "'");
    return *node;
}

void AssetTable::add(int index, const std::string& name, const std::string& code_name, const Node& node) {
    constexpr int kLargestIndex = 99999;
    if (index < 0 || index > kLargestIndex) node.fail("the index is out of range");
    if (const auto [row, added] = rows_.emplace(index, Row{name, code_name, &node}); !added) {
        node.fail(skl::format("duplicate index %d: it belongs to '%s'", index, row->second.name.c_str()));
    }
    if (!is_identifier(code_name)) node.fail("'" + code_name + "' cannot be a name in the code");
    for (const std::string& each : std::set{name, code_name}) {
        if (!indices_.emplace(each, index).second) node.fail("duplicate name '" + each + "'");
    }
}

int AssetTable::find(const std::string& name) const {
    const auto found = indices_.find(name);
    return found == indices_.end() ? -1 : found->second;
}

int AssetTable::index_of(const std::string& name, const Node& user) const {
    const int index = find(name);
    if (index < 0)
        user.fail("unknown " + kind_ + " '" + name + "': the table of " + kind_ + "s has no row for it");
    if (const std::string& code_name = rows_.at(index).code_name; name != code_name)
        user.fail("the " + kind_ + " '" + name + "' is called '" + code_name + "'");
    return index;
}

Content::Content(std::vector<Node> sources) : sources_(std::move(sources)) {
    const std::map<std::string, Definitions*> kinds = {
        {"game", &settings}, {"file", &files},     {"ramp", &colours},
        {"image", &images},  {"sprite", &sprites}, {"terrain", &terrains},
        {"room", &rooms},    {"sound", &sounds},   {"instrument", &instruments}};
    for (const Node& node : sources_) {
        const Statement statement(node);
        if (statement.keyword() == "table") {
            add_table(statement);
        } else if (const auto kind = kinds.find(statement.keyword()); kind != kinds.end()) {
            kind->second->add(statement.word(1), node);
        } else {
            node.fail("unknown statement '" + statement.keyword() + "'");
        }
    }
}

void Content::add_table(const Statement& table) {
    const std::map<std::string, AssetTable*> tables = {{"objects", &object_table},
                                                       {"sprites", &sprite_table},
                                                       {"sounds", &sound_table},
                                                       {"rooms", &room_table},
                                                       {"shaders", &shader_table}};
    const auto found = tables.find(table.word(1));
    if (found == tables.end()) table.fail("unknown table '" + table.word(1) + "'");
    for (const Node& node : table.node->children) {
        const Statement row(node);
        const std::string& name = row.word(1);
        found->second->add(row.integer(0), name, row.option("as", name), node);
        if (found->second != &object_table) row.check_used();  // an object's other options are read later
    }
}

std::string asset_header(const Content& content) {
    std::string header = "// Generated from the tables in content/. Do not edit.\n#pragma once\n";
    append_names(header, "obj", content.object_table, "");
    append_names(header, "spr", content.sprite_table, "s_");
    append_names(header, "snd", content.sound_table, "snd_");
    append_loops(header, content);
    append_names(header, "room", content.room_table, "");
    append_names(header, "shd", content.shader_table, "sh_");
    return header;
}

}  // namespace pack
