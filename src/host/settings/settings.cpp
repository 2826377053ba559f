/*
 * Keeps a list of named values in step with one text file. The constructor turns the key into a
 * path and reads the file into the entries; getters and setters then work on that list in memory
 * alone. Setters flag what they alter, and Save reads the file again under a folder lock, lays the
 * flagged entries over it and writes the result, so that programs sharing a file don't undo each
 * other's changes. Names are compared without regard to case.
 */
#include "host/settings/settings.h"

#include <pwd.h>
#include <strings.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <sstream>

#include "host/files/files.h"
#include "host/files/folder_lock.h"

// One value a line: a number stands bare, a text between quotes. A file that is edited by hand may lack the quotes.
//     Render Depth=32
//     Resolution="800x600"
namespace
{
// A key with separators becomes one plain file name instead of nested folders: HVN\Obrenn gives
// HVN-Obrenn.settings. The folder is made on the way.
std::string SettingsPath(const char* key)
{
    std::string name = key;
    for (char& c : name)
        if (c == '\\' || c == '/')
            c = '-';
    return GetSettingsFolder() + '/' + name + ".settings";
}

// Keeps a text on one line, since ReadFile splits at line breaks. Backslashes are doubled, or the
// \n in C:\new would come back as a line break. Quotes stay as they are, because only the
// outermost pair is removed on reading.
std::string Escape(const std::string& text)
{
    std::string escaped;
    for (const char c : text)
    {
        if (c == '\n')
            escaped += "\\n";
        else if (c == '\\')
            escaped += "\\\\";
        else
            escaped += c;
    }
    return escaped;
}

// Undoes Escape. A backslash before anything but n gives that character alone, and one at the very
// end stands for itself.
std::string Unescape(const std::string& escaped)
{
    std::string text;
    for (size_t i = 0; i < escaped.size(); ++i)
    {
        if (escaped[i] != '\\' || i + 1 == escaped.size())
            text += escaped[i];
        else
            text += escaped[++i] == 'n' ? '\n' : escaped[i];
    }
    return text;
}

// A file that is edited by hand may have blanks, or the line ends of another system.
std::string WithoutBlanks(const std::string& text)
{
    constexpr char BLANKS[] = " \t\r";
    // For nothing but blanks start is the size, so the result is empty; " a " starts at 1 and
    // keeps one character.
    const size_t   start    = std::min(text.find_first_not_of(BLANKS), text.size());
    return text.substr(start, text.find_last_not_of(BLANKS) + 1 - start);
}

std::string HomeFolder()
{
    if (const char* home = getenv("HOME"))
        return home;
    const passwd* user = getpwuid(getuid());
    return user ? user->pw_dir : "/tmp";
}

// The first that applies wins. A relative HVN_SETTINGS is resolved against the current folder,
// while a relative XDG_CONFIG_HOME is ignored.
std::string ChooseSettingsFolder()
{
    if (const char* given = getenv("HVN_SETTINGS"); given && *given)
        return std::filesystem::absolute(given).string();
    if (const char* configuration = getenv("XDG_CONFIG_HOME"); configuration && *configuration == '/')
        return std::string(configuration) + "/hvn";
    return HomeFolder() + "/.config/hvn";
}
}

std::string GetSettingsFolder()
{
    const std::string folder = ChooseSettingsFolder();
    std::error_code   error;        // a folder that can't be made shows when the settings are saved
    std::filesystem::create_directories(folder, error);
    return folder;
}

// --- The file

