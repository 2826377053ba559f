// The scrolling column of controls beside a document's preview.
//
// One function of the document lists the controls from top to bottom, each with the field that it edits. Run after Create it
// makes them; every later run binds them to the fields of now and shows those.
#pragma once

#include <functional>
#include <map>
#include <variant>

#include "tools/controls/controls.h"

struct T_SLIDER_ROW
{
    uint32_t    item;
    const char* label;          // above it; null: none
    const char* hint;
    int32_t     min, max;
    float       scale = 1.0f;   // what one step is in the field
    int32_t     step = 1;       // of a key or a click beside the knob
};

class cControlPane
{
public:
    using T_FIELD = std::variant<float*, int32_t*, uint16_t*, uint8_t*>;
    using T_MAKE = std::function<t_gadget*(const T_RPOS& area)>;

    explicit cControlPane(cToolWindow& window) : m_window(window) {}

    void      Create(int16_t usualWidth);   // in place of the one before
    t_gadget* Frame() const { return m_combo; }
    t_gadget* Find(uint32_t item) const;    // null while its section is closed

    // --- The list of controls
    void      Begin();
    void      Enable(bool enabled) { m_enabled = enabled; }     // those that follow
    void      Label(const char* text);
    bool      Section(uint32_t item, const char* title, bool isOpen);       // gives isOpen back
    void      Slider(const T_SLIDER_ROW& row, T_FIELD field);
    t_gadget* Control(uint32_t item, const T_MAKE& make);                   // a row of its own
    t_gadget* Cell(uint32_t item, int16_t width, const T_MAKE& make);       // beside the cell before, while there is room
    void      Gap();                                                        // before a row of cells
    void      End();

    // Writes the field of a slider that was moved, and of no other: a value beyond its range stays as it was loaded.
    bool TakeSlider(uint32_t item);

private:
    struct T_BOUND_SLIDER
    {
        t_gadget* text;
        T_FIELD   field;
        float     scale;
        int32_t   position;     // as shown last
    };

    void NewRow(int32_t gap);

    cToolWindow& m_window;
    t_gadget*    m_combo = nullptr;
    int16_t      m_width = 0;           // of a row
    int32_t      m_x = 0, m_y = 0;      // of the next control
    int32_t      m_rowHeight = 0;
    int32_t      m_scroll = 0;          // of the pane before
    bool         m_isNew = false;
    bool         m_enabled = true;

    std::map<uint32_t, t_gadget*>      m_controls;
    std::map<uint32_t, T_BOUND_SLIDER> m_sliders;
};
