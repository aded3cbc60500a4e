// Turns shapes into the library's, and measures them. Hulls and areas are worked out here, in double
// precision, because the library's own routines abort on small, thin or distant polygons.
#pragma once

#include <memory>

#include "runtime/physics/fixture.h"
#include "runtime/physics/library.h"

namespace skl {

using LibraryShapes = std::vector<std::unique_ptr<b2Shape>>;

// The shape moved by the offset. A chain becomes two-sided edges, since the library's chains have one side;
// any other gives one piece. Empty for a shape that cannot be simulated.
LibraryShapes Shape_Build(const FixtureShape& shape, Point offset = {});
// For a body, which gets the nearest shape that can be: in place of a flat one, a thin plank.
LibraryShapes Shape_BuildForBody(const FixtureShape& shape, Point offset);

// Edges have no area.
bool Shape_Contains(const b2Shape& shape, Point point);
AreaMoments Shape_Measure(const b2Shape& shape);

}  // namespace skl
