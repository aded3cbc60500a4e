#include "fuzz/fuzz.h"
#include "runtime/storage/files/ini.h"

void fuzz::prepare() {
    write_seed("settings", "; note\r\n[keys]\r\nleft=\"65.000000\"\r\nname='a\"b'\r\nbare = 1\n[empty]\n");
}

void fuzz::try_input(skl::ByteView input) {
    skl::IniFile file;
    file.LoadFromText(skl::as_text(input));
    skl::IniFile().LoadFromText(file.Serialise());
}
