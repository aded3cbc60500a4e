#include "runtime/shell/options_file.h"

#include "runtime/base/numeric.h"
#include "runtime/base/text.h"
#include "runtime/core/values/convert.h"
#include "runtime/storage/files/areas.h"
#include "runtime/storage/files/ini.h"

namespace skl {
namespace {

const std::string* find_value(const IniFile& file, std::string_view name) {
    for (const IniSection& section : file.sections()) {
        if (const IniKey* key = file.FindKey(section.name, name)) return &key->value;
    }
    return nullptr;
}

bool is_true(const std::string* value) {
    return value && (equals_ignoring_case(*value, "true") || Text_ParseNumber(*value).value_or(0) != 0);
}

}  // namespace

void Options_Read(const std::string& path, LaunchOptions& options) {
    IniFile file;
    file.LoadFromText(as_text(LoadSave_ReadWholeFile(path).value_or(Bytes{})));

    if (is_true(find_value(file, "Debug"))) options.debug_overlay_flags |= LaunchOptions::kOverlayShown;
    options.alternate_sync = is_true(find_value(file, "AlternateSyncMethod"));
    if (const std::string* call = find_value(file, "PreGraphicsInit")) options.pre_graphics_call = *call;
    if (const std::string* margin = find_value(file, "SleepMargin"); margin && !options.sleep_margin) {
        if (const std::optional<double> number = Text_ParseNumber(*margin))
            options.sleep_margin = to_int(*number);
    }
}

}  // namespace skl
