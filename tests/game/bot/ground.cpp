#include "tests/game/bot/ground.h"

#include "game/objects/props/prop.h"
#include "tests/game/game_test.h"

namespace game::bot {
namespace {

constexpr int kLegHeight = 17;  // a walker meets no wall above it
constexpr int kMostLedgesOnAPiece = 256;

bool is_terrain(Self ground) {
    using namespace obj;
    return is_any_of(ground[object_index], o_plat, o_plat_firm, o_wall, o_wall_t, o_slope, o_slope_firm);
}

int rise_of(Self slope, const Box& box) {
    return position_meeting(box.across.narrowed(2).to, box.upright.middle(), slope) ? 1 : -1;
}

void see_habits(Piece& piece, Self prop) {
    piece.box = box_of(prop);
    piece.velocity = 0;
    switch (prop[object_index].to_int()) {
        case obj::sinking_floor:
            piece.unsteady = prop[ty] != 0;
            piece.doomed = piece.unsteady && prop[ystart] + prop[ty] >= see_bounds().bottom();
            break;
        case obj::shuttle:
            piece.velocity = number(prop[xspd]);
            if (piece.velocity == 0) break;
            piece.sweep = {std::round(piece.box.across.from + number(prop[min_x] - prop[x])),
                           std::round(piece.box.across.to + number(prop[max_x] - prop[x]))};
            break;
        case obj::cart: piece.velocity = number(prop[xspd]); break;
        case obj::dropping_ledge:
            piece.unsteady = true;
            piece.home = piece.box.top() + number(prop[ystart] - prop[y]);
            break;
        case obj::o_plat_boss_back: piece.doomed = true; break;
    }
}

// The stretch of the piece's top that the other makes unfit to stand on.
std::optional<Span> covered(const Piece& piece, const Piece& other) {
    if (other.instance == piece.instance || other.barrier) return {};
    const Box& box = other.box;
    const double top = piece.top_at(box.across.middle());
    if (box.top() >= top - 2) return {};
    if (other.solid && box.bottom() > top - kLegHeight) return box.across.widened(kHalfWidth);
    if (other.rise == 0 || piece.rise != 0 || box.bottom() < top - 1) return {};
    const double length = box.across.length() * (top - box.top()) / box.upright.length();
    const double high_end = other.rise > 0 ? box.across.to : box.across.from;
    return Span{high_end, box.across.nearest(high_end - other.rise * length)}.ordered();
}

}  // namespace

double Piece::top_at(double at_x) const {
    if (rise == 0) return box.top();
    const double along = (box.across.nearest(at_x) - box.across.from) / box.across.length();
    return std::lerp(box.top(), box.bottom(), rise > 0 ? 1 - along : along);
}

void Piece::move() {
    box.across = box.across.shifted(velocity);
    if (sweep && (velocity > 0 ? box.across.to >= sweep->to : box.across.from <= sweep->from)) {
        velocity = -velocity;
    }
}

Piece Piece::as_charted() const {
    Piece charted = *this;
    charted.velocity = 0;
    if (sweep) charted.box.across = *sweep;
    if (home) charted.box.upright = box.upright.shifted(*home - box.top());
    return charted;
}

std::vector<Piece> survey_ground() {
    std::map<int, Piece> pieces;
    for (Self ground : with(global, obj::o_plat)) {
        Piece piece{.instance = ground[id].to_int(), .box = box_of(ground), .prop = !is_terrain(ground)};
        if (piece.prop) see_habits(piece, ground);
        pieces[piece.instance] = piece;
    }
    const auto piece_of = [&](Self ground) -> Piece& { return pieces.at(ground[id].to_int()); };
    for (Self wall : with(global, obj::o_wall)) {
        piece_of(wall).solid = piece_of(wall).firm = true;
        piece_of(wall).stops_shots = !wall[pass];
    }
    for (Self slope : with(global, obj::o_slope)) piece_of(slope).rise = rise_of(slope, piece_of(slope).box);
    for (const int family : {obj::o_plat_firm, obj::o_slope_firm}) {
        for (Self ground : with(global, family)) piece_of(ground).firm = true;
    }
    for (const int family : {obj::rising_pillar, obj::tall_barrier}) {
        for (Self barrier : with(global, family)) {
            if (instance_exists(barrier[props::wall])) piece_of(barrier[props::wall]).barrier = true;
        }
    }
    // It is gone before anybody stands on it.
    for (Self mined : with(global, obj::mined_bridge)) pieces.erase(mined[id].to_int());

    std::vector<Piece> all;
    for (const auto& [instance, piece] : pieces) all.push_back(piece);
    return all;
}

bool follow_prop(Piece& piece) {
    if (!instance_exists(piece.instance)) return false;
    see_habits(piece, Val(piece.instance));
    return true;
}

std::vector<Ledge> ledges_on(const Piece& piece, const std::vector<Piece>& all) {
    if (piece.barrier) return {};
    std::vector<Span> cuts;
    for (const Piece& other : all) {
        if (piece.prop || piece.box.across.gap_to(other.box.across) > kHalfWidth) continue;
        if (const std::optional<Span> cut = covered(piece, other)) cuts.push_back(*cut);
    }
    cuts.push_back({piece.box.across.to, INFINITY});
    std::ranges::sort(cuts, {}, &Span::from);

    std::vector<Ledge> ledges;
    double free_from = piece.box.across.from;
    for (const Span cut : cuts) {
        if (cut.from > free_from) {
            const int ledge_id = piece.instance * kMostLedgesOnAPiece + int(ledges.size());
            ledges.push_back({ledge_id, piece, {free_from, cut.from}});
        }
        free_from = std::max(free_from, cut.to);
    }
    return ledges;
}

}  // namespace game::bot
