// The pages of times: how keys repeat, how the cursor blinks, and how slow a double click may be.
#include <algorithm>
#include <span>

#include "exec/exec.h"
#include "intuition/intuition.h"
#include "picasso/text/text.h"
#include "tools/prefs/pages.h"

namespace
{
// Builds the keyboard and mouse pages from tables of times, one class template serving both. Open
// cuts a page's table into groups and AddGroup lays out the sliders of each; Draw and OnItem walk
// the same table, so a new time needs a row, its texts and an item number. Changes go to
// _IntBase.prefs at once; Cancel takes them back from the copy made at construction, and OK merely
// closes.
enum T_TIME_TEXT : uint32_t
{
    TEXT_KEYBOARD, TEXT_OK, TEXT_CANCEL, TEXT_DEFAULTS, TEXT_DELAY, TEXT_SHORT, TEXT_LONG, TEXT_PERIOD, TEXT_FAST, TEXT_SLOW,
    TEXT_REPEAT, TEXT_CURSOR, TEXT_MOUSE, TEXT_DOUBLE_CLICK, TEXT_LONGEST_PAUSE,
};
enum T_TIME_ITEM : uint32_t { ITEM_OK = 1, ITEM_CANCEL, ITEM_DELAY, ITEM_PERIOD, ITEM_DEFAULTS, ITEM_BLINK, ITEM_PAUSE };

struct T_TIME
{
    uint32_t                      group;        // those of one group stand together
    uint16_t T_INTUITION_PREFS::* setting;      // milliseconds, as the rest
    uint32_t                      item, caption, lowEnd, highEnd;
    int32_t                       least;
    // Defaults puts this on the knob unchanged, so it should lie between least and the slider's
    // end at 2000.
    uint16_t                      usual;
};

struct T_TIME_PAGE
{
    uint32_t                title;
    uint16_t                number;
    int16_t                 icon;
    // Only refers to a table and owns nothing; the tables here are constants that last as long as
    // the program.
    std::span<const T_TIME> times;
};

using P = T_INTUITION_PREFS;
constexpr T_TIME KEYBOARD_TIMES[] = {{TEXT_REPEAT, &P::keyDelay, ITEM_DELAY, TEXT_DELAY, TEXT_SHORT, TEXT_LONG, 200, 250},
                                     {TEXT_REPEAT, &P::keyRepeat, ITEM_PERIOD, TEXT_PERIOD, TEXT_FAST, TEXT_SLOW, 50, 50},
                                     {TEXT_CURSOR, &P::blinkRate, ITEM_BLINK, TEXT_PERIOD, TEXT_FAST, TEXT_SLOW, 50, 500}};
constexpr T_TIME MOUSE_TIMES[]    = {{TEXT_DOUBLE_CLICK, &P::doubleClick, ITEM_PAUSE, TEXT_LONGEST_PAUSE, TEXT_SHORT, TEXT_LONG, 200, 500}};

constexpr T_TIME_PAGE KEYBOARD_PAGE = {TEXT_KEYBOARD, PAGE_KEYBOARD, 6, KEYBOARD_TIMES};
constexpr T_TIME_PAGE MOUSE_PAGE    = {TEXT_MOUSE, PAGE_MOUSE, 3, MOUSE_TIMES};

// Each page description makes a type of its own, so ShowPage is given different classes for the
// keyboard and the mouse. The description must be a constant with static storage to serve as a
// template argument.
template <const T_TIME_PAGE& PAGE>
class cTimePage : public cToolPage
{
public:
    explicit cTimePage(cTool* panel) : m_panel(panel) {}

