#include "tests/game/bot/figures.h"

#include <set>

#include "runtime/base/text.h"
#include "runtime/world/objects/object_table.h"

namespace game::bot {
namespace {

std::string to_text(const Tally& tally, double runs) {
    return skl::format("%5.1f s, %4.1f hits, %4.1f deaths (%.1f falls), %4.1f jumps",
                       tally.frames / runs / kFramesPerSecond, tally.hits / runs, tally.deaths / runs,
                       tally.falls / runs, tally.jumps / runs);
}

}  // namespace

Figures::Screen& Figures::count(int Tally::*figure, Spot where) {
    const int column = int(where.x) / kViewWidth;
    // The view moves less than a jumping player.
    const int row = int(see_view().middle().y) / kViewHeight;
    const std::string room = room_name();
    auto screen = std::ranges::find_if(screens_, [&](const Screen& known) {
        return known.column == column && known.row == row && known.room == room;
    });
    if (screen == screens_.end()) screen = screens_.insert(screen, {room, column, row, {}});
    ++(screen->tally.*figure);
    ++(total_.*figure);
    return *screen;
}

void Figures::watch() {
    const std::vector<Body> before =
        std::exchange(before_, global[play] ? see_players() : std::vector<Body>{});
    if (before.empty() || before.size() != before_.size()) return;
    count(&Tally::frames, before_[0].feet);
    for (const Body& body : before_) {
        const Body& was = before[body.player];
        if (was.alive() && was.grounded && body.tucked) count(&Tally::jumps, body.feet);
        if (body.hit_points >= was.hit_points) continue;
        const bool fell = !body.alive() && !Val(body.instance)[visible];
        Screen& screen = count(fell ? &Tally::falls : &Tally::hits, body.feet);
        if (!fell) {
            const std::string threat = threat_nearest(body);
            ++screen.hits_by[threat];
            last_hit_ = threat + " at " + to_text(body.feet);
        }
        if (!body.alive()) count(&Tally::deaths, body.feet);
    }
    watch_bosses();
    watch_threats();
}

void Figures::watch_threats() {
    threats_.clear();
    for (const int family : {obj::o_enemy, obj::o_bullet_e}) {
        for (Self threat : with(global, family)) {
            if (threat[visible]) threats_.push_back({box_of(threat), threat[object_index].to_int()});
        }
    }
}

std::string Figures::threat_nearest(const Body& body) const {
    const Box target = box_of(Val(body.instance));
    const auto gap = [&](const Threat& threat) {
        return std::hypot(std::max(threat.box.across.gap_to(target.across), 0.0),
                          std::max(threat.box.upright.gap_to(target.upright), 0.0));
    };
    const auto nearest = std::ranges::min_element(threats_, {}, gap);
    return nearest == threats_.end() ? "?" : skl::Object_GetName(nearest->object);
}

void Figures::watch_bosses() {
    std::set<std::string> names;
    for (Self enemy : with(global, obj::o_enemy)) {
        if (enemy[boss] && enemy[visible] && enemy[hp] > 0 && in_view(enemy))
            names.insert(object_name(enemy));
    }
    for (const std::string& seen : names) {
        auto entry = std::ranges::find(boss_frames_, seen, [](const auto& known) { return known.first; });
        if (entry == boss_frames_.end()) entry = boss_frames_.emplace(entry, seen, 0);
        ++entry->second;
    }
}

std::string Figures::summary(int runs) const {
    std::string text = to_text(total_, runs);
    const char* separator = "; ";
    for (const auto& [object, frames] : boss_frames_) {
        text += skl::format("%s%s %.0f s", std::exchange(separator, ", "), object.c_str(),
                            double(frames) / runs / kFramesPerSecond);
    }
    return text;
}

std::string Figures::by_screen(int runs) const {
    std::string text;
    for (const Screen& screen : screens_) {
        text +=
            skl::format("  %s x %4d..%-4d y %4d..%-4d %s", screen.room.c_str(), screen.column * kViewWidth,
                        (screen.column + 1) * kViewWidth, screen.row * kViewHeight,
                        (screen.row + 1) * kViewHeight, to_text(screen.tally, runs).c_str());
        for (const auto& [object, hits] : screen.hits_by)
            text += skl::format(", %s %.1f", object.c_str(), double(hits) / runs);
        text += '\n';
    }
    return text;
}

}  // namespace game::bot
