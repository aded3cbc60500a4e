// Which instances lie in a shape or at a place, how far away they are, and plain geometry.
#include "runtime/builtins/world/instance_arguments.h"
#include "runtime/storage/ds/list.h"
#include "runtime/world/collision/queries.h"
#include "runtime/world/instances/commands.h"

namespace skl {
namespace {

// Each query has two built-ins: one gives the first match, the other appends all to a list.
struct QueryCall {
    int target(int i) const { return Arg_Target(args, i, self, other); }

    const Args& args;
    ZVObjectBase* self;
    ZVObjectBase* other;
    InstanceVector* list;
};
using Query = CInstance* (*)(const QueryCall& call);

CInstance* query_point(const QueryCall& call) {
    const Point at = Arg_Point(call.args, 0);
    return Command_CollisionPoint(at.x, at.y, call.target(2), call.args.boolean(3),
                                  Arg_NotMe(call.args, 4, call.self), call.list);
}

CInstance* query_circle(const QueryCall& call) {
    const Point at = Arg_Point(call.args, 0);
    return Command_CollisionCircle(at.x, at.y, call.args.float32(2), call.target(3), call.args.boolean(4),
                                   Arg_NotMe(call.args, 5, call.self), call.list);
}

template <auto Command>
CInstance* query_between_points(const QueryCall& call) {
    const RectF r = Arg_Rectangle(call.args, 0);
    return Command(r.left, r.top, r.right, r.bottom, call.target(4), call.args.boolean(5),
                   Arg_NotMe(call.args, 6, call.self), call.list);
}

CInstance* query_position(const QueryCall& call) {
    const Point at = Arg_Point(call.args, 0);
    return Command_InstancePosition(at.x, at.y, call.target(2), call.list);
}

CInstance* query_place(const QueryCall& call) {
    const Point at = Arg_Point(call.args, 0);
    CInstance* instance = Instance_RequireSelf(call.self);
    return instance ? Command_InstancePlace(*instance, at.x, at.y, call.target(2), call.list) : nullptr;
}

enum class SortFrom { FirstPoint, Centre };

void Game_AppendInstancesToList(InstanceVector& found, CDS_List& list, Point from, bool ordered) {
    if (ordered) Instance_SortByDistance(found, from.x, from.y);
    for (const CInstance* instance : found) list.Add(instance->Reference());
}

template <Query Find>
void first_match(SKL_NATIVE_PARAMETERS) {
    result = Instance_ValueOf(Find({args, self, other, nullptr}));
}

template <Query Find, int ListArgument, SortFrom Origin>
void all_matches(SKL_NATIVE_PARAMETERS) {
    CDS_List* list = DS_List_Get(args.int32(ListArgument));
    if (!list) return;
    InstanceVector found;
    Find({args, self, other, &found});
    const Point from =
        Origin == SortFrom::Centre ? (Arg_Point(args, 0) + Arg_Point(args, 2)) * 0.5f : Arg_Point(args, 0);
    Game_AppendInstancesToList(found, *list, from, args.boolean_or(ListArgument + 1, false));
    result = found.size();
}

template <Query Find, int ArgumentCount, SortFrom Origin = SortFrom::FirstPoint>
void register_query(const std::string& name, int declared_for_list = ArgumentCount + 2) {
    Code_Function_Register(name, first_match<Find>, ArgumentCount);
    Code_Function_Register(name + "_list", all_matches<Find, ArgumentCount, Origin>, declared_for_list);
}

Triangle read_triangle(const Args& args, int first) {
    return {Arg_Point(args, first), Arg_Point(args, first + 2), Arg_Point(args, first + 4)};
}

}  // namespace

SKL_BUILTIN_GROUP(CollisionQuery) {
    register_query<query_point, 5>("collision_point");
    register_query<query_circle, 6>("collision_circle");
    register_query<query_between_points<Command_CollisionRectangle>, 7, SortFrom::Centre>(
        "collision_rectangle");
    register_query<query_between_points<Command_CollisionEllipse>, 7, SortFrom::Centre>("collision_ellipse");
    register_query<query_between_points<Command_CollisionLine>, 7>("collision_line");
    register_query<query_position, 3>("instance_position", 4);  // declared without the ordered flag
    register_query<query_place, 3>("instance_place");
}

SKL_BUILTIN(place_free, 2) {
    CInstance* instance = Instance_RequireSelf(self);
    result = !instance || Command_PlaceFree(*instance, args.float32(0), args.float32(1));
}

SKL_BUILTIN(place_empty, 2) {
    const int target = args.count() == 3 ? Arg_Target(args, 2, self, other) : kAll;
    CInstance* instance = Instance_RequireSelf(self);
    result = !instance || Command_PlaceEmpty(*instance, args.float32(0), args.float32(1), target);
}

SKL_BUILTIN(place_meeting, 3) {
    result =
        Arg_Target(args, 2, self, other) != kNoone && query_place({args, self, other, nullptr}) != nullptr;
}

SKL_BUILTIN(position_empty, 2) { result = !Command_PositionMeeting(args.float32(0), args.float32(1), kAll); }
SKL_BUILTIN(position_meeting, 3) {
    result =
        RValue::boolean(Position_Meeting(args.float32(0), args.float32(1), Arg_Target(args, 2, self, other)));
}
SKL_BUILTIN(position_destroy, 2) { Command_PositionDestroy(args.float32(0), args.float32(1)); }
SKL_BUILTIN(position_change, 4) {
    Command_PositionChange(args.float32(0), args.float32(1), args.int32(2), args.boolean(3));
}

SKL_INSTANCE_BUILTIN(distance_to_point, 2) {
    result = Instance_DistanceToPoint(instance, args.real(0), args.real(1));
}
SKL_INSTANCE_BUILTIN(distance_to_object, 1) {
    result = Instance_DistanceToObject(instance, Arg_Target(args, 0, self, other));
}

SKL_BUILTIN(point_in_rectangle, 6) { result = Point_InRectangle(Arg_Point(args, 0), Arg_Rectangle(args, 2)); }
SKL_BUILTIN(point_in_circle, 5) {
    result = Point_InCircle(Arg_Point(args, 0), Arg_Point(args, 2), args.float32(4));
}
SKL_BUILTIN(point_in_triangle, 8) { result = Point_InTriangle(Arg_Point(args, 0), read_triangle(args, 2)); }

SKL_BUILTIN(rectangle_in_rectangle, 8) {
    result = static_cast<int>(Rectangle_InRectangle(Arg_Rectangle(args, 0), Arg_Rectangle(args, 4)));
}
SKL_BUILTIN(rectangle_in_circle, 7) {
    result =
        static_cast<int>(Rectangle_InCircle(Arg_Rectangle(args, 0), Arg_Point(args, 4), args.float32(6)));
}
SKL_BUILTIN(rectangle_in_triangle, 10) {
    result = static_cast<int>(Rectangle_InTriangle(Arg_Rectangle(args, 0), read_triangle(args, 4)));
}

}  // namespace skl
