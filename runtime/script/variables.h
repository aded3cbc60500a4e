// Variables and those who hold them: `self[hp] -= 1`, `bullet[init](90, 2)`, `global[use][player] = 0`.
#pragma once

#include <array>
#include <source_location>
#include <span>

#include "runtime/script/values.h"

namespace game {

// Where game code calls a function that takes one as its last argument. Left out, it is the caller's line,
// which then shows in the call stack.
using Here = std::source_location;

// The name of a variable. Its slot is looked up once, on first use.
class Var {
public:
    constexpr explicit Var(const char* name) : name_(name) {}
    Var(const Var&) = delete;

    const char* name() const { return name_; }
    int slot() const { return slot_ >= 0 ? slot_ : resolve(); }

private:
    int resolve() const;

    const char* name_;
    mutable int slot_ = -1;
};

// The instance or struct that code runs on, with the `other` of that code. Valid for the current event only:
// in a variable an instance is kept as its id, which is what a Self converts to.
class Self {
public:
    Self(skl::ZVObjectBase* object, skl::ZVObjectBase* other) : object_(object), other_(other) {}
    // The struct, the instance with that id, or an object's first instance. Raises when there is none.
    Self(const Val& target);
    Self(Place&& target);

    Place operator[](const Var& variable) const;
    bool has(const Var& variable) const;
    Self other() const { return {other_, object_}; }
    operator Val() const;

    skl::ZVObjectBase* object() const { return object_; }
    skl::ZVObjectBase* other_object() const { return other_; }

private:
    skl::ZVObjectBase* object_;
    skl::ZVObjectBase* other_;
};

// A variable, or an element of the array in one. It works only as a temporary, so that `auto speed =
// self[xspd]` cannot silently stay tied to the variable: write `Num speed` or `Val speed`.
class Place {
public:
    Place(Self holder, int slot) : holder_(holder.object()), slot_(slot), other_(holder.other_object()) {}
    Place(const Place&) = delete;

    // Reading a variable that was never set raises an error that names it.
    operator Val() && { return get(); }
    operator Num() && { return number(); }
    explicit operator bool() && { return static_cast<bool>(get()); }
    int to_int() && { return get().to_int(); }

    void operator=(const Val& value) && { set(value); }
    void operator=(Place&& other) && { set(other.get()); }
    void operator+=(Num amount) && { set(number() + amount); }
    void operator-=(Num amount) && { set(number() - amount); }
    void operator*=(Num factor) && { set(number() * factor); }
    void operator/=(Num divisor) && { set(number() / divisor); }

    // Writing an element makes the array and grows it as needed.
    Place operator[](Num index) && { return {*this, index.to_int()}; }
    Place operator[](const Var& variable) && { return get()[variable]; }

    // Calls the method that the variable holds.
    template <typename... Arguments>
    Val operator()(Arguments&&... arguments) && {
        const std::array<skl::RValue, sizeof...(Arguments)> values{
            Val(std::forward<Arguments>(arguments)).raw()...};
        return call(values);
    }

private:
    Place(const Place& array, int index);

    Val get() const;
    Num number() const;
    void set(const Val& value) const;
    Val call(std::span<const skl::RValue> arguments) const;

    // Side by side, the two pointers would be copied through memory as one vector, which stalls every access.
    skl::ZVObjectBase* holder_;
    int slot_;
    int depth_ = 0;
    skl::ZVObjectBase* other_;
    std::array<int, 3> indices_{};
};

inline Self::Self(Place&& target) : Self(static_cast<Val>(std::move(target))) {}
inline Place Self::operator[](const Var& variable) const { return {*this, variable.slot()}; }
inline Place Val::operator[](const Var& variable) const { return Self(*this)[variable]; }

// An object's first instance, for the objects of which there is one: `first(obj::o_stage)[lock]`.
inline Self first(int object) { return Val(object); }

struct Globals {
    operator Self() const;
    Place operator[](const Var& variable) const { return Self(*this)[variable]; }
};
inline constexpr Globals global;

// A new empty struct.
Val make_struct();

// The built-in variables of an instance. Positions, speeds and scales are kept in single precision.
inline const Var x{"x"}, y{"y"}, xstart{"xstart"}, ystart{"ystart"}, xprevious{"xprevious"},
    yprevious{"yprevious"};
inline const Var hspeed{"hspeed"}, vspeed{"vspeed"}, speed{"speed"}, direction{"direction"};
inline const Var gravity{"gravity"}, gravity_direction{"gravity_direction"}, friction{"friction"};
inline const Var id{"id"}, object_index{"object_index"}, alarm{"alarm"};
inline const Var visible{"visible"}, persistent{"persistent"}, depth{"depth"};
inline const Var bbox_left{"bbox_left"}, bbox_top{"bbox_top"}, bbox_right{"bbox_right"},
    bbox_bottom{"bbox_bottom"};
inline const Var sprite_index{"sprite_index"}, mask_index{"mask_index"};
inline const Var sprite_width{"sprite_width"}, sprite_height{"sprite_height"};
inline const Var image_index{"image_index"}, image_number{"image_number"}, image_speed{"image_speed"};
inline const Var image_xscale{"image_xscale"}, image_yscale{"image_yscale"}, image_angle{"image_angle"};
inline const Var image_alpha{"image_alpha"}, image_blend{"image_blend"};

}  // namespace game
