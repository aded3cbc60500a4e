// Silhouettes, and the lighting that turns a silhouette and a ramp into a solid-looking part.
#pragma once

#include <vector>

#include "tools/pack/art/canvas.h"

namespace pack {

struct Vector {
    double x = 0, y = 0;
};

// Coordinates lie on the corners of pixels; a pixel belongs to a shape when its centre does.
Canvas rounded_rectangle(const Box& box, double radius);
Canvas ellipse(Vector centre, Vector radii);
Canvas polygon(const std::vector<Vector>& corners);
// Through pixel centres, with a width that changes evenly from the first point to the last.
Canvas stroke(const std::vector<Vector>& points, double first_width, double last_width);
Canvas lettering(const std::string& text, const std::string& font_file, int size, Point baseline_start);

// The clear pixels that touch the picture with a side.
Canvas rim(const Canvas& picture, Colour colour);

struct Lighting {
    double bevel = 1;  // the width of the rounded edge, in pixels; the rest is flat
    double shade = 0;  // steps up or down the ramp
    bool dither = false;
};

// The light comes from the upper left, and a flat face gets the middle of the ramp.
Canvas lit(const Canvas& silhouette, const Colours& ramp, const Lighting& lighting);

// The ordered-dither threshold of a pixel, between 0 and 1.
double dither_threshold(int x, int y);

}  // namespace pack
