// The rows and cells of spreadsheets saved as XML.
#include <cstring>
#include <string>

#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "exec/language/language.h"
#include "exec/memory/memory.h"
#include "exec/script/script_text.h"

namespace
{
void FreeXmlCell(t_Node* cell)
{
    // The cell's name points to this same text, so it must not be freed a second time.
    FreeString(&static_cast<T_XML_CELL*>(cell)->text);
}

void AddXmlCell(t_List* cells, const T_XML_RANGE& content)
{
    T_XML_CELL* cell = NewTailOf<T_XML_CELL>(cells, nullptr);
    if (!cell)
        return;
    const size_t length = size_t(content.end - content.start);
    // The extra byte is cleared by AllocMemC and ends the string.
    cell->text          = {static_cast<char*>(AllocMemC(length + 1)), uint32_t(length + 1)};
    if (cell->text.text)
        memcpy(cell->text.text, content.start, length);
    cell->name = cell->text.text;
}

// Walks over the tags of a text.
class cTagReader
{
public:
    cTagReader(const char* start, const char* end) : m_position(start), m_end(end) {}

    // Steps behind the next tag; false when none closes before the text ends.
    bool Next()
    {
        m_start = Find(m_position, '<');
        if (!m_start)
            return false;
        const char* close = Find(m_start, '>');
        // Without a closing bracket the position jumps to the end, so later calls fail too. The
        // tag may be looked at only after a call that returned true.
        m_position        = close ? close + 1 : m_end;
        return close != nullptr;
    }

    const char* Start() const { return m_start; }
    const char* Behind() const { return m_position; }

    bool Opens(const char* name) const { return Is(m_start + 1, name); }
    bool Closes(const char* name) const { return m_start[1] == '/' && Is(m_start + 2, name); }

private:
    const char* Find(const char* position, char wanted) const
    {
        for (; position < m_end && !IsTextEnd(*position); ++position)
            if (*position == wanted)
                return position;
        return nullptr;
    }

    // Attributes may follow the name.
    static bool Is(const char* text, const char* name)
    {
        for (; *name; ++name, ++text)
            if (ToUpperChar(*text) != ToUpperChar(*name))
                return false;
        // Keeps Row from matching a longer name such as Rows.
        return *text == '>' || *text == ' ';
    }

    const char* m_start = nullptr;
    const char* m_position;
    const char* m_end;
};
}

// The range covers what lies between the opening tag and the first closing one of that name, so
// elements of the same name must not be nested. The result is the position behind the closing tag,
// where a search for the next element can go on, or null when either tag is missing.
const char* FindXmlElement(T_XML_RANGE* range, const char* start, const char* end, const char* tag)
{
    cTagReader tags(start, end);
    do
        if (!tags.Next())
            return nullptr;
    while (!tags.Opens(tag));

    range->start = tags.Behind();
    do
        if (!tags.Next())
            return nullptr;
    while (!tags.Closes(tag));
    range->end = tags.Start();
    return tags.Behind();
}

bool ReadXmlRow(t_Script* script, t_List* cells)
{
    // Set here, so that a caller needs only an initialised list and the previous row's texts are
    // freed with their cells.
    cells->destructor = FreeXmlCell;
    EmptyList(cells, sizeof(T_XML_CELL));

    T_XML_RANGE row, cell, data;
    const char* behind = FindXmlElement(&row, script->position, script->textEnd, "Row");
    if (!behind)
        return false;
    // Each search ends with the element around it, so cells of a later row can't slip into this
    // one.
    for (const char* next = row.start; (next = FindXmlElement(&cell, next, row.end, "Cell"));)
    {
        if (!FindXmlElement(&data, cell.start, cell.end, "Data"))
            return false;
        AddXmlCell(cells, data);
    }
    // Moved only once the whole row has been read.
    script->position = behind;
    return true;
}

bool FindXmlSection(t_Script* script, const char* name)
{
    const std::string marker = std::string("[") + name + "]";
    t_List            cells;
    InitSimpleList(&cells);
    bool found = false;
    // The marker may stand in any column. The position ends up behind its row, so the next row
    // read is the first of the section.
    while (!found && ReadXmlRow(script, &cells))
        found = FindNode(cells.head, marker.c_str()) != nullptr;
    EmptyList(&cells, sizeof(T_XML_CELL));
    return found;
}

bool FindScriptLanguageMarker(t_Script* script)
{
    if (IsListEmpty(&_ExecBase.languages))
    {
        ENGINE_FAULT("FindScriptLanguageMarker: Could not find installed language %d", _ExecBase.language);
        return false;
    }
    const t_Node* language = StepListEntries(&_ExecBase.languages, _ExecBase.language);
    // Starts over at the top, since an earlier search may have moved the position.
    script->position       = script->textStart;
    if (FindXmlSection(script, language->name))
        return true;

    myprintf(1, "FindScriptLanguageMarker: Could not find language %s in script %s", language->name, TextOf(script->path));
    myprintf(1, "Defaulting to English.");
    // Changes the language for the whole system and still returns false, so a caller that wants
    // the English texts has to call again.
    _ExecBase.language = 0;
    return false;
}
