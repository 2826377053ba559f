// Description files: lines of words, many of them followed by settings, which are names with a number. "#" begins a comment.
#pragma once

#include <fstream>
#include <map>
#include <sstream>
#include <string>
#include <vector>

using T_SETTINGS = std::map<std::string, double>;

// A word with all the settings it knows.
struct T_WORD_LINE
{
    std::string word;
    T_SETTINGS  settings;

    double operator[](const char* name) const { return settings.at(name); }
};

class cWordFile
{
public:
    explicit cWordFile(const std::string& path);        // throws without a file

    bool                     NextLine();                // the next one that isn't empty
    std::string              NextWord();                // "" at the end of the line
    std::vector<std::string> OtherWords();

    // The rest of the line. What isn't said keeps its usual value.
    T_WORD_LINE ReadSettings(const std::string& word, T_SETTINGS usual);

    [[noreturn]] void Fail(const std::string& what) const;      // with the place in the file

private:
    std::string        m_path;
    std::ifstream      m_file;
    int                m_line = 0;
    std::istringstream m_words;
};