bool cHostSettings::ReadFile(Entries* entries) const
{
    std::vector<uint8_t> bytes;
    const bool           exists = ReadWholeFile(ToEnginePath(m_path.c_str()).c_str(), &bytes);
    std::istringstream   lines(std::string(bytes.begin(), bytes.end()));
    for (std::string line; std::getline(lines, line);)
    {
        // The first '=' divides, so a value may contain more of them but a name can't. Lines
        // without one, or without a name, are skipped.
        const size_t      equals = std::min(line.find('='), line.size());
        const std::string name   = WithoutBlanks(line.substr(0, equals));
        if (name.empty() || equals == line.size())
            continue;
        const std::string value  = WithoutBlanks(line.substr(equals + 1));
        // The size check keeps a lone quote from counting as both the opening and the closing one.
        const bool        isText = value.size() >= 2 && value.front() == '"' && value.back() == '"';
        entries->push_back({name, isText ? Unescape(value.substr(1, value.size() - 2)) : value, !isText, false});
    }
    return exists;
}

bool cHostSettings::WriteFile(const Entries& entries) const
{
    std::string file;
    for (const Entry& entry : entries)
        file += entry.name + '=' + (entry.isBare ? entry.text : '"' + Escape(entry.text) + '"') + '\n';
    const cPrivateFiles ownerAlone;         // a server keeps its passwords here
    return WriteWholeFile(ToEnginePath(m_path.c_str()).c_str(), file.data(), file.size());
}

// Without changes the file isn't touched at all.
bool cHostSettings::Save()
{
    const auto isChanged = [](const Entry& entry) { return entry.isChanged; };
    if (std::none_of(m_entries.begin(), m_entries.end(), isChanged))
        return true;

    // Held from reading to writing; otherwise a save by another program in between would be lost.
    const cFolderLock lock(GetSettingsFolder());
    Entries           current;
    ReadFile(&current);
    for (const Entry& entry : m_entries)
        if (entry.isChanged)
            Set(&current, entry);
    if (!WriteFile(current))
        return false;
    // Only after a successful write, so a failed Save can be tried again with the same changes.
    for (Entry& entry : m_entries)
        entry.isChanged = false;
    return true;
}

// --- Values

cHostSettings::cHostSettings(const char* key) : m_path(SettingsPath(key)), m_existed(ReadFile(&m_entries)) {}

// The first match counts when a file has a name twice.
const cHostSettings::Entry* cHostSettings::Find(const Entries& entries, const char* name)
{
    for (const Entry& entry : entries)
        if (strcasecmp(entry.name.c_str(), name) == 0)
            return &entry;
    return nullptr;
}

void cHostSettings::Set(Entries* entries, const Entry& value)
{
    // An equal value leaves the entry and its flag alone, so setting what is already there causes
    // no write. A replaced entry keeps the spelling of its name in the file.
    Entry* entry = const_cast<Entry*>(Find(*entries, value.name.c_str()));
    if (!entry)
        entries->push_back(value);
    else if (entry->text != value.text || entry->isBare != value.isBare)
        *entry = {entry->name, value.text, value.isBare, value.isChanged};
}

bool cHostSettings::GetNumber(const char* name, uint32_t* value) const
{
    const Entry* entry = Find(m_entries, name);
    if (!entry || !entry->isBare)
        return false;
    const char* end    = entry->text.data() + entry->text.size();
    uint32_t    number = 0;
    // The whole text must be a number that fits 32 bits: "32x", "-1" and 4294967296 all fail, and
    // *value stays as it was.
    if (const auto result = std::from_chars(entry->text.data(), end, number); result.ec != std::errc() || result.ptr != end)
        return false;
    *value = number;
    return true;
}

bool cHostSettings::GetText(const char* name, std::string* value) const
{
    const Entry* entry = Find(m_entries, name);
    // Bare text is accepted for files edited by hand, but not when it is empty or has an opening
    // quote without its partner.
    if (!entry || (entry->isBare && (entry->text.empty() || entry->text.front() == '"')))
        return false;
    *value = entry->text;
    return true;
}

void cHostSettings::SetNumber(const char* name, uint32_t value)
{
    Set(&m_entries, {name, std::to_string(value), true, true});
}

void cHostSettings::SetText(const char* name, const char* value)
{
    Set(&m_entries, {name, value, false, true});
}
