/*
 * Builds the rows of an editor's table and converts between a row's value and its whole-numbered
 * position. The functions for the kinds fill in a row, and the chained methods then add to it and
 * give back the same object. Position reads the value by way of scale and offset; MoveTo goes the
 * other way and ends in Write, which sets the value and then runs the follow-ups.
 */
#include "editors/controls/row.h"

#include <algorithm>
#include <cfloat>

#include "tools/frame/texts.h"

T_ROW_VALUE::T_ROW_VALUE(T_READ read, T_WRITE write) : read(std::move(read)), write(std::move(write)) {}
// The number is captured as it is now, so reading gives the same until the row is made anew.
T_ROW_VALUE::T_ROW_VALUE(double now, T_WRITE write) : read([now] { return now; }), write(std::move(write)) {}

// Here and not in the header: a table makes dozens of each.
T_EDITOR_ROW::T_EDITOR_ROW(T_ROW_KIND kind, uint32_t item, const char* label) : kind(kind), item(item), label(label) {}
// With a copy constructor and destructor of its own a row has no move constructor, so returning
// one from a chain or growing a table copies it with all its functions.
T_EDITOR_ROW::T_EDITOR_ROW(const T_EDITOR_ROW&) = default;
T_EDITOR_ROW::~T_EDITOR_ROW()                   = default;

// --- What a table adds to a row

T_EDITOR_ROW& T_EDITOR_ROW::Text(T_ROW_TEXT function)
{
    text = std::move(function);
    return *this;
}

T_EDITOR_ROW& T_EDITOR_ROW::Offset(double positionOfZero)
{
    offset = positionOfZero;
    return *this;
}

T_EDITOR_ROW& T_EDITOR_ROW::Field(uint32_t itemOfField, int32_t decimalsShown)
{
    fieldItem = itemOfField;
    decimals  = decimalsShown;
    // The field shows the number, so the slider's own text goes. A call of Text after this one
    // would bring it back.
    text      = nullptr;
    return *this;
}

T_EDITOR_ROW& T_EDITOR_ROW::Then(T_ROW_ACTION function)
{
    // Follow-ups add up and run in the order of the calls, whereas a second Does replaces the
    // first.
    followUps.push_back(std::move(function));
    return *this;
}

T_EDITOR_ROW& T_EDITOR_ROW::Does(T_ROW_ACTION function)
{
    action = std::move(function);
    return *this;
}

T_EDITOR_ROW& T_EDITOR_ROW::EnabledIf(bool condition)
{
    isEnabled = condition;
    return *this;
}

T_EDITOR_ROW& T_EDITOR_ROW::Icon(uint16_t number)
{
    icon = number;
    return *this;
}

T_EDITOR_ROW& T_EDITOR_ROW::Beside()
{
    isBeside = true;
    return *this;
}

// --- Value and position

int32_t T_EDITOR_ROW::Position() const
{
    constexpr double most  = 1e9;
    const double     exact = value.read ? value.read() * scale + offset : 0;

    // A float that was written from a position may lie just short of it.
    const double slack = 0.1 + std::fabs(exact) * FLT_EPSILON / 2;
    // The cast cuts toward zero, so the slack pushes away from it first: 2.95 becomes 3.05 and
    // gives 3, 2.85 gives 2, and -2.95 gives -3. The limit of 1e9 keeps the result within 32 bits.
    // NaN would pass through the clamp, hence its own case.
    return std::isnan(exact) ? 0 : static_cast<int32_t>(std::clamp(exact + std::copysign(slack, exact), -most, most));
}

void T_EDITOR_ROW::MoveTo(int32_t position) const
{
    // The inverse of Position, so scale must not be 0. With scale 100 and offset 50, position 150
    // writes 1.0.
    Write((position - offset) / scale);
}

void T_EDITOR_ROW::Write(double newValue) const
{
    if (value.write)
        value.write(newValue);
    for (const T_ROW_ACTION& followUp : followUps)
        followUp();
}

// --- Tables

void AppendRows(T_EDITOR_ROWS& rows, const T_EDITOR_ROWS& more)
{
    // The two tables must not be the same one, as push_back may move the rows that the loop walks
    // over.
    for (const T_EDITOR_ROW& row : more)
        rows.push_back(row);
}

