// What the built-ins of layers and of their elements share. All act on the target room, answer -1 unless they
// have something better to say, and mostly pass over a layer or an element that does not exist.
#pragma once

#include "runtime/core/calls/builtin.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/rooms/room.h"

namespace skl {

inline constexpr const char* kWrongCount = "wrong number of arguments";

// Presets the result. For a wrong count of arguments it raises "<function>() - <complaint>" and gives false.
inline bool begin_call(RValue& result, const Args& args, int count, const char* complaint = kWrongCount) {
    result = -1;
    if (args.count() != count) Error_Raise("%s() - %s", args.function(), complaint);
    args.resolve_structs();
    return args.count() == count;
}

inline void report_miss(const Args& args, const char* complaint) {
    if (complaint) g_DebugConsole.Output("%s() - %s\n", args.function(), complaint);
}

// By its name or its id.
inline RoomLayer* find_layer_argument(const Args& args, int i) {
    const CRoom* room = Layer_GetTargetRoom();
    if (!room) return nullptr;
    return args[i].is_string() ? Layer_FindByName(*room, args[i].text())
                               : Layer_FindById(*room, args.int32(i));
}

// The layer that the first argument names. A complaint goes to the debug console when there is none.
inline RoomLayer* layer_argument(const Args& args, const char* complaint = nullptr) {
    RoomLayer* layer = find_layer_argument(args, 0);
    if (!layer) report_miss(args, complaint);
    return layer;
}

// Raises when there is none; the messages differ in how they end.
inline RoomLayer* required_layer_argument(const Args& args, const char* ending = "") {
    RoomLayer* layer = layer_argument(args);
    if (!layer)
        Error_Raise("%s() - could not find specified layer in current room%s", args.function(), ending);
    return layer;
}

// Whether the second argument is the id of such an element on the layer.
template <typename Element>
bool layer_holds(const RoomLayer* layer, const Args& args) {
    const Element* element = layer ? Layer_FindElement<Element>(args.int32(1)) : nullptr;
    return element && element->layer == layer;
}

// By the type of the field.
inline void read_argument(bool& field, const Args& args, int i) { field = args.boolean(i); }
inline void read_argument(int& field, const Args& args, int i) { field = args.int32(i); }
inline void read_argument(uint32_t& field, const Args& args, int i) { field = args.uint32(i); }
inline void read_argument(float& field, const Args& args, int i) { field = args.float32(i); }

// Destroys an element of any kind.
inline void destroy_element(SKL_NATIVE_PARAMETERS) {
    CRoom* room = Layer_GetTargetRoom();
    if (begin_call(result, args, 1) && room) Layer_DestroyElementById(*room, args.int32(0), true, false);
}

// The built-ins that write and read one field of an element.
template <typename Element>
class ElementFields {
public:
    // Null for a wrong count of arguments and for an element that does not exist.
    static Element* begin(RValue& result, const Args& args, int count) {
        // The messages of the tile built-ins have the name in quotes.
        if (Element::kKind == ElementKind::Tile && args.count() != count) {
            Error_Raise("\"%s\"() - %s", args.function(), kWrongCount);
        }
        return begin_call(result, args, count) ? Layer_FindElement<Element>(args.int32(0)) : nullptr;
    }

    template <auto Field>
    static void set(SKL_NATIVE_PARAMETERS) {
        if (Element* element = begin(result, args, 2)) read_argument(element->*Field, args, 1);
    }

    template <auto Field, int Missing = -1>
    static void get(SKL_NATIVE_PARAMETERS) {
        const Element* element = begin(result, args, 1);
        result = element ? RValue(element->*Field) : RValue(Missing);
    }

    // Registers <prefix>_<name> and <prefix>_get_<name>.
    template <auto Field, int Missing>
    static void add(const std::string& prefix, const char* name, NativeFunction setter = set<Field>) {
        Code_Function_Register(prefix + "_" + name, setter, 2);
        Code_Function_Register(prefix + "_get_" + name, get<Field, Missing>, 1);
    }
};

}  // namespace skl
