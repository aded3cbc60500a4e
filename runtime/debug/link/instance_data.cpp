// An instance as the debugger sees it: its built-in variables in a fixed order, and then its own.
#include "runtime/base/numeric.h"
#include "runtime/core/values/variables.h"
#include "runtime/debug/link/answers.h"
#include "runtime/debug/link/link_state.h"
#include "runtime/debug/link/values.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

// Writes built-in variables as scripts read them. One that the instance lacks, as for want of a body, is 0.
struct Fields {
    using Names = std::initializer_list<std::string_view>;

    double read(std::string_view name) const {
        const RValue value = BuiltinVar_Read(&instance, BuiltinVar_FindByName(name));
        return value.is_number() ? value.number() : 0;
    }
    void reals(Names names) const {
        for (const std::string_view name : names) reply.f32(read(name));
    }
    void integers(Names names) const {
        for (const std::string_view name : names) reply.u32(to_int<int64_t>(read(name)));
    }

    CInstance& instance;
    ByteWriter& reply;
};

void write_motion_and_image(const Fields& fields) {
    fields.reals({"x", "y", "direction", "friction", "gravity", "gravity_direction", "hspeed", "vspeed",
                  "speed", "xprevious", "yprevious"});
    fields.integers({"sprite_index"});
    fields.reals({"image_alpha", "image_angle"});
    fields.integers({"image_blend"});
    fields.reals({"image_index"});
    fields.integers({"image_number"});
    fields.reals({"image_speed", "image_xscale", "image_yscale"});
}

void write_path(ByteWriter& reply, const PathAndTimeline& path) {
    reply.i32(path.i_pathindex);
    reply.write(std::array{path.i_pathposition, path.i_pathpositionprevious});
    reply.i32(path.i_pathend);
    reply.write(std::array{path.i_pathscale, path.i_pathspeed, path.i_pathorientation});
}

void write_shape(const Fields& fields) {
    fields.reals({"xstart", "ystart"});
    fields.integers({"persistent"});
    fields.reals({"depth"});
    fields.integers({"visible", "mask_index", "solid"});
    const BoundingBox& box = fields.instance.Box();
    fields.reply.write(std::array{box.top, box.bottom, box.left, box.right});
    fields.reals({"sprite_width", "sprite_height", "sprite_xoffset", "sprite_yoffset"});
}

void write_body(const Fields& fields) {
    fields.integers({"phy_active", "phy_fixed_rotation"});
    fields.reals({"phy_angular_velocity", "phy_linear_velocity_x", "phy_linear_velocity_y", "phy_speed_x",
                  "phy_speed_y", "phy_position_x", "phy_position_y", "phy_rotation"});
    fields.integers({"phy_bullet"});
    fields.reals({"phy_com_x", "phy_com_y"});
    fields.integers({"phy_dynamic", "phy_kinematic"});
    fields.reals({"phy_inertia", "phy_mass"});
    fields.integers({"phy_sleeping"});
}

void write_time_line(ByteWriter& reply, const CInstance& instance) {
    const PathAndTimeline* record = instance.pPath.get();
    reply.i32(record ? record->i_timelineindex : kDebugMissing);
    reply.bool32(instance.HasFlag(InstanceFlag::kTimelineRunning));
    reply.f32(record ? record->i_timelinespeed : kDebugMissing);
    reply.f32(record ? record->i_timelineposition : kDebugMissing);
    reply.bool32(instance.HasFlag(InstanceFlag::kTimelineLoop));
}

void Debug_WriteObjectVariables(ByteWriter& reply, const ZVObjectBase& object) {
    CountedList list(reply);
    for (const Member& member : object.members) {
        if (member.value.is_unset()) continue;
        list.add();
        const bool known = member.slot < g_DebuggerLink.known_variable_bound;
        reply.i32(known ? member.slot : kDebugMissing);
        if (!known) Debug_WriteVariableName(reply, member.slot);
        Debug_WriteValue(reply, member.value);
    }
}

void Debug_WriteInstanceData(ByteWriter& reply, CInstance& instance) {
    const Fields fields{instance, reply};
    reply.i32(instance.i_id);
    reply.i32(instance.i_objectindex);
    write_motion_and_image(fields);
    reply.write(instance.timer);
    write_path(reply, instance.PathState());
    write_shape(fields);
    write_body(fields);
    write_time_line(reply, instance);
    if (Data_LayerMode()) fields.reals({"layer"});
    Debug_WriteValue(reply, instance.m_pOwner);
    Debug_WriteObjectVariables(reply, instance);
}

}  // namespace

void Debug_AnswerInstance(ByteReader& request, ByteWriter& reply) {
    const int id = request.i32();
    CInstance* instance = id >= 0 ? Instance_FindById(id) : nullptr;
    reply.i32(id);
    reply.bool32(instance);
    if (instance) Debug_WriteInstanceData(reply, *instance);
}

}  // namespace skl