const T_EDITOR_ROW* FindRow(const T_EDITOR_ROWS& rows, uint32_t item)
{
    const auto found = std::ranges::find_if(rows, [item](const T_EDITOR_ROW& row) { return row.item == item || row.fieldItem == item; });
    // Item 0 marks groups, gaps and rows without a field, so a search for it would hit nearly
    // anything. The pointer leads into the table and lives no longer than that.
    return item != 0 && found != rows.end() ? &*found : nullptr;
}

// --- The kinds

T_ROW_TEXT ScaledText(const char* format, double divisor)
{
    return [=](int32_t position) { return Formatted(format, position / divisor); };
}

static T_EDITOR_ROW ValueRow(T_ROW_KIND kind, uint32_t item, const char* label, T_ROW_VALUE value, T_ROW_NAMES choices = {})
{
    T_EDITOR_ROW row(kind, item, label);
    row.value   = std::move(value);
    row.choices = std::move(choices);
    return row;
}

T_EDITOR_ROW SliderRow(uint32_t item, const char* label, T_ROW_RANGE range, T_ROW_VALUE value, double scale)
{
    // The range counts positions, not values: with scale 100, {0, 400} edits 0 to 4.
    T_EDITOR_ROW row = ValueRow(ROW_SLIDER, item, label, std::move(value));
    row.range        = range;
    row.scale        = scale;
    row.text         = [](int32_t position) { return std::to_string(position); };
    return row;
}

// Five decimals survive. Position's limit of 1e9 leaves room for values up to 10000 either way.
constexpr double FLOAT_SCALE = 100000;

static std::string FloatText(int32_t position)
{
    const double value = position / FLOAT_SCALE, size = std::fabs(value);
    // Small numbers get more decimals: 0.005 shows as 0.00500, 0.5 as 0.500, 5 as 5.00 and 50 as
    // 50.0.
    return Formatted("%1.*f", size <= 0.01 ? 5 : size <= 1 ? 3 : size <= 10 ? 2 : 1, value);
}

T_EDITOR_ROW FloatRow(uint32_t item, const char* label, double min, double max, double step, float* value)
{
    const auto position = [](double number) { return static_cast<int32_t>(std::lround(number * FLOAT_SCALE)); };
    // A step below half a position would round to 0 and the arrows would do nothing, hence at
    // least 1.
    return SliderRow(item, label, {position(min), position(max), std::max(position(step), 1)}, value, FLOAT_SCALE).Text(FloatText);
}

T_EDITOR_ROW ChoiceRow(uint32_t item, const char* label, T_ROW_NAMES choices, T_ROW_VALUE index)
{
    return ValueRow(ROW_CHOICE, item, label, std::move(index), std::move(choices));
}

T_EDITOR_ROW ListRow(uint32_t item, T_ROW_NAMES entries, T_ROW_VALUE index)
{
    return ValueRow(ROW_LIST, item, "", std::move(index), std::move(entries));
}

T_EDITOR_ROW CheckRow(uint32_t item, const char* label, T_ROW_VALUE isChecked)
{
    return ValueRow(ROW_CHECK, item, label, std::move(isChecked));
}

T_EDITOR_ROW ButtonRow(uint32_t item, const char* label, T_ROW_ACTION action, bool isPressed)
{
    return ValueRow(ROW_BUTTON, item, label, {isPressed ? 1.0 : 0.0, nullptr}).Does(std::move(action));
}

T_EDITOR_ROW SwatchRow(uint32_t item, const char* label, T_EDITED_COLOUR* colour, T_ROW_ACTION action)
{
    T_EDITOR_ROW row(ROW_SWATCH, item, label);
    row.colour = colour;
    return row.Does(std::move(action));
}

T_EDITOR_ROW GraphRow(uint32_t item, int32_t height, std::shared_ptr<const T_CURVES> curves)
{
    T_EDITOR_ROW row(ROW_GRAPH, item, "");
    row.height = height;
    // Shared with the gadget's control, which tells new curves by a new pointer. Curves changed in
    // place would not be noticed.
    row.curves = std::move(curves);
    return row;
}

T_EDITOR_ROW PanelRow(uint32_t item, int32_t lines, std::string text)
{
    T_EDITOR_ROW row(ROW_PANEL, item, "");
    row.height = lines;
    return row.Text([text = std::move(text)](int32_t) { return text; });
}

T_EDITOR_ROW GroupRow(const char* title)
{
    return {ROW_GROUP, 0, title};
}

T_EDITOR_ROW GapRow()
{
    return {ROW_GAP, 0, ""};
}
