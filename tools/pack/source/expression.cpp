#include "tools/pack/source/expression.h"

#include <charconv>
#include <numbers>

#include "runtime/base/hash.h"
#include "runtime/base/numeric.h"
#include "runtime/base/text.h"

namespace pack {
namespace {

double call(const std::string& name, const std::vector<double>& a) {
    constexpr double kRadians = std::numbers::pi / 180;
    if (a.size() == 1) {
        if (name == "sin") return std::sin(a[0] * kRadians);
        if (name == "cos") return std::cos(a[0] * kRadians);
        if (name == "abs") return std::abs(a[0]);
        if (name == "floor") return std::floor(a[0]);
        if (name == "round") return std::round(a[0]);
        if (name == "random") return noise(skl::round_to_int(a[0]), 0, 0);
    }
    if (a.size() == 2 && name == "min") return std::min(a[0], a[1]);
    if (a.size() == 2 && name == "max") return std::max(a[0], a[1]);
    if (name == "pick" && a[0] >= 0 && a[0] + 1 < a.size()) return a[skl::to_int(a[0]) + 1];
    throw std::invalid_argument("no function '" + name + "' takes these arguments");
}

class Parser {
public:
    Parser(std::string_view text, const Scope& scope) : rest_(text), scope_(scope) {}

    double whole() {
        const double value = comparison();
        if (!skl::trimmed(rest_).empty()) fail();
        return value;
    }

private:
    double comparison() {
        const double left = sum();
        if (take("==")) return left == sum();
        if (take("!=")) return left != sum();
        if (take("<=")) return left <= sum();
        if (take(">=")) return left >= sum();
        if (take("<")) return left < sum();
        return take(">") ? left > sum() : left;
    }

    double sum() {
        double value = product();
        while (true) {
            if (take("+")) {
                value += product();
            } else if (take("-")) {
                value -= product();
            } else {
                return value;
            }
        }
    }

    double product() {
        double value = operand();
        while (true) {
            if (take("*")) {
                value *= operand();
            } else if (take("/")) {
                value /= operand();
            } else if (take("%")) {
                value = std::fmod(value, operand());
            } else {
                return value;
            }
        }
    }

    double operand() {
        if (take("-")) return -operand();
        if (take("(")) return arguments().back();
        if (!rest_.empty() && std::isalpha(static_cast<unsigned char>(rest_.front()))) return named();

        double value = 0;
        const auto [end, error] = std::from_chars(rest_.begin(), rest_.end(), value);
        if (error != std::errc{}) fail();
        rest_ = {end, rest_.end()};
        return value;
    }

    double named() {
        const std::string name(rest_.substr(0, rest_.find_first_of(" +-*/%(),<>=!")));
        rest_.remove_prefix(name.size());
        if (take("(")) return call(name, arguments());
        const auto variable = scope_.find(name);
        if (variable == scope_.end()) throw std::invalid_argument("unknown name '" + name + "'");
        return Parser(variable->second, {}).whole();
    }

    std::vector<double> arguments() {
        std::vector<double> values = {comparison()};
        while (take(",")) values.push_back(comparison());
        if (!take(")")) fail();
        return values;
    }

    bool take(std::string_view token) {
        rest_ = skl::trimmed(rest_);
        if (!rest_.starts_with(token)) return false;
        rest_.remove_prefix(token.size());
        return true;
    }

    [[noreturn]] void fail() const {
        throw std::invalid_argument("cannot read the expression at '" + std::string(rest_) + "'");
    }

    std::string_view rest_;
    const Scope& scope_;
};

}  // namespace

std::string evaluate(std::string_view expression, const Scope& scope) {
    if (const auto variable = scope.find(expression); variable != scope.end()) return variable->second;
    // Rounding hides the last bits of sin and cos, which differ between C libraries. Adding 0 turns -0 into
    // 0.
    return skl::format("%.10g", std::round(Parser(expression, scope).whole() * 1e4) / 1e4 + 0.0);
}

double noise(int x, int y, int seed) {
    const int key[] = {x, y};
    return skl::Support_MurmurHash3(key, sizeof key, seed) / 4294967296.0;
}

}  // namespace pack
