// The variables of the current room's views and background slots, and the built-ins that reach the views.
#include "runtime/world/cameras/views.h"

#include "runtime/base/numeric.h"
#include "runtime/core/calls/builtin.h"
#include "runtime/core/values/convert.h"
#include "runtime/core/values/variables.h"
#include "runtime/world/layers/background.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

// The record that holds a field; null without a room. Any index outside an array means its first element.
template <typename Field>
RoomView* holder(Field RoomView::*, int index) {
    return Room_View(index);
}

template <typename Field>
RoomBackground* holder(Field RoomBackground::*, int index) {
    return g_World.room ? &g_World.room->backgrounds[index >= 0 && index < kBackgroundSlotCount ? index : 0]
                        : nullptr;
}

template <typename Field>
RoomSettings* holder(Field RoomSettings::*, int) {
    return g_World.room;
}

void assign(bool& field, double number) { field = round_to_int(number) > 0; }
void assign(int& field, double number) { field = round_to_int(number); }
void assign(uint32_t& field, double number) { field = low_int32(std::rint(number)); }
void assign(float& field, double number) { field = static_cast<float>(number); }

template <auto Field, int WithoutRoom = -1>
RValue get_field(ZVObjectBase*, int index) {
    const auto* record = holder(Field, index);
    return record ? RValue(record->*Field) : RValue(WithoutRoom);
}

template <auto Field>
void set_field(ZVObjectBase*, int index, const RValue& value) {
    if (auto* record = holder(Field, index)) assign(record->*Field, RValue_ToReal(value));
}

template <auto Field, int WithoutRoom = -1>
void add_variable(const char* name) {
    BuiltinVar_Register(name, get_field<Field, WithoutRoom>, set_field<Field>);
}

template <int CBackground::*Size>
RValue get_background_size(ZVObjectBase*, int index) {
    const RoomBackground* slot = holder(&RoomBackground::index, index);
    const CBackground* background = slot ? Background_Get(slot->index) : nullptr;
    return background ? background->*Size : 0;
}

template <auto Field, int WithoutRoom = -1>
void add_accessors(const std::string& name) {
    Code_Function_Register(
        "view_get_" + name,
        [](SKL_NATIVE_PARAMETERS) { result = get_field<Field, WithoutRoom>(self, args.int32(0)); }, 1);
    Code_Function_Register(
        "view_set_" + name,
        [](SKL_NATIVE_PARAMETERS) { set_field<Field>(self, args.int32(0), args.real(1)); }, 2);
}

}  // namespace

SKL_VARIABLES(views) {
    add_variable<&RoomSettings::views_enabled>("view_enabled");
    BuiltinVar_Register("view_current", [](ZVObjectBase*, int) -> RValue {
        return g_World.room ? g_World.globals.view_current : -1;
    });
    add_variable<&RoomView::visible>("view_visible");
    add_variable<&RoomView::x>("view_xview");
    add_variable<&RoomView::y>("view_yview");
    add_variable<&RoomView::width>("view_wview");
    add_variable<&RoomView::height>("view_hview");
    add_variable<&RoomView::port_x>("view_xport");
    add_variable<&RoomView::port_y>("view_yport");
    add_variable<&RoomView::port_width>("view_wport");
    add_variable<&RoomView::port_height>("view_hport");
    add_variable<&RoomView::angle>("view_angle");
    add_variable<&RoomView::border_x>("view_hborder");
    add_variable<&RoomView::border_y>("view_vborder");
    add_variable<&RoomView::speed_x>("view_hspeed");
    add_variable<&RoomView::speed_y>("view_vspeed");
    add_variable<&RoomView::target>("view_object");
    add_variable<&RoomView::surface_id>("view_surface_id");
    add_variable<&RoomView::camera_id, 0>("view_camera");
}

SKL_VARIABLES(backgrounds) {
    add_variable<&RoomSettings::background_colour>("background_color");
    add_variable<&RoomSettings::background_colour>("background_colour");
    add_variable<&RoomSettings::show_background_colour>("background_showcolor");
    add_variable<&RoomSettings::show_background_colour>("background_showcolour");
    add_variable<&RoomBackground::visible>("background_visible");
    add_variable<&RoomBackground::foreground>("background_foreground");
    add_variable<&RoomBackground::index>("background_index");
    add_variable<&RoomBackground::x>("background_x");
    add_variable<&RoomBackground::y>("background_y");
    add_variable<&RoomBackground::htiled>("background_htiled");
    add_variable<&RoomBackground::vtiled>("background_vtiled");
    add_variable<&RoomBackground::xscale>("background_xscale");
    add_variable<&RoomBackground::yscale>("background_yscale");
    add_variable<&RoomBackground::hspeed>("background_hspeed");
    add_variable<&RoomBackground::vspeed>("background_vspeed");
    add_variable<&RoomBackground::blend>("background_blend");
    add_variable<&RoomBackground::alpha>("background_alpha");
    BuiltinVar_Register("background_width", get_background_size<&CBackground::width>);
    BuiltinVar_Register("background_height", get_background_size<&CBackground::height>);
}

SKL_BUILTIN_GROUP(View) {
    add_accessors<&RoomView::camera_id, 0>("camera");
    add_accessors<&RoomView::visible>("visible");
    add_accessors<&RoomView::port_x>("xport");
    add_accessors<&RoomView::port_y>("yport");
    add_accessors<&RoomView::port_width>("wport");
    add_accessors<&RoomView::port_height>("hport");
    add_accessors<&RoomView::surface_id>("surface_id");
}

}  // namespace skl
