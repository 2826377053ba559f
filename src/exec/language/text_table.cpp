// Tables of the interface's texts in the current language.
#include <algorithm>
#include <cstring>
#include <string>

#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "exec/file/file.h"
#include "exec/language/language.h"
#include "exec/language/plain_texts.h"

namespace
{
constexpr uint32_t DEFAULT_ENTRIES = 4;
constexpr uint32_t TABLE_STEP      = 32;
constexpr int16_t  NO_LANGUAGE     = -1;

void FreeTexts(T_MTEXT* table)
{
    for (STRING& text : table->texts)
        FreeString(&text);
    EmptyTable(&table->texts);
}

// A script without the current language switches the system to English, which is then looked for.
bool FindTexts(t_Script* script, const char* section)
{
    // Taken before the search, because a failed one sets the language to 0. The second try then
    // looks for English; had the language been 0 already, it would only repeat the first.
    const bool foreign = _ExecBase.language != 0;
    const bool found   = FindScriptLanguageMarker(script) || (foreign && FindScriptLanguageMarker(script));
    return found && FindXmlSection(script, section);
}

// The current language's text of every row from here on. A row with too few cells gives its last one.
void ReadTexts(T_MTEXT* table, t_Script* script)
{
    t_List cells;
    InitSimpleList(&cells);
    while (ReadXmlRow(script, &cells))
    {
        if (IsListEmpty(&cells))
            continue;
        auto*       cell = static_cast<T_XML_CELL*>(StepListEntries(&cells, _ExecBase.language));
        const char* text = TextOf(cell->text);
        // Empty cells and markers are skipped and take no number. Once the table has the string,
        // the cell's copy is cleared, or the text would be freed with the cell when the list is
        // emptied.
        if (text[0] && text[0] != '[' && AddTableEntryResize(&table->texts, &cell->text, TABLE_STEP))
            cell->text = {};
    }
    EmptyList(&cells, sizeof(T_XML_CELL));
}

bool InstallSpreadsheet(T_MTEXT* table, t_Script* script, const char* section)
{
    if (!FindTexts(script, section))
        return false;
    // Released only now, so a script without the section leaves the old texts in place.
    FreeTexts(table);
    ReadTexts(table, script);
    return true;
}

// What is not translated yet stays in English, and leaves the system's language alone.
bool InstallPlainTexts(T_MTEXT* table, t_Script* script, const char* section)
{
    std::vector<std::string> texts = ReadPlainTexts(script, "English", section);
    for (const T_LANGUAGE* language : _ExecBase.languages)
        if (language->index == _ExecBase.language)
        {
            const std::vector<std::string> translated = ReadPlainTexts(script, language->name, section);
            // The English list must be at least as long as the translated one, since transform
            // reads a text from it for each translation. Entries past the translation's end stay
            // English.
            texts.resize(std::max(texts.size(), translated.size()));
            std::ranges::transform(translated, texts, texts.begin(),
                                   [](const std::string& text, const std::string& english) { return text.empty() ? english : text; });
        }
    if (texts.empty())
        return false;
    FreeTexts(table);
    for (const std::string& text : texts)
    {
        STRING entry = {};
        AllocString(&entry, ResolveEscapes(text).c_str());
        // On success the string belongs to the table, otherwise it is freed here.
        if (!AddTableEntryResize(&table->texts, &entry, TABLE_STEP))
            FreeString(&entry);
    }
    return true;
}
}

void InitMText(T_MTEXT* table, uint32_t count)
{
    // The record must be zeroed before its first use, or this test takes it for a finished table.
    if (table->ready)
        return;
    AddTable(&table->texts, sizeof(STRING), (count ? count : DEFAULT_ENTRIES) + 1);
    table->language = NO_LANGUAGE;
    table->ready    = 1;
}

void FreeMText(T_MTEXT* table)
{
    FreeTexts(table);
    SubTable(&table->texts);
    table->language = NO_LANGUAGE;
    table->ready    = 0;
}

bool InstallMTextFromScript(T_MTEXT* table, const char* path, const char* section)
{
    // Only the language is compared, not the path or the section, so a table must stay with one
    // section of one script.
    if (table->language == _ExecBase.language)
        return true;
    // A bare name such as Exec is looked up as a plain script. A path with a separator or a dot
    // goes to the spreadsheet reader, as does a name for which no plain script exists.
    const std::string plain  = strpbrk(path, "\\/.") ? "" : FindPlainScript(path);
    t_Script*         script = OpenScript(plain.empty() ? path : plain.c_str());
    if (!script)
    {
        myprintf(1, "InstallMText: Could not open %s", path);
        return false;
    }

    const bool found = (plain.empty() ? InstallSpreadsheet : InstallPlainTexts)(table, script, section);
    // Read after the installation, because the search may have switched the language to English.
    if (found)
        table->language = _ExecBase.language;
    RemoveResource(script);
    return found;
}

bool InstallMTextByName(T_MTEXT* table, const char* file, const char* section)
{
    const std::string path = std::string(MakePathFromResources("Scripts")->text) + file + ".xml";
    return InstallMTextFromScript(table, path.c_str(), section);
}

const char* GetFieldInMText(const T_MTEXT* table, uint32_t number)
{
    // An empty table gives a visible notice, but a number past the end of a filled one gives null,
    // which callers must expect.
    if (table->texts.count == 0)
        return "Invalid Multi Lang Table";
    return number < table->texts.count ? TextOf(table->texts[number]) : nullptr;
}
