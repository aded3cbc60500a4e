// Effects as scripts and layers hold them. An effect's host does the work and keeps the parameters as
// members: either a FilterHost, which runs a shader, or a struct that one of the game's constructors made.
#pragma once

#include <optional>

#include "runtime/base/hook.h"
#include "runtime/core/calls/call.h"
#include "runtime/graphics/effects/definition.h"

namespace skl {

struct PlatformTexture;

inline constexpr ObjectKind kFilterHostKind{21};
inline constexpr ObjectKind kEffectInstanceKind{22};

inline constexpr const char* kSingleLayerMember = "skAffectsSingleLayerOnly";
inline constexpr const char* kDisposeMember = "@@Dispose@@";

class EffectInstance final : public ZVObjectBase {
public:
    EffectInstance(ZVObjectBase& its_host, const EffectDefinition& its_definition);

    void ApplyDefaults();
    // One datum is stored as it is, more as an array. Any name will do.
    void SetParameterFromData(std::string_view name, const EffectData& data);

    // These give undefined when there is no such parameter, or none at all.
    RValue GetParameter(std::string_view name);
    RValue GetParameterNames() const;
    RValue GetParameters();

    bool SetParameter(std::string_view name, const RValue& value);
    bool SetParameters(ZVObjectBase& values);

    void SetSingleLayer(bool single);

    // Calls the host's "step", but only once a frame.
    void Step();

    void Trace(Tracer& tracer) const override;

    ZVObjectBase& host;
    const EffectDefinition& definition;

private:
    int64_t last_step_ = -1;
};

// Null when the definition's shader or script does not exist.
EffectInstance* Effects_CreateInstance(const std::string& name);

inline bool Effects_IsEffectInstance(const RValue& value) { return value.as<EffectInstance>() != nullptr; }
// Null for a value that is no effect.
ZVObjectBase* Effects_GetFilterHost(const RValue& value);
bool Effects_AffectsSingleLayer(ZVObjectBase& host);
// Does nothing when the host has no such method.
void Effects_CallFilterMethod(ZVObjectBase& host, std::string_view name, Values arguments = {});

// The self of effect constructors; null lets go of it.
void Effects_SetScriptSelf(ZVObjectBase* self);

// After the frame's steps: disposes of the hosts of collected effects, and frees the temporary surfaces that
// are no longer used.
void Effects_EndStep();

// Frees the temporary surfaces and the definitions.
void Effects_Shutdown();

// The first frame of a sprite.
struct EffectSampler {
    PlatformTexture* texture = nullptr;  // null while it is not loaded
    int width = 0;
    int height = 0;
};

// Set by the shell.
struct EffectHooks {
    Hook<bool()> in_draw_event;  // the plain Draw event, not its Begin, End or GUI kinds
    Hook<int(std::string_view name)> find_sprite = [](std::string_view) { return -1; };
    Hook<std::optional<EffectSampler>(int sprite)> sprite_sampler;  // only for bitmap sprites
};
inline EffectHooks g_EffectHooks;

}  // namespace skl
