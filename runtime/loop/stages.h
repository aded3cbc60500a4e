// The stages of a step that need more than one pass of one event. Run_Update calls them in their order.
#pragma once

namespace skl {

void HandleAlarm();
void HandleJoystick();
void HandleInstanceMovement();
// Outside Room, Intersect Boundary and their counterparts for views.
void HandleOther();
void HandleCollision();

}  // namespace skl
