/*
 * Routes cut, copy, paste, print and free through a list of clipboard types, looked up by id.
 * RegisterClipType gives a type its own storage block, and ClipBoardAction hands that block to the
 * type's function along with the caller's data. The text type edits the caller's buffer in place;
 * the raster type only fills its storage. InitClipboard has to run before any lookup, since
 * lookups walk the list it sets up.
 */
#include "intuition/input/clipboard.h"

#include <algorithm>
#include <cstring>

#include "exec/core/text.h"
#include "exec/memory/memory.h"
#include "intuition/intuition_base.h"
#include "picasso/raster/raster.h"
#include "picasso/text/text.h"

// --- Text

static void CopyOut(STRING* stored, const T_CLIP_TEXT* text)
{
    // Position and length are cut down to the text: "hello" with position 3 and length 10 stores
    // "lo".
    const size_t length   = strlen(text->text);
    const size_t position = std::min<size_t>(text->position, length);
    const size_t size     = std::min<size_t>(text->length, length - position);
    FreeString(stored);
    stored->text = static_cast<char*>(AllocMemC(size + 1));
    // A failed allocation leaves the text null, which a later paste takes as nothing stored.
    if (!stored->text)
        return;
    // The size counts the terminator, but the copy below does not write one: it relies on
    // AllocMemC returning zeroed memory.
    stored->size = static_cast<uint32_t>(size + 1);
    memcpy(stored->text, text->text + position, size);
}

static void CutOut(const T_CLIP_TEXT* text)
{
    const size_t length = strlen(text->text);
    const size_t start  = std::min<size_t>(text->position, length);
    const size_t end    = std::min<size_t>(start + text->length, length);
    // The one extra byte moves the terminator too. In "abcdef", position 2 and length 3 move "f"
    // and its terminator down, leaving "abf".
    memmove(text->text + start, text->text + end, length - end + 1);
}

// The longest part of at most that many bytes that ends with a whole character.
static size_t WholeCharacters(const char* text, size_t length, size_t most)
{
    constexpr uint8_t CONTINUED_MASK = 0xC0;
    constexpr uint8_t CONTINUED      = 0x80;
    if (length <= most)
        return length;
    // text[most] is the first byte left out. If it continues a UTF-8 character, the cut would
    // split that character, so it moves back: 61 C3 A9 with room for 2 bytes keeps only 1.
    while (most > 0 && (static_cast<uint8_t>(text[most]) & CONTINUED_MASK) == CONTINUED)
        --most;
    return most;
}

// Inserts at the position and ignores the selection's length, so a selection that is to be
// replaced must be cut first. The buffer needs capacity + 1 bytes.
static void PasteIn(const STRING* stored, const T_CLIP_TEXT* text)
{
    const size_t room     = text->capacity;
    const size_t length   = strlen(text->text);
    // Limiting the position to the room as well keeps the unsigned subtractions below from
    // wrapping.
    const size_t position = std::min<size_t>({text->position, length, room});

    STRING pasted{};
    AllocString(&pasted, TextOf(*stored));
    if (text->oneLine)
    {
        char* end = std::remove_if(pasted.text, pasted.text + strlen(pasted.text), [](char c) { return c == '\r' || c == '\n'; });
        *end      = 0;
    }

    // What is pasted comes first; the old text behind it gets the room that is left.
    const size_t added = WholeCharacters(pasted.text, strlen(pasted.text), room - position);
    // With capacity 10, pasting "XYZW" at position 3 of "abcdefgh" adds 4 bytes and keeps 3,
    // giving "abcXYZWdef".
    const size_t kept  = WholeCharacters(text->text + position, length - position, room - position - added);
    // The old tail has to move before the pasted bytes overwrite it.
    memmove(text->text + position + added, text->text + position, kept);
    memcpy(text->text + position, pasted.text, added);
    text->text[position + added + kept] = 0;
    FreeString(&pasted);
}

static uint32_t TextAction(uint32_t action, void* storage, void* data)
{
    STRING*            stored = static_cast<STRING*>(storage);
    const T_CLIP_TEXT* text   = static_cast<const T_CLIP_TEXT*>(data);
    switch (action)
    {
    case CLIP_CUT:
        CopyOut(stored, text);
        CutOut(text);
        break;
    case CLIP_COPY: CopyOut(stored, text); break;
    case CLIP_PASTE:
        if (stored->text)
            PasteIn(stored, text);
        break;
    case CLIP_PRINT: Print("%s", TextOf(*stored)); break;
    case CLIP_FREE:  FreeString(stored); break;
    }
    return 1;
}

// --- Raster

static uint32_t RasterAction(uint32_t action, void* storage, void* data)
{
    // Cut and copy take the same path, and an area without width or height stores nothing. The
    // result is 0 for every action, where the text type returns 1.
    T_RASTER* stored = static_cast<T_RASTER*>(storage);
    if (action == CLIP_FREE)
        FreeRaster(stored);
    else if (action == CLIP_CUT || action == CLIP_COPY)
    {
        const T_CLIP_RASTER* raster = static_cast<const T_CLIP_RASTER*>(data);
        const T_RPOS         area   = {raster->x, raster->y, raster->w, raster->h};
        if (area.w > 0 && area.h > 0 && AllocRaster(stored, raster->source->mode, area.w, area.h))
            BlitRaster(raster->source, stored, &area, false);
    }
    return 0;
}

// --- Types

static void FreeClipType(t_Node* node)
{
    T_CLIP_TYPE* type = static_cast<T_CLIP_TYPE*>(node);
    // The type's function frees what the storage owns while the block that points to it still
    // exists.
    type->action(CLIP_FREE, type->storage, nullptr);
    FreeMem(type->storage);
    DelNode(type);
}

void RegisterClipType(const char* name, uint32_t id, T_CLIP_FUNCTION action, uint32_t storageSize)
{
    // An id that is already registered keeps its first type; the second call changes nothing.
    T_CLIP_TYPE* type = FindClipType(id) ? nullptr : NewTailOf<T_CLIP_TYPE>(&_IntBase.clipboard, name);
    if (!type)
        return;
    type->action      = action;
    type->id          = id;
    type->storage     = AllocMemC(storageSize);
    type->storageSize = storageSize;
    action(CLIP_INIT, type->storage, nullptr);
}

void InitClipboard()
{
    InitList(&_IntBase.clipboard, "Clipboard types", FreeClipType, 0);
    RegisterClipType("Text", CLIP_TEXT, TextAction, sizeof(STRING));
    RegisterClipType("Raster", CLIP_RASTER, RasterAction, sizeof(T_RASTER));
}

void KillClipboard()
{
    EmptyList(&_IntBase.clipboard, 0);
}

T_CLIP_TYPE* FindClipType(uint32_t id)
{
    for (T_CLIP_TYPE* type : _IntBase.clipboard)
        if (type->id == id)
            return type;
    return nullptr;
}

uint32_t ClipBoardAction(uint32_t action, void* data, uint32_t id)
{
    const T_CLIP_TYPE* type = FindClipType(id);
    // The data is passed on unchecked and must be the struct that this id's function expects. An
    // unknown id gives 0.
    return type ? type->action(action, type->storage, data) : 0;
}

const char* GetClipboardText()
{
    const T_CLIP_TYPE* type = FindClipType(CLIP_TEXT);
    // This is the stored text itself, not a copy: the next cut or copy frees it.
    return type ? static_cast<STRING*>(type->storage)->text : nullptr;
}
