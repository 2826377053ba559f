#include "host/settings/settings.h"

#include <pwd.h>
#include <strings.h>
#include <unistd.h>

#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <sstream>

#include "host/files/files.h"

// One value a line: a number stands bare, a text between quotes.
//     Render Depth=32
//     Resolution="800x600"
namespace
{
std::string SettingsPath(const char* key)
{
    std::string name = key;
    for (char& c : name)
        if (c == '\\' || c == '/')
            c = '-';
    return GetSettingsFolder() + '/' + name + ".settings";
}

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

std::string HomeFolder()
{
    if (const char* home = getenv("HOME"))
        return home;
    const passwd* user = getpwuid(getuid());
    return user ? user->pw_dir : "/tmp";
}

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

cHostSettings::cHostSettings(const char* key) : m_path(SettingsPath(key))
{
    std::vector<uint8_t> bytes;
    m_existed = ReadWholeFile(ToEnginePath(m_path.c_str()).c_str(), &bytes);
    std::istringstream lines(std::string(bytes.begin(), bytes.end()));
    for (std::string line; std::getline(lines, line);)
    {
        const size_t equals = line.find('=');
        if (equals == 0 || equals == std::string::npos)
            continue;
        const std::string value  = line.substr(equals + 1);
        const bool        isText = value.size() >= 2 && value.front() == '"' && value.back() == '"';
        m_entries.push_back({line.substr(0, equals), isText ? Unescape(value.substr(1, value.size() - 2)) : value, !isText});
    }
}

const cHostSettings::Entry* cHostSettings::Find(const char* name) const
{
    for (const Entry& entry : m_entries)
        if (strcasecmp(entry.name.c_str(), name) == 0)
            return &entry;
    return nullptr;
}

void cHostSettings::Set(const char* name, const std::string& text, bool isNumber)
{
    Entry* entry = const_cast<Entry*>(Find(name));
    if (!entry)
        entry = &m_entries.emplace_back(Entry{name});
    else if (entry->text == text && entry->isNumber == isNumber)
        return;
    entry->text     = text;
    entry->isNumber = isNumber;
    m_changed       = true;
}

bool cHostSettings::GetNumber(const char* name, uint32_t* value) const
{
    const Entry* entry = Find(name);
    if (!entry || !entry->isNumber)
        return false;
    const char* end    = entry->text.data() + entry->text.size();
    uint32_t    number = 0;
    if (const auto result = std::from_chars(entry->text.data(), end, number); result.ec != std::errc() || result.ptr != end)
        return false;
    *value = number;
    return true;
}

bool cHostSettings::GetText(const char* name, std::string* value) const
{
    const Entry* entry = Find(name);
    if (!entry || entry->isNumber)
        return false;
    *value = entry->text;
    return true;
}

void cHostSettings::SetNumber(const char* name, uint32_t value)
{
    Set(name, std::to_string(value), true);
}

void cHostSettings::SetText(const char* name, const char* value)
{
    Set(name, value, false);
}

bool cHostSettings::Save()
{
    if (!m_changed)
        return true;
    std::string file;
    for (const Entry& entry : m_entries)
        file += entry.name + '=' + (entry.isNumber ? entry.text : '"' + Escape(entry.text) + '"') + '\n';
    m_changed = !WriteWholeFile(ToEnginePath(m_path.c_str()).c_str(), file.data(), file.size());
    return !m_changed;
}