    void Open()
    {
        if (!OpenPage(m_panel, m_texts[PAGE.title], PAGE.number, {24, 24, 340, 256}, PAGE.icon))
            return;
        for (std::span<const T_TIME> times = PAGE.times; !times.empty();)
        {
            // Counts the group's rows in all that is left, then takes that many from the front,
            // which is right only while the rows of a group are adjacent. The keyboard table gives
            // 2 and then 1. The front row always counts itself, so the loop moves on.
            const auto count = static_cast<size_t>(std::ranges::count(times, times.front().group, &T_TIME::group));
            AddGroup(times.first(count));
            times = times.subspan(count);
        }
        const int32_t width = (InnerWidth() - 2 * PAGE_GAP) / 3;
        int32_t       x = PAGE_GAP, height = 0;
        for (const auto& [item, text] : {std::pair{ITEM_OK, TEXT_OK}, {ITEM_CANCEL, TEXT_CANCEL}, {ITEM_DEFAULTS, TEXT_DEFAULTS}})
        {
            // The height is left to autosize and read back, as the row below depends on it.
            height = Add(GADGET_TYPE_BUTTON, m_texts[text], item, Area(x, m_nextRow, width, 0), {.flags = GADGET_FLAGS_AUTOSIZE})->base.h;
            x += width + PAGE_GAP;
        }
        m_nextRow += height + PAGE_GAP;
        FitToRows();
    }

private:
    void AddGroup(std::span<const T_TIME> times)
    {
        // The width is split into quarters: the low label in the first, the slider over the middle
        // two, the high label in the last.
        const int32_t top = m_nextRow, line = LineHeight() + 4, side = InnerWidth() / 4;
        for (const T_TIME& time : times)
        {
            // With a LineHeight of 14, line is 18 and the slider starts 36 down; Draw prints the
            // caption 16 above it, at 20, which leaves the top for the group's title.
            const int32_t y = m_nextRow + 2 * line;
            Add(GADGET_TYPE_TEXT, m_texts[time.lowEnd], 0, Area(2 * PAGE_GAP, y));
            Add(GADGET_TYPE_TEXT, m_texts[time.highEnd], 0, Area(3 * side + 2 * PAGE_GAP, y));
            Add(GADGET_TYPE_SLIDER, "", time.item, Area(side, y, 2 * side + PAGE_GAP, LineHeight()),
                {.mark_height = 9, .mark_width = 14, .init_val = _IntBase.prefs.*time.setting,
                 .min = time.least, .max = 2000, .step = 50,
                 .flags = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_REPORT_DRAG});
            m_nextRow += 2 * line + 2;
        }
        m_nextRow += line + 4;
        // The frame comes last because its height depends on the rows above. The title is taken
        // from the first row, so times must not be empty.
        Add(GADGET_TYPE_GROUP, m_texts[times.front().group], 0, Area(PAGE_GAP, top, InnerWidth(), m_nextRow - top));
        m_nextRow += PAGE_GAP;
    }

    void Draw() override
    {
        for (const T_TIME& time : PAGE.times)
        {
            const T_RPOS& place = Gadget(time.item)->screen;
            StartPrinting(place.x, place.y - LineHeight() - 2);
            Print("%s: %u ms", m_texts[time.caption], _IntBase.prefs.*time.setting);
        }
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        for (const T_TIME& time : PAGE.times)
        {
            // Fetched for every row on every event, because Defaults has to move all the knobs,
            // not just the one that was dragged.
            T_SLIDER* knob    = SliderOf(Gadget(time.item));
            uint16_t& setting = _IntBase.prefs.*time.setting;
            if (item == time.item)
                setting = static_cast<uint16_t>(knob->value);
            // Puts back only the times of this page; the rest of the preferences stay as they are
            // now.
            if (item == ITEM_CANCEL)
                setting = m_before.*time.setting;
            // Setting and knob must change together, or the knob would go on showing the old time:
            // for blinkRate both become 500.
            if (item == ITEM_DEFAULTS)
                knob->value = setting = time.usual;
        }
        // Comes after the loop, so that Cancel has restored every row before the page is asked to
        // close.
        if (item == ITEM_OK || item == ITEM_CANCEL)
            AskToClose();
        return 1;
    }

    cTool*                  m_panel;
    // Both pages read this one set of texts, so the mouse's texts follow the keyboard's in
    // T_TIME_TEXT.
    const cTexts            m_texts{"Prefs", "Keyboard"};
    // Copied while the page is constructed, before any slider can change a setting.
    const T_INTUITION_PREFS m_before = _IntBase.prefs;
};
}

void ShowKeyboardPage(cTool* panel)
{
    ShowPage<cTimePage<KEYBOARD_PAGE>>(panel, panel);
}

void ShowMousePage(cTool* panel)
{
    ShowPage<cTimePage<MOUSE_PAGE>>(panel, panel);
}
