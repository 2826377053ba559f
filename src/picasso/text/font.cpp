// Fonts as resources, their glyphs and their kerning.
#include "picasso/text/font.h"

#include <cstring>
#include <initializer_list>

#include "exec/core/table.h"
#include "exec/memory/memory.h"
#include "picasso/display/drawing_mode.h"
#include "picasso/text/font_internal.h"
#include "picasso/text/text.h"
#include "picasso/texture/texture.h"

namespace
{
constexpr uint32_t FORMAT_BUFFER_SIZE = 64 * 1024;
constexpr uint32_t TEXT_STORE_SIZE = 512;
constexpr uint32_t TEXT_ENTRIES = 64;

void FreeFontLink(t_Node* node)
{
    // FreeFont doesn't unlink the font but frees the record that holds the links, so this has to
    // come first.
    SubNode(node);
    FreeFont(static_cast<T_FONT*>(node));
}

void FreeTextState()
{
    SubResourceList(&_FontBase.fonts, 0);
    SubTable(&_FontBase.entries);
    for (char** block : {&_FontBase.textStore, &_FontBase.formatBuffer})
    {
        if (*block)
            FreeMem(*block);
        *block = nullptr;
    }
    // The font it pointed to may have gone with the list above.
    _FontBase.activeFont = nullptr;
}

uintptr_t FontHandler(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    // A font only for some commands; for RESOURCE_COMMAND_OPEN the value is a path.
    auto* font = reinterpret_cast<T_FONT*>(args->value);
    switch (command)
    {
    case HANDLER_CREATE:
        return reinterpret_cast<uintptr_t>(AllocRecord<T_FONT>());
    case HANDLER_KILL:
        FreeTextState();
        return 0;
    case HANDLER_INIT:
        return args->object;
    case RESOURCE_COMMAND_FREE:
        FreeFont(font);
        return 0;
    case RESOURCE_COMMAND_SAVE:
        return SaveFont(font);
    // A font is active through its glyph sheet, so one without a sheet reports failure.
    case RESOURCE_COMMAND_ACTIVATE:
        return font->texture && ActivateResource(font->texture);
    // While others use the sheet it stays active, and the call still reports success.
    case RESOURCE_COMMAND_DEACTIVATE:
        // Another font from the same file has the same sheet.
        return font->texture && (font->texture->useCount > 1 || DeactivateResource(font->texture));
    case RESOURCE_COMMAND_OPEN:
        return reinterpret_cast<uintptr_t>(LoadFont(reinterpret_cast<const char*>(args->value)));
    default:
        return 0;
    }
}
}

T_FONT_BASE   _FontBase;
const T_GLYPH EMPTY_GLYPH = {};

void InitFonts()
{
    T_FONT_BASE& base = _FontBase;
    // Clears the pointers without freeing anything, so a second start must come after
    // HANDLER_KILL.
    base = {};
    base.formatBuffer = static_cast<char*>(AllocMem(FORMAT_BUFFER_SIZE));
    base.textStore = static_cast<char*>(AllocMem(TEXT_STORE_SIZE));
    base.textStoreSize = TEXT_STORE_SIZE;
    AddTable(&base.entries, sizeof(T_TEXT_ENTRY), TEXT_ENTRIES);
    base.scale = 1.0f;
    base.mode = 1;
    base.alpha = 0xFF000000;
    base.drawingMode = DRAW_TEXT;

    constexpr uint32_t     TAG = 0x00464E54;        // "FNT"
    const T_RESOURCEH_INIT init = {.type = RESOURCE_FONT, .version = 1, .tag = TAG, .command = FontHandler, .name = "Fonts",
                                   .folder = "Resources\\Fonts\\", .extension = ".fnt", .priority = -16};
    NewResourceHandler(&init);
    AddResourceList(&base.fonts, "Fonts", FreeFontLink, RESOURCE_FONT);
}

void FreeFont(T_FONT* font)
{
    if (font->spare)
        FreeMem(font->spare);
    // The sheet may be shared with other fonts, so it is handed back as a resource instead of
    // being freed here.
    if (font->texture)
        RemoveResource(font->texture);
    for (T_GLYPH* page : font->pages)
    {
        if (page)
            FreeMem(page);
    }
    EmptySList(&font->kerningPairs, nullptr, sizeof(T_KERNING_PAIR));
    ForgetFont(font);
    FreeMem(font);
}

const T_GLYPH* GetGlyph(const T_FONT* font, uint16_t code)
{
    return GlyphOf(font, code);
}

int32_t GetKerning(const T_FONT* font, uint16_t code, uint16_t next)
{
    // The code goes along with the glyph, because for a missing character GetGlyph returns the
    // glyph of '?'.
    return FindKerning(GetGlyph(font, code), code, next);
}

T_KERNING_PAIR* AddKerningPair(t_sList* list, uint16_t first, uint16_t second, int16_t amount)
{
    // Files are mostly sorted: the place is found from the end.
    t_sNode* before = list->tailPred;
    // Stops at the list's head, which has no predecessor, or at the last pair whose first
    // character is not greater. Equal ones keep their order of arrival: a new 65 in 65, 65, 70
    // goes before the 70. Pairs of one character thus stay together, as T_GLYPH's pointer to the
    // first of them needs.
    while (before->pred && static_cast<T_KERNING_PAIR*>(before)->first > first)
        before = before->pred;

    auto* pair = static_cast<T_KERNING_PAIR*>(AllocMemC(sizeof(T_KERNING_PAIR)));
    // Nothing is linked yet, so a failure leaves the list as it was.
    if (!pair)
        return nullptr;
    pair->first = first;
    pair->second = second;
    pair->amount = amount;
    pair->pred = before;
    pair->succ = before->succ;
    // Must precede the next line, which overwrites the only way from here to the old successor.
    before->succ->pred = pair;
    before->succ = pair;
    return pair;
}

uintptr_t GetThirdWord(const void* record)
{
    uintptr_t word;
    // Skips two pointer-sized words, 16 bytes on a 64-bit platform, so the record needs at least
    // three. The key is the pointer itself, not the text behind it. Copying the bytes avoids
    // reading the record through a foreign type.
    memcpy(&word, static_cast<const uintptr_t*>(record) + 2, sizeof(word));
    return word;
}
