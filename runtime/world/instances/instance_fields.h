// The fields that make up an instance, each named once for all that saves, restores, copies or compares it.
// The functions call visit(name, the field of each instance...) in the order of the byte formats, so a new
// field needs a function of its own.
#pragma once

#include "runtime/world/instances/instance.h"

namespace skl {

#define SKL_VISIT(field) visit(#field, instances.field...)

template <typename Visit, typename... Instances>
void Instance_VisitSprite(Visit visit, Instances&... instances) {
    SKL_VISIT(i_spriteindex);
}

// Where a sprite with a sequence is in it.
template <typename Visit, typename... Instances>
void Instance_VisitPlayhead(Visit visit, Instances&... instances) {
    SKL_VISIT(i_sequencePos);
    SKL_VISIT(i_lastSequencePos);
    SKL_VISIT(i_sequenceDir);
}

template <typename Visit, typename... Instances>
void Instance_VisitPose(Visit visit, Instances&... instances) {
    SKL_VISIT(i_imageindex);
    SKL_VISIT(i_imagespeed);
    SKL_VISIT(i_imagescalex);
    SKL_VISIT(i_imagescaley);
    SKL_VISIT(i_imageangle);
    SKL_VISIT(i_imagealpha);
    SKL_VISIT(i_imageblend);
    SKL_VISIT(i_maskindex);
    SKL_VISIT(i_depth);
    SKL_VISIT(i_x);
    SKL_VISIT(i_y);
    SKL_VISIT(i_xstart);
    SKL_VISIT(i_ystart);
    SKL_VISIT(i_xprevious);
    SKL_VISIT(i_yprevious);
    SKL_VISIT(i_direction);
    SKL_VISIT(i_speed);
    SKL_VISIT(i_friction);
    SKL_VISIT(i_gravitydir);
    SKL_VISIT(i_gravity);
    SKL_VISIT(i_hspeed);
    SKL_VISIT(i_vspeed);
    SKL_VISIT(i_bbox.left);
    SKL_VISIT(i_bbox.right);
    SKL_VISIT(i_bbox.top);
    SKL_VISIT(i_bbox.bottom);
}

// For instances that have a path record.
template <typename Visit, typename... Instances>
void Instance_VisitPath(Visit visit, Instances&... instances) {
    SKL_VISIT(pPath->i_pathindex);
    SKL_VISIT(pPath->i_pathposition);
    SKL_VISIT(pPath->i_pathpositionprevious);
    SKL_VISIT(pPath->i_pathspeed);
    SKL_VISIT(pPath->i_pathscale);
    SKL_VISIT(pPath->i_pathorientation);
    SKL_VISIT(pPath->i_pathend);
    SKL_VISIT(pPath->i_pathxstart);
    SKL_VISIT(pPath->i_pathystart);
    SKL_VISIT(pPath->i_timelineindex);
    SKL_VISIT(pPath->i_timelineprevposition);
    SKL_VISIT(pPath->i_timelineposition);
    SKL_VISIT(pPath->i_timelinespeed);
}

#undef SKL_VISIT

}  // namespace skl
