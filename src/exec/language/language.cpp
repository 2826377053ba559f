// The languages that the system script lists, and the current one.
#include "exec/language/language.h"

#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"

namespace
{
constexpr uint16_t ENGLISH_CODE = 0x409;

// The first entry with the index wins; null when there is none.
const T_LANGUAGE* FindLanguage(uint32_t index)
{
    for (const T_LANGUAGE* language : _ExecBase.languages)
        if (language->index == index)
            return language;
    return nullptr;
}

void ReadLanguage(uint16_t, t_sList* fields)
{
    // Each read moves the cursor on, so these lines must keep the order of the script's fields.
    // They stand apart because C++ leaves the order of a call's arguments open. The code is the
    // last field, although AddLanguage takes it before second.
    T_FIELD_CURSOR cursor      = FirstField(fields);
    const char*    name        = GetScriptString(&cursor);
    const char*    text        = GetScriptString(&cursor);
    const uint8_t  ordinalRule = uint8_t(GetScriptNumber(&cursor));
    const uint32_t index       = uint32_t(GetScriptNumber(&cursor));
    const uint8_t  second      = uint8_t(GetScriptNumber(&cursor));
    AddLanguage(name, text, ordinalRule, index, uint16_t(GetScriptNumber(&cursor)), second);
}
}

const char* GetSystemScriptPath()
{
    return MakeFilename(MakePathFromResources("Scripts")->text, "system.ini")->text;
}

void AddLanguage(const char* name, const char* text, uint8_t ordinalRule, uint32_t index, uint16_t code, uint8_t second)
{
    // The name decides whether a language is known. The first entry stays as it is: a different
    // index or code is logged, while a different text or rule is dropped silently.
    if (const auto* known = static_cast<T_LANGUAGE*>(FindNode(_ExecBase.languages.head, name)))
    {
        if (known->index != index)
            myprintf(1, "AddLanguage: Two different indexs have been attached to the same language %s. Old value is used", name);
        if (known->code != code)
            myprintf(1, "AddLanguage: Two different codes have been attached to the same language %s. Old value is used", name);
        return;
    }

    T_LANGUAGE* language = NewTailOf<T_LANGUAGE>(&_ExecBase.languages, nullptr);
    if (!language)
        return;
    // The node is made without a name and gets it here, from the entry's own string.
    language->name        = AllocString(&language->languageName, name);
    language->index       = index;
    language->ordinalRule = ordinalRule;
    language->second      = second;
    language->code        = code;
    AllocString(&language->text, text);
}

void FreeLanguage(t_Node* node)
{
    auto* language = static_cast<T_LANGUAGE*>(node);
    // Releases the two strings that AddLanguage allocated, but not the node itself.
    FreeString(&language->languageName);
    FreeString(&language->text);
}

void InstallLangs()
{
    static const T_SCRIPT_COMMAND commands[] = {{"LANG", 0, 6}, {}};

    // Goes in before the script, so index 0 exists even when the script can't be opened, and a
    // script entry of the same name can't replace it.
    AddLanguage("English", "English", 0, 0, ENGLISH_CODE, 0);
    if (!GenericReadScript(GetSystemScriptPath(), "Exec", commands, ReadLanguage))
        myprintf(0, "InstallLangs could not open script\n");
}

void SetCurrentLanguage(uint8_t index)
{
    const T_LANGUAGE* language   = FindLanguage(index);
    // An index that no language has falls back to 0, with ordinal rule 0, so the stored index can
    // differ from the one asked for.
    _ExecBase.language           = language ? index : uint8_t{0};
    _ExecBase.thousandsSeparator = ',';
    _ExecBase.ordinalRule        = language ? language->ordinalRule : 0;
    LoadUnits();
}

uint16_t GetLanguageCode(uint32_t index)
{
    const T_LANGUAGE* language = FindLanguage(index);
    // 0 tells the caller that no language has this index.
    return language ? language->code : 0;
}
