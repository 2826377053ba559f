/*
 * Turns the words of the command line into settings of the one MarvaneApp. Three tables pair words
 * with effects: run modes, flags, and options that take the next word as their value.
 * ParseMarvaneOptions lets ParseMarvaneOption look up the word in front in each table in turn and
 * apply it at once, so an effect sees only what the words before it have set.
 */
#include "server/options.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "exec/core/text.h"
#include "server/application.h"

namespace
{
// Words after the 31st are dropped without a report. A value option that is itself the 31st has
// lost its value and is reported as wrong.
constexpr size_t MOST_WORDS = 31;

struct T_MODE_OPTION
{
    const char*   word;
    ServerRunMode mode;
    // Each mode word sets this anew, so -HIDE has to follow it: "-LC -HIDE" runs hidden, "-HIDE
    // -LC" shown.
    bool          showWindow = true;
};

constexpr T_MODE_OPTION MODE_OPTIONS[] = {
    {"-MU", ModeMU},   {"-LB", ModeLB},         {"-AS", ModeAS},           {"-VQ", ModeVQ},       {"-MB", ModeMB, false}, {"-MBI", ModeMB},
    {"-LMM", ModeLMM}, {"-LMULTI", ModeLMULTI}, {"-LMADMIN", ModeLMADMIN}, {"-LMDIR", ModeLMDIR}, {"-LC", ModeLC},
};

struct T_FLAG_OPTION
{
    const char* word;
    void (*apply)(MarvaneApp& app);
};

// -CHECK asks the console while the words are still being read, so -IP and -IPORT have to stand
// before it. A status below 0 lets the run go on.
constexpr T_FLAG_OPTION FLAG_OPTIONS[] = {
    {"-CV",        [](MarvaneApp& app) { app.options.exitAtOnce = app.options.showWindow = true; }},
    {"-AUTOSTART", [](MarvaneApp& app) { app.options.autostart = true; }},
    {"-CHECK",     [](MarvaneApp& app) { app.options.exitCode = app.console.Status(); }},
    {"-HIDE",      [](MarvaneApp& app) { app.options.showWindow = false; }},
};

void SetFirstCabinet(MarvaneApp& app, const char* value)
{
    // atoi gives 0 for a word that is no number, and max turns -3 into 0 before the cast could
    // make it a huge one.
    app.options.firstCabinet = uint32_t(std::max(atoi(value), 0));
    app.options.showWindow   = true;
}

void SetPort(MarvaneApp& app, const char* value)
{
    app.basePort     = uint16_t(atoi(value));
    app.service.port = value;
}

void SetAddress(MarvaneApp& app, const char* value)
{
    app.service.address = value;
    app.console.SetHost(value);
}

struct T_VALUE_OPTION
{
    const char* word;
    void (*apply)(MarvaneApp& app, const char* value);
};

constexpr T_VALUE_OPTION VALUE_OPTIONS[] = {
    {"-FIRST_ID",   SetFirstCabinet},
    {"-PORT",       SetPort},
    {"-IP",         SetAddress},
    {"-CATEGORY",   [](MarvaneApp& app, const char* value) { app.options.category = atoi(value); }},
    {"-IPORT",      [](MarvaneApp& app, const char* value) { app.console.SetPort(uint16_t(atoi(value))); }},
    {"-RECORDS_DB", [](MarvaneApp& app, const char* value) { app.recordsDatabase = value; }},
};

template <class T_OPTION, size_t COUNT>
const T_OPTION* FindOption(const T_OPTION (&options)[COUNT], const std::string& word)
{
    for (const T_OPTION& option : options)
        if (CompareNoCase(option.word, word.c_str()) == 0)
            return &option;
    return nullptr;
}

// Of the first word. Returns how many it took: none for a word that is no option, or whose value is missing.
size_t ParseMarvaneOption(MarvaneApp& app, std::span<const std::string> words)
{
    if (const T_MODE_OPTION* option = FindOption(MODE_OPTIONS, words[0]))
    {
        app.mode               = option->mode;
        app.options.showWindow = option->showWindow;
        return 1;
    }
    if (const T_FLAG_OPTION* option = FindOption(FLAG_OPTIONS, words[0]))
    {
        option->apply(app);
        return 1;
    }
    // Any word will do as the value, even another option: after -PORT, "-MB" is taken as the port.
    if (const T_VALUE_OPTION* option = FindOption(VALUE_OPTIONS, words[0]); option && words.size() > 1)
    {
        option->apply(app, words[1].c_str());
        return 2;
    }
    return 0;
}
}

void ParseMarvaneOptions(MarvaneApp& app, std::span<const std::string> words)
{
    for (words = words.first(std::min(words.size(), MOST_WORDS)); !words.empty();)
    {
        const size_t taken = ParseMarvaneOption(app, words);
        if (taken == 0)
            printf("Wrong Option %s\n", words[0].c_str());
        // A word that was not understood still counts as one, or the loop would never end.
        words = words.subspan(std::max<size_t>(taken, 1));
    }
}
