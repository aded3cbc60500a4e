// The chunk EXTN: packages of functions in shared libraries, and their options.
#pragma once

#include <string>
#include <vector>

#include "tools/pack/writer/image_writer.h"

namespace pack {

enum class ExtensionType { Real, String };

struct ExtensionFunction {
    std::string name;
    std::string symbol = "";  // in the library; the same as the name when empty
    ExtensionType result = ExtensionType::Real;
    std::vector<ExtensionType> arguments = {};
};

struct ExtensionFile {
    std::string library;
    std::string init_function = "";  // the name of one of the package's functions, or of a script
    std::string final_function = "";
    std::vector<ExtensionFunction> functions = {};
};

struct ExtensionOption {
    enum class Kind { Bool, Number, String };

    std::string name;
    std::string base64_value;
    Kind kind = Kind::String;
};

struct Extension {
    std::string name;
    std::string version = "1.0.0";
    std::vector<ExtensionFile> files = {};
    std::vector<ExtensionOption> options = {};
};

void write_extensions(ImageWriter& out, const std::vector<Extension>& extensions);

}  // namespace pack
