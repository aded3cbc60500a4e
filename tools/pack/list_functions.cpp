// Writes the names of the game's functions to a file, from which the packer makes the event tables. It is a
// program of its own because the game's Vorbis decoder and the packer's encoder cannot be linked together.
#include <fstream>
#include <iostream>

#include "runtime/core/calls/code.h"
#include "tools/pack/source/node.h"

int main(int argc, char** argv) {
    try {
        if (argc != 2 || argv[1][0] == '-') throw std::invalid_argument("usage: list_functions FILE");
        std::string first;
        if (std::getline(std::ifstream(argv[1]), first) && !first.starts_with("skl_"))
            throw std::invalid_argument(std::string(argv[1]) +
                                        " is another kind of file, and stays as it is");
        std::string names;
        for (const skl::CCode* code : skl::Code_All()) {
            if (code->script_id() < 0) names += code->name + "\n";
        }
        pack::write_file(argv[1], names);
        return 0;
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
