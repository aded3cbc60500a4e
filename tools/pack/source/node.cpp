#include "tools/pack/source/node.h"

#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <fstream>
#include <iomanip>
#include <sstream>

#include "runtime/base/numeric.h"
#include "runtime/base/text.h"
#include "tools/pack/source/expression.h"

namespace pack {
namespace {

std::string substitute(const Node& node, const Scope& scope) {
    std::string text = node.text;
    for (size_t open = text.find('{'); open != std::string::npos; open = text.find('{', open)) {
        const size_t close = text.find('}', open);
        if (close == std::string::npos) node.fail("'{' without '}'");
        try {
            const std::string value = evaluate(text.substr(open + 1, close - open - 1), scope);
            text.replace(open, close - open + 1, value);
            open += value.size();
        } catch (const std::invalid_argument& error) {
            node.fail(error.what());
        }
    }
    return text;
}

void run_loop(const Statement& loop, const std::function<void(const Statement&)>& visit) {
    std::vector<std::string> values;
    if (loop.word(2) == "in") {
        for (size_t i = 3; i < loop.size(); ++i) values.push_back(loop.word(i));
    } else {
        for (int i = loop.integer(2); i <= loop.integer(3); ++i) values.push_back(std::to_string(i));
    }
    Scope scope = loop.scope;
    for (const std::string& value : values) {
        scope[loop.word(1)] = value;
        for_each_statement(loop.node->children, scope, visit);
    }
}

}  // namespace

void Node::fail(const std::string& reason) const {
    throw ContentError(skl::format("%s:%d: %s", file.c_str(), line, reason.c_str()));
}

std::vector<Node> parse_source(const std::string& file, std::string_view text) {
    struct Level {
        size_t indentation;
        std::vector<Node>* nodes;
    };
    std::vector<Node> top;
    std::vector<Level> open = {{0, &top}};
    std::istringstream lines{std::string(text)};
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number) {
        Node node{file, number, std::string(skl::trimmed(line)), {}};
        if (node.text.empty() || node.text.front() == '#') continue;

        const size_t indentation = line.find_first_not_of(' ');
        if (line[indentation] == '\t') node.fail("lines are indented by blanks, not by tabs");
        if (indentation > open.back().indentation && !open.back().nodes->empty()) {
            open.push_back({indentation, &open.back().nodes->back().children});
        }
        while (indentation < open.back().indentation) open.pop_back();
        if (indentation != open.back().indentation) node.fail("the indentation matches no line above");
        open.back().nodes->push_back(std::move(node));
    }
    return top;
}

std::vector<Node> read_sources(const std::filesystem::path& folder) {
    std::set<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.path().extension() == ".txt") files.insert(entry.path());
    }
    std::vector<Node> nodes;
    for (const std::filesystem::path& file : files) {
        std::ranges::move(parse_source(file, read_file(file)), std::back_inserter(nodes));
    }
    return nodes;
}

std::string read_file(const std::filesystem::path& path) {
    std::error_code error;
    const size_t size = std::filesystem::file_size(path, error);
    std::string contents(error ? 0 : size, '\0');
    if (error || !std::ifstream(path, std::ios::binary).read(contents.data(), std::ssize(contents)))
        throw std::runtime_error("cannot read " + path.string());
    return contents;
}

void write_file(const std::filesystem::path& path, std::string_view contents) {
    if (std::filesystem::exists(path) && read_file(path) == contents) return;
    std::filesystem::create_directories(std::filesystem::absolute(path).parent_path());
    const std::filesystem::path temporary = skl::format("%s.%d.part", path.c_str(), getpid());
    std::ofstream file(temporary, std::ios::binary);
    file << contents;
    file.close();
    if (!file) throw std::runtime_error("cannot write " + path.string());
    std::filesystem::rename(temporary, path);
}

Statement::Statement(const Node& source, const Scope& variables) : node(&source), scope(variables) {
    std::istringstream tokens(substitute(source, scope));
    for (std::string token; tokens >> std::ws && tokens.peek() != EOF;) {
        const bool quoted = tokens.peek() == '"';
        tokens >> std::quoted(token);
        const size_t equals = quoted ? std::string::npos : token.find('=', 1);
        if (equals == std::string::npos) {
            words_.push_back(token);
        } else {
            options_[token.substr(0, equals)] = token.substr(equals + 1);
        }
    }
    if (words_.empty()) fail("a statement starts with a keyword");
}

const std::string& Statement::word(size_t i) const {
    if (i >= words_.size()) fail(skl::format("'%s' needs at least %zu arguments", keyword().c_str(), i));
    used_words_.insert(i);
    return words_[i];
}

int Statement::integer(size_t i) const { return skl::round_to_int(number(i)); }

bool Statement::flag(const std::string& name) const {
    const auto found = std::find(words_.begin() + 1, words_.end(), name);
    if (found != words_.end()) used_words_.insert(found - words_.begin());
    return found != words_.end();
}

std::string Statement::option(const std::string& key, const std::string& fallback) const {
    used_options_.insert(key);
    return has(key) ? options_.at(key) : fallback;
}

double Statement::number(const std::string& key, double fallback) const {
    return numbers_of(key, {fallback})[0];
}

std::vector<double> Statement::numbers_of(const std::string& key, std::vector<double> fallback) const {
    return has(key) ? numbers(option(key), fallback.size()) : fallback;
}

std::vector<double> Statement::numbers(const std::string& list, size_t count) const {
    std::vector<double> values;
    std::istringstream items(list);
    for (std::string item; std::getline(items, item, ',');) {
        const char* last = item.data() + item.size();
        const auto [end, error] = std::from_chars(item.data(), last, values.emplace_back());
        if (error != std::errc{} || end != last || !std::isfinite(values.back()))
            fail("'" + item + "' is not a number");
    }
    if (values.size() != count) fail(skl::format("'%s' should be %zu number(s)", list.c_str(), count));
    return values;
}

void Statement::check_used() const {
    for (const auto& [key, value] : options_) {
        if (!used_options_.contains(key)) fail("'" + keyword() + "' has no option '" + key + "'");
    }
    for (size_t i = 0; i < words_.size(); ++i) {
        if (!used_words_.contains(i)) fail("unexpected '" + words_[i] + "' in '" + keyword() + "'");
    }
}

void for_each_statement(const std::vector<Node>& block, Scope scope,
                        const std::function<void(const Statement&)>& visit) {
    for (const Node& node : block) {
        const Statement statement(node, scope);
        if (statement.keyword() == "for") {
            run_loop(statement, visit);
        } else if (statement.keyword() == "if") {
            if (statement.number(1) != 0) for_each_statement(node.children, scope, visit);
        } else if (statement.keyword() == "let") {
            scope[statement.word(1)] = statement.word(2);
        } else if (statement.keyword() == "default") {
            scope.try_emplace(statement.word(1), statement.word(2));
        } else {
            try {
                visit(statement);
            } catch (const std::length_error& error) {
                node.fail(error.what());
            }
            statement.check_used();
        }
    }
}

void for_each_child(const Statement& parent, const std::function<void(const Statement&)>& visit) {
    for_each_statement(parent.node->children, parent.scope, visit);
}

}  // namespace pack
