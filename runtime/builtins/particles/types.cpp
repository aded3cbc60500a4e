// The part_type_ built-ins.
#include "runtime/builtins/typed_builtin.h"
#include "runtime/particles/type.h"

namespace skl {

SKL_BUILTIN_GROUP(ParticleType) {
    Builtin_Bind<ParticleType_Create>("part_type_create");
    Builtin_Bind<ParticleType_Destroy>("part_type_destroy");
    Builtin_Bind<ParticleType_Exists>("part_type_exists");
    Builtin_Bind<ParticleType_Clear>("part_type_clear");
    Builtin_Bind<ParticleType_SetShape>("part_type_shape");
    Builtin_Bind<ParticleType_SetSprite>("part_type_sprite");
    Builtin_Bind<ParticleType_SetSize>("part_type_size");
    Builtin_Bind<ParticleType_SetScale>("part_type_scale");
    Builtin_Bind<ParticleType_SetLife>("part_type_life");
    Builtin_Bind<ParticleType_SetStep>("part_type_step");
    Builtin_Bind<ParticleType_SetDeath>("part_type_death");
    Builtin_Bind<ParticleType_SetSpeed>("part_type_speed");
    Builtin_Bind<ParticleType_SetDirection>("part_type_direction");
    Builtin_Bind<ParticleType_SetOrientation>("part_type_orientation");
    Builtin_Bind<ParticleType_SetGravity>("part_type_gravity");
    Builtin_Bind<ParticleType_SetColourMix>("part_type_colour_mix");
    Builtin_Bind<ParticleType_SetColourRGB>("part_type_colour_rgb");
    Builtin_Bind<ParticleType_SetColourHSV>("part_type_colour_hsv");
    Builtin_Bind<ParticleType_SetColour1>("part_type_colour1");
    Builtin_Bind<ParticleType_SetColour2>("part_type_colour2");
    Builtin_Bind<ParticleType_SetColour3>("part_type_colour3");
    Builtin_Bind<ParticleType_SetAlpha1>("part_type_alpha1");
    Builtin_Bind<ParticleType_SetAlpha2>("part_type_alpha2");
    Builtin_Bind<ParticleType_SetAlpha3>("part_type_alpha3");
    Builtin_Bind<ParticleType_SetBlend>("part_type_blend");
}

}  // namespace skl
