// Text areas of many lines with selection, clipboard and undo. Columns are bytes and lie at character starts.
#pragma once

#include <string>

#include "exec/core/list.h"
#include "exec/core/text.h"
#include "intuition/gadget/gadget.h"
#include "intuition/gadget/text_span.h"
#include "intuition/input/keyboard.h"

constexpr int32_t UNDO_SNAPSHOTS = 64;

struct T_TEXT_LINE : t_Node             // "Line"
{
    int32_t length;                     // bytes
    int32_t capacity;                   // bytes, the terminator included
    char*   text;
};

struct T_TEXT_POSITION
{
    int32_t column;                     // bytes; may lie beyond the line's end
    int32_t line;
};

struct T_TEXT_SNAPSHOT
{
    STRING          text;               // CR LF between lines
    T_TEXT_POSITION cursor;
    T_TEXT_POSITION view;
};

struct T_TEXT_EDITOR
{
    t_List          lines;              // "Lines"; never empty
    int32_t         lineCount;
    T_TEXT_POSITION cursor;
    T_TEXT_POSITION anchor;             // where the selection starts
    T_TEXT_POSITION end;                // equals the cursor after every move
    T_TEXT_POSITION view;               // first visible column and line
    T_TEXT_SNAPSHOT snapshots[UNDO_SNAPSHOTS];
    int32_t         snapshot;           // index of the current one
    int32_t         undos, redos;       // that are possible
};

enum T_TEXT_EDITOR_FLAGS : uint16_t
{
    EDITOR_CURSOR_ON  = 0x1,
    EDITOR_NO_TEXT    = 0x4,
    EDITOR_LINE_BREAK = 0x8,            // Enter breaks the line; without it, it reports activation
};

struct T_TEXT_EDITOR_GADGET
{
    T_TEXT_EDITOR*    editor;
    T_KEY_REPEAT      blink;
    T_KEY_REPEAT      scroll;           // while the selection is dragged beyond an edge
    t_gadget          bar;              // beside the text when more of it is above or below
    T_TYPED_CHARACTER typed;
    uint16_t          flags;            // T_TEXT_EDITOR_FLAGS
};

inline T_TEXT_EDITOR_GADGET* TextEditorOf(const t_gadget* gadget)
{
    return static_cast<T_TEXT_EDITOR_GADGET*>(gadget->data);
}

t_Node* InitTextEditor(t_gadget* gadget, const T_GADGETOBJECTINIT* init);

void LoadEditorText(t_gadget* gadget, const char* text);        // another text: nothing of the old one can be brought back

std::string ReadEditorText(const T_TEXT_EDITOR* editor);                    // with CR LF between the lines
void        InsertEditorText(T_TEXT_EDITOR* editor, const char* text);      // at the cursor
void        DeleteEditorText(T_TEXT_EDITOR* editor, T_TEXT_POSITION* from, T_TEXT_POSITION* to);     // both become the first of them
