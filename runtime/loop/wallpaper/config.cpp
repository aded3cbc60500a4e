#include "runtime/loop/wallpaper/config.h"

#include "runtime/core/collector/gc.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/variables.h"
#include "runtime/loop/wallpaper/link.h"
#include "runtime/storage/json.h"
#include "runtime/world/objects/perform.h"

namespace skl {
namespace {

constexpr int kDeepestSection = 100;  // so that one that contains itself is refused

struct Configuration {
    std::string definition_message;
    std::string defaults_text;
    Rooted values;
};
std::optional<Configuration> g_config;

std::string message_text(const char* type, const RValue& value) {
    ZVObjectBase* message = Struct_Create();
    message->SetMember("type", type);
    message->SetMember("value", value);
    return Json_Stringify(message);
}

bool bad_definition(const std::string& reason) {
    Error_Raise("Error in LiveWallpaper config definition. %s", reason.c_str());
    return false;
}

std::string unsupported(const std::string& name, const RValue& value) {
    return format("Unsupported value of property '%s' of kind '%i'.", name.c_str(),
                  static_cast<int>(value.kind()));
}

bool is_setting(const RValue& value) {
    return value.is_string() || (value.is_number() && value.kind() != Kind::Ref);
}

bool WallpaperConfig_Build(ZVObjectBase& target, const RefDynamicArrayOfRValue& definition, int depth) {
    if (depth > kDeepestSection) return false;
    for (const RValue& item : definition.items) {
        ZVObjectBase* element = item.object();
        if (!element) return bad_definition("Array members should be objects.");
        const RValue type = element->GetMember("type"), name = element->GetMember("name"),
                     children = element->GetMember("children"), value = element->GetMember("value");
        if (type.is_string() && type.text() == "section" && !children.is_unset()) {
            if (!children.is_array())
                return bad_definition("Expected array in children property in section.");
            ZVObjectBase* section = Struct_Create();
            if (!WallpaperConfig_Build(*section, *children.array(), depth + 1)) return false;
            if (name.is_string()) target.SetMember(name.text(), section);
        } else if (name.is_string() && !value.is_unset()) {
            if (!is_setting(value)) return bad_definition(unsupported(name.text(), value));
            target.SetMember(name.text(), value.kind() == Kind::Bool ? RValue(value.real()) : value);
        }
    }
    return true;
}

// The companion's mistakes must not end the game.
void complain_of_update(const std::string& reason) {
    g_DebugConsole.Output("Error in LiveWallpaper config update. %s\n", reason.c_str());
}

void WallpaperConfig_Merge(const ZVObjectBase& update, ZVObjectBase& target) {
    for (const auto& [value, slot] : update.members) {
        const std::string name = Code_Variable_NameOf(slot);
        if (value.is_object()) {
            ZVObjectBase* section = target.GetMember(name).object();
            if (!section || section->kind() != ObjectKind::Struct) return;
            WallpaperConfig_Merge(*value.object(), *section);
        } else if (is_setting(value)) {
            target.SetMember(name, value.kind() == Kind::Int32 ? RValue(value.number()) : value);
        } else {
            complain_of_update(unsupported(name, value));
        }
    }
}

void WallpaperConfig_ApplyText(std::string_view text) {
    const std::optional<RValue> update = Json_ParseToValue(text);
    if (!update) return g_DebugConsole.Output("JSON parse error of LiveWallpaper config update.\n");
    WallpaperConfig_ApplyUpdate(*update);
}

}  // namespace

void WallpaperConfig_Define(const RValue& definition) {
    if (!definition.is_array()) {
        bad_definition("Expected array.");
        return;
    }
    ZVObjectBase* values = Struct_Create();
    if (!WallpaperConfig_Build(*values, *definition.array(), 0))
        return Error_Raise("Error parsing LiveWallpaper initial config.");
    g_config = {message_text("config_definition", definition), Json_Stringify(values), RValue(values)};
    PerformEventAll(kEventOther, kOtherWallpaperConfig);
    WallpaperConfig_SendDefinition();
    WallpaperConfig_SendConfig();
}

RValue WallpaperConfig_Get() { return g_config ? *g_config->values : RValue::undefined(); }

void WallpaperConfig_ApplyUpdate(const RValue& update) {
    if (!g_config) return;
    if (!update.is_object()) return complain_of_update("Expected object as argument.");
    WallpaperConfig_Merge(*update.object(), *g_config->values->object());
    PerformEventAll(kEventOther, kOtherWallpaperConfig);
}

void WallpaperConfig_Reset() {
    if (!g_config) return;
    WallpaperConfig_ApplyText(g_config->defaults_text);
    WallpaperConfig_SendConfig();
}

void WallpaperConfig_SendDefinition() {
    if (g_config) Wallpaper_Send(g_config->definition_message);
}

void WallpaperConfig_SendConfig() {
    if (g_config) Wallpaper_Send(message_text("config", *g_config->values));
}

void WallpaperConfig_Free() { g_config.reset(); }

}  // namespace skl
