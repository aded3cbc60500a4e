// A native library for the tests of extensions.
#include <string>

#include "runtime/extensions/runner_services.h"

namespace {

const SKLRunnerServices* g_services = nullptr;

}  // namespace

extern "C" {

void SKLExtensionInitialise(const SKLRunnerServices* services, size_t) { g_services = services; }

double sample_start() {
    g_services->print(g_services->option_string("Sample", "greeting"));
    return 0;
}

double sample_digits(double a, double b, double c, double d, double e, double f, double g, double h,
                     double i) {
    double number = 0;
    for (const double digit : {a, b, c, d, e, f, g, h, i}) number = number * 10 + digit;
    return number;
}

const char* sample_join(const char* before, double number, const char* after) {
    static std::string text;
    text = before + std::to_string(static_cast<int>(number)) + after;
    return text.c_str();
}

// Gives whether a map and a list that do not exist were refused.
double sample_post(double event) {
    const SKLMapPair pairs[] = {{"result", 0, "posted"}};
    const int map = g_services->map_create(pairs, 1);
    const bool took_list = g_services->map_add_list(map, "list", 999);
    g_services->post_event(map, static_cast<int>(event));
    return !took_list && !g_services->map_add_real(999, "key", 1);
}

}  // extern "C"
