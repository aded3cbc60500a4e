#include "tools/pack/writer/extensions.h"

namespace pack {
namespace {

void write_function(ImageWriter& out, const ExtensionFunction& function) {
    out.text(function.name);
    out.text(function.symbol.empty() ? function.name : function.symbol);
    out.write(function.result);
    out.u32(function.arguments.size());
    for (const ExtensionType type : function.arguments) out.write(type);
}

void write_file(ImageWriter& out, const ExtensionFile& file) {
    out.text(file.library);
    out.text(file.init_function);
    out.text(file.final_function);
    out.list_of(file.functions, [&](const ExtensionFunction& function) { write_function(out, function); });
}

}  // namespace

void write_extensions(ImageWriter& out, const std::vector<Extension>& extensions) {
    out.chunk("EXTN", [&] {
        out.list_of(extensions, [&](const Extension& extension) {
            out.text(extension.name);
            out.text(extension.version);
            out.u32(extension.options.size());
            for (const ExtensionOption& option : extension.options) {
                out.text(option.name);
                out.text(option.base64_value);
                out.write(option.kind);
            }
            out.list_of(extension.files, [&](const ExtensionFile& file) { write_file(out, file); });
        });
    });
}

}  // namespace pack
