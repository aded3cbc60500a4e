// Finding instances by shape, and what an instance would meet at another place.
//
// Targets are resolved ones (targets.h). `except` is left out of the search; it may be null. With a list
// every match is appended to it and the result is null; without one the result is the first match.
#pragma once

#include "runtime/world/instances/targets.h"

namespace skl {

CInstance* Command_CollisionPoint(float x, float y, int target, bool precise, const CInstance* except,
                                  InstanceVector* list = nullptr);
CInstance* Command_CollisionRectangle(float x1, float y1, float x2, float y2, int target, bool precise,
                                      const CInstance* except, InstanceVector* list = nullptr);
CInstance* Command_CollisionEllipse(float x1, float y1, float x2, float y2, int target, bool precise,
                                    const CInstance* except, InstanceVector* list = nullptr);
inline CInstance* Command_CollisionCircle(float x, float y, float radius, int target, bool precise,
                                          const CInstance* except, InstanceVector* list = nullptr) {
    return Command_CollisionEllipse(x - radius, y - radius, x + radius, y + radius, target, precise, except,
                                    list);
}
CInstance* Command_CollisionLine(float x1, float y1, float x2, float y2, int target, bool precise,
                                 const CInstance* except, InstanceVector* list = nullptr);

inline CInstance* Command_InstancePosition(float x, float y, int target, InstanceVector* list = nullptr) {
    return Command_CollisionPoint(x, y, target, true, nullptr, list);
}
inline bool Command_PositionMeeting(float x, float y, int target) {
    return Command_InstancePosition(x, y, target) != nullptr;
}
// The same answer through the collision tree; position_meeting.
bool Position_Meeting(float x, float y, int target);

CInstance* Command_InstancePlace(CInstance& self, float x, float y, int target,
                                 InstanceVector* list = nullptr);
inline bool Command_PlaceMeeting(CInstance& self, float x, float y, int target) {
    return Command_InstancePlace(self, x, y, target) != nullptr;
}
inline bool Command_PlaceEmpty(CInstance& self, float x, float y, int target = kAll) {
    return !Command_PlaceMeeting(self, x, y, target);
}
// No solid instance is in the way.
bool Command_PlaceFree(CInstance& self, float x, float y);

// By the distance of their positions from the point, nearest first.
void Instance_SortByDistance(InstanceVector& instances, float x, float y);

// Between bounding boxes. 1000000 when the target selects no other instance.
float Instance_BBoxDistance(CInstance& a, CInstance& b);
float Instance_DistanceToObject(CInstance& self, int target);
double Instance_DistanceToPoint(CInstance& self, double x, double y);

}  // namespace skl
