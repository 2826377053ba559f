// The gadgets of an editor's rows, in a column that scrolls. It knows nothing of what they edit.
#pragma once

#include <array>
#include <map>

#include "editors/controls/row.h"
#include "tools/frame/tool_window.h"

struct T_ROW_CONTROL
{
    t_gadget*                       gadget = nullptr;
    t_gadget*                       label = nullptr;        // these two may be null
    t_gadget*                       field = nullptr;
    int32_t                         position = 0;           // where the gadget was put last
    std::string                     text;                   // drawn on a slider or panel
    std::array<char, 33>            typed = {};             // the field's
    std::array<char, 33>            shown = {};             // what the row has put there
    std::shared_ptr<const T_CURVES> curves;                 // that a graph reads
};

class cRowPane
{
public:
    explicit cRowPane(cToolWindow& window) : m_window(window) {}

    // Brings the gadgets up to date, and makes them anew when the rows or the window's size are others than before.
    // It writes no value. Not from inside a gadget's message.
    void Show(const T_EDITOR_ROWS& rows);

    void DropTyped();           // and ends the typing

    // Writes what the row's gadget or field has reported. A slider that hasn't moved leaves a value beyond its range as it is.
    void Take(const T_EDITOR_ROW& row, uint32_t item);

    t_gadget* Find(uint32_t item) const;        // null: none
    bool      IsTyping() const;                 // one of its fields has the keyboard

private:
    class cLayout;

    void Build(const T_EDITOR_ROWS& rows);
    void ShowRow(const T_EDITOR_ROW& row, T_ROW_CONTROL& control);

    cToolWindow&                      m_window;
    t_gadget*                         m_column = nullptr;
    std::string                       m_shape;          // all that the gadgets were made from
    std::map<uint32_t, T_ROW_CONTROL> m_controls;       // by item
};

// Makes the row's gadget and field in the current list. A height of 0 is the kind's own.
void MakeRowControl(cToolWindow& window, const T_EDITOR_ROW& row, const T_RPOS& area, T_ROW_CONTROL& control);
void ShowRowControl(const T_EDITOR_ROW& row, T_ROW_CONTROL& control);
