// INI documents, and the one that scripts have open.
#pragma once

#include <list>
#include <string>
#include <string_view>

namespace skl {

struct IniKey {
    std::string name;
    std::string value;
};

struct IniSection {
    std::string name;
    std::list<IniKey> keys;
    bool was_read = false;  // from a text, whose odd names are kept
};

// Names are case-sensitive. New sections and keys go to the front, also while parsing, so each cycle of
// reading and writing reverses their order.
class IniFile {
public:
    // A document without a name, which is never written.
    IniFile() = default;
    // Reads the file from the save area, else the bundle area. A missing one gives an empty document.
    // So does one that cannot be read; in the save area it is then never overwritten.
    explicit IniFile(std::string file_name);

    void LoadFromText(std::string_view text);

    const std::list<IniSection>& sections() const { return sections_; }
    const IniSection* FindSection(std::string_view section) const;
    const IniKey* FindKey(std::string_view section, std::string_view key) const;

    // The document keeps any text, but its file may hold less of it, which a console line then says.
    void WriteValue(std::string_view section, std::string_view key, std::string_view value);
    bool DeleteKey(std::string_view section, std::string_view key);
    bool DeleteSection(std::string_view section);

    // Gives the text, and writes it into the save area when the document has changed.
    std::string Serialise();

private:
    std::string file_name_;
    std::list<IniSection> sections_;
    bool dirty_ = false;
};

// Opening closes the current document first. Ini_Open ignores an empty name.
void Ini_Open(std::string_view file_name);
void Ini_OpenFromString(std::string_view text);
// Writes the document if it has changed, and gives its text.
std::string Ini_Close();

// These raise when no document is open.
std::string Ini_ReadString(std::string_view section, std::string_view key, std::string_view fallback);
double Ini_ReadReal(std::string_view section, std::string_view key, double fallback);
void Ini_WriteString(std::string_view section, std::string_view key, std::string_view value);
void Ini_WriteReal(std::string_view section, std::string_view key, double value);
bool Ini_KeyExists(std::string_view section, std::string_view key);
bool Ini_SectionExists(std::string_view section);
void Ini_DeleteKey(std::string_view section, std::string_view key);
void Ini_DeleteSection(std::string_view section);

}  // namespace skl
