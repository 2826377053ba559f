/*
 * Reads a description line by line and hands out its words. NextLine has to succeed first: it
 * fills m_words, which NextWord, OtherWords and ReadSettings then use up from left to right. Fail
 * adds the path and the number of the line last read.
 */
#include "word_file.h"

#include <iterator>
#include <stdexcept>

cWordFile::cWordFile(const std::string& path) : m_path(path), m_file(path)
{
    if (!m_file)
        throw std::runtime_error("no file " + path);
}

bool cWordFile::NextLine()
{
    for (std::string line; std::getline(m_file, line);)
    {
        // Counts skipped lines too, so that messages match an editor.
        ++m_line;
        // Without a "#" find gives npos, which min turns into the size, and nothing is erased.
        line.erase(std::min(line.find('#'), line.size()));
        if (line.find_first_not_of(" \t\r") == std::string::npos)
            continue;
        m_words = std::istringstream(line);
        return true;
    }
    return false;
}

std::string cWordFile::NextWord()
{
    std::string word;
    m_words >> word;
    return word;
}

std::vector<std::string> cWordFile::OtherWords()
{
    return {std::istream_iterator<std::string>(m_words), {}};
}

T_WORD_LINE cWordFile::ReadSettings(const std::string& word, T_SETTINGS usual)
{
    T_WORD_LINE line{word, std::move(usual)};
    for (std::string name = NextWord(); !name.empty(); name = NextWord())
    {
        // The usual settings are also the list of permitted names. A name given twice keeps its
        // last number.
        const auto setting = line.settings.find(name);
        if (setting == line.settings.end() || !(m_words >> setting->second))
            Fail(word + " has no number " + name);
    }
    return line;
}

void cWordFile::Fail(const std::string& what) const
{
    throw std::runtime_error(m_path + ":" + std::to_string(m_line) + ": " + what);
}
