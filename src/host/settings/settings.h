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
    bool Save();        // only what was changed here, whatever others have saved meanwhile; false leaves the old file

private:
    struct Entry
    {
        std::string name;
        std::string text;
        bool        isBare;         // without quotes
        bool        isChanged;      // since the last Save
    };
    using Entries = std::vector<Entry>;

    bool ReadFile(Entries* entries) const;
    bool WriteFile(const Entries& entries) const;
    static const Entry* Find(const Entries& entries, const char* name);
    static void         Set(Entries* entries, const Entry& value);

    std::string m_path;             // host path
    Entries     m_entries;
    bool        m_existed;
};

std::string GetSettingsFolder();        // host path; made when missing
