#include "runtime/world/motion/moves.h"

#include "runtime/base/numeric.h"
#include "runtime/core/library/random.h"
#include "runtime/core/values/operators.h"
#include "runtime/world/collision/queries.h"
#include "runtime/world/rooms/room.h"

namespace skl {
namespace {

constexpr int kUnlimitedSteps = 1000;
constexpr int kMostSlideSteps = 65536;  // finer ones would be lost in the rounding of the position
constexpr int kRandomAttempts = 100;
constexpr float kBounceAngleStep = 10;
constexpr int kBounceProbes = 35;
constexpr float kDiagonal = 0.70710677f;

Point position_of(const CInstance& instance) { return {instance.i_x, instance.i_y}; }
void move_to(CInstance& instance, Point place) { instance.SetPosition(place.x, place.y); }

bool is_free(CInstance& self, Point place, bool against_all) {
    return against_all ? Command_PlaceEmpty(self, place.x, place.y)
                       : Command_PlaceFree(self, place.x, place.y);
}

int step_count(float max_distance) {
    return max_distance <= 0 ? kUnlimitedSteps : round_to_int(max_distance);
}

// Pixel by pixel, for as long as goes_on(here, next). Far out, a step no longer changes the position.
void walk(CInstance& self, float direction, float max_distance, auto goes_on) {
    const Point step = Rotation(direction).unit();
    for (int left = step_count(max_distance); left > 0; --left) {
        const Point here = position_of(self), next = here + step;
        const bool moves = std::islessgreater(next.x, here.x) || std::islessgreater(next.y, here.y);
        if (!moves || !goes_on(here, next)) return;
        move_to(self, next);
    }
}

RectF extent_of(CInstance& instance) {
    return Rect_Normalised(instance.TakeBoxFromSkeleton() ? instance.i_bbox : instance.Box());
}

// Whether on this way the instance can never meet another one again.
bool leaves_all_behind(CInstance& self, Point step) {
    constexpr float kMargin = 2;  // boxes reach a pixel further in some games
    const auto passes = [](float low, float high, float way, float other_low, float other_high) {
        return (way >= 0 && low > other_high + kMargin) || (way <= 0 && high < other_low - kMargin);
    };
    const RectF own = extent_of(self);
    for (InstanceIterator others(kAll); CInstance* other = others.NextAlive();) {
        if (other == &self) continue;
        const RectF box = extent_of(*other);
        if (!passes(own.left, own.right, step.x, box.left, box.right) &&
            !passes(own.top, own.bottom, step.y, box.top, box.bottom))
            return false;
    }
    return true;
}

void bounce_along_axes(CInstance& self, bool against_all) {
    const float h = self.i_hspeed, v = self.i_vspeed;
    const auto blocked = [&](Point step) { return !is_free(self, position_of(self) + step, against_all); };
    const bool sideways = blocked({h, 0});
    const bool upright = blocked({0, v});
    const bool corner = !sideways && !upright && blocked({h, v});
    if (sideways || corner) self.SetHSpeed(-h);
    if (upright || corner) self.SetVSpeed(-v);
}

// Feels for the wall on both sides of the direction, and reflects the direction in it.
void bounce_off_slope(CInstance& self, bool against_all, bool blocked) {
    const float heading = kBounceAngleStep * std::rint(self.i_direction / kBounceAngleStep);
    const auto first_free = [&](float turn) {
        float angle = heading;
        for (int i = 0; i < kBounceProbes; ++i) {
            angle += turn;
            if (is_free(self, position_of(self) + Rotation(angle).unit() * self.i_speed, against_all)) break;
            blocked = true;
        }
        return angle;
    };
    const float clockwise = first_free(-kBounceAngleStep);
    const float anticlockwise = first_free(kBounceAngleStep);
    if (blocked) self.SetDirection(clockwise + anticlockwise + 180 - heading);
}

float random_coordinate(float low, float high, int snap) {
    const int first = round_to_int(low);
    const int range = to_int(static_cast<double>(round_to_int(high)) - first);
    const double value = first + static_cast<double>(Random_Int(range));
    return static_cast<float>(snap > 0 ? snap * std::floor(value / snap) : value);
}

float wrapped(float value, int size, float margin) {
    const auto length = static_cast<float>(size);
    if (value < -margin) value = value + length + 2 * margin;
    if (value > length + margin) value = value - length - 2 * margin;
    return value;
}

// One move_and_collide.
class Slide {
public:
    Slide(CInstance& self, int target, const SlideOptions& options, Point heading)
        : self_(self),
          target_(target),
          start_(position_of(self)),
          limit_(options.max_move),
          heading_(heading) {
        const Point offset = options.offset;
        const float length = std::sqrt(Point_Dot(offset, offset));
        if (length != 0)
            sides_ = {{offset.x / length, offset.y / length}};
        else
            sides_ = {{heading.y, -heading.x}, {-heading.y, heading.x}};
    }

