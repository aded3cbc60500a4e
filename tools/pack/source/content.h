// All content, sorted by kind of statement, and the tables that give assets their indices.
#pragma once

#include "tools/pack/source/node.h"

namespace pack {

// Definitions by name.
class Definitions {
public:
    explicit Definitions(std::string kind) : kind_(std::move(kind)) {}

    void add(const std::string& name, const Node& node);
    const Node* find(const std::string& name) const;
    // Fails at `user` when there is none.
    const Node& at(const std::string& name, const Statement& user) const;

    // In the order of the files.
    const std::vector<std::pair<std::string, const Node*>>& all() const { return ordered_; }

private:
    std::string kind_;
    std::map<std::string, const Node*> by_name_;
    std::vector<std::pair<std::string, const Node*>> ordered_;
};

// The rows "<index> <name> [as=<name in the code>] [options]" of one `table` statement.
class AssetTable {
public:
    explicit AssetTable(std::string kind) : kind_(std::move(kind)) {}

    void add(int index, const std::string& name, const std::string& code_name, const Node& node);
    int find(const std::string& name) const;  // -1 for none
    int index_of(const std::string& name, const Node& user) const;
    int size() const { return rows_.empty() ? 0 : rows_.rbegin()->first + 1; }

    struct Row {
        std::string name;
        std::string code_name;
        const Node* node;
    };
    const std::map<int, Row>& rows() const { return rows_; }

private:
    std::string kind_;
    std::map<int, Row> rows_;
    std::map<std::string, int> indices_;  // by both names
};

class Content {
public:
    explicit Content(std::vector<Node> sources);
    Content(const Content&) = delete;

    AssetTable object_table{"object"}, sprite_table{"sprite"}, sound_table{"sound"}, room_table{"room"},
        shader_table{"shader"};
    Definitions settings{"game"}, files{"file"}, colours{"ramp"}, images{"image"}, sprites{"sprite"},
        terrains{"terrain"}, rooms{"room"}, instruments{"instrument"}, sounds{"sound"};

private:
    void add_table(const Statement& table);

    std::vector<Node> sources_;
};

// The C++ header that names the indices of the tables, and tells where tunes loop.
std::string asset_header(const Content& content);

}  // namespace pack
