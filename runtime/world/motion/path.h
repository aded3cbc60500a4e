// Paths: control points, the line or curve computed from them, and the table of path assets.
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "runtime/data/reader.h"

namespace skl {

struct PathPoint {
    float x = 0;
    float y = 0;
    float speed = 100;  // a percentage of the follower's path speed
};

class CPath {
public:
    static constexpr int kStraight = 0;
    static constexpr int kSmooth = 1;
    static constexpr int kMaxPrecision = 8;

    // Reads a record from behind its name.
    void LoadFromChunk(DataReader& record);

    // An index outside the path makes these do nothing.
    int AddPoint(float x, float y, float speed);
    void InsertPoint(int index, float x, float y, float speed);
    void ChangePoint(int index, float x, float y, float speed);
    void DeletePoint(int index);

    void Clear();
    void Append(const CPath* other);
    void Assign(const CPath& source) { *this = source; }
    // Makes this the straight, open path through the points.
    void SetRoute(std::vector<PathPoint> points);

    void Shift(float dx, float dy);
    void Reverse();
    // About the centre of the control points' bounding box.
    void Flip() { Scale(1, -1); }
    void Mirror() { Scale(-1, 1); }
    void Rotate(float degrees);
    void Scale(float xscale, float yscale);

    void SetKind(int kind);
    void SetClosed(bool closed);
    void SetPrecision(int precision);

    int GetKind() const { return kind_; }
    bool IsClosed() const { return closed_; }
    int GetPrecision() const { return precision_; }
    int GetPointCount() const { return static_cast<int>(points_.size()); }
    PathPoint GetPoint(int index) const;
    float GetLength() const { return computed_.empty() ? 0 : computed_.back().distance; }

    // At a fraction of the length, which is clamped to 0..1.
    PathPoint GetPosition(float t) const;
    float GetXAt(float t) const { return GetPosition(t).x; }
    float GetYAt(float t) const { return GetPosition(t).y; }
    float GetSpeedAt(float t) const { return GetPosition(t).speed; }

    // The vertices that Draw joins. Unless absolute, the path is moved to start at (x, y).
    std::vector<PathPoint> Outline(float x, float y, bool absolute) const;
    void Draw(float x, float y, bool absolute) const;

private:
    struct ComputedPoint {
        PathPoint point;
        float distance;  // along the path
    };

    bool HasPoint(int index) const { return static_cast<size_t>(index) < points_.size(); }
    template <typename Transform>
    void TransformAboutCentre(Transform transform);
    void Recompute();
    void ComputeStraight();
    void ComputeSmooth();
    void SubdivideCurve(int depth, PathPoint start, PathPoint control, PathPoint end);
    void AppendComputedPoint(PathPoint point);

    std::vector<PathPoint> points_;
    std::vector<ComputedPoint> computed_;
    int kind_ = kStraight;
    bool closed_ = true;
    int precision_ = 4;
};

// The table. A deleted path leaves a hole, so indices stay valid.
void Path_LoadChunk(Chunk chunk);
void Path_FreeAll();

int Path_Add();
int Path_Duplicate(int index);  // -1 for no path
bool Path_Assign(int destination, int source);
bool Path_Delete(int index);

CPath* Path_Get(int index);
inline bool Path_Exists(int index) { return Path_Get(index) != nullptr; }
const char* Path_GetName(int index);
int Path_Find(std::string_view name);  // -1 for none
int Path_Count();                      // holes included

}  // namespace skl