    // How many strides the move used up: more the further it had to evade, and 0 when it is stuck.
    int Advance(float stride, int widest_evasion) {
        if (TryStep(heading_ * stride)) return 1;
        for (int evasion = 1; evasion <= widest_evasion; ++evasion) {
            for (const Point side : sides_) {
                if (TryStep((heading_ + side * static_cast<float>(evasion)) * kDiagonal * stride))
                    return evasion;
            }
        }
        return 0;
    }

    InstanceVector met;

private:
    static float Limited(float value, float start, float limit) {
        return limit < 0 ? value : std::max(start - limit, std::min(value, start + limit));
    }

    bool TryStep(Point step) {
        const float x = Limited(self_.i_x + step.x, start_.x, limit_.x);
        const float y = Limited(self_.i_y + step.y, start_.y, limit_.y);
        CInstance* obstacle = Command_InstancePlace(self_, x, y, target_);
        if (!obstacle)
            self_.SetPosition(x, y);
        else if (std::find(met.begin(), met.end(), obstacle) == met.end())
            met.push_back(obstacle);
        return !obstacle;
    }

    CInstance& self_;
    const int target_;
    const Point start_, limit_, heading_;
    std::vector<Point> sides_;
};

}  // namespace

void Command_MoveContact(CInstance& self, float direction, float max_distance, bool against_all) {
    if (!is_free(self, position_of(self), against_all)) return;
    const Point step = Rotation(direction).unit();
    int steps = 0;
    bool alone = false;
    walk(self, direction, max_distance, [&](Point, Point next) {
        if (!alone && ++steps % kUnlimitedSteps == 0) alone = leaves_all_behind(self, step);
        return alone || is_free(self, next, against_all);
    });
}

void Command_MoveOutside(CInstance& self, float direction, float max_distance, bool against_all) {
    walk(self, direction, max_distance, [&](Point here, Point) { return !is_free(self, here, against_all); });
}

void Command_MoveBounce(CInstance& self, bool advanced, bool against_all) {
    const bool stuck = !is_free(self, position_of(self), against_all);
    if (stuck) self.SetPosition(self.i_xprevious, self.i_yprevious);
    if (advanced)
        bounce_off_slope(self, against_all, stuck);
    else
        bounce_along_axes(self, against_all);
}

void Command_MoveTowardsPoint(CInstance& self, float x, float y, float speed) {
    self.SetHSpeed(x - self.i_x);
    self.SetVSpeed(y - self.i_y);
    self.SetSpeed(speed);
}

void Command_MoveSnap(CInstance& self, float hsnap, float vsnap) {
    const auto snapped = [](float value, float snap) {
        return snap > 0 ? snap * std::rint(value / snap) : value;
    };
    self.SetPosition(snapped(self.i_x, hsnap), snapped(self.i_y, vsnap));
}

bool Command_PlaceSnapped(const CInstance& self, double hsnap, double vsnap) {
    const auto off_grid = [](double value, double snap) {
        return snap > 0 && std::abs(value - snap * std::rint(value / snap)) >= 0.001;
    };
    return !off_grid(self.i_x, hsnap) && !off_grid(self.i_y, vsnap);
}

void Command_MoveRandom(CInstance& self, int hsnap, int vsnap) {
    if (!g_World.room) return;
    RectF range{0, 0, static_cast<float>(g_World.room->width), static_cast<float>(g_World.room->height)};
    if (self.HasShape()) {
        const BoundingBox& box = self.Box();
        range = {self.i_x - box.left, self.i_y - box.top, range.right + self.i_x - box.right,
                 range.bottom + self.i_y - box.bottom};
    }
    for (int attempt = 0; attempt < kRandomAttempts; ++attempt) {
        const float x = random_coordinate(range.left, range.right, hsnap);
        const float y = random_coordinate(range.top, range.bottom, vsnap);
        if (Command_PlaceFree(self, x, y)) return move_to(self, {x, y});
    }
}

void Command_MoveWrap(CInstance& self, bool horizontal, bool vertical, float margin) {
    if (!g_World.room) return;
    self.SetPosition(horizontal ? wrapped(self.i_x, g_World.room->width, margin) : self.i_x,
                     vertical ? wrapped(self.i_y, g_World.room->height, margin) : self.i_y);
}

InstanceVector Command_MoveAndCollide(CInstance& self, float dx, float dy, int target,
                                      const SlideOptions& options) {
    if (target == kNoone || Command_PlaceMeeting(self, self.i_x, self.i_y, target)) return {};
    float remaining = std::sqrt(dx * dx + dy * dy);
    if (remaining == 0 || (std::abs(dx) < g_MathEpsilon && std::abs(dy) < g_MathEpsilon)) return {};

    Slide slide(self, target, options, {dx / remaining, dy / remaining});
    const int steps = std::min(options.iterations, kMostSlideSteps);
    const float step = remaining / static_cast<float>(steps);
    for (int left = steps; left > 0 && remaining > 0; --left) {
        const float stride = std::min(step, remaining);
        const int strides = slide.Advance(stride, left);
        if (strides == 0) break;
        remaining -= static_cast<float>(strides) * stride;
    }
    return slide.met;
}

}  // namespace skl
