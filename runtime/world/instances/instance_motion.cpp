// Built-in motion: the two forms of an instance's velocity, friction, gravity, and following a path.
#include "runtime/world/instances/instance.h"
#include "runtime/world/motion/path.h"

namespace skl {
namespace {

// Removes the residue of sine and cosine, so that moving straight up leaves x alone.
float snapped(float value) {
    const float whole = std::rint(value);
    return std::abs(value - whole) < 0.0001f ? whole + 0.0f : value;
}

float direction_of(float hspeed, float vspeed) {
    const float direction = snapped(Point_Direction({hspeed, vspeed}));
    return direction == 360 ? 0 : direction;
}

float fraction(float position) { return position > 0 ? std::min(position, 1.0f) : 0; }

Point point_at(const CPath& path, float position) {
    const PathPoint point = path.GetPosition(position);
    return {point.x, point.y};
}

// From the path's first point to the one at `position`, turned and scaled as the instance follows it.
Point offset_at(const CPath& path, const PathAndTimeline& state, float position) {
    return Rotation(state.i_pathorientation).apply(point_at(path, position) - point_at(path, 0)) *
           state.i_pathscale;
}

// The position is 0 or 1.
void apply_end_action(const CPath& path, PathAndTimeline& state) {
    if (state.i_pathend < kPathStop || state.i_pathend > kPathReverse) {
        state.i_pathposition = 1;
        state.i_pathindex = -1;
        return;
    }
    const bool forwards = state.i_pathposition == 1;
    if (forwards ? state.i_pathspeed <= 0 : state.i_pathspeed >= 0) return;

    if (state.i_pathend == kPathContinue) {
        const Point lap = offset_at(path, state, 1) * (forwards ? 1.0f : -1.0f);
        state.i_pathxstart += lap.x;
        state.i_pathystart += lap.y;
    }
    if (state.i_pathend == kPathStop)
        state.i_pathindex = -1;
    else if (state.i_pathend == kPathReverse)
        state.i_pathspeed = -state.i_pathspeed;
    else
        state.i_pathposition = 1 - state.i_pathposition;
}

}  // namespace

void CInstance::ComputeSpeedDirection() {
    i_direction = direction_of(i_hspeed, i_vspeed);
    i_speed = snapped(std::sqrt(i_hspeed * i_hspeed + i_vspeed * i_vspeed));
    InvalidateBox();
}

void CInstance::ComputeComponents() {
    const Point velocity = Rotation(i_direction).unit() * i_speed;
    i_hspeed = snapped(velocity.x);
    i_vspeed = snapped(velocity.y);
    InvalidateBox();
}

void CInstance::SetHSpeed(float hspeed) {
    if (hspeed == i_hspeed) return;
    i_hspeed = hspeed;
    ComputeSpeedDirection();
}

void CInstance::SetVSpeed(float vspeed) {
    if (vspeed == i_vspeed) return;
    i_vspeed = vspeed;
    ComputeSpeedDirection();
}

void CInstance::SetSpeed(float speed) {
    if (speed == i_speed) return;
    i_speed = speed;
    ComputeComponents();
}

void CInstance::SetDirection(float degrees) {
    i_direction = std::fmod(degrees, 360.0f);
    if (i_direction < 0) i_direction += 360;
    ComputeComponents();
}

void CInstance::AddMotion(float direction, float speed) {
    const Point change = Rotation(direction).unit() * speed;
    i_hspeed += change.x;
    i_vspeed += change.y;
    ComputeSpeedDirection();
}

void CInstance::ApplyFrictionAndGravity() {
    if (i_friction != 0 && i_speed != 0)
        SetSpeed(i_speed > 0 ? std::max(i_speed - i_friction, 0.0f) : std::min(i_speed + i_friction, 0.0f));
    if (i_gravity != 0) AddMotion(i_gravitydir, i_gravity);
}

const PathAndTimeline& CInstance::PathState() const {
    static constexpr PathAndTimeline kNone;
    return pPath ? *pPath : kNone;
}

PathAndTimeline& CInstance::MutablePathState() {
    if (!pPath) pPath = std::make_unique<PathAndTimeline>();
    return *pPath;
}

void CInstance::SetPathPosition(float position) { MutablePathState().i_pathposition = fraction(position); }

void CInstance::SetPathPositionPrevious(float position) {
    MutablePathState().i_pathpositionprevious = fraction(position);
}

void CInstance::StartPath(int index, float speed, float scale, float orientation, bool relative,
                          int end_action) {
    PathAndTimeline& state = MutablePathState();
    state.i_pathindex = std::min(index, -1);
    const CPath* path = Path_Get(index);
    if (!path || path->GetLength() <= 0) return;

    state.i_pathspeed = speed;
    state.i_pathposition = state.i_pathpositionprevious = speed >= 0 ? 0 : 1;
    state.i_pathscale = scale;
    if (scale < 0) return;

    state.i_pathindex = index;
    state.i_pathorientation = orientation;
    state.i_pathend = end_action;
    const Point origin = relative ? Point{i_x, i_y} : point_at(*path, 0);
    state.i_pathxstart = origin.x;
    state.i_pathystart = origin.y;
    if (!relative) {
        const Point start = point_at(*path, state.i_pathposition);
        SetPosition(start.x, start.y);
    }
}

bool CInstance::AdvancePath() {
    const CPath* path = pPath ? Path_Get(pPath->i_pathindex) : nullptr;
    if (!path || path->GetLength() <= 0) return false;
    PathAndTimeline& state = *pPath;

    bool at_end = false;
    if (state.i_pathscale != 0) {
        const float speed =
            state.i_pathspeed * path->GetSpeedAt(state.i_pathposition) / (100 * state.i_pathscale);
        SetPathPosition(state.i_pathposition + speed / path->GetLength());
        at_end = state.i_pathposition == 0 || state.i_pathposition == 1;
    }
    if (at_end) apply_end_action(*path, state);

    // The direction is left pointing along the step, with no speed that would move the instance further.
    const Point target =
        Point{state.i_pathxstart, state.i_pathystart} + offset_at(*path, state, state.i_pathposition);
    SetHSpeed(target.x - i_x);
    SetVSpeed(target.y - i_y);
    SetSpeed(0);
    SetPosition(target.x, target.y);
    return at_end && state.i_pathspeed != 0;
}

}  // namespace skl
