#include "description.h"

#include <algorithm>

namespace
{
enum class Role { Form, Layer, Filter };

struct T_WORD
{
    Role       role;
    T_SETTINGS settings;        // with their usual values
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
const T_SETTINGS COMMON = {{"gain", 0},   {"stray", 0}, {"stray_rate", 8},
                                              {"start", 0},  {"attack", 0.002}, {"decay", 0}, {"hold", 0}};

class cReader
{
public:
    explicit cReader(const std::string& path) : m_file(path) {}

    std::vector<T_SOUND> Read()
    {
        while (m_file.NextLine())
        {
            const std::string word = m_file.NextWord();
            if (word == "folder")
                m_folders = m_file.OtherWords();
            else if (word == "sound")
                ReadSound();
            else
                AddToSound(word);
        }
        return std::move(m_sounds);
    }

private:
    void ReadSound()
    {
        const std::string name = m_file.NextWord();
        const std::string like = m_file.NextWord();
        if (like.empty())
        {
            m_sounds.push_back({.folders = m_folders, .name = name, .first = name});
            return;
        }
        const std::string original = m_file.NextWord();
        const auto known = std::find_if(m_sounds.begin(), m_sounds.end(), [&](const T_SOUND& sound) { return sound.name == original; });
        if (like != "like" || known == m_sounds.end())
            m_file.Fail("expected: sound NAME like EARLIER speed NUMBER");
        T_SOUND sound = *known;
        sound.name    = name;
        SpeedUp(&sound, m_file.ReadSettings("like", {{"speed", 1}})["speed"]);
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

    void AddToSound(const std::string& word)
    {
        const auto known = WORDS.find(word);
        if (known == WORDS.end() || m_sounds.empty())
            m_file.Fail("unexpected word " + word);
        T_SETTINGS usual = known->second.settings;
        if (known->second.role == Role::Layer)
            usual.insert(COMMON.begin(), COMMON.end());
        Add(&m_sounds.back(), known->second.role, m_file.ReadSettings(word, usual));
    }

    void Add(T_SOUND* sound, Role role, const T_WORD_LINE& line)
    {
        if (role == Role::Form)
            sound->form = line;
        else if (role == Role::Layer)
            sound->layers.push_back({line, {}});
        else if (!sound->layers.empty())
            sound->layers.back().filters.push_back(line);
        else
            m_file.Fail("no layer to filter");
    }

    cWordFile                m_file;
    std::vector<std::string> m_folders;
    std::vector<T_SOUND>     m_sounds;
};
}

std::vector<T_SOUND> ReadDescription(const std::string& path)
{
    return cReader(path).Read();
}
