#include "runtime/input/gestures/gesture.h"

#include <cmath>

#include "runtime/input/keyboard_mouse.h"
#include "runtime/storage/ds/map.h"

namespace skl {

void CGesture::CollectTargets(std::initializer_list<GestureKind> kinds, ScreenPoint point) {
    for (const GestureKind kind : kinds) recogniser_.world->collect_targets(kind, point, targets_);
}

void CGesture::Emit(GestureKind kind) {
    recogniser_.events.push_back({kind, DS_Map_CreateWithPairs({{"gesture", id_}}), targets_});
}

void CGesture::AddNumber(const std::string& key, double value) {
    DS_Map_Add(recogniser_.events.back().map, key, value);
}

void CGesture::AddPoint(const std::string& name, Point point, const std::string& suffix) {
    AddNumber(name + "X" + suffix, point.x);
    AddNumber(name + "Y" + suffix, point.y);
}

void CGesture::AddPosition(const std::string& name, ScreenPoint point, const std::string& suffix) {
    AddPoint(name, recogniser_.world->to_room(view_, point), suffix);
    AddPoint("raw" + name, Gesture_PointOf(point), suffix);
    AddPoint("gui" + name, recogniser_.world->to_gui(point), suffix);
}

bool Gesture_IsTouching(int device) { return IO_MouseButtonDown(kLeftButton, device); }
ScreenPoint Gesture_TouchPosition(int device) {
    return {IO_GetMouseWindowX(device), IO_GetMouseWindowY(device)};
}

Point Gesture_InchOffset(ScreenPoint from, ScreenPoint to) {
    const Point pixels = Gesture_PointOf(to) - Gesture_PointOf(from);
    return {pixels.x / Display_GetDPIX(), pixels.y / Display_GetDPIY()};
}

float Gesture_InchDistance(ScreenPoint from, ScreenPoint to) {
    const Point offset = Gesture_InchOffset(from, to);
    return std::hypot(offset.x, offset.y);
}

}  // namespace skl
