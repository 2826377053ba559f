/*
 * Keeps one text table for each kind of selector and fills it when SelectorText first needs it.
 */
#include "intuition/selectors/selector_texts.h"

#include "exec/language/language.h"

static T_MTEXT s_tables[SELECTOR_TABLES];

void InitSelectorTexts()
{
    for (T_MTEXT& table : s_tables)
        InitMText(&table);
}

void KillSelectorTexts()
{
    for (T_MTEXT& table : s_tables)
        FreeMText(&table);
}

const char* SelectorText(T_SELECTOR_TABLE table, uint32_t number)
{
    // Same order as T_SELECTOR_TABLE, whose values index both arrays; a new table needs its name
    // here.
    constexpr const char* SECTIONS[SELECTOR_TABLES] = {"Colour", "File", "Font", "Sound", "Texture"};

    // Loads only when the table is empty or in another language.
    InstallMTextByName(&s_tables[table], "Selectors", SECTIONS[table]);
    const char* text = GetFieldInMText(&s_tables[table], number);
    return text ? text : "";
}
