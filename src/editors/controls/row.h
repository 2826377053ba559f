// A control of an editor, as one row of a table: what it is called, which value it edits, and what follows from a change.
//
//     SliderRow(207, "Front Springs", {0, 400}, &chassis.front.springFactor).Then([&] { chassis.SetSuspensionRates(); })
//
// An editor makes its rows anew whenever they are shown or moved, and nobody keeps them. So they may point into the race freely.
#pragma once

#include <cmath>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

struct T_CURVES;
struct T_EDITED_COLOUR;

enum T_ROW_KIND : uint8_t
{
    ROW_SLIDER, ROW_CHOICE, ROW_CHECK, ROW_BUTTON, ROW_LIST, ROW_SWATCH, ROW_GRAPH, ROW_PANEL,
    ROW_GROUP,      // this and the next begin a block, whose controls are aligned. A group has a frame
    ROW_GAP,
};

// Of a slider's positions; both ends can be reached.
struct T_ROW_RANGE
{
    int32_t min, max;
    int32_t step = 1;       // of its arrows
};

// A field of any type of number, or two functions.
struct T_ROW_VALUE
{
    using T_READ  = std::function<double()>;
    using T_WRITE = std::function<void(double)>;

    T_ROW_VALUE() = default;
    T_ROW_VALUE(T_READ read, T_WRITE write);
    T_ROW_VALUE(double now, T_WRITE write);

    template <class T>
    T_ROW_VALUE(T* field) : read([field] { return static_cast<double>(*field); })
    {
        if constexpr (std::is_floating_point_v<T>)
            write = [field](double value) { *field = static_cast<T>(value); };
        else
            write = [field](double value) { *field = static_cast<T>(std::llround(value)); };
    }

    T_READ  read;       // either may be null
    T_WRITE write;
};

using T_ROW_TEXT   = std::function<std::string(int32_t position)>;
using T_ROW_ACTION = std::function<void()>;
using T_ROW_NAMES  = std::vector<std::string>;

struct T_EDITOR_ROW
{
    T_EDITOR_ROW(T_ROW_KIND kind, uint32_t item, const char* label);
    T_EDITOR_ROW(const T_EDITOR_ROW&);
    ~T_EDITOR_ROW();

    T_EDITOR_ROW& Text(T_ROW_TEXT function);        // of a slider in place of its position; on a button, whose label then stands before it
    T_EDITOR_ROW& Offset(double positionOfZero);
    T_EDITOR_ROW& Field(uint32_t itemOfField, int32_t decimalsShown);       // beside a slider; it takes any value
    T_EDITOR_ROW& Then(T_ROW_ACTION function);      // after the value is written, and as that with the physics held
    T_EDITOR_ROW& Does(T_ROW_ACTION function);      // after the mouse is released, while the race goes on
    T_EDITOR_ROW& EnabledIf(bool condition);
    T_EDITOR_ROW& Icon(uint16_t number);            // of the window's bank, before each entry of a list
    T_EDITOR_ROW& Beside();                         // shares the line of the row before; a graph stands beside all rows

    int32_t Position() const;                       // of the value now; may lie beyond the range
    void    MoveTo(int32_t position) const;
    void    Write(double newValue) const;

    T_ROW_KIND                kind;
    uint32_t                  item;
    std::string               label;
    T_ROW_VALUE               value;
    T_ROW_RANGE               range  = {0, 1};
    double                    scale  = 1;           // position = value x scale + offset
    double                    offset = 0;
    T_ROW_NAMES               choices;
    std::optional<uint16_t>   icon;
    T_ROW_TEXT                text;
    std::vector<T_ROW_ACTION> followUps;
    T_ROW_ACTION              action;
    uint32_t                  fieldItem = 0;        // 0: none
    int32_t                   decimals  = 0;
    int32_t                   height    = 0;        // a graph's pixels, a panel's lines
    T_EDITED_COLOUR*          colour    = nullptr;  // the editor's own: the swatch keeps it
    std::shared_ptr<const T_CURVES> curves;
    bool                      isEnabled = true;
    bool                      isBeside  = false;
};

using T_EDITOR_ROWS = std::vector<T_EDITOR_ROW>;

void                AppendRows(T_EDITOR_ROWS& rows, const T_EDITOR_ROWS& more);
const T_EDITOR_ROW* FindRow(const T_EDITOR_ROWS& rows, uint32_t item);      // also by its field's item; null: none

T_EDITOR_ROW SliderRow(uint32_t item, const char* label, T_ROW_RANGE range, T_ROW_VALUE value, double scale = 1);
T_EDITOR_ROW FloatRow(uint32_t item, const char* label, double min, double max, double step, float* value);     // shows the value itself
T_EDITOR_ROW ChoiceRow(uint32_t item, const char* label, T_ROW_NAMES choices, T_ROW_VALUE index);
T_EDITOR_ROW CheckRow(uint32_t item, const char* label, T_ROW_VALUE isChecked);
T_EDITOR_ROW ButtonRow(uint32_t item, const char* label, T_ROW_ACTION action, bool isPressed = false);
T_EDITOR_ROW SwatchRow(uint32_t item, const char* label, T_EDITED_COLOUR* colour, T_ROW_ACTION action);
T_EDITOR_ROW GraphRow(uint32_t item, int32_t height, std::shared_ptr<const T_CURVES> curves);
T_EDITOR_ROW PanelRow(uint32_t item, int32_t lines, std::string text);
T_EDITOR_ROW GroupRow(const char* title);
T_EDITOR_ROW GapRow();

// A list fills the rest of the window. The value is the selected entry, -1 for none; without a way to read it several may be selected.
T_EDITOR_ROW ListRow(uint32_t item, T_ROW_NAMES entries, T_ROW_VALUE index);

// The position over the divisor, in a format for one floating-point number.
T_ROW_TEXT ScaledText(const char* format, double divisor = 1);
