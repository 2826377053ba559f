// Settings that outlive a run: named values in one small text file a program family.
// It lies in the user's configuration folder, or in HVN_SETTINGS when that is set.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

class cHostSettings
{
public:
    // The key names the family ("HVN\\Obrenn"). Opens what is there; Existed tells whether anything was.
    explicit cHostSettings(const char* key);

    bool Existed() const { return m_existed; }
    bool GetNumber(const char* name, uint32_t* value) const;
    bool GetText(const char* name, std::string* value) const;
    void SetNumber(const char* name, uint32_t value);
    void SetText(const char* name, const char* value);
    bool Save();        // writes only what has changed; false leaves the old file

private:
    struct Entry
    {
        std::string name;
        std::string text;
        bool        isNumber;
    };
    const Entry* Find(const char* name) const;
    void         Set(const char* name, const std::string& text, bool isNumber);

    std::string        m_path;
    std::vector<Entry> m_entries;
    bool               m_existed = false;
    bool               m_changed = false;
};

std::string GetSettingsFolder();        // host path; made when missing
