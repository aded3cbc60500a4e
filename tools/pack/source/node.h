// The syntax that all content files share. A line is a statement of words and key=value options, and owns the
// lines indented below it. docs/content.md describes the statements.
#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

namespace pack {

// Bad content; what() is "file:line: reason".
struct ContentError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct Node {
    std::string file;
    int line = 0;
    std::string text;  // without its indentation
    std::vector<Node> children;

    std::string_view keyword() const { return std::string_view(text).substr(0, text.find(' ')); }
    [[noreturn]] void fail(const std::string& reason) const;
};

std::vector<Node> parse_source(const std::string& file, std::string_view text);

// The top-level statements of all .txt files in and below a folder, in the order of the files' names.
std::vector<Node> read_sources(const std::filesystem::path& folder);

std::string read_file(const std::filesystem::path& path);

// Leaves the file and its date alone when nothing changed, so that the build need not redo what depends on
// it. Other processes see the file whole or not at all.
void write_file(const std::filesystem::path& path, std::string_view contents);

// The parameters and loop counters that {expressions} can use.
using Scope = std::map<std::string, std::string, std::less<>>;

// A node with its expressions filled in. The readers fail with the node's file and line.
class Statement {
public:
    Statement(const Node& node, const Scope& scope = {});

    const std::string& keyword() const { return words_.front(); }
    size_t size() const { return words_.size(); }
    const std::string& word(size_t i) const;
    const std::string& peek(size_t i) const { return words_.at(i); }  // without crossing it off
    double number(size_t i) const { return numbers(word(i), 1)[0]; }
    int integer(size_t i) const;

    // Options and flags are crossed off as they are asked for; see check_used().
    bool flag(const std::string& name) const;
    bool has(const std::string& key) const { return options_.contains(key); }
    const std::map<std::string, std::string>& options() const { return options_; }
    std::string option(const std::string& key, const std::string& fallback = "") const;
    double number(const std::string& key, double fallback) const;
    // As many comma-separated numbers as the fallback has.
    std::vector<double> numbers_of(const std::string& key, std::vector<double> fallback) const;
    std::vector<double> numbers(const std::string& list, size_t count) const;

    // Fails for an option or a word that nobody asked for: it is misspelt or misplaced.
    void check_used() const;

    [[noreturn]] void fail(const std::string& reason) const { node->fail(reason); }

    const Node* node;
    Scope scope;

private:
    std::vector<std::string> words_;
    std::map<std::string, std::string> options_;
    mutable std::set<std::string> used_options_;
    mutable std::set<size_t> used_words_{0};
};

// Visits the statements of a block, carrying out `for`, `if`, `let` and `default` on the way.
void for_each_statement(const std::vector<Node>& block, Scope scope,
                        const std::function<void(const Statement&)>& visit);
void for_each_child(const Statement& parent, const std::function<void(const Statement&)>& visit);

}  // namespace pack
