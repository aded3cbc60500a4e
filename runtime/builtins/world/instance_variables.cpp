// The built-in variables of an instance. They are only ever reached with an instance as self.
#include <functional>

#include "runtime/base/numeric.h"
#include "runtime/builtins/builtins.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/layers/layer_instances.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

CInstance& as_instance(ZVObjectBase* self) { return *static_cast<CInstance*>(self); }

float to_float(const RValue& value) { return static_cast<float>(RValue_ToReal(value)); }
int to_rounded(const RValue& value) { return round_to_int(to_float(value)); }
Args as_argument(const RValue& value) { return Args({&value, 1}); }

// These adapt a field, a member function or a lambda of an instance to the table's signatures.
template <auto Read>
RValue get(ZVObjectBase* self, int) {
    return std::invoke(Read, as_instance(self));
}

template <auto Write>
void set_float(ZVObjectBase* self, int, const RValue& value) {
    if constexpr (std::is_member_object_pointer_v<decltype(Write)>)
        as_instance(self).*Write = to_float(value);
    else
        std::invoke(Write, as_instance(self), to_float(value));
}

template <auto Read, auto Write = Read>
void register_float(const char* name) {
    BuiltinVar_Register(name, get<Read>, set_float<Write>);
}

template <uint32_t Flag>
RValue get_flag(ZVObjectBase* self, int) {
    return as_instance(self).HasFlag(Flag);
}

template <uint32_t Flag>
void set_flag_unless_zero(ZVObjectBase* self, int, const RValue& value) {
    as_instance(self).SetFlag(Flag, to_rounded(value) != 0);
}

template <uint32_t Flag>
void set_flag_if_positive(ZVObjectBase* self, int, const RValue& value) {
    as_instance(self).SetFlag(Flag, round_to_int(RValue_ToReal(value)) > 0);
}

template <float BoundingBox::*Edge>
RValue get_box_edge(ZVObjectBase* self, int) {
    return as_instance(self).Box().*Edge;
}

template <auto Measure, float CInstance::*Scale>
RValue get_scaled(ZVObjectBase* self, int) {
    const CInstance& instance = as_instance(self);
    const CSprite* sprite = Sprite_Get(instance.i_spriteindex);
    return sprite ? static_cast<float>(sprite->*Measure) * instance.*Scale : 0;
}

// `Absent` is read until the instance has a path and time-line record.
template <auto Field, int Absent>
RValue get_path_field(ZVObjectBase* self, int) {
    const PathAndTimeline* state = as_instance(self).pPath.get();
    return state ? RValue(state->*Field) : RValue(Absent);
}

template <auto Field>
void set_path_field(ZVObjectBase* self, int, const RValue& value) {
    auto& field = as_instance(self).MutablePathState().*Field;
    if constexpr (std::is_same_v<decltype(field), int&>)
        field = to_rounded(value);
    else
        field = to_float(value);
}

template <auto Field, int Absent>
void register_path_field(const char* name) {
    BuiltinVar_Register(name, get_path_field<Field, Absent>, set_path_field<Field>);
}

void write_x(CInstance& instance, float x) { instance.SetPosition(x, instance.i_y); }
void write_y(CInstance& instance, float y) { instance.SetPosition(instance.i_x, y); }
void write_solid(CInstance& instance, float solid) { instance.SetSolid(round_to_int(solid) != 0); }
void write_mask(CInstance& instance, float mask) { instance.SetMaskIndex(round_to_int(mask)); }

float read_single(CInstance& instance) { return instance.i_imagespeed != 0 ? -1 : instance.GetImageIndex(); }
void write_single(CInstance& instance, float image) {
    instance.i_imagespeed = image < 0 ? 1 : 0;
    if (!(image < 0)) instance.i_imageindex = image;
}

int alarm_at(int index) { return index >= 0 && index < kAlarmCount ? index : 0; }
RValue get_alarm(ZVObjectBase* self, int index) { return as_instance(self).GetAlarm(alarm_at(index)); }
void set_alarm(ZVObjectBase* self, int index, const RValue& value) {
    as_instance(self).SetAlarm(alarm_at(index), to_int(RValue_ToReal(value)));
}

RValue get_id(ZVObjectBase* self, int) {
    return self->IsInstance() ? as_instance(self).Reference() : RValue(-1);
}

void set_sprite(ZVObjectBase* self, int, const RValue& value) {
    as_instance(self).SetSpriteIndex(RValue_ToInt32(value));
}
void set_blend(ZVObjectBase* self, int, const RValue& value) {
    as_instance(self).SetImageBlend(as_argument(value).uint32(0));
}
void set_drawn_by_sequence(ZVObjectBase* self, int, const RValue& value) {
    as_instance(self).SetFlag(InstanceFlag::kDrawnBySequence, as_argument(value).boolean(0));
}

// The layers that are made for a depth are hidden from scripts.
int read_layer(const CInstance& instance) {
    const bool on_layer = g_World.room && instance.HasFlag(InstanceFlag::kOnLayer);
    const RoomLayer* layer = on_layer ? Layer_FindById(*g_World.room, instance.i_layer) : nullptr;
    return layer && !layer->dynamic ? layer->id : -1;
}

void set_layer(ZVObjectBase* self, int, const RValue& value) {
    CInstance& instance = as_instance(self);
    const int id = to_int(RValue_ToReal(value));
    // A method can still run on an instance that has left the room.
    CRoom* room = Instance_FindById(instance.i_id) == &instance ? g_World.room : nullptr;
    if (room) Layer_RemoveInstance(*room, instance);
    instance.i_layer = id;
    if (RoomLayer* layer = room ? Layer_FindById(*room, id) : nullptr)
        Layer_AddInstanceToLayer(*room, *layer, instance);
}

}  // namespace

