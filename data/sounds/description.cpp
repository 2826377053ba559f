#include "description.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <sstream>
#include <stdexcept>

namespace
{
enum class Role { Form, Layer, Filter };

struct T_WORD
{
    Role                          role;
    std::map<std::string, double> settings;     // with their usual values
};

// Pitches, widths and rates are in Hz, times in seconds, gains and levels in decibels.
const std::map<std::string, T_WORD> WORDS = {
    // heard: the share of its pitch at which the game plays it. level: of the highest peak. drive: what goes into the
    // soft limit, above 0.
    {"loop", {Role::Form, {{"seconds", 1}, {"level", -3}, {"drive", 0}, {"heard", 1}}}},
    {"once", {Role::Form, {{"seconds", 1}, {"level", -3}, {"drive", 0}, {"heard", 1}}}},

    // fall: the exponent by which higher harmonics get weaker. waver: how far the pitch strays. to: the last pitch.
    {"tone", {Role::Layer, {{"pitch", 440}, {"to", 0}, {"harmonics", 1}, {"fall", 1}, {"waver", 0}}}},
    {"noise", {Role::Layer, {}}},
    // Pressure pulses, and short noises, at a steady rate. of: how many take turns, each a little different by the share
    // uneven. wander: the share by which each single one differs.
    {"pulses", {Role::Layer, {{"rate", 50}, {"of", 1}, {"uneven", 0}, {"wander", 0}, {"rise", 0.0005}, {"length", 0.004}}}},
    {"bursts", {Role::Layer, {{"rate", 50}, {"of", 1}, {"uneven", 0}, {"wander", 0}, {"rise", 0.0005}, {"length", 0.004}}}},
    // Stones: short ringing at random moments, with pitches between two limits.
    {"grains", {Role::Layer, {{"density", 200}, {"pitch", 1000}, {"to", 4000}, {"length", 0.003}}}},

    {"low_pass", {Role::Filter, {{"pitch", 1000}, {"width", 1.4}}}},
    {"high_pass", {Role::Filter, {{"pitch", 1000}, {"width", 1.4}}}},
    {"peak", {Role::Filter, {{"pitch", 1000}, {"width", 500}, {"gain", 6}}}},
};

// What every layer knows besides: its loudness, how much that strays and how fast, and its course in time.
const std::map<std::string, double> COMMON = {{"gain", 0},   {"stray", 0}, {"stray_rate", 8},
                                              {"start", 0},  {"attack", 0.002}, {"decay", 0}, {"hold", 0}};

class cReader
{
public:
    explicit cReader(const std::string& path) : m_path(path), m_file(path)
    {
        if (!m_file)
            throw std::runtime_error("No file " + path);
    }

    std::vector<T_SOUND> Read()
    {
        for (std::string line; std::getline(m_file, line);)
        {
            ++m_line;
            std::istringstream words(line.substr(0, line.find('#')));
            std::string        word;
            if (words >> word)
                ReadLine(word, words);
        }
        return std::move(m_sounds);
    }

private:
    void ReadLine(const std::string& word, std::istringstream& words)
    {
        if (word == "folder")
            m_folders = {std::istream_iterator<std::string>(words), {}};
        else if (word == "sound")
            ReadSound(words);
        else
            AddToSound(ReadSettings(word, words));
    }

    void ReadSound(std::istringstream& words)
    {
        std::string name, like, original, speedWord;
        double      speed = 1;
        words >> name >> like >> original >> speedWord >> speed;

        T_SOUND sound{.folders = m_folders, .name = name, .first = name};
        if (!like.empty())
        {
            const auto known = std::find_if(m_sounds.begin(), m_sounds.end(), [&](const T_SOUND& other) { return other.name == original; });
            if (like != "like" || known == m_sounds.end() || (!speedWord.empty() && speedWord != "speed"))
                Fail("expected: sound NAME like EARLIER speed NUMBER");
            sound.first  = known->first;
            sound.form   = known->form;
            sound.layers = known->layers;
            SpeedUp(&sound, speed);
        }
        m_sounds.push_back(sound);
    }

    static void SpeedUp(T_SOUND* sound, double speed)
    {
        for (T_LAYER& layer : sound->layers)
        {
            const auto rate = layer.source.settings.find("rate");
            if (rate != layer.source.settings.end())
                rate->second *= speed;
        }
    }

    T_SOUND_LINE ReadSettings(const std::string& word, std::istringstream& words) const
    {
        const auto known = WORDS.find(word);
        if (known == WORDS.end())
            Fail("unknown word " + word);
        T_SOUND_LINE line{word, known->second.settings};
        if (known->second.role == Role::Layer)
            line.settings.insert(COMMON.begin(), COMMON.end());

        std::string name;
        double      value;
        while (words >> name)
        {
            const auto setting = line.settings.find(name);
            if (setting == line.settings.end() || !(words >> value))
                Fail(word + " has no number " + name);
            setting->second = value;
        }
        return line;
    }

    void AddToSound(const T_SOUND_LINE& line)
    {
        if (m_sounds.empty())
            Fail("no sound yet");
        T_SOUND& sound = m_sounds.back();
        switch (WORDS.at(line.word).role)
        {
        case Role::Form:
            sound.form = line;
            break;
        case Role::Layer:
            sound.layers.push_back({line, {}});
            break;
        case Role::Filter:
            if (sound.layers.empty())
                Fail("no layer to filter");
            sound.layers.back().filters.push_back(line);
            break;
        }
    }

    [[noreturn]] void Fail(const std::string& what) const
    {
        throw std::runtime_error(m_path + ":" + std::to_string(m_line) + ": " + what);
    }

    std::string              m_path;
    std::ifstream            m_file;
    int                      m_line = 0;
    std::vector<std::string> m_folders;
    std::vector<T_SOUND>     m_sounds;
};
}

std::vector<T_SOUND> ReadDescription(const std::string& path)
{
    return cReader(path).Read();
}
