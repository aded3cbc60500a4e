// Lets the bot play a stage, for its designer: prints its figures, takes screenshots, and looks for places
// that trap a player.
#include <filesystem>
#include <fstream>

#include "game/objects/system/system.h"
#include "runtime/graphics/images/codecs.h"
#include "runtime/graphics/readback.h"
#include "runtime/graphics/surface_draw.h"
#include "tests/game/bot/figures.h"
#include "tests/game/bot/run.h"
#include "tests/game/bot/search.h"

namespace game::bot {
namespace {

constexpr const char* kUsage = R"(playtest STAGE [OPTION...]     STAGE is its number, k1 to k5, or challenge
  players=N     1 or 2
  seeds=N       how many runs to average
  seed=N        of the first run; each seed also has guns of its own
  character=N   1 to 4
  gun=B9        used whenever the player has its class
  one_hit, last_bullets, random_guns    the game's settings of these names
  unharmed      only a fall kills
  trace         says what the bot is doing, every so many seconds
  shots=FOLDER  saves screenshots of the first run there, every so many seconds
  every=S       those seconds (5)
  from=S to=S   only in this part of the run; it ends at `to`
  find=WHAT     instead of all that, looks for places of one kind:
                deaths    after which a player only dies again, or which nothing foretells
                pockets   that nobody gets out of
                shelters  in boss fights, where nothing hits a player who does nothing
  spacing=N     looks every so many pixels (32), and more often near the ends of ledges
  one_in=N      tries only each Nth of the deaths that look harmless, for a quick look
  near=X,Y      looks only there, pixel by pixel
)";

constexpr int kShotScale = 2;
constexpr double kMany = 1e6;

using Finder = Findings (*)(GameTest&, const Search&);
const std::map<std::string, Finder> kFinders{
    {"deaths", find_deadly_places}, {"pockets", find_pockets}, {"shelters", find_shelters}};

struct Options {
    Choices choices;
    int seeds = 1, seed = 1;
    std::string settings = "[OPTIONS]\n";
    bool unharmed = false, trace = false;
    std::filesystem::path shots;
    double every = 5, from = 0, to = INFINITY;
    Finder finder = nullptr;
    Search search;
};

double number_in(const std::string& text, double least, double most) {
    char* end = nullptr;
    const double value = std::strtod(text.c_str(), &end);
    if (text.empty() || *end || !(value >= least && value <= most)) {
        throw std::invalid_argument(
            skl::format("'%s' is not a number from %g to %g", text.c_str(), least, most));
    }
    return value;
}

Spot spot_in(const std::string& text) {
    const size_t comma = std::min(text.find(','), text.size());
    return {number_in(text.substr(0, comma), 0, kMany),
            number_in(text.substr(std::min(comma + 1, text.size())), 0, kMany)};
}

void read_option(Options& options, const std::string& word) {
    const std::string option = word.substr(0, word.find('='));
    const std::string value = word.substr(std::min(option.size() + 1, word.size()));
    if (option == "players")
        options.choices.players = number_in(value, 1, 2);
    else if (option == "seeds")
        options.seeds = number_in(value, 1, kMany);
    else if (option == "seed")
        options.seed = number_in(value, 1, kMany);
    else if (option == "character")
        options.choices.character = number_in(value, 1, 4) - 1;
    else if (option == "gun" && value[0] >= 'A' && value[0] < 'A' + kGridRows)
        options.choices.gun = GridCell{value[0] - 'A', int(number_in(value.substr(1), 1, kGridColumns)) - 1};
    else if (word == "one_hit")
        options.settings += "ONEBLOOD=1\n";
    else if (word == "last_bullets")
        options.settings += "DEADBLT=1\n";
    else if (word == "random_guns")
        options.settings += "RANDOM=1\n";
    else if (word == "unharmed")
        options.unharmed = true;
    else if (word == "trace")
        options.trace = true;
    else if (option == "shots" && !value.empty())
        options.shots = value;
    else if (option == "every")
        options.every = number_in(value, 1.0 / kFramesPerSecond, kMany);
    else if (option == "from")
        options.from = number_in(value, 0, kMany);
    else if (option == "to")
        options.to = number_in(value, 0, kMany);
    else if (option == "find" && kFinders.contains(value))
        options.finder = kFinders.at(value);
    else if (option == "spacing")
        options.search.spacing = number_in(value, 1, kMany);
    else if (option == "one_in")
        options.search.one_in = number_in(value, 1, kMany);
    else if (option == "near")
        options.search.near = spot_in(value);
    else
        throw std::invalid_argument("'" + word + "' is not an option");
}

Options read_options(const std::vector<std::string>& words) {
    if (words.empty()) throw std::invalid_argument("which stage?");
    const auto route = std::ranges::find(all_routes(), words[0], &Route::name);
    if (route == all_routes().end()) {
        throw std::invalid_argument("stage '" + words[0] + "' has no route in tests/game/bot/routes/");
    }
    Options options;
    options.choices = choices_for(**route);
    for (const std::string& word : std::span(words).subspan(1)) read_option(options, word);
    return options;
}

void save_screenshot(const std::filesystem::path& file) {
    skl::PlatformTexture* surface = skl::GR_Surface_GetPlatformTexture(Num(application_surface()).to_int());
    const skl::Bytes pixels = skl::GR_Texture_ReadPixels(surface, {0, 0, kSurfaceWidth, kSurfaceHeight});
    skl::CBitmap32 picture(skl::TBitmap(kSurfaceWidth, kSurfaceHeight, pixels));
    picture.Resize(kViewWidth * kShotScale, kViewHeight * kShotScale);
    for (uint32_t& pixel : picture.pixels) pixel |= skl::kAlphaMask;

    std::filesystem::create_directories(file.parent_path());
    const skl::Bytes png = skl::PNG_Encode(picture);
    std::ofstream out(file, std::ios::binary);
    if (!out.write(reinterpret_cast<const char*>(png.data()), png.size()).flush()) {
        throw std::runtime_error("cannot write " + file.string());
    }
}

// Adds the run to `all`.
void play_seed(Options options, int seed, Figures& all) {
    const bool shoots = !options.shots.empty() && seed == options.seed;
    skl::test::Standalone<GameTest> game;
    game.setup.launch.seed = seed;
    game.save_folder.write("Marrowfang.cfg", options.settings);
    if (shoots) game.setup.window = skl::WindowKind::Offscreen;
    options.choices.first_column = seed - 1;

    Run run(game, options.choices);
    Figures figures;
    const int period = std::lround(options.every * kFramesPerSecond);
    for (int frame = 1; run.in_stage() && frame <= options.to * kFramesPerSecond; ++frame) {
        const double seconds = double(frame) / kFramesPerSecond;
        const bool due = frame % period == 0 && seconds >= options.from;
        game.set_drawing(due && shoots);
        if (options.unharmed) protect_players();
        run.step();
        const auto [falls, hits] = std::pair(figures.total().falls, figures.total().hits);
        figures.watch();
        all.watch();
        if (figures.total().falls > falls)
            std::printf("%6.1f s: a fall %s\n", seconds, run.bot().describe().c_str());
        if (options.trace && figures.total().hits > hits)
            std::printf("%6.1f s: hit by %s\n", seconds, figures.last_hit().c_str());
        if (due && options.trace) std::printf("%6.1f s: %s\n", seconds, run.bot().describe().c_str());
        if (due && shoots) save_screenshot(options.shots / skl::format("%06.2f.png", seconds));
    }
    std::printf("seed %2d: %s\n", seed, figures.summary().c_str());
}

int search(Options options) {
    skl::test::Standalone<GameTest> game;
    game.setup.launch.seed = options.seed;
    options.search.choices = options.choices;
    const Findings findings = options.finder(game, options.search);
    for (const std::string& finding : findings) std::printf("%s\n", finding.c_str());
    std::printf("%d found\n", int(findings.size()));
    return findings.empty() ? 0 : 1;
}

int playtest(const Options& options) {
    if (options.finder) return search(options);
    Figures all;
    int runs = 0;
    for (int seed = options.seed; seed < options.seed + options.seeds; ++seed) {
        try {
            Figures with_this_run = all;
            play_seed(options, seed, with_this_run);
            all = with_this_run;
            ++runs;
        } catch (const std::runtime_error& error) {
            std::printf("seed %2d: %s\n", seed, error.what());
        }
    }
    if (runs > 0)
        std::printf("mean of %d: %s\n%s", runs, all.summary(runs).c_str(), all.by_screen(runs).c_str());
    return runs == options.seeds ? 0 : 1;
}

}  // namespace
}  // namespace game::bot

int main(int argc, char** argv) {
    try {
        return game::bot::playtest(game::bot::read_options({argv + 1, argv + argc}));
    } catch (const std::invalid_argument& error) {
        std::fprintf(stderr, "playtest: %s\n\n%s", error.what(), game::bot::kUsage);
        return 2;
    } catch (const std::runtime_error& error) {
        std::fprintf(stderr, "playtest: %s\n", error.what());
        return 1;
    }
}