SKL_VARIABLES(InstanceMotion) {
    register_float<&CInstance::i_x, write_x>("x");
    register_float<&CInstance::i_y, write_y>("y");
    register_float<&CInstance::i_xprevious>("xprevious");
    register_float<&CInstance::i_yprevious>("yprevious");
    register_float<&CInstance::i_xstart>("xstart");
    register_float<&CInstance::i_ystart>("ystart");
    register_float<&CInstance::i_hspeed, &CInstance::SetHSpeed>("hspeed");
    register_float<&CInstance::i_vspeed, &CInstance::SetVSpeed>("vspeed");
    register_float<&CInstance::i_direction, &CInstance::SetDirection>("direction");
    register_float<&CInstance::i_speed, &CInstance::SetSpeed>("speed");
    register_float<&CInstance::i_friction>("friction");
    register_float<&CInstance::i_gravity>("gravity");
    register_float<&CInstance::i_gravitydir>("gravity_direction");
}

SKL_VARIABLES(InstanceState) {
    using Flag = InstanceFlag;
    BuiltinVar_Register("id", get_id);
    BuiltinVar_Register("object_index", get<&CInstance::i_objectindex>);
    BuiltinVar_Register("alarm", get_alarm, set_alarm);
    BuiltinVar_Register("solid", get_flag<Flag::kSolid>, set_float<write_solid>);
    BuiltinVar_Register("visible", get_flag<Flag::kVisible>, set_flag_unless_zero<Flag::kVisible>);
    BuiltinVar_Register("persistent", get_flag<Flag::kPersistent>, set_flag_unless_zero<Flag::kPersistent>);
    BuiltinVar_Register("managed", get_flag<Flag::kManaged>);
    BuiltinVar_Register("in_collision_tree", get_flag<Flag::kInCollisionTree>);
    register_float<&CInstance::i_depth, &CInstance::SetDepth>("depth");
    BuiltinVar_Register("layer", get<read_layer>, set_layer);
    BuiltinVar_Register("in_sequence", get_flag<Flag::kInSequence>);
    BuiltinVar_Register("sequence_instance", get<&CInstance::m_pOwner>);
    BuiltinVar_Register("drawn_by_sequence", get_flag<Flag::kDrawnBySequence>, set_drawn_by_sequence);
}

SKL_VARIABLES(InstanceImage) {
    BuiltinVar_Register("bbox_left", get_box_edge<&BoundingBox::left>);
    BuiltinVar_Register("bbox_top", get_box_edge<&BoundingBox::top>);
    BuiltinVar_Register("bbox_right", get_box_edge<&BoundingBox::right>);
    BuiltinVar_Register("bbox_bottom", get_box_edge<&BoundingBox::bottom>);
    BuiltinVar_Register("sprite_index", get<&CInstance::i_spriteindex>, set_sprite);
    register_float<&CInstance::i_maskindex, write_mask>("mask_index");
    BuiltinVar_Register("sprite_width", get_scaled<&CSprite::width, &CInstance::i_imagescalex>);
    BuiltinVar_Register("sprite_height", get_scaled<&CSprite::height, &CInstance::i_imagescaley>);
    BuiltinVar_Register("sprite_xoffset", get_scaled<&CSprite::xoffset, &CInstance::i_imagescalex>);
    BuiltinVar_Register("sprite_yoffset", get_scaled<&CSprite::yoffset, &CInstance::i_imagescaley>);
    BuiltinVar_Register("image_number", get<&CInstance::GetImageNumber>);
    register_float<&CInstance::GetImageIndex, &CInstance::i_imageindex>("image_index");
    register_float<read_single, write_single>("image_single");
    register_float<&CInstance::i_imagespeed>("image_speed");
    register_float<&CInstance::i_imagescalex, &CInstance::SetImageXScale>("image_xscale");
    register_float<&CInstance::i_imagescaley, &CInstance::SetImageYScale>("image_yscale");
    register_float<&CInstance::i_imageangle, &CInstance::SetImageAngle>("image_angle");
    register_float<&CInstance::i_imagealpha, &CInstance::SetImageAlpha>("image_alpha");
    BuiltinVar_Register("image_blend", get<&CInstance::i_imageblend>, set_blend);
}

SKL_VARIABLES(InstancePath) {
    using State = PathAndTimeline;
    using Flag = InstanceFlag;
    BuiltinVar_Register("path_index", get_path_field<&State::i_pathindex, -1>);
    BuiltinVar_Register("path_position", get_path_field<&State::i_pathposition, 0>,
                        set_float<&CInstance::SetPathPosition>);
    BuiltinVar_Register("path_positionprevious", get_path_field<&State::i_pathpositionprevious, 0>,
                        set_float<&CInstance::SetPathPositionPrevious>);
    register_path_field<&State::i_pathspeed, 0>("path_speed");
    register_path_field<&State::i_pathscale, 0>("path_scale");
    register_path_field<&State::i_pathorientation, 0>("path_orientation");
    register_path_field<&State::i_pathend, 0>("path_endaction");
    register_path_field<&State::i_timelineindex, -1>("timeline_index");
    register_path_field<&State::i_timelineposition, -1>("timeline_position");
    register_path_field<&State::i_timelinespeed, -1>("timeline_speed");
    BuiltinVar_Register("timeline_running", get_flag<Flag::kTimelineRunning>,
                        set_flag_if_positive<Flag::kTimelineRunning>);
    BuiltinVar_Register("timeline_loop", get_flag<Flag::kTimelineLoop>,
                        set_flag_if_positive<Flag::kTimelineLoop>);
}

}  // namespace skl
